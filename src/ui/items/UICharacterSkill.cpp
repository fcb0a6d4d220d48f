/*
 * Shows one skill at the level given with its data, which need not be the level in the character's
 * record. UpdateData takes the cool-down, raises the event for a level of zero or above, and then
 * fills one group of widgets after the other. The view for the next level is another
 * UICharacterSkill, given the same record and a level one higher. UpdateUI asks again whether the
 * skill can be raised, and OnClickAdd only sends the wish to the server.
 */
#include "ui/items/UICharacterSkill.h"

#include "character/CharacterRecords.h"
#include "character/CharacterTotals.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/BaseCharacter.h"
#include "gamedata/BaseSkill.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/CharacterMessages.h"
#include "ui/character/UIAmountLists.h"
#include "ui/character/UIBuff.h"
#include "ui/character/UIDamageElementAmount.h"
#include "ui/items/UIItemCraft.h"
#include "ui/items/UISkillRequirement.h"
#include "world/objects/VehicleEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterSkill, UICharacterSkillSelectionManager> registered;

void UICharacterSkill::Describe(ClassBuilder<UICharacterSkill>& view) {
  using Self = UICharacterSkill;
  DescribeGameData(view);
  DescribeCoolDown(view);
  view.Fields<&Self::formatKeyLevel, &Self::formatKeyAvailableWeapons, &Self::formatKeyAvailableArmors,
              &Self::formatKeyAvailableVehicles, &Self::formatKeyConsumeHp, &Self::formatKeyConsumeMp,
              &Self::formatKeyConsumeStamina, &Self::formatKeySummon, &Self::formatKeyMount,
              &Self::formatKeySkillType>()
      .Fields<&Self::uiTextLevel, &Self::uiTextSkillType, &Self::uiTextAvailableWeapons, &Self::uiTextAvailableArmors,
              &Self::uiTextAvailableVehicles, &Self::uiTextConsumeHp, &Self::uiTextConsumeMp,
              &Self::uiTextConsumeStamina, &Self::uiTextSummon, &Self::uiTextMount>()
      .Fields<&Self::uiRequirement, &Self::uiCraftItem, &Self::uiDamageAmount, &Self::uiDamageInflictions,
              &Self::uiAdditionalDamageAmounts, &Self::uiSkillBuff, &Self::uiSkillDebuff, &Self::clones,
              &Self::uiNextLevelSkill>()
      .Fields<&Self::onSetLevelZeroData, &Self::onSetNonLevelZeroData, &Self::onAbleToLevelUp,
              &Self::onUnableToLevelUp>()
      .Methods<&Self::OnClickAdd>();
}

// Null without a record or when its skill isn't found. Where the result is not null,
// CharacterSkill() isn't either, and UpdateUI relies on that.
BaseSkill* UICharacterSkill::Skill() const { return CharacterSkill() ? CharacterSkill()->GetSkill() : nullptr; }

// ---------------------------------------------------------------- what it shows

void UICharacterSkill::UpdateData() {
  // The cool-down passes through four calls: taken here, caught up with in UpdateUI, counted in
  // Update and forgotten in OnDisable.
  TakeCoolDown(Skill(), Character());
  (Level() < 1 ? onSetLevelZeroData : onSetNonLevelZeroData).Raise();
  ShowTexts();
  ShowCosts();
  ShowCalled();
  ShowRecipe();
  ShowDamage();
  ShowBuffs();
  ShowOtherViews();
}

void UICharacterSkill::ShowTexts() {
  const BaseSkill* skill = Skill();
  ShowGameData(skill);
  WriteText(uiTextLevel, formatKeyLevel, FormatNumber(Level(), "N0"));
  WriteText(uiTextSkillType, formatKeySkillType,
            Marked{skill ? skill->TypeTitle() : LanguageManager::GetUnknowTitle()});
  // A skill that asks for nothing hides the widget, so no label stands there without a value.
  const auto needs = [](const Ref<TextWrapper>& widget, const UILocaleKeySetting& format, const std::string& titles) {
    WriteTextOrHide(widget, titles.empty() ? "" : FormatText(format, Marked{titles}));
  };
  needs(uiTextAvailableWeapons, formatKeyAvailableWeapons, skill ? skill->AvailableWeaponsText() : "");
  std::string worn = skill ? skill->AvailableArmorsText() : "";
  // A shield is asked for by a flag of its own, so it is put before the armor titles. With the
  // titles "A, B" the text becomes the shield's title followed by ", A, B"; with none it is the
  // shield's title alone, without a comma.
  if (skill && skill->requireShield)
    worn = LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_SHIELD) + (worn.empty() ? "" : ", " + worn);
  needs(uiTextAvailableArmors, formatKeyAvailableArmors, worn);
  needs(uiTextAvailableVehicles, formatKeyAvailableVehicles, skill ? skill->AvailableVehiclesText() : "");
}

void UICharacterSkill::ShowCosts() {
  // A skill not yet learned shows no costs: below level 1 the skill counts as missing, which makes
  // each total 0.
  const BaseSkill* skill = Level() < 1 ? nullptr : Skill();
  const CharacterRef character = Character();
  // The three costs differ only in the method that sums them up, so that method is handed in as a
  // member pointer. A total of 0 hides its text, whether it costs nothing or there is no character
  // to reckon with.
  const auto show = [&](const Ref<TextWrapper>& widget, const UILocaleKeySetting& format, auto totalOf) {
    const int32_t total = skill && character ? (skill->*totalOf)(Level(), *character) : 0;
    WriteTextOrHide(widget, total == 0 ? "" : FormatText(format, FormatNumber(total, "N0")));
  };
  show(uiTextConsumeHp, formatKeyConsumeHp, &BaseSkill::GetTotalConsumeHp);
  show(uiTextConsumeMp, formatKeyConsumeMp, &BaseSkill::GetTotalConsumeMp);
  show(uiTextConsumeStamina, formatKeyConsumeStamina, &BaseSkill::GetTotalConsumeStamina);
}

// Creatures that come to help, or to carry.
void UICharacterSkill::ShowCalled() {
  // Only an active skill calls anything. For others the empty summon and a null mount hide both
  // texts.
  const BaseSkill* skill = Skill() && Skill()->IsActive() ? Skill() : nullptr;
  const SkillSummon& summon = skill ? skill->Summon() : SkillSummon::Empty;
  ShowWhen(summon.monsterEntity != nullptr, uiTextSummon);
  // The values go into the format by position: title, level, amount each time, highest stack,
  // duration. A format in any language must count on this order. All four numbers are taken at the
  // level shown.
  if (summon.monsterEntity)
    WriteText(uiTextSummon, formatKeySummon, Marked{summon.monsterEntity->EntityTitle()},
              summon.level.GetAmount(Level()), summon.amountEachTime.GetAmount(Level()),
              summon.maxStack.GetAmount(Level()), summon.duration.GetAmount(Level()));
  const Ref<VehicleEntity> mount = skill ? skill->Mount().mountEntity : nullptr;
  ShowWhen(mount != nullptr, uiTextMount);
  if (mount) WriteText(uiTextMount, formatKeyMount, Marked{mount->EntityTitle()});
}

void UICharacterSkill::ShowRecipe() {
  if (!uiCraftItem) return;
  const bool isRecipe = Skill() && Skill()->IsCraftItem();
  // Filled before it is made visible, and not touched at all for a skill that isn't a recipe.
  if (isRecipe) uiCraftItem->Setup(CrafterType::Character, nullptr, Skill()->ItemCraft());
  uiCraftItem->SetVisible(isRecipe);
}

void UICharacterSkill::ShowDamage() {
  const CharacterRef character = Character();
  // Not null only if there is a character too, so the branches below may dereference character
  // after checking attack alone.
  const BaseSkill* attack = Skill() && Skill()->IsAttack() && character ? Skill() : nullptr;
  if (uiDamageAmount) {
    uiDamageAmount->SetVisible(attack != nullptr);
    if (attack) {
      const auto [element, amount] = attack->GetBaseAttackDamageAmount(*character, Level(), false);
      uiDamageAmount->SetData({element, amount});
    }
  }
  if (uiDamageInflictions) {
    // Without an attack the map is empty, which hides the view. It is still handed over, so that
    // the numbers of a former skill don't stay in it.
    const ElementMap inflictions =
        attack ? attack->GetAttackWeaponDamageInflictions(*character, Level()) : ElementMap();
    uiDamageInflictions->SetVisible(!inflictions.Empty());
    uiDamageInflictions->SetData(inflictions);
  }
  if (uiAdditionalDamageAmounts) {
    const DamageMap amounts = attack ? attack->GetAttackAdditionalDamageAmounts(*character, Level()) : DamageMap();
    uiAdditionalDamageAmounts->isBonus = false;
    uiAdditionalDamageAmounts->SetVisible(!amounts.Empty());
    uiAdditionalDamageAmounts->SetData(amounts);
  }
}

void UICharacterSkill::ShowBuffs() {
  const BaseSkill* skill = Skill();
  // The pointer does two things: null hides the view, anything else is shown at the level of this
  // view.
  const auto show = [&](const Ref<UIBuff>& view, const Buff* buff) {
    if (!view) return;
    view->SetVisible(buff != nullptr);
    if (buff) view->SetData({*buff, Level()});
  };
  show(uiSkillBuff, skill && skill->IsBuff() ? &skill->Buff() : nullptr);
  show(uiSkillDebuff, skill && skill->IsDebuff() ? &skill->Debuff() : nullptr);
}

// The highest level that lessons lead to: maxLevel counts lessons, and what the class begins with comes on top of them.
// A recipe is the same at every level.
static int HighestLevel(BaseSkill& skill, const CharacterRef& character) {
  // With maxLevel 5 and a class that begins with 2 levels the result is 7. For a recipe, or
  // without a character, it is 5.
  const BaseCharacter* type = character ? CharacterDataExtension::GetDatabase(*character) : nullptr;
  return skill.maxLevel + (type && !skill.IsCraftItem() ? type->CacheSkillLevels().Get(&skill) : 0);
}

void UICharacterSkill::ShowOtherViews() {
  BaseSkill* skill = Skill();
  if (uiRequirement) {
    // Shown if a character level is asked for at this level, or if any other skill is. The second
    // doesn't depend on the level.
    const bool isAsked =
        skill && (skill->GetRequireCharacterLevel(Level()) != 0 || !skill->CacheRequireSkillLevels().Empty());
    uiRequirement->SetVisible(isAsked);
    if (isAsked) uiRequirement->SetData(Data());
  }
  for (const Ref<UICharacterSkill>& clone : clones)
    if (clone) clone->SetData(Data());
  if (uiNextLevelSkill) {
    // Strictly below the highest: if that is 7, level 6 still shows a view for 7, and level 7
    // hides it.
    const bool canGrow = skill && Level() < HighestLevel(*skill, Character());
    // The record is passed on unchanged and only the level beside it grows. Level() + 1 is an int,
    // which braces would not narrow by themselves, hence the cast.
    if (canGrow)
      uiNextLevelSkill->Setup({CharacterSkill(), static_cast<int16_t>(Level() + 1)}, Character(), IndexOfData());
    uiNextLevelSkill->SetVisible(canGrow);
  }
}

// ---------------------------------------------------------------- what changes by itself

void UICharacterSkill::UpdateUI() {
  const BaseSkill* skill = Skill();
  CatchUpWithCoolDown(skill, Character());
  // Filled by CanLevelUp with its reason, which this view doesn't show.
  UITextKeys refusal{};
  // Asks with the level in the record, not with Level(), so a view for the next level gives the
  // same answer as the one that it belongs to. IsOwningCharacter() stands before the dereference
  // of PlayingCharacter(). One of the two events is raised at every call, not just on a change, so
  // what listens to them must bear repeats.
  const bool canLevelUp =
      skill && IsOwningCharacter() && skill->CanLevelUp(*PlayingCharacter(), CharacterSkill()->level, refusal);
  (canLevelUp ? onAbleToLevelUp : onUnableToLevelUp).Raise();
}

void UICharacterSkill::Update() {
  Described::Update();
  CountCoolDown(Skill(), Level());
}
void UICharacterSkill::OnDisable() {
  Described::OnDisable();
  ForgetCoolDown();
}

void UICharacterSkill::OnClickAdd() {
  // Without handlers or a known skill the click does nothing. Otherwise only the data id is sent,
  // and no level changes here.
  IClientCharacterHandlers* server = GameInstance::ClientCharacterHandlers();
  if (server && Skill()) server->RequestIncreaseSkillLevel({.dataId = Skill()->DataId()});
}

}  // namespace Kalvora
