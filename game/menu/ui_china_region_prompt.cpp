#include "game/menu/ui_china_region_prompt.h"

#include "engine/network/relay_client.h"
#include "game/profile/player_persistent_state.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIChinaRegionPrompt, UIAbstractContext, OnPressedMainland, OnPressedOther)

void UIChinaRegionPrompt::Answer(bool isMainland) {
  PlayerState().showedChinaPrompt = true;
  SetVisible(false);
  RelayClient& client = App::Current().Part<RelayClient>();
  client.UseChinaServer(isMainland);
  if (isMainland) client.Disconnect();  // the home page then connects to the new server
}
