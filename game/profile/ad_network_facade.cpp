#include "game/profile/ad_network_facade.h"

#include "engine/device/device.h"
#include "engine/object/app.h"
#include "game/core/game_settings.h"
#include "game/profile/analytics_tracker_new.h"
#include "game/profile/player_persistent_state.h"
#include "game/profile/services/ad_service.h"
#include "game/profile/services/service_settings.h"

namespace {

IAdService& Network() { return AdService::Instance(); }

void CallOnce(Callback<>& callback) { std::exchange(callback, {})(); }

class DefaultAdNetworkFacade : public IAdNetworkFacade, public Referable {
 public:
  bool Inited() const override { return _inited; }
  bool DebugShowInterstitial() const override { return _debugShowInterstitial; }
  void SetDebugShowInterstitial(bool show) override { _debugShowInterstitial = show; }
  bool RewardVideoAvailable() const override { return _inited && Network().IsRewardedVideoAvailable(); }
  bool IntersitialReady() const override { return Network().IsInterstitialReady(); }

  void Init(const std::string& androidAppKey, const std::string&) override {
    if (std::exchange(_inited, true)) return;
    using Self = DefaultAdNetworkFacade;
    IAdService& network = Network();
    network.onVideoOpened.Add({this, [this] { CallOnce(_onVideoOpened); }});
    network.onVideoRewarded.Add({this, &Self::OnVideoRewarded});
    network.onVideoShowFailed.Add({this, &Self::OnVideoShowFailed});
    network.onVideoClosed.Add({this, &Self::OnVideoClosed});
    network.onVideoAvailabilityChanged.Add({this, [this](bool available) { _hadVideo |= available; }});
    network.onInterstitialClosed.Add({this, &Self::OnInterstitialClosed});
    network.onInterstitialLoadFailed.Add(
        {this, [](std::string error) { App::Current().log.Error("InterstitialAdLoadFailedEvent " + error); }});
    network.onInterstitialReady.Add({this, [] { App::Current().log.Info("InterstitialAdReadyEvent"); }});
    network.Initialise(androidAppKey);
  }
  void OnApplicationPause(bool pause) override { Network().SetPaused(pause); }

  void ShowRewardedVideo(Callback<> onVideoReward, Callback<> onVideoFailed, Callback<> onVideoOpened,
                         const std::string& placement) override {
    if (!_inited) return;
    _onVideoReward = std::move(onVideoReward);
    _onVideoFailed = std::move(onVideoFailed);
    _onVideoOpened = std::move(onVideoOpened);
    _rewarded = _closed = false;
    (*AdNetworkFacade::onShow)(true);
    Network().ShowRewardedVideo(placement);
  }

  void ShowInterstitial() override {
    _debugShowInterstitial = false;
    if (!_inited) return;
    (*AdNetworkFacade::onShow)(true);
    Network().ShowInterstitial(_hadVideo ? "default" : "noVideoAvail");
  }
  void LoadInterstitial() override {
    if (_inited) Network().LoadInterstitial();
  }

 private:
  // These two events come in either order.
  void OnVideoRewarded() {
    _rewarded = true;
    if (_closed) CallOnce(_onVideoReward);
  }
  void OnVideoClosed() {
    (*AdNetworkFacade::onShow)(false);
    _closed = true;
    if (_rewarded) CallOnce(_onVideoReward);
  }
  void OnVideoShowFailed(std::string) {
    (*AdNetworkFacade::onShow)(false);
    CallOnce(_onVideoFailed);
  }
  void OnInterstitialClosed() {
    (*AdNetworkFacade::onShow)(false);
    LoadInterstitial();
    AnalyticsTrackerNew::Instance().AddAttributionInterstitialView();
  }

  bool _inited = false;
  bool _debugShowInterstitial = false;
  bool _hadVideo = false;  // the service has offered one to this player
  Callback<> _onVideoReward, _onVideoFailed, _onVideoOpened;
  bool _rewarded = false, _closed = false;  // of the current video
};

class NullAdNetworkFacade : public IAdNetworkFacade {
 public:
  bool Inited() const override { return true; }
  bool DebugShowInterstitial() const override { return false; }
  void SetDebugShowInterstitial(bool) override {}
  bool RewardVideoAvailable() const override { return false; }
  bool IntersitialReady() const override { return false; }
  void Init(const std::string&, const std::string&) override { Log("Init"); }
  void OnApplicationPause(bool) override { Log("OnApplicationPause"); }
  void ShowRewardedVideo(Callback<> onVideoReward, Callback<>, Callback<> onVideoOpened, const std::string&) override {
    Log("ShowRewardedVideo");
    onVideoOpened();
    onVideoReward();
  }
  void ShowInterstitial() override { Log("ShowInterstitial"); }
  void LoadInterstitial() override { Log("LoadInterstitial"); }

 private:
  static void Log(const std::string& operation) { App::Current().log.Info("NullAdNetworkFacade: " + operation); }
};

}  // namespace

std::unique_ptr<IAdNetworkFacade> IAdNetworkFacade::OfDevice() {
  return ChooseService<IAdNetworkFacade, DefaultAdNetworkFacade, NullAdNetworkFacade>();
}

void AdNetworkFacade::InitIfAllowed(bool isAskedFor) {
  IAdNetworkFacade& network = Instance();
  const Reachability line = App::Current().Part<Device>().GetReachability();
  if (network.Inited() || line == Reachability::None) return;
  if (line == Reachability::CarrierData) {
    bool& isWilling = PlayerPersistentState::Load().willingToStreamingRewardVideoUnderCellularData;
    isWilling = isWilling || isAskedFor;
    if (!isWilling) return;
  }
  const auto settings = GameSettings::Instance();
  network.Init(settings->AdsApplicationKeyAndroid(), settings->AdsApplicationKeyIOS());
}
