// The character sheet. By default it follows the player's own character; with notForOwningCharacter it shows the one it
// is given: an entry of the list of characters, the partner of a trade, a pet.
#pragma once

#include "ui/character/FollowsPlayingCharacter.h"
#include "ui/character/UICharacterAttribute.h"
#include "ui/character/UICharacterCurrency.h"
#include "ui/framework/UIGageValue.h"
#include "ui/framework/UISelectionManager.h"

namespace Kalvora {

class UIArmorAmounts;
class UICharacterBuffs;
class UICharacterClass;
class UICharacterStats;
class UIDamageElementAmounts;
class UIResistanceAmounts;

// A place of the sheet that the designer keeps for one attribute, or for one currency.
struct UICharacterAttributePair {
  class Attribute* attribute = nullptr;
  Ref<UICharacterAttribute> ui;
  static void Describe(ClassBuilder<UICharacterAttributePair>& pair);
};
struct UICharacterCurrencyPair {
  class Currency* currency = nullptr;
  Ref<UICharacterCurrency> ui;
  static void Describe(ClassBuilder<UICharacterCurrencyPair>& pair);
};

class UICharacter : public Described<UICharacter, FollowsPlayingCharacter<UISelectionEntry<CharacterRef>>> {
 public:
  static void Describe(ClassBuilder<UICharacter>& sheet);

  UILocaleKeySetting formatKeyName = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  UILocaleKeySetting formatKeyStatPoint = UIFormatKeys::UI_FORMAT_STAT_POINTS;
  UILocaleKeySetting formatKeySkillPoint = UIFormatKeys::UI_FORMAT_SKILL_POINTS;
  UILocaleKeySetting formatKeyGold = UIFormatKeys::UI_FORMAT_GOLD;
  UILocaleKeySetting formatKeyWeightLimitStats = UIFormatKeys::UI_FORMAT_CURRENT_WEIGHT;
  UILocaleKeySetting formatKeySlotLimitStats = UIFormatKeys::UI_FORMAT_CURRENT_SLOT;
  UILocaleKeySetting formatKeyWeaponDamage = UIFormatKeys::UI_FORMAT_DAMAGE_AMOUNT;
  Ref<TextWrapper> uiTextName, uiTextLevel, uiTextStatPoint, uiTextSkillPoint, uiTextGold;
  Ref<TextWrapper> uiTextWeightLimit, uiTextSlotLimit;
  Ref<TextWrapper> uiTextWeaponDamages;  // a line for each hand that holds a weapon
  UIGageValue uiGageExp, uiGageHp, uiGageMp, uiGageStamina, uiGageFood, uiGageWater;
  Ref<UIDamageElementAmounts> uiRightHandDamages, uiLeftHandDamages;
  Ref<UICharacterStats> uiCharacterStats;
  Ref<UICharacterBuffs> uiCharacterBuffs;
  Ref<UIResistanceAmounts> uiCharacterResistances;
  Ref<UIDamageElementAmounts> uiCharacterElementalDamages;
  Ref<UIArmorAmounts> uiCharacterArmors;
  std::vector<UICharacterAttributePair> uiCharacterAttributes;
  std::vector<UICharacterCurrencyPair> uiCharacterCurrencies;
  Ref<UICharacterClass> uiCharacterClass;
  // Whether passing effects count: buffs, and skills that work by themselves.
  bool showStatsWithBuffs = false;
  bool showAttributeWithBuffs = false;
  bool showResistanceWithBuffs = false;
  bool showArmorWithBuffs = false;
  bool showDamageWithBuffs = false;

  // A character other than the one being played.
  void ShowAnother(const CharacterRef& character) {
    SetNotForOwningCharacter(true);
    SetData(character);
  }

  void Update() override;

 protected:
  void UpdateData() override;
  void UpdateUI() override;
  void ShowPlayingCharacter(IPlayerCharacterData& character) override;
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;

 private:
  void ShowWeapons(const DamageMap& damages);
  void ShowAttributes(const AttributeMap& amounts);
  void ShowCurrencies();
};

class UICharacterSelectionManager : public Described<UICharacterSelectionManager, UISelectionManagerOf<UICharacter>> {};

}  // namespace Kalvora
