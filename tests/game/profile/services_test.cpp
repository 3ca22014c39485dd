// Facades of the outside services, with callbacks in awkward orders.
#include "engine/content/assets.h"
#include "engine/content/template.h"
#include "engine/object/world.h"
#include "game/profile/ad_network_facade.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/profile/iap_monetisation.h"
#include "game/profile/player_persistent_state.h"
#include "game/profile/remote_config.h"
#include "game/profile/services/ad_service.h"
#include "game/profile/services/analytics_services.h"
#include "game/profile/services/service_card.h"
#include "game/profile/services/store_billing.h"
#include "tests/support/app_test.h"

namespace {

using Heard = std::vector<std::string>;

class Services : public AppTest {
 protected:
  using AppTest::AppTest;
  Callback<> Hear(const std::string& what) {
    return {&owner, [this, what] { heard.push_back(what); }};
  }
  Callback<bool> HearBool(const std::string& what) {
    return {&owner, [this, what](bool value) { heard.push_back(what + (value ? " yes" : " no")); }};
  }
  Heard Taken() { return std::exchange(heard, {}); }

  Referable owner;
  Heard heard;
};

struct Ads : IAdService {
  explicit Ads(Heard& calls) : calls(calls) {}
  void Initialise(const std::string&) override {}
  void SetPaused(bool) override {}
  bool IsRewardedVideoAvailable() const override { return true; }
  bool IsInterstitialReady() const override { return true; }
  void ShowRewardedVideo(const std::string&) override {}
  void ShowInterstitial(const std::string& placement) override { calls.push_back(placement); }
  void LoadInterstitial() override { calls.push_back("load"); }
  Heard& calls;
};

struct Store : IStoreBilling {
  void RequestProducts(const std::vector<std::string>&) override {}
  void Buy(const IBillingProduct&) override {}
};

struct Events : IAnalyticsServices {
  explicit Events(Heard& lines) : lines(lines) {}
  void StartEvents(const std::string&, const std::string&, const std::string&) override {}
  void StartAttribution(const std::string&, const std::string&) override {}
  std::string MissingForAppAnalytics() const override { return isMended ? "" : "a library"; }
  void MendAppAnalytics(Callback<> done) override {
    App::Current().Post([this, done] {
      isMended = true;
      done();
    });
  }
  void EnableAppAnalytics() override { lines.push_back("enabled"); }
  void SetUserProperty(const std::string& name, const std::string& value) override {
    lines.push_back(name + "=" + value);
  }
  void LogEvent(const char* service, const std::string& eventName, const EventParameters& parameters) override {
    std::string line = std::string(service) + ": " + eventName;
    for (auto& [name, value] : parameters) line += " " + name + "=" + value;
    lines.push_back(line);
  }
  Heard& lines;
  bool isMended = false;
};

}  // namespace

TEST_F(Services, RewardAVideoThatWasWatchedAndClosed) {
  Heard calls;
  AdService::Use(std::make_unique<Ads>(calls));
  IAdService& service = AdService::Instance();
  IAdNetworkFacade& ads = AdNetworkFacade::Instance();
  const auto show = [&] { ads.ShowRewardedVideo(Hear("reward"), Hear("failed"), Hear("opened"), "double"); };
  show();
  ads.ShowInterstitial();
  service.onVideoOpened();
  EXPECT_EQ(Taken(), Heard{});  // not initialised
  ads.Init("", "");

  show();
  for (int i = 0; i < 2; ++i) service.onVideoOpened();
  service.onVideoRewarded();
  EXPECT_EQ(Taken(), Heard{"opened"});
  for (int i = 0; i < 2; ++i) service.onVideoClosed();
  EXPECT_EQ(Taken(), Heard{"reward"});

  show();
  service.onVideoClosed();
  EXPECT_EQ(Taken(), Heard{});
  for (int i = 0; i < 2; ++i) service.onVideoRewarded();
  EXPECT_EQ(Taken(), Heard{"reward"});

  show();
  service.onVideoShowFailed("no way");
  service.onVideoClosed();
  EXPECT_EQ(Taken(), Heard{"failed"});

  ads.ShowInterstitial();
  service.onVideoAvailabilityChanged(true);
  service.onVideoAvailabilityChanged(false);
  ads.ShowInterstitial();
  service.onInterstitialClosed();
  EXPECT_EQ(calls, (Heard{"noVideoAvail", "default", "load"}));
}

TEST_F(Services, ReportASaleOnceAndAFalseReceipt) {
  StoreBilling::Use(std::make_unique<Store>());
  IStoreBilling& store = StoreBilling::Instance();
  IIAPMonetisation& purchases = IAPMonetisation::Instance();
  purchases.RequestAvailableBillingProduct(Hear("products"));
  purchases.RequestAvailableBillingProduct(Hear("products again"));
  store.onProducts({std::make_shared<IBillingProduct>(IBillingProduct{"gems"})}, "");
  EXPECT_EQ(Taken(), Heard{"products"});
  const auto buy = [&] {
    return purchases.PurchaseProduct(purchases.GetBillingProduct("gems"), HearBool("bought"), HearBool("verified"));
  };
  EXPECT_FALSE(purchases.PurchaseProduct(purchases.GetBillingProduct("cars"), HearBool("bought"), {}));

  StoreTransaction good{"gems"}, failed{"gems", StoreTransaction::State::Failed}, forged{"gems"};
  forged.verification = StoreTransaction::Verification::Failed;
  store.onPurchaseFinished(&good);  // without a purchase
  EXPECT_EQ(Taken(), Heard{});
  ASSERT_TRUE(buy());
  store.onPurchaseFinished(&good);
  store.onVerificationFinished(&good);
  EXPECT_EQ(Taken(), Heard{"bought yes"});
  ASSERT_TRUE(buy());
  store.onPurchaseFinished(&failed);
  EXPECT_FALSE(purchases.IsPurchasingProduct());
  ASSERT_TRUE(buy());
  store.onPurchaseFinished(&good);
  store.onVerificationFinished(&forged);
  store.onVerificationFinished(&forged);
  EXPECT_EQ(Taken(), (Heard{"bought no", "bought yes", "verified no"}));
  store.onProducts({}, "closed");
  EXPECT_FALSE(purchases.HasBillingProduct());
}

TEST_F(Services, ShowATipInPlaceOfAVideo) {
  IAdNetworkFacade& ads = AdNetworkFacade::Instance();
  ads.Init("", "");
  const auto show = [&] { ads.ShowRewardedVideo(Hear("reward"), Hear("failed"), Hear("opened"), "double"); };
  show();
  Step();
  EXPECT_EQ(Taken(), Heard{"failed"});  // there is no screen yet
  Instantiate(*app.Part<Assets>().Load<Template>("templates/screens/views"));
  show();
  Pass(6);
  EXPECT_EQ(Taken(), Heard{"opened"});
  app.Objects().FindFirst<ServiceCard>()->OnClosePressed();
  EXPECT_EQ(Taken(), Heard{"reward"});
  Step(2);
  EXPECT_FALSE(app.Objects().FindFirst<ServiceCard>());
}

TEST_F(Services, SellForNothingInTheFreeStore) {
  IIAPMonetisation& purchases = IAPMonetisation::Instance();
  const auto product = std::make_shared<IBillingProduct>(IBillingProduct{"gems"});
  purchases.PurchaseProduct(product, HearBool("bought"), HearBool("verified"));
  EXPECT_EQ(Taken(), Heard{});
  Step();
  EXPECT_EQ(Taken(), Heard{"bought yes"});
}

TEST_F(Services, ReportMatchesToAnalytics) {
  PlayerPersistentState& state = PlayerPersistentState::Load();
  Heard lines;
  AnalyticsServices::Use(std::make_unique<Events>(lines));
  AnalyticsTrackerNew& analytics = AnalyticsTrackerNew::Instance();
  analytics.Init();
  analytics.Init();
  Step();
  EXPECT_EQ(std::exchange(lines, {}),
            (Heard{"events: InstallGame", "enabled", "PayerType=NonPayer", "appanalytics: InstallGame"}));

  state.matchPlayed = 3;
  analytics.StartMatch(true);
  for (int i = 0; i < 4; ++i) analytics.AddPoint();
  analytics.AddVehicleKill("van");
  for (int ping : {49, 52}) analytics.TrackPing(ping);
  for (int i = 0; i < 30; ++i) app.Step(0.199);
  analytics.AddEndMatch("chuck", "skin", DamageContext::Water, "castle", 7);
  ASSERT_EQ(lines.size(), 4u);
  EXPECT_EQ(lines[0],
            "events: PlayedMatch VehicleUsed=chuck Points=4 Kills=1 Coins=7 Time=5 DeathType=Water Map=castle "
            "MatchNumber=3 SkinUsed=skin");
  EXPECT_EQ(lines[3],
            "appanalytics: PlayedMatchMP Server=eu AveragePing=75 PingNotice=False TransferSinglePlayer=False");
  lines.clear();
  analytics.StartMatch(false);
  analytics.AddEndMatch("chuck", "skin", DamageContext::None, "castle", 0);
  EXPECT_EQ(lines.size(), 2u);

  lines.clear();
  analytics.AddPrestigeLevel(2);
  analytics.AddGachaTracking(CarRarity::None, CarRarity::Rare, {}, "van");
  analytics.AddExperimentF();
  EXPECT_EQ(lines, (Heard{"events: PrestigeLevel Level=2", "appanalytics: PrestigeLevel Level=2",
                          "attribution: af_level_achieved af_Level=2", "Experiments=F - Main Menu",
                          "appanalytics: ExperimentF", "events: ExperimentF"}));

  lines.clear();
  app.Step(893);
  EXPECT_EQ(lines, Heard{});
  for (int i = 0; i < 3; ++i) app.Step(2);
  EXPECT_EQ(lines,
            (Heard{"events: FirstSession15Min", "appanalytics: FirstSession15Min", "social: FirstSession15Min"}));
}

TEST(RemoteConfig, ComparesVersionsPartByPart) {
  const struct {
    const char *left, *right;
    int result;
  } cases[] = {{"1.10", "1.9", 1}, {"1.2", "1.2.0", -1}, {"1.2", "1.2", 0},  {"1.x", "1.0", 0},
               {"", "1.0", -1},    {"2", "1.9.9", 1},    {"1.2.0", "1.2", 1}};
  for (auto& [left, right, result] : cases) EXPECT_EQ(RemoteConfig::VersionCompare(left, right), result) << left;
}
