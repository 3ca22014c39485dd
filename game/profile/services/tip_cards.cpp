// Nobody advertises here: a rewarded video is one of the game's own tips, on a card that stays for a moment. Two in ten
// minutes are enough. There is nothing to show between matches.
#include "engine/object/app.h"
#include "game/core/string_library.h"
#include "game/profile/services/ad_service.h"
#include "game/profile/services/service_card.h"
#include "game/profile/services/service_settings.h"

namespace {

constexpr int Tips = 6, SecondsOfTip = 5, MostInARow = 2;
constexpr double Rest = 600;  // seconds from the first one on

class TipCards : public IAdService, public Referable {
 public:
  void Initialise(const std::string&) override {
    AnswerLater(this, [this] { onVideoAvailabilityChanged(true); });
  }
  void SetPaused(bool) override {}
  bool IsRewardedVideoAvailable() const override { return _shown < MostInARow || HasRested(); }
  bool IsInterstitialReady() const override { return false; }
  void ShowInterstitial(const std::string&) override {}
  void LoadInterstitial() override {}

  void ShowRewardedVideo(const std::string&) override {
    if (_shown == 0 || HasRested()) {
      _first = App::Current().clock.RealNow();
      _shown = 0;
    }
    ++_shown;
    AnswerLater(this, [this] {
      const int tip = App::Current().decoration.Range(1, Tips + 1);
      if (!ServiceCard::Show(StringLibrary::GetString("video_title"),
                             StringLibrary::GetString("video_tip_" + std::to_string(tip)), SecondsOfTip,
                             {this, &TipCards::OnClosed})) {
        return onVideoShowFailed("there is no screen");
      }
      onVideoOpened();
    });
  }

 private:
  bool HasRested() const { return App::Current().clock.RealNow() - _first >= Rest; }
  void OnClosed() {
    onVideoRewarded();
    onVideoClosed();
  }
  int _shown = 0;
  double _first = 0;
};

}  // namespace

std::unique_ptr<IAdService> IAdService::OfDevice() { return ChooseService<IAdService, TipCards>(); }
