// Ad service without advertisements: a rewarded video is one of the game's own tips, on a card that stays for a moment.
// Their number is limited, so that most coins are won by playing. There are no interstitials.
#include "engine/device/preferences.h"
#include "engine/object/app.h"
#include "game/core/string_library.h"
#include "game/core/utils.h"
#include "game/profile/local_time.h"
#include "game/profile/services/ad_service.h"
#include "game/profile/services/service_card.h"
#include "game/profile/services/service_settings.h"

namespace {

constexpr int Tips = 6, SecondsOfTip = 5;
constexpr int TipsInARow = 2, SecondsOfRow = 600;  // seconds from the first tip of a row to the next row
constexpr const char *RowBeganKey = "TIPS_BEGAN", *SeenKey = "TIPS_SEEN", *LastKey = "TIPS_LAST";

class TipCards : public IAdService, public Referable {
 public:
  void Initialise(const std::string&) override {
    AnswerLater(this, [this] { onVideoAvailabilityChanged(true); });
  }
  void SetPaused(bool) override {}
  bool IsRewardedVideoAvailable() const override {
    return IsRowOver() || App::Current().Part<Preferences>().GetInt(SeenKey) < TipsInARow;
  }
  bool IsInterstitialReady() const override { return false; }
  void ShowInterstitial(const std::string&) override {}
  void LoadInterstitial() override {}

  void ShowRewardedVideo(const std::string&) override {
    AnswerLater(this, [this] {
      Preferences& preferences = App::Current().Part<Preferences>();
      const int64_t tip = preferences.GetInt(LastKey) % Tips + 1;  // in turn, so that the player sees all of them
      if (!ServiceCard::Show(StringLibrary::GetString("video_title"),
                             StringLibrary::GetString("video_tip_" + std::to_string(tip)), SecondsOfTip,
                             {this, &TipCards::OnClosed})) {
        return onVideoShowFailed("there is no screen");
      }
      preferences.SetInt(LastKey, tip);
      onVideoOpened();
    });
  }

 private:
  static bool IsRowOver() {
    return HasPassed(App::Current().Part<Preferences>().GetInt(RowBeganKey), Utils::CurrentUtcTime(), SecondsOfRow);
  }
  // No Flush here: this must be saved together with the reward.
  static void Count() {
    Preferences& preferences = App::Current().Part<Preferences>();
    const int64_t seen = IsRowOver() ? 0 : preferences.GetInt(SeenKey);
    if (seen == 0) preferences.SetInt(RowBeganKey, Utils::GetEpochSeconds(Utils::CurrentUtcTime()));
    preferences.SetInt(SeenKey, seen + 1);
  }
  void OnClosed() {
    Count();
    onVideoRewarded();
    onVideoClosed();
  }
};

}  // namespace

std::unique_ptr<IAdService> IAdService::OfDevice() { return ChooseService<IAdService, TipCards>(); }
