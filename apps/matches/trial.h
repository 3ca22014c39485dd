// What is each kind of power-up worth? Boxes hold all kinds alike, and some a dummy that never fires. For a while after
// it took one, a car is watched: what it takes from the others, by whatever means, and what it loses and regains
// itself. A kind is worth what those who had it did better than those with a dummy who had been as healthy.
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
    int held = 0;  // the instance
    PowerupType kind = PowerupType::None;
    int healthStep = 0;
    double begunAt = 0, firedAt = 0;
    double dummyTime = 0;  // for which it is held
    double harm = 0;
    int health = 0, crowns = 0;
  };
  Run& Begin(Car& car, double now);
  template <class F>
  void ForRunsOf(int view, double now, F change);
  void PrintKind(const std::string& name, const Results& results) const;

  PowerupType AnyKind(const Car& car) const;

  std::string _kindsTried;
  std::vector<Run> _runs;  // of the present match
  std::array<Results, HealthSteps> _dummies;
  Trend _waiting;  // of the dummies' worth by the time for which they are held: who holds one gets nothing else
  std::map<PowerupType, Results> _kinds;
};
