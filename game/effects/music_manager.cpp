#include "game/effects/music_manager.h"

#include <algorithm>
#include <array>

#include "engine/audio/audio.h"
#include "engine/audio/audio_source.h"
#include "engine/content/assets.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "game/core/frame_task_runner.h"
#include "game/core/string_extensions.h"
#include "game/core/utils.h"

REGISTER_TYPE(MusicManager)

namespace {

constexpr float TimeOffset = 0.1f;  // seconds by which a beat is scheduled ahead
constexpr int BeatsOfBar = 4;
constexpr const char* Folder = "Music/";
constexpr const char* UnloadId = "CLEAR_AUDIOCLIPS";

template <class T>
bool Contains(const T& list, MusicManager::MusicClip clip) {
  return std::find(list.begin(), list.end(), clip) != list.end();
}

}  // namespace

const EnumMembers& MembersOf(MusicManager::Sync) {
  static const EnumMembers members{{"Empty", 0}, {"NextBeat", 1}, {"NextBar", 2}, {"AtEnd", 3}};
  return members;
}

void MusicManager::MusicTrackInfo::Describe(Description& d) {
  FIELDS(d, MusicTrackInfo, fileName, targetAudioSource, clipID);
}

void MusicManager::Describe(Description& d) { FIELDS(d, MusicManager, _defaultAudioSource, _musicTrackInfo, bpm); }

void MusicManager::OnCreate() {
  for (MusicTrackInfo& track : _musicTrackInfo) {
    if (!track.targetAudioSource) track.targetAudioSource = _defaultAudioSource;
  }
}

MusicManager::MusicTrackInfo* MusicManager::Find(MusicClip clip) {
  for (MusicTrackInfo& track : _musicTrackInfo) {
    if (track.clipID == clip) return &track;
  }
  return nullptr;
}

// ---- Loading

void MusicManager::OnStart() { Start(Open()); }

// Loads the menu's music before the first beat.
Routine MusicManager::Open() {
  co_await Seconds(0.5);
  auto keep = [this](const Ref<AudioClip>& clip) { Keep(clip); };
  for (const char* name : {"MusicMenuIntro", "MusicMenuLoop"}) co_await Load(std::string(Folder) + name, keep);
  StartMetronome();
}

void MusicManager::LoadAsync(const std::string& fileName, std::function<void(Ref<AudioClip>)> onComplete) {
  FrameTaskRunner::RunOnce(Load(fileName, std::move(onComplete)), this);
}

Routine MusicManager::Load(std::string fileName, std::function<void(Ref<AudioClip>)> onComplete) {
  const Ref<AudioClip> clip = GetApp().Part<Assets>().Load<AudioClip>(fileName);
  if (clip) clip->Load();
  auto isOver = [clip] { return !clip || clip->IsLoaded(); };
  co_await Until(isOver);
  onComplete(clip);
}

Ref<AudioClip> MusicManager::FindLoaded(const std::string& fileName) const {
  for (const Ref<AudioClip>& clip : _loadedClips) {
    if (clip && FastCompare(clip->Name(), fileName)) return clip;
  }
  return nullptr;
}

void MusicManager::Keep(const Ref<AudioClip>& clip) {
  if (clip && !FindLoaded(clip->Name())) _loadedClips.push_back(clip);
}

void MusicManager::UnloadClips() {
  std::vector<MusicClip> kept;
  for (MusicClip id : std::exchange(_clipsToUnload, {})) {
    // The switch may be late: tracks that are playing or queued are kept until the next time.
    if (id == currentClip || id == nextClip) {
      kept.push_back(id);
    } else if (MusicTrackInfo* track = Find(id)) {
      const Ref<AudioClip> clip = FindLoaded(track->fileName);
      if (!clip) continue;
      clip->Unload();
      std::erase(_loadedClips, clip);
    }
  }
  _clipsToUnload = std::move(kept);
}

// ---- Queueing

void MusicManager::QueueMenuMusic() { QueueAlone(MusicClip::MenuIntro, Sync::NextBeat, {MusicClip::MenuLoop}); }

void MusicManager::QueueRoomOutro() {
  QueueAlone(MusicClip::MenuOutro, Sync::NextBeat, {MusicClip::MenuIntro, MusicClip::MenuLoop});
}

void MusicManager::QueueRoomOutroHidden() {
  QueueAlone(MusicClip::MenuOutroHidden, Sync::NextBeat, {MusicClip::MenuIntro, MusicClip::MenuLoop});
}

void MusicManager::QueueIntroMusic(MusicClip clip) { QueueAlone(clip, Sync::NextBar, {MusicClip::MenuOutro}); }

void MusicManager::QueueAlone(MusicClip clip, Sync sync, std::initializer_list<MusicClip> kept) {
  std::vector<MusicClip> others;
  for (const MusicTrackInfo& track : _musicTrackInfo) {
    if (track.clipID != clip && !Contains(kept, track.clipID)) others.push_back(track.clipID);
  }
  QueueMusic(clip, sync, others);
}

void MusicManager::QueueMusic(MusicClip clipID, Sync sync, const std::vector<MusicClip>& clipsToUnload) {
  if (clipID == MusicClip::None) {
    return GetApp().log.Warning("Queue Music target audio source is null", GetObject().Name());
  }
  MusicTrackInfo* track = Find(clipID);
  if (!track) return GetApp().log.Error("there is no music called " + NameOf(clipID), GetObject().Name());
  _clipsToUnload.insert(_clipsToUnload.end(), clipsToUnload.begin(), clipsToUnload.end());
  std::erase(_clipsToUnload, clipID);

  if (!track->fileName.empty() && !FindLoaded(track->fileName)) {
    ++_clipsLoading;
    LoadAsync(Folder + track->fileName, [this](const Ref<AudioClip>& clip) {
      --_clipsLoading;
      Keep(clip);
    });
  }
  if (clipID == currentClip) return;

  nextClip = clipID;
  currentSync = sync;
  auto& tweens = GetApp().Part<Tweens>();
  tweens.Kill(UnloadId);
  TweenSequence sequence = tweens.Sequence(UnloadId);
  Utils::AppendIntervalCallback(sequence, UnloadDelay(sync), {this, &MusicManager::UnloadClips});
}

// Seconds until the queued track has started.
float MusicManager::UnloadDelay(Sync sync) {
  const float beat = 60 / bpm;
  if (sync == Sync::Empty) return 0;
  if (sync == Sync::NextBeat) return beat;
  if (sync == Sync::NextBar) return BeatsOfBar * beat;
  MusicTrackInfo* track = Find(currentClip);
  const Ref<AudioClip> clip = track ? track->targetAudioSource->Clip() : nullptr;
  return clip ? static_cast<float>(clip->Length()) / SampleBuffer::Rate : 4;
}

// ---- The beat

void MusicManager::StartMetronome() {
  tickLength = 60 / bpm;
  nextBeat = GetApp().Part<Audio>().Time() + TimeOffset;
  isRunning = true;
}

void MusicManager::OnStep() {
  if (!isRunning || nextBeat > GetApp().Part<Audio>().Time() + TimeOffset) return;
  beatCounter = beatCounter % BeatsOfBar + 1;
  if (currentSync != Sync::Empty && _clipsLoading == 0 && IsDue()) {
    if (currentSync != Sync::NextBar) beatCounter = 1;
    lastSampleTime = -1;
    PlayClip(nextClip, nextBeat);
  }
  nextBeat += tickLength;
}

// Whether the queued track starts on the next beat.
bool MusicManager::IsDue() {
  bool isAtEnd = true;
  if (MusicTrackInfo* track = Find(currentClip)) {
    const AudioSource& source = *track->targetAudioSource;
    const int64_t position = source.Position();
    const bool hasWrapped = lastSampleTime > position;
    if (hasWrapped) GetApp().log.Warning("TRACK WAS LOOPED", GetObject().Name());
    lastSampleTime = position;
    // Computes the track's position on that beat, however late this step is.
    const double ahead = nextBeat - GetApp().Part<Audio>().Time();
    const int64_t length = source.Clip() ? source.Clip()->Length() : 0;
    isAtEnd = hasWrapped || static_cast<double>(position) + (ahead + tickLength / 2) * SampleBuffer::Rate >= length;
  }
  if (currentSync == Sync::NextBar) return beatCounter == 1;
  return currentSync == Sync::NextBeat || isAtEnd;
}

void MusicManager::PlayClip(MusicClip clip, double atTime) {
  MusicTrackInfo* former = Find(currentClip);
  if (former && clip != currentClip) former->targetAudioSource->EndAt(atTime);
  currentClip = clip;
  nextClip = MusicClip::None;
  currentSync = Sync::Empty;
  const MusicTrackInfo& track = *Find(clip);
  track.targetAudioSource->SetClip(FindLoaded(track.fileName));
  track.targetAudioSource->PlayAt(atTime);

  const bool leadsToMenu =
      Contains(std::array{MusicClip::MenuIntro, MusicClip::MenuOutro, MusicClip::MenuOutroHidden}, clip);
  if (leadsToMenu) QueueMusic(MusicClip::MenuLoop, Sync::AtEnd);
  if (clip == MusicClip::RoomBattleCastleEnd) QueueMusic(MusicClip::RoomIntroCastle, Sync::AtEnd);
}
