#include "game/hud/mission_display.h"

#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/render/world_picture.h"
#include "engine/render/world_text.h"
#include "engine/time/tween.h"
#include "engine/ui/sprite.h"
#include "game/effects/audio_manager.h"

REGISTER_TYPE(MissionDisplay)

void MissionDisplay::Describe(Description& d) {
  FIELDS(d, MissionDisplay, _displayTime, _displayCompleteTime, _easeOutTime, _easeInTime, _icons, _displays,
         _missionComplete, _missionCompleteIcon);
}

void MissionDisplay::OnCreate() {
  _missionComplete->SetActive(false);
  for (auto& text : _displays) text->SetText("");
  for (auto& icon : _icons) icon->SetEnabled(false);
}

void MissionDisplay::AddDisplay(const Ref<Sprite>& icon, const std::string& text, int id, float lockTime,
                                float displayTime, float alpha) {
  auto [found, isNew] = _textDisplayMap.try_emplace(id);
  DisplayMap& display = found->second;
  if (!isNew && lockTime <= 0 && display.lockTimer > 0) return;
  if (isNew && _currentIndex < std::ssize(_displays)) {
    display.idx = _currentIndex++;
    _icons.at(display.idx)->SetPicture(icon.Get());
    _icons[display.idx]->SetEnabled(true);
  }
  const bool wasFaded = display.displayTimer <= 0;
  display.displayTimer = _displayTime + displayTime;
  display.lockTimer = lockTime;
  if (display.idx < 0) return;
  if (wasFaded) Appear(*_displays[display.idx]->GetTransform().Parent(), 0.5f);
  Show(display, text, alpha < 0.1f ? 0 : std::min(alpha, 1.0f));
}

void MissionDisplay::Show(const DisplayMap& display, const std::string& text, float alpha) {
  _displays[display.idx]->SetText(text);
  _displays[display.idx]->SetColour({1, 1, 1, alpha});
  _icons[display.idx]->SetColour({1, 1, 1, alpha});
}

void MissionDisplay::ClearAll() {
  for (auto& [id, display] : _textDisplayMap) display.displayTimer = display.lockTimer = _displayTime;
}

void MissionDisplay::OnLateFrame() {
  const float delta = GetApp().clock.Delta();
  for (auto& [id, display] : _textDisplayMap) {
    if (display.displayTimer > 0 && display.displayTimer <= delta) {
      if (display.idx >= 0) Vanish(*_displays[display.idx]->GetTransform().Parent());
      display.lockTimer = _easeOutTime;
    }
    display.displayTimer -= delta;
    display.lockTimer -= delta;
  }
}

// With a hop.
void MissionDisplay::Appear(Transform& sign, float height) const {
  Tweens& tweens = GetApp().Part<Tweens>();
  tweens.Kill(&sign);
  sign.SetLocalScale(Vector3::One);
  auto hop = [&sign, height](float part) { sign.SetLocalPosition(Vector3::Up * (4 * height * part * (1 - part))); };
  tweens.To(
      &sign, [] { return 0.0f; }, hop, 1, _easeInTime);
}

void MissionDisplay::Vanish(Transform& sign) const {
  Tweens& tweens = GetApp().Part<Tweens>();
  tweens.Kill(&sign);
  tweens.Scale(sign, Vector3::Zero, _easeOutTime).Ease(Ease::InBack);
}

void MissionDisplay::ProcessMissionComplete() {
  if (!std::exchange(_isProcessing, true)) Start(ShowCompleted());
}

// One after the other.
Routine MissionDisplay::ShowCompleted() {
  Transform& badge = _missionComplete->GetTransform();
  while (true) {
    while (_completedMissions.empty()) co_await NextFrame();
    const ActiveMission mission = _completedMissions.front();
    _completedMissions.pop();
    const Missions::Mission& definition = *mission.missionDef;
    AudioManager::Instance()->UILevelUp();
    _textDisplayMap[definition.uid].displayTimer = 0;
    AddDisplay(definition.GetIcon(), mission.State(), definition.uid, 0.1f, 0.1f, 1);
    co_await Seconds(_displayTime);
    _missionCompleteIcon->SetPicture(definition.GetIcon().Get());
    _missionComplete->SetActive(true);
    AudioManager::Instance()->UISpark();
    Appear(badge, 1);
    co_await Seconds(_easeInTime + _displayCompleteTime);
    Vanish(badge);
    co_await Seconds(_easeOutTime);
    _missionComplete->SetActive(false);
  }
}
