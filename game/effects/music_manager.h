// The game's music: tracks that follow each other on the beat. A component beside the AudioManager, which queues them.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/object/component.h"
#include "engine/object/enum.h"

class AudioClip;
class Description;

class MusicManager : public Component {
 public:
  enum class MusicClip {
    MenuIntro = 0,
    MenuLoop = 2,
    MenuOutro = 3,
    MenuOutroHidden = 4,
    RoomIntro = 5,
    RoomIntroDesert = 6,
    RoomIntroMoon = 7,
    RoomIntroGorge = 8,
    RoomIntroChina = 9,
    RoomIntroJungle = 10,
    RoomIntroWaterpark = 11,
    RoomIntroCastle = 12,
    RoomBattleCastle = 13,
    RoomBattleCastleEnd = 14,
    RoomIntroVoxel = 15,
    None = 16
  };
  // When a queued track begins.
  enum class Sync { Empty, NextBeat, NextBar, AtEnd };

  static void Describe(Description& d);

  MusicClip CurrentClip() const { return currentClip; }  // None before the first

  // The tracks to unload go once the queued one has begun.
  void QueueMusic(MusicClip clipID, Sync sync, std::vector<MusicClip> clipsToUnload = {});
  void QueueMenuMusic();
  void QueueRoomOutro();
  void QueueRoomOutroHidden();
  void QueueIntroMusic(MusicClip clip);

  // Calls back with none when the content lacks it.
  void LoadAsync(const std::string& fileName, std::function<void(Ref<AudioClip>)> onComplete);
  void StartMetronome();

 private:
  MusicClip currentClip = MusicClip::None;
};

const EnumMembers& MembersOf(MusicManager::MusicClip);
const EnumMembers& MembersOf(MusicManager::Sync);
