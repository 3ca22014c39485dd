// Shows the prizes of the next prestige levels, and below them the armoury: a card for each of the player's power-ups.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/garage/armory.h"

class UIPrestige;

enum class PrizeType { Car, Skin, Weapon };

class PrizeDescription : public BasePrizeDescription {
 public:
  explicit PrizeDescription(::PrizeType type) : PrizeType(type) {}
  const ContextMembers& Members() const override;
  void Expand() override;
  void Shrink() override;

  const ::PrizeType PrizeType;
  Pushed<Ref<Texture>> WeaponIcon, SkinTexture;
  Pushed<std::string> VehicleModel;
  Pushed<int> CarMaterialIndex;
  Pushed<std::string> TextTitle, TextDescription, TextPowerupModifier;
  Pushed<bool> VisibleUpgrade;
  Pushed<int> WeaponLevel;

 private:
  void ShowParts();
  Pushed<bool> VisibleCar, VisibleWeapon, VisibleSkin;
};

class UIPrestigeInfo : public UIAbstractContext {
 public:
  explicit UIPrestigeInfo(UIMainMenuBinding& baseBinding);
  ~UIPrestigeInfo() override;
  const ContextMembers& Members() const override;
  void OnClosePressed() { SetVisible(false); }
  void OnClickPrize(BasePrizeDescription& item);

  ContextList<PrizeDescription> PrizeListUpComing;
  ContextList<ArmoryDescriptionRow> ArmoryListRow;
  Pushed<bool> VisibleUpComingPrize;
  const std::unique_ptr<UIPrestige> Prestige;
  const std::unique_ptr<UIArmoryConfigPanel> ArmoryConfigPanel;

 protected:
  void OnVisibilityChanged(bool visible) override;
  Callback<> BackAction() override { return {this, &UIPrestigeInfo::OnClosePressed}; }

 private:
  // Prize of a future level.
  struct Prize {
    PrizeType type;
    int level;       // from 0
    std::string id;  // a vehicle's name, or the number of a power-up or a skin
  };
  void AddPrizesOf(int level, std::vector<Prize>& prizes) const;
  void ShowUpcoming(int level);
  void Show(const Prize& prize);
  void ShowPowerup(PrizeDescription& item, const Prize& prize);
  void RefreshArmoryList(int currentPrestigeLevel);
  void AddArmoryCard(PowerupType type, int level, bool isNew);
  int CurrentLevel() const;

  int _lastDisplayPrestigeLevel;  // when this page was last closed
};
