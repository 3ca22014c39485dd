#include "game/profile/saved_records.h"

#include <algorithm>

#include "engine/object/describe.h"

const EnumMembers& MembersOf(RateMyAppStatus) {
  static const EnumMembers members{
      {"NotReadyToRate", 0}, {"ReadyToRate", 1}, {"AppRated", 2}, {"RefusedToRate", 3}, {"RemindMeLater", 4}};
  return members;
}

const EnumMembers& MembersOf(AdaptableSectionTutorialProgress) {
  static const EnumMembers members{{"Start", 0}, {"FirstMatchFinished", 1}, {"Finished", 2}};
  return members;
}

const EnumMembers& MembersOf(PayerType) {
  static const EnumMembers members{{"NonPayer", 0}, {"PayerA", 1}, {"PayerB", 2}};
  return members;
}

const EnumMembers& MembersOf(LimitTimeOfferType) {
  static const EnumMembers members{{"GemPack", 0}, {"VehicleEpic", 1}, {"VehicleLegendary", 2}, {"NoOffer", 3}};
  return members;
}

const EnumMembers& MembersOf(CloudSavingType) {
  static const EnumMembers members{{"None", 0}, {"GooglePlay", 1}, {"GameCenter", 2}, {"Facebook", 3}};
  return members;
}

const EnumMembers& MembersOf(NotificationType) {
  static const EnumMembers members{{"Mission", 0}, {"FreeGift", 1}, {"Undefined", 2}};
  return members;
}

void OwnedVehicle::Describe(Description& d) {
  using S = OwnedVehicle;
  FIELDS(d, S, name, numberCollected, skin);
}

void LeaderboardEntry::Describe(Description& d) {
  using S = LeaderboardEntry;
  FIELDS(d, S, cloudRegionCode, realtimeLeaderboardScore, realtimeLeaderboardTimeSubmitTime);
}

void RoomConfigEntry::Describe(Description& d) {
  using S = RoomConfigEntry;
  FIELDS(d, S, mapName, playerCount);
}

void PowerupCustomisationEntry::Describe(Description& d) {
  using S = PowerupCustomisationEntry;
  FIELDS(d, S, powerupType, configurationIndex);
}

void PowerupCustomisationEntry::ReplaceConfiguration(int oldValue, int newValue) {
  auto& chosen = configurationIndex;
  const auto old = std::find(chosen.rbegin(), chosen.rend(), oldValue);
  if (old != chosen.rend() && std::find(chosen.begin(), chosen.end(), newValue) == chosen.end()) *old = newValue;
}

void SerializableNotification::Describe(Description& d) {
  using S = SerializableNotification;
  FIELDS(d, S, header, message, fireDateEpochSeconds, notificationType, sent, notificationUUID, id, badgeCount);
}
