#include "game/profile/game_services_facade.h"

namespace {

// No such services exist on the devices that we run on.
class GameServicesDefault : public IGameServicesFacade {
 public:
  void Login(std::function<void(bool)>) override {}
  bool IsLoggedIn() const override { return false; }
  void UpdateHighScore(int) override {}
};

}  // namespace

std::unique_ptr<IGameServicesFacade> IGameServicesFacade::OfDevice() { return std::make_unique<GameServicesDefault>(); }
