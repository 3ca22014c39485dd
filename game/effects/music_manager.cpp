#include "game/effects/music_manager.h"

#include "engine/object/describe.h"

REGISTER_TYPE(MusicManager)

void MusicManager::Describe(Description&) {}

const EnumMembers& MembersOf(MusicManager::MusicClip) {
  static const EnumMembers members{{"MenuIntro", 0},           {"MenuLoop", 2},
                                   {"MenuOutro", 3},           {"MenuOutroHidden", 4},
                                   {"RoomIntro", 5},           {"RoomIntroDesert", 6},
                                   {"RoomIntroMoon", 7},       {"RoomIntroGorge", 8},
                                   {"RoomIntroChina", 9},      {"RoomIntroJungle", 10},
                                   {"RoomIntroWaterpark", 11}, {"RoomIntroCastle", 12},
                                   {"RoomBattleCastle", 13},   {"RoomBattleCastleEnd", 14},
                                   {"RoomIntroVoxel", 15},     {"None", 16}};
  return members;
}

const EnumMembers& MembersOf(MusicManager::Sync) {
  static const EnumMembers members{{"Empty", 0}, {"NextBeat", 1}, {"NextBar", 2}, {"AtEnd", 3}};
  return members;
}

void MusicManager::QueueMusic(MusicClip, Sync, std::vector<MusicClip>) {}
void MusicManager::QueueMenuMusic() {}
void MusicManager::QueueRoomOutro() {}
void MusicManager::QueueRoomOutroHidden() {}
void MusicManager::QueueIntroMusic(MusicClip) {}
void MusicManager::LoadAsync(const std::string&, std::function<void(Ref<AudioClip>)>) {}
void MusicManager::StartMetronome() {}
