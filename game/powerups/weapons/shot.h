// What one peer tells the others of a shot: a table under these numbers, which all versions of the game share. When it
// was fired, the message itself tells.
#pragma once

#include <cstdint>

struct Shot {
  // Always.
  static constexpr uint8_t KEY_PROJECTILE = 0;  // byte: its index in the library
  static constexpr uint8_t KEY_ORIGIN = 1;      // place

  // Of weapons that each peer makes and moves by itself.
  static constexpr uint8_t KEY_OWNER = 3;  // int: view of the vehicle that fired

  // Of persistent weapons, which the master makes for the room. It takes out the first two.
  static constexpr uint8_t KEY_ROOM_OWNER = 2;  // int
  static constexpr uint8_t KEY_TIME_LEFT = 3;   // float: seconds; 0: as long as its kind lives

  // Of what a power-up leaves that was cancelled and is not persistent.
  static constexpr uint8_t KEY_TOGGLE_OWNER = 2;     // int
  static constexpr uint8_t KEY_TOGGLE_VELOCITY = 3;  // of its vehicle

  // As the weapon needs.
  static constexpr uint8_t KEY_VELOCITY = 20;                 // of the vehicle
  static constexpr uint8_t KEY_FORWARD = 30;                  // direction
  static constexpr uint8_t KEY_TARGET = 40;                   // int: view of a vehicle, -1 for none
  static constexpr uint8_t KEY_POSITION = 50;                 // place to aim at
  static constexpr uint8_t KEY_INDEX = 60;                    // int: number of the volley, from 0
  static constexpr uint8_t KEY_POWERUPTYPE = 100;             // PowerupType that fired
  static constexpr const char* CALLBACK_ID_KEY = "SWPCBKEY";  // int: a bit for each modifier of the weapon that applies
};
