// Monitors the rooms of a relay without joining: lists the rooms of one region and game version, with their numbers of
// players. Stays connected while its scene is open.
#pragma once

#include <string>

#include "engine/network/relay_settings.h"
#include "engine/object/value.h"
#include "game/ui_framework/context.h"
#include "game/ui_framework/context_list.h"

class LobbyManager : public UIBinding {
 public:
  class Region : public UIContext {
   public:
    Region(LobbyManager& owner, CloudRegionCode code) : TextName(NameOf(code)), code(code), _owner(owner) {}
    const ContextMembers& Members() const override;
    void OnPressed() { _owner.Choose(code); }
    ContextSetter<std::string> TextName;
    ContextSetter<bool> VisibleSelected;
    const CloudRegionCode code;

   private:
    LobbyManager& _owner;
  };
  class Room : public UIContext {
   public:
    const ContextMembers& Members() const override;
    ContextSetter<std::string> TextName, TextLevel, TextPlayers, TextVisible, TextOpen, TextHead;
  };

  static void Describe(Description& d);
  const ContextMembers& Members() const override;

  ContextSetter<std::string> TextServerID;
  void OnServerIDEdited(std::string id);
  void OnReconnectPressed();
  ContextList<Region> Regions;
  ContextSetter<bool> VisibleWaiting;  // not connected
  ContextSetter<bool> VisibleLoading;  // no list of rooms has arrived yet
  ContextSetter<std::string> TextRegionStats;
  ContextList<Room> Rooms;

  void OnStart() override;

 private:
  Routine Watch();
  void Connect();
  void Choose(CloudRegionCode region);
  void ShowRegion();
  void ShowRooms(const Value& answer);

  std::string serverID = "5021";
  CloudRegionCode _currentRegion = CloudRegionCode::au;
  std::string _givenServer;  // the server given on the command line, which replaces all regions
};
