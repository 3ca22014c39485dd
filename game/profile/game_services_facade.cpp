#include "game/profile/game_services_facade.h"

#include "engine/object/app.h"

namespace {

// No such services exist on the devices that we run on.
class GameServicesDefault : public IGameServicesFacade {
 public:
  void Login(std::function<void(bool)>) override {}
  bool IsLoggedIn() const override { return false; }
  void UpdateHighScore(int) override {}
};

PerApp<std::unique_ptr<IGameServicesFacade>> _instance;

}  // namespace

IGameServicesFacade& GameServicesFacade::Instance() {
  if (!*_instance) *_instance = std::make_unique<GameServicesDefault>();
  return **_instance;
}

void GameServicesFacade::Use(std::unique_ptr<IGameServicesFacade> services) { *_instance = std::move(services); }
