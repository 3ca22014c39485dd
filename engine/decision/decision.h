// How bots decide. A brain is an object with a DecisionComponent and a ContextFactory; each child object is one thing
// to do, with considerations that score it and actions that do it:
//
//   { "components": [
//       { "type": "EnemyContexts" },
//       { "type": "DecisionComponent", "selector": { "kind": "Tournament", "size": 3 },
//         "trigger": { "kind": "Interval", "seconds": 0.5 } }],
//     "children": [
//       { "name": "shoot", "components": [{ "type": "IsNear" }, { "type": "IsAhead" }, { "type": "Fire" }] },
//       { "name": "flee", "components": [{ "type": "IsWeak" }, { "type": "TurnAway" }] }] }
//
// Each decision scores every child for every context with the product of its considerations, picks one pair, and has
// the actions of that child perform with that context.
#pragma once

#include <string>
#include <vector>

#include "engine/decision/selector.h"
#include "engine/object/component.h"

// What a decision is about: one enemy, say. Considerations may leave in it what they found, for the actions.
class DecisionContext {
 public:
  virtual ~DecisionContext() = default;
};

class Consideration : public Component {
 public:
  // 0 rules the child out for that context: what stands behind is not asked then.
  virtual float MakeConsideration(DecisionContext& context) = 0;
  // Whether it scores each context by itself. If not, a decision asks it once for all, and again for the one picked, so
  // that it may leave there what it found.
  virtual bool ComparesContexts() const { return true; }
};

class Action : public Component {
 public:
  virtual void Perform(DecisionContext& context) = 0;
};

class ContextFactory : public Component {
 public:
  // Good until the next call: list and contexts are refilled, not made anew.
  virtual const std::vector<DecisionContext*>& AllContexts() = 0;
};

// When a brain decides, in its frame call.
struct DecisionTrigger {
  enum class Kind {
    EveryFrame,
    Interval,  // of game time
    Enabled,   // once whenever the brain is enabled
    Sliced     // brains of one bin take turns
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
    SceneObject* object;                            // a child; one that is switched off scores 0
    std::vector<Consideration*> common, comparing;  // by whether they compare contexts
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
  float _persistence = 1;  // what it did last counts so many times as much, for the same context
  double _dueAt = 0;       // game time of the next decision by interval
  bool _hasDecided = false;
  int _turnIn = -1;  // the latest frame in which its bin let it decide

  std::vector<Choice> _choices;
  std::vector<float> _scores;  // context by context, in each all choices
  const SceneObject* _lastChoice = nullptr;
  const DecisionContext* _lastContext = nullptr;
  bool _choicesAreKnown = false;
};
