// Ranking of a private match.
#pragma once

#include <string>
#include <vector>

#include "game/menu/private_match/ui_private_match_context.h"
#include "game/ui_framework/context_list.h"

struct SlotConfig;

class UIScoreBoard : public UIPrivateMatchContext {
 public:
  class UIScoreItem : public UIContext {
   public:
    const ContextMembers& Members() const override;
    ContextSetter<std::string> TextUserName, TextRank;
    ContextSetter<int> TextScore, TextKills, TextDeaths;
    ContextSetter<bool> VisibleHighlight;  // the player's own
  };

  using UIPrivateMatchContext::UIPrivateMatchContext;
  const ContextMembers& Members() const override;

  // Players by rank. Ties are broken by fewer wrecks, then by seat.
  static std::vector<const SlotConfig*> Ranking(const PrivateGameRoom& room);
  static std::string Rank(int place);  // as a text; 0 is the first

  void UpdateScores();
  void OnPressedScoreboard() { SetVisible(false); }

  ContextList<UIScoreItem> ListScores;
  ContextSetter<std::string> TextCode;
  ContextSetter<bool> VisibleMain;

 protected:
  void OnVisibilityChanged(bool visible) override;
};
