// A picture in the world, to be seen along its object's forward axis. Many of them are drawn in one call, together with
// texts.
#pragma once

#include "engine/render/renderer.h"
#include "engine/render/texture.h"

class WorldPicture : public Renderer {
 public:
  static void Describe(Description& d);
  WorldPicture() { castsShadows = receivesShadows = false; }

  Texture* Picture() const { return _picture.Get(); }
  void SetPicture(Texture* picture) { _picture = picture, _filledAt = 0; }
  const Colour& GetColour() const { return _colour; }
  void SetColour(const Colour& colour) { _colour = colour; }

  Box Bounds() const override;

 protected:
  void Collect(DrawList& list) override;

 private:
  Matrix4 Place() const;

  Ref<Texture> _picture;  // null: a plain rectangle
  Colour _colour = Colour::White;
  Vector2 _size{1, 1};  // metres
  Mesh _mesh;
  int _filledAt = 0;  // the version of the atlas that it was made for
};
