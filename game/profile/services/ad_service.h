// Interface of an advertising library. It never sends events from within a call.
#pragma once

#include <memory>
#include <string>

#include "engine/object/event.h"
#include "game/core/service.h"

class IAdService {
 public:
  virtual ~IAdService() = default;
  static std::unique_ptr<IAdService> OfDevice();

  virtual void Initialise(const std::string& applicationKey) = 0;
  virtual void SetPaused(bool paused) = 0;
  virtual bool IsRewardedVideoAvailable() const = 0;
  virtual bool IsInterstitialReady() const = 0;
  virtual void ShowRewardedVideo(const std::string& placement) = 0;  // empty: the default one
  virtual void ShowInterstitial(const std::string& placement) = 0;
  virtual void LoadInterstitial() = 0;

  Event<> onVideoOpened, onVideoRewarded, onVideoClosed;
  Event<std::string> onVideoShowFailed;  // the reason
  Event<bool> onVideoAvailabilityChanged;
  Event<> onInterstitialClosed, onInterstitialReady;
  Event<std::string> onInterstitialLoadFailed;
};

class AdService : public Service<IAdService> {};
