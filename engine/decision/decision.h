// Utility AI: considerations score what a bot can do. A brain is an object with a DecisionComponent and a
// ContextFactory. Each child object is one choice, with considerations that score it and actions that carry it out:
//
//   { "components": [
//       { "type": "EnemyContexts" },
//       { "type": "DecisionComponent", "selector": { "kind": "Tournament", "size": 3 },
//         "trigger": { "kind": "Interval", "seconds": 0.5 } }],
//     "children": [
//       { "name": "shoot", "components": [{ "type": "IsNear" }, { "type": "IsAhead" }, { "type": "Fire" }] },
//       { "name": "flee", "components": [{ "type": "IsWeak" }, { "type": "TurnAway" }] }] }
//
// Each decision scores every child for every context by the product of its considerations, picks one pair, and performs
// the actions of that child with that context.
#pragma once

#include <string>
#include <vector>

#include "engine/decision/selector.h"
#include "engine/object/component.h"

// The subject of a decision, for example one enemy. Considerations may store results in it for the actions.
class DecisionContext {
 public:
  virtual ~DecisionContext() = default;
};

class Consideration : public Component {
 public:
  // Returns the score. 0 rules the child out for that context, and skips its remaining considerations.
  virtual float MakeConsideration(DecisionContext& context) = 0;
  // Whether the score depends on the context. If not, it is computed only once per decision, and again for the picked
  // context, so that it may store results there.
  virtual bool ComparesContexts() const { return true; }
};

class Action : public Component {
 public:
  virtual void Perform(DecisionContext& context) = 0;
};

class ContextFactory : public Component {
 public:
  // Valid until the next call, which reuses the list and the contexts.
  virtual const std::vector<DecisionContext*>& AllContexts() = 0;
};

// When a brain decides.
struct DecisionTrigger {
  enum class Kind {
    EveryFrame,
    Interval,  // of game time
    Enabled,   // once, each time the brain is enabled
    Sliced     // brains of one bin take turns (time slicing)
  };
  static void Describe(Description& d);

  Kind kind = Kind::EveryFrame;
  float seconds = 1;  // of an interval
  std::string bin;
  int decisionsPerFrame = 1;  // of the whole bin
};

const EnumMembers& MembersOf(DecisionTrigger::Kind);

class DecisionComponent : public Component {
 public:
  static void Describe(Description& d);

  void OnEnable() override;
  void OnFrame() override;
  void OnDisable() override;
  void OnChildrenChanged() override { _choicesAreKnown = false; }

 private:
  struct Bins;
  struct Choice {
    SceneObject* object;                            // a child; inactive ones score 0
    std::vector<Consideration*> common, comparing;  // by Consideration::ComparesContexts
    std::vector<Action*> actions;
    float commonScore = 0;  // in this decision
  };
  bool IsDue();
  bool HasTurn();
  void Decide();
  void FindChoices();
  float Score(const Choice& choice, DecisionContext& context) const;
  static float Multiply(float score, const Choice& choice, const std::vector<Consideration*>& considerations,
                        DecisionContext& context);

  Selector _selector;
  DecisionTrigger _trigger;
  float _persistence = 1;  // factor for the score of the last choice, if the context is the same
  double _dueAt = 0;       // game time of the next decision by interval
  bool _hasDecided = false;
  int _turnIn = -1;  // the last frame in which it had its turn

  std::vector<Choice> _choices;
  std::vector<float> _scores;  // for each context, the scores of all choices
  const SceneObject* _lastChoice = nullptr;
  const DecisionContext* _lastContext = nullptr;
  bool _choicesAreKnown = false;
};
