#include "game/menu/ui_version_upgrade.h"

#include "engine/device/device.h"
#include "game/core/game_settings.h"
#include "game/core/utils.h"
#include "game/menu/ui_main_menu_binding.h"
#include "game/profile/remote_config.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIVersionUpgrade, UIAbstractContext, VisibleForceUpgrade, _VisibleRecommendUpgrade, PreviewImage,
         _VisibleCloseButton, OpenDownloadUrl, Close)

void UIVersionUpgrade::SetVisibleRecommendUpgrade(bool visible) {
  _VisibleRecommendUpgrade = visible;
  if (!visible) return;
  ShowCloseButton(false);
  ParentBinding().PushBackButtonAction({this, &UIVersionUpgrade::BackButtonClose});
  _closeButton.Kill();
  _closeButton = Utils::RunDelayedAction(this, {this, [this] { ShowCloseButton(true); }}, 1.5f);
  PreviewImage = RemoteConfig::PreviewImage();
}

void UIVersionUpgrade::OpenDownloadUrl() {
  App::Current().Part<Device>().OpenAddress(GameSettings::Instance()->GetAppDownloadURL());
}

void UIVersionUpgrade::Close() {
  _closeButton.Kill();
  _VisibleRecommendUpgrade = false;
  RemoteConfig::DestroyPreviewImage();
  ParentBinding().PopBackButtonAction({this, &UIVersionUpgrade::BackButtonClose});
}

void UIVersionUpgrade::BackButtonClose() {
  if (_visibleCloseButton) return Close();
  ParentBinding().needClickSoundForBackButtonAction = false;
}
