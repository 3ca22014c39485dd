// Keys of the table that tells other peers of a shot. All versions of the game share them. The time of the shot is that
// of the message.
#pragma once

#include <cstdint>

struct Shot {
  // All shots.
  static constexpr uint8_t KEY_PROJECTILE = 0;  // byte: its index in the library
  static constexpr uint8_t KEY_ORIGIN = 1;      // position

  // Weapons that each peer creates and moves itself.
  static constexpr uint8_t KEY_OWNER = 3;  // int: view ID of the vehicle that fired

  // Persistent weapons, which the master client creates for the room. It removes the first two keys.
  static constexpr uint8_t KEY_ROOM_OWNER = 2;  // int
  static constexpr uint8_t KEY_TIME_LEFT = 3;   // float: seconds; 0: the weapon's usual time

  // Projectiles of cancelled power-ups that are not persistent.
  static constexpr uint8_t KEY_TOGGLE_OWNER = 2;     // int
  static constexpr uint8_t KEY_TOGGLE_VELOCITY = 3;  // of the vehicle

  // Depending on the weapon.
  static constexpr uint8_t KEY_VELOCITY = 20;                 // of the vehicle
  static constexpr uint8_t KEY_FORWARD = 30;                  // direction
  static constexpr uint8_t KEY_TARGET = 40;                   // int: view ID of a vehicle, -1 for none
  static constexpr uint8_t KEY_POSITION = 50;                 // target position
  static constexpr uint8_t KEY_INDEX = 60;                    // int: index of the volley
  static constexpr uint8_t KEY_POWERUPTYPE = 100;             // PowerupType that fired
  static constexpr const char* CALLBACK_ID_KEY = "SWPCBKEY";  // int: bit mask of the weapon's modifiers that apply
};
