// An open match on a small level, for several players:
//
//   TrialMatch match(R"([{ "name": "barrel", "template": "templates/arena/barrel", "position": [0, 0, 8] }])");
//   Car& anna = match.Join({0, 0, 0});  // the master
//   Car& ben = match.Join({0, 0, 30});
//   anna.GetTransform().SetPosition({0, 0, 7});
//   match.peers.Pass(1);
//   EXPECT_FALSE(match.Object(ben, "barrel").IsActive());
#pragma once

#include <string>

#include "game/vehicles/car.h"
#include "tests/support/content_folder.h"
#include "tests/support/peers.h"

class TrialMatch {
 public:
  // The pieces stand on wide, level ground at height 0, unless they include their own.
  explicit TrialMatch(const std::string& pieces, bool hasGround = true);

  // Adds a player, whose car stands still at the position and can be hurt at once. Bots come only if there are boxes.
  Car& Join(const Vector3& position, const std::string& vehicle = "chuck");
  Car* CopyOf(const Car& car, App& app);  // another player's copy of it; null if there is none
  // An object of a player's level, active or not.
  SceneObject& Object(const Car& player, const std::string& path) { return Object(player.GetApp(), path); }
  SceneObject& Object(App& app, const std::string& path);

  ContentFolder content;
  Peers peers;
};
