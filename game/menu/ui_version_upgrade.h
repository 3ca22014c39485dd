// Recommends a newer version of the game, or requires it.
#pragma once

#include "engine/render/texture.h"
#include "game/menu/ui_delayed_close_button.h"

class UIVersionUpgrade : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  ContextSetter<bool> VisibleForceUpgrade;  // cannot be closed
  void SetVisibleRecommendUpgrade(bool visible);
  void OpenDownloadUrl();
  void Close() { SetVisibleRecommendUpgrade(false); }

 private:
  Pushed<bool>& VisibleCloseButton() { return _closeButton.VisibleCloseButton; }

  ContextSetter<bool> VisibleRecommendUpgrade;
  Pushed<Ref<Texture>> PreviewImage;
  UIDelayedCloseButton _closeButton{ParentBinding(), {this, &UIVersionUpgrade::Close}};
};
