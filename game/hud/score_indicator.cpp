#include "game/hud/score_indicator.h"

#include <algorithm>

#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/world_picture.h"
#include "engine/render/world_text.h"
#include "engine/time/tween.h"
#include "game/core/game_settings.h"
#include "game/core/space_utils.h"
#include "game/core/transform_animator.h"

REGISTER_TYPE(ScoreIndicator)

namespace {

constexpr float BarLength = 2.15f;  // metres
constexpr float HalfDigit = 0.6f;
constexpr float BarTime = 1;  // seconds of a change
constexpr float WarningTime = 0.6f, AccusationTime = 5, PointingTime = 3.5f;
constexpr float NearArrow = 25, FarArrow = 70;  // metres from the middle of the screen: arrows to far cars are faint
constexpr float UsualView = 13;  // metres from the middle of the screen to its top: marks look as large in all others

void Tint(const SceneObject& part, const Colour& colour) {
  part.FindDown<WorldPicture>(SceneObject::Search::All)->SetColour(colour);
}

Vector3 Long(float part) { return {std::max(part, 0.001f), 1, 1}; }

}  // namespace

void ScoreIndicator::Describe(Description& d) {
  using T = ScoreIndicator;
  ScreenIndicator::Describe(d);
  d.Field("_scoreAnimationRoot", &T::_scoreAnimationRoot).Field("_scoreText", &T::_scoreText);
  d.Field("_scoreIcon", &T::_scoreIcon).Field("_exclamation", &T::_exclamation).Field("_ownMark", &T::_ownMark);
  d.Field("_hereMark", &T::_hereMark).Field("_skull", &T::_skull);
  d.Field("_userNameText", &T::_userNameText).Field("_crown", &T::_crown).Field("_arrow", &T::_arrow);
  d.Field("_lifeBarRoot", &T::_lifeBarRoot).Field("_lifeBar", &T::_lifeBar).Field("_armorBar", &T::_armorBar);
  d.Field("_notches", &T::_notches);
  d.Field("_healthy", &T::_healthy).Field("_wounded", &T::_wounded).Field("_dying", &T::_dying);
  d.Field("_profilePhoto", &T::_profilePhoto).Field("_photoAnimator", &T::_photoAnimator);
  d.Field("_scoreAnimationStrength", &T::_scoreAnimationStrength);
  d.Field("_scoreAnimationLength", &T::_scoreAnimationLength);
}

void ScoreIndicator::OnCreate() {
  _shownLayer = GetObject().Layer();
  _hiddenLayer = GetApp().Part<Physics>().GetLayers().Number("UI");
}

void ScoreIndicator::Init(Transform& target, bool self) {
  SetTarget(&target);
  _ownMark->Object().SetActive(self);
  // In a crowd the player's own numbers lie over all others.
  constexpr int Above = 100;
  for (auto* part : _scoreAnimationRoot->Parent()->Object().FindAllDown<Renderer>(SceneObject::Search::All)) {
    part->order = part->order % Above + (self ? Above : 0);
  }
  _pointedOutUntil = 0;
  if (self) PointOut();
  worldOffset = _currentWorldOffset = {};
  _flashAmount = 0;
  SetScore(0);
  _crown->SetActive(false);
  _warnedUntil = _accusedUntil = 0;
  SetProfilePhoto(nullptr);
  SetVisible(true);
}

void ScoreIndicator::SetUserName(const std::string& name) { _userNameText->SetText(name); }

void ScoreIndicator::SetProfilePhoto(Texture* photo) {
  _profilePhoto->GetObject().SetActive(photo);
  _profilePhoto->SetPicture(photo);
}

void ScoreIndicator::ShowFacebookFriend() { _photoAnimator->Play(false); }

// ---- Crowns.

void ScoreIndicator::SetScore(int score) {
  if (std::exchange(_scoreValue, score) != score) {
    lastScoreChangeTime = GetApp().Part<RelayClient>().Time();
    _pointedOutUntil = 0;  // it would hide the number
    Punch(*_scoreAnimationRoot);
  }
  auto settings = GameSettings::Instance();
  const IntRange& range = settings->ScoreScaleRange();
  const float part = static_cast<float>(score - range.minInclusive) / static_cast<float>(range.maxExclusive);
  const Vector2& scales = settings->ScoreScaleRangeAmount();
  const float scale = Lerp(scales.x, scales.y, part);
  Transform& text = _scoreText->GetTransform();
  text.SetLocalScale(Vector3::One * scale);
  text.SetLocalPosition({text.LocalPosition().x, (scale - 1) * HalfDigit, 0});  // it grows upwards, clear of the name
  _scoreText->SetText(score < 1 ? "" : std::to_string(score));
}

void ScoreIndicator::Punch(Transform& part) const {
  Tweens& tweens = GetApp().Part<Tweens>();
  tweens.Kill(&part);
  part.SetLocalScale(Vector3::One * (1 + _scoreAnimationStrength));
  tweens.Scale(part, Vector3::One, _scoreAnimationLength).Ease(Ease::OutBack).Unscaled();
}

void ScoreIndicator::DoIndicatorPunch() { Punch(_arrow->GetTransform()); }

// ---- Health.

void ScoreIndicator::SetHealth(int current, int max, bool snap) {
  const int former = std::exchange(_health, current);
  const float part = static_cast<float>(current) / static_cast<float>(max);
  SetColour(part < 0.5f ? Lerp(_dying, _wounded, 2 * part) : Lerp(_wounded, _healthy, 2 * part - 1));
  UpdateLifeBar(former, current, max, snap ? 0 : BarTime);
}

void ScoreIndicator::SetColour(const Colour& colour) {
  _colour = colour;
  Tint(*_lifeBar, colour);
}

// Armour goes first, then life.
void ScoreIndicator::UpdateLifeBar(int from, int to, int max, float duration) {
  Tweens& tweens = GetApp().Part<Tweens>();
  Transform &life = _lifeBar->GetTransform(), &armour = _armorBar->GetTransform();
  auto part = [max](int health) { return static_cast<float>(health) / static_cast<float>(max); };
  const float lifeBefore = std::min(part(from), 1.0f), lifeNow = std::min(part(to), 1.0f);
  const float armourBefore = std::max(part(from) - 1, 0.0f), armourNow = std::max(part(to) - 1, 0.0f);
  const float lost = armourBefore - armourNow + lifeBefore - lifeNow;
  const float armourTime = lost > 0 ? duration * (armourBefore - armourNow) / lost : 0;

  tweens.Kill(&life);
  tweens.Kill(&armour);
  _armorBar->SetActive(armourBefore > 0 || armourNow > 0);
  armour.SetLocalScale(Long(armourBefore));
  auto hideEmpty = [this, armourNow] { _armorBar->SetActive(armourNow > 0); };
  tweens.Scale(armour, Long(armourNow), armourTime).OnComplete(this, hideEmpty);
  tweens.Scale(life, Long(lifeNow), duration - armourTime).Delay(armourTime);
  PlaceNotches(max);
  ShowNotches(max, lifeNow);
}

void ScoreIndicator::PlaceNotches(int max) const {
  const int count = (max + GameSettings::Instance()->HealthPerNotch() - 1) / GameSettings::Instance()->HealthPerNotch();
  for (size_t i = 0; i < _notches.size(); ++i) {
    Transform& notch = _notches[i]->GetTransform();
    const Vector3& place = notch.LocalPosition();
    notch.SetLocalPosition({BarLength / static_cast<float>(count) * static_cast<float>(i + 1), place.y, place.z});
  }
}

void ScoreIndicator::ShowNotches(int max, float part) const {
  const auto perNotch = static_cast<float>(GameSettings::Instance()->HealthPerNotch());
  const float count = std::ceil(static_cast<float>(max) / perNotch);
  for (size_t i = 0; i < _notches.size(); ++i) _notches[i]->SetActive(static_cast<float>(i + 1) / count < part);
}

// ---- What is to be seen.

void ScoreIndicator::Show(const Ref<SceneObject>& part, bool visible) const {
  SetLayerOfTree(*part, visible ? _shownLayer : _hiddenLayer);
}
void ScoreIndicator::SetVisibleScore(bool visible) { Show(&_scoreAnimationRoot->Object(), visible); }
void ScoreIndicator::SetVisibleUserName(bool visible) { _userNameText->GetObject().SetActive(visible); }

void ScoreIndicator::SetVisible(bool visible) {
  SetVisibleLifeBar(visible);
  SetVisibleScore(visible);
  SetVisibleUserName(visible);
  SetVisibleArrow(visible);
}

void ScoreIndicator::Warn() { _warnedUntil = GetApp().clock.Now() + WarningTime; }
void ScoreIndicator::PointOut() { _pointedOutUntil = GetApp().clock.Now() + PointingTime; }
void ScoreIndicator::Accuse() { _accusedUntil = GetApp().clock.Now() + AccusationTime; }

void ScoreIndicator::OnLateFrame() {
  const Camera* camera = GetApp().Settings().unattended ? nullptr : GetCamera();
  if (!camera || !Target() || !_trackingEnabled) return;
  const bool isInside = InsideScreen();
  _currentWorldOffset = Lerp(_currentWorldOffset, worldOffset, 10 * GetApp().clock.Delta());
  _indicator->SetPosition(GetClampedWorldPos() + _currentWorldOffset);
  const Vector3 inwards = GetWorldCentrePoint() - GetObjectPointOnPlane();
  const float distance = Clamp01((Length(inwards) - NearArrow) / (FarArrow - NearArrow));
  _indicator->SetLocalScale(Vector3::One * (camera->size / UsualView * (isInside ? 1 : Lerp(1.2f, 0.5f, distance))));
  _arrow->SetActive(!isInside);
  _scoreAnimationRoot->Object().SetActive(isInside);
  _scoreIcon->SetActive(_scoreValue > 0 && !_crown->IsActive());  // the leader's crown takes its place
  _lifeBarRoot->SetActive(isInside);
  _userNameText->SetEnabled(isInside);  // at the edge names would hide each other
  const double now = GetApp().clock.Now();
  _hereMark->SetActive(isInside && now < _pointedOutUntil);
  _skull->SetActive(now < _accusedUntil);
  _exclamation->SetActive(now < _warnedUntil && now >= _accusedUntil);
  if (!isInside) {
    const float flash = _flashAmount;
    Tint(*_arrow, {_colour.r + flash, _colour.g + flash, _colour.b + flash, Lerp(1.0f, 0.3f, distance)});
    if (inwards != Vector3::Zero) _arrow->GetTransform().SetRotation(Quaternion::LookRotation(inwards));
  }
  if (_ownMark->Object().IsActive()) PlaceOwnMark();
}

void ScoreIndicator::PlaceOwnMark() {
  constexpr float Height = 0.15f;    // above the ground, or it would sink into slopes
  constexpr float SightLength = 25;  // no cover is higher
  constexpr float NearCamera = 6;
  Vector3 place = Target()->Position() + Target()->Up() * Height;
  // Under a bridge only the mark tells where the car is: it comes so near to the camera that nothing hides it.
  const Transform& eye = GetCamera()->GetTransform();
  const Ray sight{Target()->Position() + Vector3::Up, -eye.Forward(), SightLength, PhysicsUtility::GroundMask()};
  RayHit cover;
  if (GetApp().Part<Physics>().Raycast(sight, cover)) {
    place -= eye.Forward() * (Dot(place - eye.Position(), eye.Forward()) - NearCamera);
  }
  _ownMark->SetPosition(place);
  _ownMark->SetRotation(Target()->Rotation());
  _ownMark->SetLocalScale(Vector3::One / _indicator->LocalScale().x);
}

void ScoreIndicator::OnDisable() {
  Tweens& tweens = GetApp().Part<Tweens>();
  tweens.Kill(&_lifeBar->GetTransform());
  tweens.Kill(&_armorBar->GetTransform());
}
