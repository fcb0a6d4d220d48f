// One skill as the player sees it: an entry of a list, the icon on a hotkey, and the dialog that says what the skill
// does, costs and needs. What is shown depends on the widgets that a layout gives it; those left out are passed over.
#pragma once

#include "ui/character/UIDataForCharacter.h"
#include "ui/framework/GameDataWidgets.h"
#include "ui/framework/UISelectionManager.h"
#include "ui/items/CoolDownWidgets.h"
#include "ui/items/UICharacterSkillData.h"

namespace Kalvora {

class UIBuff;
class UIDamageElementAmount;
class UIDamageElementAmounts;
class UIDamageElementInflictions;
class UIItemCraft;
class UISkillRequirement;

class UICharacterSkill : public Described<UICharacterSkill, UIDataForCharacter<UICharacterSkillData>>,
                         public GameDataWidgets,
                         public CoolDownWidgets {
 public:
  static void Describe(ClassBuilder<UICharacterSkill>& view);

  // ---- how it says things, beside its title and description
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  UILocaleKeySetting formatKeyAvailableWeapons = UIFormatKeys::UI_FORMAT_AVAILABLE_WEAPONS;
  UILocaleKeySetting formatKeyAvailableArmors = UIFormatKeys::UI_FORMAT_AVAILABLE_WEAPONS;
  UILocaleKeySetting formatKeyAvailableVehicles = UIFormatKeys::UI_FORMAT_AVAILABLE_WEAPONS;
  UILocaleKeySetting formatKeyConsumeHp = UIFormatKeys::UI_FORMAT_CONSUME_HP;
  UILocaleKeySetting formatKeyConsumeMp = UIFormatKeys::UI_FORMAT_CONSUME_MP;
  UILocaleKeySetting formatKeyConsumeStamina = UIFormatKeys::UI_FORMAT_CONSUME_STAMINA;
  UILocaleKeySetting formatKeySummon = UIFormatKeys::UI_FORMAT_SKILL_SUMMON;
  UILocaleKeySetting formatKeyMount = UIFormatKeys::UI_FORMAT_SKILL_MOUNT;
  UILocaleKeySetting formatKeySkillType = UIFormatKeys::UI_FORMAT_SKILL_TYPE;

  // ---- the widgets
  Ref<TextWrapper> uiTextLevel, uiTextSkillType;
  Ref<TextWrapper> uiTextAvailableWeapons, uiTextAvailableArmors, uiTextAvailableVehicles;  // what must be worn
  Ref<TextWrapper> uiTextConsumeHp, uiTextConsumeMp, uiTextConsumeStamina;
  Ref<TextWrapper> uiTextSummon, uiTextMount;

  // ---- views for parts of it
  Ref<UISkillRequirement> uiRequirement;
  Ref<UIItemCraft> uiCraftItem;  // the recipe that it is
  Ref<UIDamageElementAmount> uiDamageAmount;
  Ref<UIDamageElementInflictions> uiDamageInflictions;
  Ref<UIDamageElementAmounts> uiAdditionalDamageAmounts;
  Ref<UIBuff> uiSkillBuff, uiSkillDebuff;

  // ---- other views of skills that go with it
  std::vector<Ref<UICharacterSkill>> clones;  // show the same
  Ref<UICharacterSkill> uiNextLevelSkill;     // what learning more would make of it

  // ---- what it tells its layout: with new data, and again and again whether the player can learn more of it now
  Event<> onSetLevelZeroData, onSetNonLevelZeroData;
  Event<> onAbleToLevelUp, onUnableToLevelUp;

  const CharacterSkillPtr& CharacterSkill() const { return Data().characterSkill; }
  int16_t Level() const { return Data().targetLevel; }
  BaseSkill* Skill() const;  // none without a record

  void OnClickAdd();  // learn one level more; the server decides

  void Update() override;
  void OnDisable() override;

 protected:
  void UpdateData() override;
  void UpdateUI() override;

 private:
  void ShowTexts();
  void ShowCosts();
  void ShowCalled();
  void ShowRecipe();
  void ShowDamage();
  void ShowBuffs();
  void ShowOtherViews();
};

class UICharacterSkillSelectionManager
    : public Described<UICharacterSkillSelectionManager, UISelectionManagerOf<UICharacterSkill>> {};

}  // namespace Kalvora
