// Friends who play private matches, each with a whole game and a connection of their own. The party presses the buttons
// of their screens: each friend in the menu joins by the code, or creates the match if there is none:
//
//   PrivateParty party({.seed = 7});
//   Friend& anna = party.Join("anna");  // creates the room
//   Friend& ben = party.Join("ben");
//   party.StartMatch();                 // and waits until both drive
//   party.peers.LineOf(ben.app).Cut();
//   EXPECT_TRUE(party.Until([&] { return ben.IsPlaying(); }));
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/match/private_match/private_game_room.h"
#include "tests/support/content_folder.h"
#include "tests/support/peers.h"
#include "tests/support/seen_value.h"

class GameManager;
class RelayClient;
class UIMainLobby;
class UIMainMenu;
class UIMainMenuBinding;

// Values on the screens of a friend.
struct SeenScreens {
  explicit SeenScreens(UIMainMenuBinding& root);
  SeenValue<std::string> message;  // the last one
  SeenValue<bool> fade, joining, reconnecting, endButton;
  bool IsCovered() const { return fade.value || joining.value || reconnecting.value; }
};

class Friend {
 public:
  Friend(App& app, std::string name) : app(app), name(std::move(name)) {}

  template <class F>
  decltype(auto) Do(F&& call) const {  // in the friend's game
    return Peers::In(app, std::forward<F>(call));
  }
  GameManager& Manager() const;
  PrivateGameRoom& Room() const;  // throws if the friend has left for good
  RelayClient& Client() const;
  UIMainMenu& Home() const;
  UIMainLobby& Lobby() const;
  UIMainMenuBinding& Root() const;
  const SeenScreens& Seen() const { return *_seen; }
  const SlotConfig& Slot(const std::string& driver) const;  // of a player or a bot
  Car* CarOf(const std::string& driver) const;              // as this friend sees it
  int ScoreOf(const std::string& driver) const;
  bool IsIn(PrivateGameRoom::RoomState state) const;
  bool IsPlaying() const;  // has a vehicle, and the match runs

  App& app;
  const std::string name;
  double busyUntil = 0;  // the process hangs until then
  bool isIdle = false;   // presses nothing: the test does

 private:
  friend class PrivateParty;
  std::unique_ptr<SeenScreens> _seen;
  double _nextTry = 0;
};

class PrivateParty {
 public:
  struct Options {
    uint64_t seed = 1;
    TestRelay::Link line{.delay = 0.075, .jitter = 0.03, .loss = 0.03};
    PrivateMatchSettings::GameModes mode = PrivateMatchSettings::GameModes::DeathMatch;
    int goal = 1;  // index into the list of goals
    double clockStart = Peers::AnyClockStart();
    bool realArena = false;  // otherwise a wide field
  };
  PrivateParty() : PrivateParty(Options()) {}
  explicit PrivateParty(const Options& options);

  Friend& Join(const std::string& name, const std::string& scene = "castle-gameplay");
  void Leave(Friend& one);  // ends the friend's game
  Friend& Master() const;
  std::vector<Friend*> Friends() const;
  bool All(const std::function<bool(Friend&)>& condition) const;

  void AddBots(int count);
  void StartMatch(bool withCountdown = true);  // waits until it runs
  void Wreck(const std::string& driver, const std::string& by);
  bool Until(const std::function<bool()>& condition, double seconds = 10);
  void Pass(double seconds);
  double Now() const { return _now; }
  std::string Story() const;  // how each of them sees the match

 private:
  void UseScreens(Friend& one);
  void Enter(Friend& one);
  void Create(Friend& one);

  Options _options;
  ContentFolder _content;

 public:
  Peers peers;

 private:
  std::vector<std::unique_ptr<Friend>> _friends;
  double _now = 0, _createdUntil = 0;  // while a friend is creating a match
};
