// Friends who play private matches, each with a whole game and a line of their own. The party presses the buttons of
// their screens:
//
//   PrivateParty party({.seed = 7});
//   Friend& anna = party.Host("anna");  // creates the room
//   Friend& ben = party.Join("ben");
//   party.StartMatch();                 // and waits until both drive
//   party.peers.LineOf(ben.app).Cut();
//   EXPECT_TRUE(party.Until([&] { return Peers::In(ben.app, [&] { return ben.IsPlaying(); }); }));
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/match/game_manager.h"
#include "game/match/private_game_room.h"
#include "game/vehicles/car.h"
#include "tests/support/content_folder.h"
#include "tests/support/peers.h"

// Its operations and everything reached through it are called in its own game: see Peers::In.
class Friend {
 public:
  Friend(App& app, std::string name) : app(app), name(std::move(name)) {}

  GameManager& Manager() const;
  PrivateGameRoom& Room() const;  // throws when he has left for good
  const SlotConfig& Slot() const;
  Car* OwnCar() const;
  Car* CarOf(int slot) const;
  bool IsPlaying() const { return OwnCar() && Room().IsInGame(); }
  RelayClient& Client() const;

  App& app;
  const std::string name;
  bool comesBack = true;  // when the line breaks in a match
};

class PrivateParty {
 public:
  struct Options {
    uint64_t seed = 1;
    TestRelay::Link line{.delay = 0.075, .jitter = 0.03, .loss = 0.03};
    PrivateMatchSettings::GameModes mode = PrivateMatchSettings::GameModes::DeathMatch;
    int goal = 1;             // place in the list of them
    double clockStart = 100;  // of the network clock
    bool realArena = false;   // else a wide field
  };
  PrivateParty() : PrivateParty(Options()) {}
  explicit PrivateParty(const Options& options);

  Friend& Host(const std::string& name);
  Friend& Join(const std::string& name, const std::string& scene = "castle-gameplay");
  void Leave(Friend& one);  // his game ends
  Friend& Master();
  std::vector<Friend*> Friends() const;

  void AddBots(int count);
  void StartMatch();
  bool Until(const std::function<bool()>& condition, double seconds = 10);
  void Pass(double seconds);
  std::string Story() const;  // how each of them sees the match

 private:
  Friend& Add(const std::string& name, const std::string& scene, bool creates);
  void UseScreens(Friend& one);

  Options _options;
  ContentFolder _content;

 public:
  Peers peers;

 private:
  std::vector<std::unique_ptr<Friend>> _friends;
};
