// Small records and enums of the saved player state. Their names and numbers stand in saved texts.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/network/relay_settings.h"
#include "game/core/powerup_type.h"

class Description;

enum class RateMyAppStatus { NotReadyToRate, ReadyToRate, AppRated, RefusedToRate, RemindMeLater };
enum class AdaptableSectionTutorialProgress { Start, FirstMatchFinished, Finished };
enum class PayerType { NonPayer, PayerA, PayerB };
enum class LimitTimeOfferType { GemPack, VehicleEpic, VehicleLegendary, NoOffer };
enum class CloudSavingType { None, GooglePlay, GameCenter, Facebook };
enum class NotificationType { Mission, FreeGift, Undefined };
const EnumMembers& MembersOf(RateMyAppStatus);
const EnumMembers& MembersOf(AdaptableSectionTutorialProgress);
const EnumMembers& MembersOf(PayerType);
const EnumMembers& MembersOf(LimitTimeOfferType);
const EnumMembers& MembersOf(CloudSavingType);
const EnumMembers& MembersOf(NotificationType);

struct OwnedVehicle {
  static void Describe(Description& d);
  std::string name;
  int numberCollected = 1;  // copies, which determine its level
  uint8_t skin = 0;
};

// The player's score in one region of the network.
struct LeaderboardEntry {
  static void Describe(Description& d);
  CloudRegionCode cloudRegionCode{};
  int realtimeLeaderboardScore = 0;
  int64_t realtimeLeaderboardTimeSubmitTime = 0;
};

struct RoomConfigEntry {
  static void Describe(Description& d);
  std::string mapName;
  int playerCount = 0;
};

// The modifiers that the player has chosen for a kind of power-up.
struct PowerupCustomisationEntry {
  static void Describe(Description& d);
  void ReplaceConfiguration(int oldValue, int newValue);  // only if the old one is chosen, and the new one is not

  PowerupType powerupType = PowerupType::Boost;
  std::vector<int> configurationIndex;
};

// A reminder for the time when the game is closed. It is kept in the saved state, and handed to the device when the
// game leaves the foreground.
struct SerializableNotification {
  static void Describe(Description& d);
  bool Send(double currentTimeUTC);  // returns false if its time has passed
  void Cancel();
  std::string ToString() const;

  std::string header, message;
  int64_t fireDateEpochSeconds = 0;
  NotificationType notificationType = NotificationType::Undefined;
  bool sent = false;
  std::string notificationUUID;  // given by the platform when it was scheduled
  std::string id;
  int badgeCount = 0;
};
