// Advertisements: rewarded videos that the player chooses to watch, and interstitials between matches. When one is due
// is for the callers to decide.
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
  // Each is called once at most; the reward after the video was both watched and closed.
  virtual void ShowRewardedVideo(Callback<> onVideoReward, Callback<> onVideoFailed, Callback<> onVideoOpened,
                                 const std::string& placement) = 0;
  virtual void ShowInterstitial() = 0;
  virtual void LoadInterstitial() = 0;
};

class AdNetworkFacade : public Service<IAdNetworkFacade> {
 public:
  // Begins to load videos, once there is a network. Over carrier data only for who has asked for one, at whatever cost.
  static void InitIfAllowed(bool isAskedFor);
  static inline PerApp<Event<bool>> onShow;  // one begins, true, or is over: the game is silent meanwhile
};
