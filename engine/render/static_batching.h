// Scenery that stands still, joined into few meshes: a level has hundreds of small things of many kinds, and each kind
// would cost a call to the device in every pass. What moves or changes after all is drawn by itself from then on.
#pragma once

#include <list>
#include <vector>

#include "engine/object/ref.h"
#include "engine/render/mesh.h"

class DrawList;
class Log;
class MeshRenderer;
class Palette;

class StaticBatching {
 public:
  // Before a frame is collected: lets go of what is no longer as it was.
  void Update(const Palette* palette, int paletteVersion, Log& log);
  // Afterwards: adds the joined meshes, and chooses whom to join from the next frame on.
  void Collect(DrawList& list);

 private:
  // A row of the arena. Wide things are a group of their own, and so is all that throws no shadows.
  struct Group {
    int row;
    bool castsShadows;
    Ref<Palette> palette;  // none: the level's
    std::vector<Ref<MeshRenderer>> members;
    Mesh mesh;
    int versions = 0;  // of the members' meshes, added up
  };
  static bool Keeps(MeshRenderer& member);
  static Mesh& MeshOf(const Group& group, const MeshRenderer& member, Log& log);
  static int Versions(const Group& group, Log& log);
  static void Fill(Group& group, const Palette* palette, int paletteVersion, Log& log);
  Group& GroupOf(const MeshRenderer& renderer);

  std::list<Group> _groups;
  int _paletteVersion = -1;
};
