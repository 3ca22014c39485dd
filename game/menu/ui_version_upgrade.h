// Asks for a newer version of the game, or insists on it.
#pragma once

#include "engine/render/texture.h"
#include "engine/time/tween.h"
#include "game/menu/ui_abstract_context.h"

class UIVersionUpgrade : public UIAbstractContext {
 public:
  using UIAbstractContext::UIAbstractContext;
  const ContextMembers& Members() const override;

  ContextSetter<bool> VisibleForceUpgrade;  // there is no way out but the new version
  void SetVisibleRecommendUpgrade(bool visible);
  void OpenDownloadUrl();
  void Close();

 private:
  void BackButtonClose();
  void ShowCloseButton(bool visible) { _VisibleCloseButton = _visibleCloseButton = visible; }

  ContextSetter<bool> _VisibleRecommendUpgrade;
  Pushed<Ref<Texture>> PreviewImage;
  Pushed<bool> _VisibleCloseButton;
  bool _visibleCloseButton = false;
  TweenSequence _closeButton;  // on its way
};
