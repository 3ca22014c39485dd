#include "game/hud/ui_score_board.h"

#include <algorithm>
#include <tuple>

#include "game/core/string_library.h"
#include "game/match/private_match/private_game_room.h"
#include "game/ui_framework/context_members.h"

BINDABLE(UIScoreBoard::UIScoreItem, UIContext, TextUserName, TextRank, TextScore, TextKills, TextDeaths,
         VisibleHighlight)
BINDABLE(UIScoreBoard, UIAbstractContext, ListScores, TextCode, VisibleMain, OnPressedScoreboard)

std::vector<const SlotConfig*> UIScoreBoard::Ranking(const PrivateGameRoom& room) {
  std::vector<const SlotConfig*> ranking;
  for (const SlotConfig& slot : room.SlotConfigs()) {
    if (slot.taken) ranking.push_back(&slot);
  }
  const auto order = [](const SlotConfig* slot) { return std::tuple(-slot->Score(), slot->Deaths(), slot->index); };
  std::ranges::sort(ranking, {}, order);
  return ranking;
}

std::string UIScoreBoard::Rank(int place) { return StringLibrary::GetString("pm_score_rank_" + std::to_string(place)); }

void UIScoreBoard::UpdateScores() {
  constexpr int Praised = 3;
  const Ref<PrivateGameRoom> room = GameRoom();
  if (!room) return;
  ListScores.Clear();
  for (const SlotConfig* slot : Ranking(*room)) {
    UIScoreItem& row = ListScores.Add(std::make_shared<UIScoreItem>());
    row.TextUserName = slot->NickName();
    row.TextScore = slot->Score();
    row.TextKills = slot->Kills();
    row.TextDeaths = slot->Deaths();
    row.VisibleHighlight = room->IsSlotTakenByTheCurrentPlayer(slot->index);
    row.TextRank = ListScores.Count() <= Praised ? Rank(ListScores.Count() - 1) : "";
  }
}

void UIScoreBoard::OnVisibilityChanged(bool visible) {
  if (const Ref<PrivateGameRoom> room = GameRoom()) {
    room->onSlotConfigUpdated.Remove(this, &UIScoreBoard::UpdateScores);
    if (visible) TextCode = StringLibrary::FormatString("pm_lobby_code", ShownCode());
    // The result stays, even if players leave afterwards or the host adds bots for the next match.
    if (visible && room->CurrentRoomState() == PrivateGameRoom::RoomState::Game) {
      UpdateScores();
      room->onSlotConfigUpdated.Add(this, &UIScoreBoard::UpdateScores);
    }
  }
  VisibleMain = visible;
}
