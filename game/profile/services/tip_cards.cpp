// Nobody advertises here: a rewarded video is one of the game's own tips, on a card that stays for a moment. There is
// nothing to show between matches.
#include "engine/object/app.h"
#include "game/core/string_library.h"
#include "game/profile/services/ad_service.h"
#include "game/profile/services/service_card.h"
#include "game/profile/services/service_settings.h"

namespace {

constexpr int Tips = 6, SecondsOfTip = 5;

class TipCards : public IAdService, public Referable {
 public:
  void Initialise(const std::string&) override {
    AnswerLater(this, [this] { onVideoAvailabilityChanged(true); });
  }
  void SetPaused(bool) override {}
  bool IsRewardedVideoAvailable() const override { return true; }
  bool IsInterstitialReady() const override { return false; }
  void ShowInterstitial(const std::string&) override {}
  void LoadInterstitial() override {}

  void ShowRewardedVideo(const std::string&) override {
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
  void OnClosed() {
    onVideoRewarded();
    onVideoClosed();
  }
};

}  // namespace

std::unique_ptr<IAdService> IAdService::OfDevice() { return ChooseService<IAdService, TipCards>(); }
