// Lets bots play a match among themselves, without a display, and tells how it went:
//
//   matches [--level castle] [--cars 7] [--minutes 10] [--seed 1] [--story yes]
//
// Bots that are destroyed come back as in any match. --story tells each death, and where somebody stands still. Ends
// with 1 when the log tells of anything wrong.
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <map>
#include <string>
#include <vector>

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/object/scene_object.h"
#include "game/core/frame_task_runner.h"
#include "game/match/game_manager.h"
#include "game/match/scene_library.h"
#include "game/match/scene_loader.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/vehicles/car.h"

namespace {

constexpr double FrameSeconds = 1.0 / 60;
constexpr double PushTime = 2;      // seconds after a touch or a shot in which a fall counts as its effect
constexpr float Touch = 2.4f;       // metres from the middle of a car to another one
constexpr float Edge = -0.7f;       // height below which a car has left the ground
constexpr float Spot = 2;           // metres: who stays within them stands still
constexpr double LongStand = 5;     // seconds
constexpr double LongestLoad = 20;  // seconds

struct Options {
  std::string level = "castle";
  int cars = 7;
  double minutes = 10;
  uint64_t seed = 1;
  bool story = false;
};

class Chronicle : public Referable {
 public:
  Chronicle(App& app, bool tells) : _app(app), _tells(tells) {}

  void Watch() {
    for (Car* car : GameManager::Instance()->ActiveCars()) {
      Life& life = _lives[car->ViewID()];
      if (!life.car) Begin(life, *car);
      Look(life);
    }
  }

  void Tell(double minutes) const {
    const double carMinutes = _seconds / 60;
    std::printf("%.0f minutes, %zu lives of %.0f s on average\n", minutes, _lives.size(), _seconds / _lives.size());
    std::printf("deaths:");
    for (auto& [cause, count] : _deaths) std::printf("  %s %d", cause.c_str(), count);
    std::printf("\ncrowns per car and minute %.1f, power-ups fired %.1f\n", _crowns / carMinutes, _fired / carMinutes);
    std::printf("speed %.1f m/s; ", _metres / _seconds);
    std::printf("standing still: %.1f %% of the time, %d times longer than %.0f s, at most %.0f s\n",
                100 * _still / _seconds, _longStands, LongStand, _longest);
  }

 private:
  struct Life {
    Ref<Car> car;
    std::string name;
    double pushedAt = -100;  // or shot at
    double onGroundAt = 0;
    Vector3 edge;  // where it was then
    int health = 0, score = 0;
    PowerupState powerup = PowerupState::None;
    Vector3 spot;
    double since = 0;  // it is there
  };

  double Now() const { return _app.clock.Now(); }

  void Begin(Life& life, Car& car) {
    life = {.car = car, .name = car.GetObject().Name(), .health = car.Health(), .score = car.Score(), .since = Now()};
    car.onKilled.Add({this, &Chronicle::OnKilled});
  }

  void OnKilled(Car& car, DamageContext cause) {
    Life& life = _lives[car.ViewID()];
    EndStand(life, car.GetTransform().Position());
    std::string name = NameOf(cause);
    if (cause == DamageContext::Pit || cause == DamageContext::Water) {
      name += life.onGroundAt - life.pushedAt < PushTime ? " (pushed)" : " (alone)";
    }
    ++_deaths[name];
    if (!_tells) return;
    std::printf("%6.1f  %s ends: %s, at %.1f, %.1f, %.1f\n", Now(), life.name.c_str(), name.c_str(), life.edge.x,
                life.edge.y, life.edge.z);
  }

  void Look(Life& life) {
    Car& car = *life.car;
    _seconds += FrameSeconds;
    _metres += car.Velocity() * FrameSeconds;
    if (car.Score() > life.score) _crowns += car.Score() - life.score;
    if (car.CurrentPowerupState() == PowerupState::Active && life.powerup == PowerupState::Ready) ++_fired;
    life.score = car.Score();
    life.powerup = car.CurrentPowerupState();

    const Vector3 position = car.GetTransform().Position();
    const bool isShot = car.Health() < life.health && car.Health() > 0;
    if (isShot || GameManager::Instance()->CheckSphereCars(&car, position, Touch)) life.pushedAt = Now();
    life.health = car.Health();
    if (position.y > Edge) {
      life.onGroundAt = Now();
      life.edge = position;
    }
    if (Now() - life.since > 1) _still += FrameSeconds;
    if (Distance(position, life.spot) > Spot) EndStand(life, position);
  }

  void EndStand(Life& life, const Vector3& position) {
    const double stood = Now() - std::exchange(life.since, Now());
    const Vector3 spot = std::exchange(life.spot, position);
    _longest = std::max(_longest, stood);
    if (stood < LongStand) return;
    ++_longStands;
    if (!_tells) return;
    std::printf("%6.1f  %s stood for %.0f s at %.1f, %.1f, %.1f\n", Now(), life.name.c_str(), stood, spot.x, spot.y,
                spot.z);
  }

  App& _app;
  bool _tells;
  std::map<int, Life> _lives;  // by the number of the car's view
  std::map<std::string, int> _deaths;
  double _seconds = 0, _metres = 0, _still = 0, _longest = 0;  // of all cars together
  int _longStands = 0, _crowns = 0, _fired = 0;
};

bool Read(int count, char** words, Options& options) {
  for (int i = 1; i < count; i += 2) {
    const std::string option = words[i];
    const char* value = i + 1 < count ? words[i + 1] : "";
    if (option == "--level") {
      options.level = value;
    } else if (option == "--cars") {
      options.cars = std::atoi(value);
    } else if (option == "--minutes") {
      options.minutes = std::atof(value);
    } else if (option == "--seed") {
      options.seed = std::strtoull(value, nullptr, 10);
    } else if (option == "--story") {
      options.story = true;
    } else {
      return false;
    }
  }
  return options.minutes > 0 && options.cars > 0;
}

// Steps until it holds; false when it never does.
template <class F>
bool Await(App& app, double seconds, F holds) {
  for (const double end = app.clock.Now() + seconds; !holds(); app.Step(FrameSeconds)) {
    if (app.clock.Now() > end) return false;
  }
  return true;
}

// Into the level and its match, but for the player's vehicle.
bool Begin(App& app, const std::string& level) {
  SceneLoader::scene = SceneLibrary::GetByName(level);
  auto isReady = [] { return GameManager::Instance() && GameManager::Instance()->PowerUpManager(); };
  if (!*SceneLoader::scene || !Await(app, LongestLoad, isReady)) return false;
  GameManager& manager = *GameManager::Instance();
  auto& client = app.Part<RelayClient>();
  client.SetOffline(true);
  auto isPlaying = [&client] { return client.Room() != nullptr; };
  if (!Await(app, 1, isPlaying)) {  // nobody has pressed Play yet
    manager.UI()->MainMenu.OnPlayPressed();
    if (!Await(app, LongestLoad, isPlaying)) return false;
  }
  app.Step(FrameSeconds);
  FrameTaskRunner::ClearGroup(GameManager::TASKGROUP_SPAWNERS);
  return true;
}

void KeepSpawning(GameManager& manager, int cars) {
  constexpr int Interval = 30;  // frames
  if (App::Current().clock.FrameCount() % Interval != 0 || manager.NumOfAI() >= cars) return;
  FrameTaskRunner::RunOnce(manager.SpawnAIOnOpenSpot(0, &manager.RandomCar()), &manager);
}

}  // namespace

int main(int count, char** words) {
  Options options;
  if (!Read(count, words, options)) {
    std::fputs("matches [--level NAME] [--cars N] [--minutes M] [--seed N] [--story yes]\n", stderr);
    return 2;
  }
  App app({.scene = "level loader", .seed = options.seed});
  App::Scope scope(app);
  if (!Begin(app, options.level)) return std::fputs("matches: the level does not begin\n", stderr), 1;
  Chronicle chronicle(app, options.story);
  const std::clock_t start = std::clock();
  for (const double end = app.clock.Now() + options.minutes * 60; app.clock.Now() < end;) {
    KeepSpawning(*GameManager::Instance(), options.cars);
    app.Step(FrameSeconds);
    chronicle.Watch();
  }
  const double seconds = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
  chronicle.Tell(options.minutes);
  std::printf("%.1f ms of processor time for each second\n", seconds * 1000 / (options.minutes * 60));
  return app.log.Unexpected().empty() ? 0 : 1;
}
