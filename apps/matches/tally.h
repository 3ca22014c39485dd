// Statistics of one or more matches, printed as tables.
#pragma once

#include <map>
#include <string>
#include <vector>

struct Tally {
  // Of one vehicle, family of vehicles, character or arena.
  struct Lives {
    double seconds = 0, still = 0;  // `still`: not moving
    int ends = 0, kills = 0;
    int crowns = 0;  // collected
    int falls = 0;   // into a pit or water, without a push
  };
  struct Weapon {
    int shots = 0, hits = 0, damage = 0, kills = 0;
  };
  struct Leader {
    double seconds = 0;  // wearing the crown
    int ends = 0, changes = 0;
  };

  void Print() const;

  Lives all;
  std::map<std::string, Lives> arenas, families, vehicles, characters;
  std::map<std::string, Weapon> weapons;  // everything that causes damage
  std::map<std::string, int> ends;        // by cause
  int touches = 0;                        // hits by another vehicle
  int ambushes = 0;                       // lives with such a hit right at the start
  Leader leader;
  std::map<std::string, int> leaderEnds;  // by weapon
  std::vector<int> crownsOfLives;
  double metres = 0, longestStand = 0;
  int longStands = 0;

 private:
  void PrintLife() const;
  void PrintLeader() const;
  void PrintWeapons() const;
};
