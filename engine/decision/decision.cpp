#include "engine/decision/decision.h"

#include <algorithm>
#include <map>

#include "engine/object/app.h"
#include "engine/object/describe.h"

// Brains that take turns, the next one first.
struct DecisionComponent::Bins {
  struct Bin {
    std::vector<Ref<DecisionComponent>> waiting;
    int frame = -1;  // the last frame for which turns were given
  };
  explicit Bins(App&) {}
  std::map<std::string, Bin> bins;
};

REGISTER_TYPE(DecisionComponent)

void DecisionComponent::Describe(Description& d) {
  d.Field("selector", &DecisionComponent::_selector).Field("trigger", &DecisionComponent::_trigger);
  d.Field("persistence", &DecisionComponent::_persistence);
}

void DecisionTrigger::Describe(Description& d) { FIELDS(d, DecisionTrigger, kind, seconds, bin, decisionsPerFrame); }

const EnumMembers& MembersOf(DecisionTrigger::Kind) {
  static const EnumMembers members{{"EveryFrame", 0}, {"Interval", 1}, {"Enabled", 2}, {"Sliced", 3}};
  return members;
}

// ---- Triggers

void DecisionComponent::OnEnable() {
  _choicesAreKnown = _hasDecided = false;
  _dueAt = GetApp().clock.Now();
  if (_trigger.kind == DecisionTrigger::Kind::Sliced) {
    GetApp().Part<Bins>().bins[_trigger.bin].waiting.push_back(this);
  }
}

void DecisionComponent::OnDisable() {
  if (_trigger.kind == DecisionTrigger::Kind::Sliced) {
    std::erase(GetApp().Part<Bins>().bins[_trigger.bin].waiting, Ref(this));
  }
}

void DecisionComponent::OnFrame() {
  if (!IsDue()) return;
  _hasDecided = true;
  Decide();
}

bool DecisionComponent::IsDue() {
  const double now = GetApp().clock.Now();
  switch (_trigger.kind) {
    case DecisionTrigger::Kind::Interval:
      if (now < _dueAt - Clock::Tolerance) return false;
      _dueAt = std::max(_dueAt + _trigger.seconds, now);
      return true;
    case DecisionTrigger::Kind::Enabled:
      return !_hasDecided;
    case DecisionTrigger::Kind::Sliced:
      return HasTurn();
    default:
      return true;
  }
}

// The first brain of a bin that asks in a frame assigns the turns of all.
bool DecisionComponent::HasTurn() {
  const int frame = GetApp().clock.FrameCount();
  auto& bin = GetApp().Part<Bins>().bins[_trigger.bin];
  if (std::exchange(bin.frame, frame) != frame) {
    const int turns = std::clamp(_trigger.decisionsPerFrame, 0, static_cast<int>(bin.waiting.size()));
    for (int i = 0; i < turns; ++i) bin.waiting[i]->_turnIn = frame;
    std::rotate(bin.waiting.begin(), bin.waiting.begin() + turns, bin.waiting.end());
  }
  return _turnIn == frame;
}

// ---- Decisions

void DecisionComponent::Decide() {
  auto* factory = GetObject().Find<ContextFactory>();
  if (!factory) return;
  if (!_choicesAreKnown) FindChoices();
  const std::vector<DecisionContext*>& contexts = factory->AllContexts();
  if (contexts.empty()) return;
  for (Choice& choice : _choices) {
    choice.commonScore = choice.object->IsActive() ? Multiply(1, choice, choice.common, *contexts[0]) : 0;
  }
  _scores.clear();
  for (DecisionContext* context : contexts) {
    for (const Choice& choice : _choices) _scores.push_back(Score(choice, *context));
  }
  const int picked = _selector.Pick(_scores, GetApp().random);
  if (picked < 0) return;
  const int count = static_cast<int>(_choices.size());
  const Choice& choice = _choices[picked % count];
  DecisionContext& context = *contexts[picked / count];
  if (&context != contexts[0]) Multiply(1, choice, choice.common, context);
  _lastContext = &context;
  _lastChoice = choice.object;
  for (Action* action : choice.actions) {
    if (!action->IsGone()) action->Guard([&] { action->Perform(context); });
  }
}

void DecisionComponent::FindChoices() {
  _choicesAreKnown = true;
  _choices.clear();
  for (SceneObject* child : GetObject().Children()) {
    Choice choice{child, {}, {}, child->FindAll<Action>()};
    for (Consideration* one : child->FindAll<Consideration>()) {
      (one->ComparesContexts() ? choice.comparing : choice.common).push_back(one);
    }
    if (!choice.actions.empty()) _choices.push_back(std::move(choice));
  }
}

float DecisionComponent::Score(const Choice& choice, DecisionContext& context) const {
  const bool isSame = choice.object == _lastChoice && &context == _lastContext;
  return Multiply(choice.commonScore * (isSame ? _persistence : 1), choice, choice.comparing, context);
}

float DecisionComponent::Multiply(float score, const Choice& choice, const std::vector<Consideration*>& considerations,
                                  DecisionContext& context) {
  if (score == 0 || considerations.empty()) return score;
  float product = 0;  // also if a consideration throws
  choice.actions.front()->Guard([&] {
    for (Consideration* consideration : considerations) {
      score *= consideration->MakeConsideration(context);
      if (score == 0) return;
    }
    product = score;
  });
  return product;
}
