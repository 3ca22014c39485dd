#include "game/menu/ui_version_upgrade.h"

#include "engine/device/device.h"
#include "game/core/game_settings.h"
#include "game/profile/remote_config.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIVersionUpgrade, UIAbstractContext, VisibleForceUpgrade, VisibleRecommendUpgrade, PreviewImage,
         VisibleCloseButton, OpenDownloadUrl, Close)

void UIVersionUpgrade::SetVisibleRecommendUpgrade(bool visible) {
  VisibleRecommendUpgrade = visible;
  _closeButton.SetVisible(visible);
  if (visible) {
    PreviewImage = RemoteConfig::PreviewImage();
  } else {
    RemoteConfig::DestroyPreviewImage();
  }
}

void UIVersionUpgrade::OpenDownloadUrl() {
  App::Current().Part<Device>().OpenAddress(GameSettings::Instance()->GetAppDownloadURL());
}
