// Several players in open matches on one relay, as whole games from the boot scene on, with all kinds of connection
// problems and hanging processes:
//
//   OpenRooms rooms({.players = 4, .seed = 7});
//   rooms.Play(120);  // seconds
//   for (const std::string& fault : rooms.Faults()) ADD_FAILURE() << fault;
//
// Only lasting problems are faults: players of one room who disagree for longer than messages take, a player who waits
// too long for a match or a vehicle, objects that no master controls.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/time/random.h"
#include "tests/support/peers.h"

class SceneSetupObject;

class OpenRooms {
 public:
  struct Options {
    int players = 4;
    uint64_t seed = 1;
    bool trouble = true;  // otherwise there are no problems
    TestRelay::Link line{.delay = 0.075, .jitter = 0.03, .loss = 0.03};
    bool story = false;     // prints what happens
    bool together = false;  // all press Play at the same moment, each in another arena
  };
  explicit OpenRooms(const Options& options);
  ~OpenRooms();

  static constexpr int MaxPlayers = 6;
  void Play(double seconds);
  const std::vector<std::string>& Faults() const { return _faults; }

  Peers peers;

 private:
  using View = std::map<std::string, std::string>;  // what a player sees
  struct Player {
    App& app;
    std::string name;
    double standsStillUntil = 0;  // its process hangs
    double troubledUntil = 0;
    double lineReturns = 0;
    double drove = 0;        // when it last had a vehicle
    double wasTogether = 0;  // with others in a room
    View lastView;
  };

  void Join();
  Ref<SceneSetupObject> LevelNow() const;
  void Leave(Player& player);
  void CauseTrouble();
  void Step();
  void Drive(Player& player);
  void ReadLog(Player& player);
  void Watch();
  void CompareRoom(const std::string& room, const std::vector<Player*>& members);
  void ComparePlaces(const Player& player, const std::vector<Player*>& others);
  void CheckRoom(const std::string& room, const Player& master);
  View Look(const Player& player) const;
  // Records a fault if the condition has been false for `patience` seconds without a break.
  void Expect(bool holds, const std::string& fault, double patience, const std::string& details = "");
  void Note(Player& player, View view);
  std::string StateOf(const Player& player) const;
  void Tell(const std::string& text) const;

  Options _options;
  Random _random;
  std::vector<std::unique_ptr<Player>> _players;
  int _joined = 0;
  double _now = 0, _nextTrouble = 15;
  std::map<std::string, double> _since;       // when a fault was first seen
  std::map<std::string, double> _seen;        // in the last look
  std::map<std::string, double> _quietSince;  // of each room
  std::vector<std::string> _faults;
  std::map<std::string, std::string> _diary;  // of each thing
};
