// Watches the rooms of a relay from outside: which there are in one region for one version of the game, and how many
// play in them. It stays connected as long as its scene is open.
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
  ContextSetter<bool> VisibleWaiting;  // there is no connection
  ContextSetter<bool> VisibleLoading;  // no rooms were told yet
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
  std::string _givenServer;  // the one that the program was started for: in place of all regions
};
