// Measures the value of each kind of power-up in a controlled trial. Boxes give all kinds with equal probability, and
// sometimes a dummy that never fires. For some time after a car has taken one, this records all damage that it does,
// and how its own health changes. The value of a kind is the difference to cars of the same health with a dummy.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "game/core/powerup_type.h"

class Car;

class PowerupTrial {
 public:
  explicit PowerupTrial(std::string kinds) : _kindsTried(std::move(kinds)) {}  // their names, or "all"
  void Look(Car& car, double now);                                             // after each frame
  void NoteHarm(int dealer, const std::string& weapon, double damage, double now);
  void NoteHealth(int view, int change, double now);
  void NoteCrowns(int view, int crowns, double now);
  void EndMatch(double now);
  void Print() const;

 private:
  static constexpr int HealthSteps = 5;
  struct Average {
    void Add(double value);
    double Mean() const { return sum / count; }
    double Error() const;  // of the mean
    double count = 0, sum = 0, squares = 0;
  };
  struct Trend {
    void Add(double x, double y);
    double Slope() const;
    double count = 0, x = 0, y = 0, xx = 0, xy = 0;
  };
  struct Results {
    Average worth, harm, crowns, holdTime;
    std::array<int, HealthSteps> healths{};
  };
  struct Run {  // of one power-up
    int view = -1;
    int held = 0;  // instance id of the power-up
    PowerupType kind = PowerupType::None;
    int healthStep = 0;
    double begunAt = 0, firedAt = 0;
    double dummyTime = 0;  // how long a dummy is held
    double harm = 0;
    int health = 0, crowns = 0;
  };
  Run& Begin(Car& car, double now);
  template <class F>
  void ForRunsOf(int view, double now, F change);
  void PrintKind(const std::string& name, const Results& results) const;

  PowerupType AnyKind(const Car& car) const;

  std::string _kindsTried;
  std::vector<Run> _runs;  // of the current match
  std::array<Results, HealthSteps> _dummies;
  Trend _waiting;  // the dummies' value over the time for which they block other power-ups
  std::map<PowerupType, Results> _kinds;
};
