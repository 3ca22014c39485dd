// Friends who play one private match after the other, with all kinds of connection problems and hanging processes.
#include <cstdio>
#include <cstdlib>
#include <map>

#include "engine/network/relay_client.h"
#include "engine/object/record_text.h"
#include "engine/time/random.h"
#include "game/match/game_manager.h"
#include "game/vehicles/car.h"
#include "tests/game/match/private_party.h"

using State = PrivateGameRoom::RoomState;

namespace {

constexpr double Settling = 6;  // after a problem, before anything is checked

class Trouble {
 public:
  Trouble(uint64_t seed, const TestRelay::Link& line)
      : _random(seed),
        _party({.seed = seed,
                .line = line,
                .mode =
                    seed % 2 ? PrivateMatchSettings::GameModes::CrownMode : PrivateMatchSettings::GameModes::DeathMatch,
                .realArena = true}) {
    for (int i = 0; i < 4; ++i) Join();
  }

  void Play(double seconds) {
    for (const double end = _party.Now() + seconds; _party.Now() < end;) {
      _party.Pass(0.1);
      if (_party.Now() > _nextTrouble) Cause();
      for (auto& [one, state] : _states) {
        if (state.lineReturns != 0 && _party.Now() > state.lineReturns) {
          _party.peers.LineOf(one->app).Silence(false);
          state.lineReturns = 0;
        }
      }
      PressStart();
      Watch();
      if (_party.Now() > _nextStory) Tell(_party.Story());
      if (_party.Now() > _nextStory) _nextStory = _party.Now() + 20;
    }
  }

 private:
  struct Condition {
    double troubledUntil = 0, lineReturns = 0;
  };

  void Join() {
    Friend& one = _party.Join(std::string(1, static_cast<char>('a' + _joined++ % 26)));
    _states[&one].troubledUntil = _party.Now();
  }

  void Cause() {
    _nextTrouble = _party.Now() + _random.Range(2.0f, 15.0f);
    const auto friends = _party.Friends();
    Friend& one = *friends[_random.Range(0, static_cast<int>(friends.size()))];
    TestRelay::Link& line = _party.peers.LineOf(one.app);
    const double end = _party.Now() + _random.Range(0.3f, 8.0f);
    _states[&one].troubledUntil = end;
    switch (_random.Range(0, 6)) {
      case 0:
        Tell(one.name + "'s line is silent until " + std::to_string(end));
        line.Silence();
        _states[&one].lineReturns = end;
        break;
      case 1:
        Tell(one.name + "'s line is cut");
        line.Cut();
        break;
      case 2:
        Tell(one.name + "'s machine is busy until " + std::to_string(end));
        one.busyUntil = end;
        break;
      case 3:
        Tell(one.name + "'s line is slow");
        line.delay = _random.Range(0.03f, 0.15f);
        break;
      case 4:
        if (friends.size() < 3) break;
        Tell(one.name + " leaves" + (one.Client().IsMaster() ? ", the master" : ""));
        if (_random.Range(0, 2)) {
          line.Silence();
          _seatKeptUntil = _party.Now() + 16;  // in case the player comes back
        }
        _states.erase(&one);
        _party.Leave(one);
        _roomTroubledUntil = _party.Now() + 6;
        break;
      default:
        if (friends.size() < 6 && _party.Now() > _seatKeptUntil) {
          Tell("another one comes");
          Join();
        }
    }
  }

  static bool IsAlone(const Friend& one) { return one.Client().Players().size() < 2; }  // then no match begins

  void PressStart() {
    for (Friend* one : _party.Friends()) {
      if (!one->Client().IsMaster() || !one->Manager().IsPrivateMatch()) continue;
      if (!one->IsIn(State::Lobby) || IsAlone(*one)) {
        _lobbySince = _party.Now();
      } else if (_party.Now() - _lobbySince > 3) {
        if (one->Do([&] { return one->Room().FirstAvailableSlot(); }) >= 0) _party.AddBots(1);
        one->Do([&] { one->Room().StartSyncingGame(); });
      }
    }
  }

  // Reports problems that last longer than `patience`.
  void Expect(bool holds, const std::string& fault, double patience) {
    Fault& seen = _faults[fault];
    const double now = _party.Now();
    if (holds || now - seen.last > 1) seen.since = now;
    seen.last = now;
    if (now - seen.since <= patience) return;
    ADD_FAILURE() << now << ": " << fault << _party.Story();
    seen.since = now + 1000;  // reported only once
  }

  void Watch() {
    std::vector<Friend*> calm;
    for (Friend* one : _party.Friends()) {
      const Condition& state = _states[one];
      if (_party.Now() < state.troubledUntil + Settling || _party.Now() < _roomTroubledUntil) continue;
      const bool isIn = one->Client().Room() && one->Manager().IsPrivateMatch();
      Expect(isIn, one->name + " is not in the room", 15);
      Expect(!one->Seen().IsCovered(), one->name + " sees nothing but a cover", 15);
      if (isIn) calm.push_back(one);
    }
    Friend* master = nullptr;
    for (Friend* one : calm) {
      if (one->Client().IsMaster()) master = one;
    }
    if (!master) return;
    const PrivateGameRoom& room = master->Room();
    const State state = room.CurrentRoomState();
    matches += std::exchange(_lastState, state) != state && state == State::Game;
    Expect(state == State::Lobby, "a match does not end", 80);
    Expect(state != State::Lobby || IsAlone(*master), "no match begins", 10);
    for (Friend* one : calm) {
      const std::string both = master->name + " and " + one->name;
      Expect(one->Room().CurrentRoomState() == state, both + " disagree on the state", 3);
      Expect(ToText(SlotConfigContainer{one->Room().SlotConfigs()}) == ToText(SlotConfigContainer{room.SlotConfigs()}),
             both + " disagree on the seats", 5);
      for (const SlotConfig& slot : room.SlotConfigs()) {
        const SlotConfig& other = one->Room().SlotConfigs()[slot.index];
        const auto score = [](const SlotConfig& of) { return std::tuple(of.Kills(), of.Deaths(), of.Score()); };
        Expect(master->Do([&] { return score(slot); }) == one->Do([&] { return score(other); }),
               both + " disagree on the score of " + std::to_string(slot.index), 5);
        const auto cars = [&](Friend* of) {
          int count = 0;
          for (const Car* car : of->Manager().ActiveCars()) count += car->PrivateMatchSlotIndex() == slot.index;
          return count;
        };
        const bool isRunning = one->Do([&] { return one->Room().IsInGame(); });
        const std::string seat = one->name + " sees seat " + std::to_string(slot.index);
        Expect(!isRunning || !slot.taken || cars(one) > 0, seat + " without a vehicle", 15);
        Expect(cars(one) < 2, seat + " with two vehicles", 4);
      }
    }
    size_t size = 0;
    for (const Table::Entry& entry : master->Client().Room()->properties) {
      if (const auto* text = entry.value.Peek<std::string>()) size += text->size();
    }
    largest = std::max(largest, size);
  }

  void Tell(const std::string& text) const {
    if (std::getenv("TRIAL")) std::printf("%7.2f  %s\n", _party.Now(), text.c_str());
  }

  Random _random;
  PrivateParty _party;
  std::map<Friend*, Condition> _states;
  struct Fault {
    double since = 0, last = 0;
  };
  std::map<std::string, Fault> _faults;
  int _joined = 0;
  double _nextStory = 0, _nextTrouble = 20, _roomTroubledUntil = 0, _seatKeptUntil = 0, _lobbySince = 0;
  State _lastState = State::None;

 public:
  int matches = 0;
  size_t largest = 0;  // of the room's properties
};

}  // namespace

TEST(PrivateMatch, StaysConsistentThroughDisconnectsAndCrashes) {
  const char* wish = std::getenv("TRIAL");  // "seed minutes delay"
  int seed = 1;
  double minutes = 1.5, delay = 0.075;
  if (wish) std::sscanf(wish, "%d %lf %lf", &seed, &minutes, &delay);
  Trouble trouble(static_cast<uint64_t>(seed), {.delay = delay, .jitter = delay / 2, .loss = 0.05});
  trouble.Play(minutes * 60);
  EXPECT_GE(trouble.matches, static_cast<int>(minutes / 1.5));
  EXPECT_LT(trouble.largest, 20000u);
  if (wish) std::printf("%d matches, %zu bytes\n", trouble.matches, trouble.largest);
}
