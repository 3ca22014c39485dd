// A walled ring with drawbridges. When enough cars have driven in, the bridges go up, and the cars inside fight until
// few are left or time runs out. The master client decides each step.
#pragma once

#include "engine/time/ease.h"
#include "game/arena/area.h"
#include "game/arena/room_property_updater.h"

class AnimationClip;
class Car;
class ClipPlayer;
class Description;
class Label;

class BattleArena : public AbstractRoomPropertyUpdater {
 public:
  enum class State : uint8_t { Ready = 0, Closing = 2, Battle = 3, Opening = 5 };

  static void Describe(Description& d);
  State CurrentState() const { return _currentState; }
  Car* GetLocalPlayer() const;  // null if the player is not inside

  void OnJoinedRoom() override;
  void OnRoomPropertiesChanged(const Table& changed) override;
  void OnLeftRoom(bool switchingToSinglePlayer) override;
  void OnFrame() override;

 private:
  std::string UID();
  std::string UIDTimer();
  Table Stamped(State state);
  void Change(State from, State to);  // compare-and-swap: only if the room is still in the state `from`
  void SetCurrentState(State state);
  void DecideAsMaster();
  std::vector<Car*> CarsIn(const Area& area) const;

  // elapsed: seconds since the room took the state; the animation starts that much later.
  Routine Close(double elapsed);
  Routine Open(double elapsed);
  void Show(const Ref<AnimationClip>& clip, double elapsed);
  void PlaySound(const char* sound) const;
  void EndMusic();
  void ShowBanner(const Car& player);
  void LockCamera();
  void ReleaseCamera();

  // The banner with the names of the fighters.
  Ref<Label> _leftUserName, _rightUserName;
  Ref<SceneObject> _ui;
  Ref<SceneObject> _readyVisual;
  bool _lockCamera = true;
  float _cameraZoomOutAmount = 4;
  Ease _cameraEaseIn = Ease::InOutQuad, _cameraEaseOut = Ease::InOutQuad;
  int _vehiclesNeededToLock = 2;
  int _minVehiclesNeededToUnlock = 1;
  Ref<ClipPlayer> _animation;
  Ref<AnimationClip> _openAnimation, _closeAnimation;
  Area _enterBounds, _battleBounds;  // relative to its place
  float _coolDownTime = 5;           // seconds from the bridges' opening to the next fight
  Ref<Transform> _focusPosition;     // where the camera looks during a fight
  float _maxBattleTime = 10;         // seconds

  State _currentState = State::Ready;
  double _lastTimeStamp = 0;
  double _lastChange = 0;  // real time of this peer's last request to change the state
  Ref<AnimationClip> _shownClip;
  bool _hasMusic = false;  // the fight's music is playing
};

const EnumMembers& MembersOf(BattleArena::State);
