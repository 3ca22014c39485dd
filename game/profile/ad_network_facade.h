// Advertisements: rewarded videos that the player chooses to watch, and interstitials between matches. The callers
// decide when one is due.
#pragma once

#include <memory>
#include <string>

#include "engine/object/event.h"
#include "game/core/service.h"

class IAdNetworkFacade {
 public:
  virtual ~IAdNetworkFacade() = default;
  static std::unique_ptr<IAdNetworkFacade> OfDevice();

  virtual bool Inited() const = 0;
  virtual bool DebugShowInterstitial() const = 0;  // developers want the next one to be shown
  virtual void SetDebugShowInterstitial(bool show) = 0;
  virtual bool RewardVideoAvailable() const = 0;
  virtual bool IntersitialReady() const = 0;

  virtual void Init(const std::string& androidAppKey, const std::string& iosAppKey) = 0;
  virtual void OnApplicationPause(bool pause) = 0;
  // Each callback is called at most once; the reward when the video was both watched and closed.
  virtual void ShowRewardedVideo(Callback<> onVideoReward, Callback<> onVideoFailed, Callback<> onVideoOpened,
                                 const std::string& placement) = 0;
  virtual void ShowInterstitial() = 0;
  virtual void LoadInterstitial() = 0;
};

class AdNetworkFacade : public Service<IAdNetworkFacade> {
 public:
  // Initialises the ad service if there is a network. Over mobile data only if the player has asked for a video once.
  static void InitIfAllowed(bool isAskedFor);
  static inline PerApp<Event<bool>> onShow;  // true when one begins, false when it ends; the game is muted in between
};
