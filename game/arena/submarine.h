// Equipment of a submarine: where other cars sink, it dives, and shoots out of the water at an exit. Its own peer
// chooses the exit and reserves it for a moment.
#pragma once

#include <limits>
#include <string>

#include "game/arena/indicators/time_indicator.h"
#include "game/effects/particle_map.h"

struct NetworkMessageInfo;

// Where submarines surface.
class SubmarineExit : public Component {
 public:
  static void Describe(Description& d);
  float ExitSpeed() const { return _exitSpeed; }  // metres per second, forward
  float ExitTime() const { return _exitTime; }    // seconds, until it drives by itself
  Transform& ParticleTransform() const;           // where it splashes

 private:
  float _exitSpeed = 10;
  float _exitTime = 1;
  Ref<Transform> _particleTransform;
};

// Submarines that dive near it surface at its exit.
class SubmarineEntry : public Component {
 public:
  static void Describe(Description& d);
  ::SubmarineExit* SubmarineExit() const { return _subMarineExit.Get(); }

 private:
  Ref<::SubmarineExit> _subMarineExit;
};

class SubmarineEmerge final : public TimeIndicator {
 public:
  static constexpr const char* SUBMARINE_EMERGE_EXITS = "SubEE_";
  static void Describe(Description& d);

  static void RefreshSubmarineEntryAndExit();  // call when a room begins
  static bool HasSubmarineEmergeExit();        // the level has entries and exits

  bool InEmerge() const { return _inEmerge; }
  bool CanSubmerge() const;
  void Emerge();  // call when the car got into water
  void RPCEmerge(int index, const NetworkMessageInfo& info);

  float Progress() const override;
  void OnDestroy() override;

 private:
  Routine Dive();
  Routine EmergeFrom(int index);
  bool HasComeUp() const;
  void CancelDive();
  void Stop();
  void PlaceAt(const ::SubmarineExit& exit) const;
  bool HasTeleportActive() const;

  // The room's properties hold the time at which each exit was taken.
  int GetAvailableEmergeExit(const Vector3& position) const;
  static bool IsExitAvailable(int index);
  static void WriteExit(int index, double time);

  float _subMergeTime = 0.5f;       // seconds under water
  float _emergeWaitingTime = 0.5f;  // then at the exit
  ParticleMap _emergeParticle;
  float _coolDown = 20;

  bool _inEmerge = false;
  int _currentExitIndex = -1;
  double _lastUseTime = -std::numeric_limits<double>::infinity(), _cameUpAt = _lastUseTime;
};
