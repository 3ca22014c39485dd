// Look of the ring under a pressing finger: the library "Libraries/forcetouch-settings".
#pragma once

#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "game/core/script_library.h"

class Description;

class ForceTouchSettings : public ScriptLibrary<ForceTouchSettings> {
 public:
  static constexpr const char* LibraryName = "Libraries/forcetouch-settings";
  static void Describe(Description& d);

  const Vector3& TouchIndicatorOffset() const { return _touchIndicatorOffset; }
  const Vector3& TouchIndicatorRotation() const { return _touchIndicatorRotation; }  // Euler degrees
  float TouchIndicatorScale() const { return _touchIndicatorScale; }
  const Ref<Mesh>& TouchRingMesh() const { return _touchRingMesh; }
  const Ref<Material>& TouchRingMaterial() const { return _touchRingMaterial; }

 private:
  Vector3 _touchIndicatorOffset;
  Vector3 _touchIndicatorRotation{0, 0, -90};
  float _touchIndicatorScale = 1;
  Ref<Mesh> _touchRingMesh;
  Ref<Material> _touchRingMaterial;
};
