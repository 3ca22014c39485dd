// Static batching: merges scenery that does not move into few meshes. A level has hundreds of small things of many
// kinds, and each kind would cost a draw call in every pass. A thing that moves or changes later is drawn by itself
// from then on.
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
  // Call before a frame is collected: rebuilds groups in which something has moved or changed.
  void Update(const Palette* palette, int paletteVersion, Log& log);
  // Call afterwards: adds the merged meshes, and chooses what to merge from the next frame on.
  void Collect(DrawList& list);

 private:
  // One row of the arena. All wide things share a group, and so do those that cast no shadows.
  struct Group {
    int row;
    bool castsShadows;
    Ref<Palette> palette;  // null: the level's
    std::vector<Ref<MeshRenderer>> members;
    Mesh mesh;
    int versions = 0;  // sum over the members' meshes
  };
  static bool Keeps(MeshRenderer& member);
  static Mesh& MeshOf(const Group& group, const MeshRenderer& member, Log& log);
  static int Versions(const Group& group, Log& log);
  static void Fill(Group& group, const Palette* palette, int paletteVersion, Log& log);
  Group& GroupOf(const MeshRenderer& renderer);

  std::list<Group> _groups;
  int _paletteVersion = -1;
};
