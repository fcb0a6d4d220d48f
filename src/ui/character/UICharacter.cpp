#include "ui/character/UICharacter.h"

#include <optional>

#include "character/CharacterDataCache.h"
#include "character/CharacterDataExtension.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/ExpTree.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseCharacter.h"
#include "gamedata/ItemExtension.h"
#include "inventory/ItemStacks.h"
#include "ui/character/UIAmountLists.h"
#include "ui/character/UICharacterBuffs.h"
#include "ui/character/UICharacterClass.h"
#include "ui/character/UICharacterStats.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacter, UICharacterSelectionManager> registered;

void UICharacterAttributePair::Describe(ClassBuilder<UICharacterAttributePair>& pair) {
  pair.Fields<&UICharacterAttributePair::attribute, &UICharacterAttributePair::ui>();
}
void UICharacterCurrencyPair::Describe(ClassBuilder<UICharacterCurrencyPair>& pair) {
  pair.Fields<&UICharacterCurrencyPair::currency, &UICharacterCurrencyPair::ui>();
}
void UICharacter::Describe(ClassBuilder<UICharacter>& sheet) {
  sheet.Fields<
      &UICharacter::formatKeyName, &UICharacter::formatKeyLevel, &UICharacter::formatKeyStatPoint,
      &UICharacter::formatKeySkillPoint, &UICharacter::formatKeyGold, &UICharacter::formatKeyWeightLimitStats,
      &UICharacter::formatKeySlotLimitStats, &UICharacter::formatKeyWeaponDamage, &UICharacter::uiTextName,
      &UICharacter::uiTextLevel, &UICharacter::uiTextStatPoint, &UICharacter::uiTextSkillPoint,
      &UICharacter::uiTextGold, &UICharacter::uiTextWeightLimit, &UICharacter::uiTextSlotLimit,
      &UICharacter::uiTextWeaponDamages, &UICharacter::uiGageExp, &UICharacter::uiGageHp, &UICharacter::uiGageMp,
      &UICharacter::uiGageStamina, &UICharacter::uiGageFood, &UICharacter::uiGageWater,
      &UICharacter::uiRightHandDamages, &UICharacter::uiLeftHandDamages, &UICharacter::uiCharacterStats,
      &UICharacter::uiCharacterBuffs, &UICharacter::uiCharacterResistances, &UICharacter::uiCharacterElementalDamages,
      &UICharacter::uiCharacterArmors, &UICharacter::uiCharacterAttributes, &UICharacter::uiCharacterCurrencies,
      &UICharacter::uiCharacterClass, &UICharacter::showStatsWithBuffs, &UICharacter::showAttributeWithBuffs,
      &UICharacter::showResistanceWithBuffs, &UICharacter::showArmorWithBuffs, &UICharacter::showDamageWithBuffs>();
}

void UICharacter::ShowPlayingCharacter(IPlayerCharacterData& character) { SetData(&character); }
void UICharacter::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onLevelChange, entity.onDataIdChange, entity.onEquipWeaponSetChange,
         entity.onSelectableWeaponSetsOperation, entity.onAttributesOperation, entity.onSkillsOperation,
         entity.onSummonsOperation, entity.onBuffsOperation, entity.onEquipItemsOperation,
         entity.onNonEquipItemsOperation, entity.onCurrenciesOperation);
}

// ---------------------------------------------------------------- what changes by itself

void UICharacter::Update() {
  Described::Update();
  const ICharacterData* character = Data().Get();
  const CharacterDataCache* totals = character ? &CharacterDataCacheManager::GetCaches(*character) : nullptr;
  const auto show = [&](UIGageValue& gage, auto current, int32_t CharacterTotals::* max) {
    gage.Update(character ? (character->*current)() : 0, totals ? totals->*max : 0);
  };
  show(uiGageHp, &ICharacterData::CurrentHp, &CharacterTotals::maxHp);
  show(uiGageMp, &ICharacterData::CurrentMp, &CharacterTotals::maxMp);
  show(uiGageStamina, &ICharacterData::CurrentStamina, &CharacterTotals::maxStamina);
  show(uiGageFood, &ICharacterData::CurrentFood, &CharacterTotals::maxFood);
  show(uiGageWater, &ICharacterData::CurrentWater, &CharacterTotals::maxWater);
}

static void ShowExp(UIGageValue& gage, const ICharacterData* character) {
  if (!character) return gage.Update(0, 0);
  const ExpMeasure exp(GameInstance::Singleton()->expTree, character->Level(), character->Exp());
  gage.Update(exp.current, exp.max);
}

void UICharacter::UpdateUI() {
  const ICharacterData* character = Data().Get();
  const IPlayerCharacterData* player = Data().Player();
  WriteText(uiTextName, formatKeyName, character ? character->Title() : LanguageManager::GetUnknowTitle());
  WriteText(uiTextLevel, formatKeyLevel, character ? FormatNumber(character->Level(), "N0") : "1");
  ShowExp(uiGageExp, character);
  WriteText(uiTextStatPoint, formatKeyStatPoint, FormatNumber(player ? player->StatPoint() : 0, "N0"));
  WriteText(uiTextSkillPoint, formatKeySkillPoint, FormatNumber(player ? player->SkillPoint() : 0, "N0"));
  WriteText(uiTextGold, formatKeyGold, FormatNumber(player ? player->Gold() : 0, "N0"));
  if (!uiCharacterClass) return;
  BaseCharacter* chosen = character ? GameInstance::Characters().Get(character->DataId()) : nullptr;
  if (!chosen || chosen != uiCharacterClass->Data()) uiCharacterClass->SetData(chosen);
}

// ---------------------------------------------------------------- what changes with the character's lists

void UICharacter::UpdateData() {
  const CharacterRef character = Data();
  std::optional<CharacterTotals> lasting, momentary;  // worked out when a part of the sheet wants them
  const auto totals = [&](bool withBuffs) -> const CharacterTotals& {
    std::optional<CharacterTotals>& made = withBuffs ? momentary : lasting;
    if (!made && !character) made.emplace();
    if (!made)
      made = CharacterDataExtension::GetStats(
          *character, {.equipment = true, .buffs = withBuffs, .passiveSkills = withBuffs, .equipmentSets = true});
    return *made;
  };

  const CharacterDataCache none;
  const CharacterDataCache& carried = character ? CharacterDataCacheManager::GetCaches(*character) : none;
  WriteText(uiTextWeightLimit, formatKeyWeightLimitStats, FormatNumber(carried.totalItemWeight, "N2"),
            FormatNumber(carried.limitItemWeight, "N2"));
  WriteText(uiTextSlotLimit, formatKeySlotLimitStats, FormatNumber(carried.totalItemSlot, "N0"),
            FormatNumber(carried.limitItemSlot, "N0"));

  const auto show = [&](const auto& view, bool withBuffs, auto part) {
    if (!view) return;
    view->isBonus = false;
    view->SetData(totals(withBuffs).*part);
  };
  if (uiCharacterStats) uiCharacterStats->displayType = UICharacterStats::DisplayType::Simple;
  show(uiCharacterStats, showStatsWithBuffs, &CharacterTotals::stats);
  show(uiCharacterResistances, showResistanceWithBuffs, &CharacterTotals::resistances);
  show(uiCharacterElementalDamages, showDamageWithBuffs, &CharacterTotals::increaseDamages);
  show(uiCharacterArmors, showArmorWithBuffs, &CharacterTotals::armors);

  if (uiTextWeaponDamages || uiRightHandDamages || uiLeftHandDamages)
    ShowWeapons(totals(showDamageWithBuffs).increaseDamages);
  if (character && !uiCharacterAttributes.empty()) ShowAttributes(totals(showAttributeWithBuffs).attributes);
  ShowCurrencies();
  if (uiCharacterBuffs) uiCharacterBuffs->UpdateData(character);
}

void UICharacter::ShowWeapons(const DamageMap& damages) {
  const ICharacterData* character = Data().Get();
  const EquipWeaponsPtr hands = character ? character->EquipWeapons() : nullptr;
  std::string lines;
  const auto addLine = [&](MinMaxFloat damage) {
    AddLine(lines, FormatText(formatKeyWeaponDamage, FormatNumber(damage.min, "N0"), FormatNumber(damage.max, "N0")));
  };
  const auto showHand = [&](const CharacterItemPtr& item, const Ref<UIDamageElementAmounts>& view) {
    const bool isArmed = item && item->GetWeaponItem();
    if (view) view->SetVisible(isArmed);
    if (!isArmed) return;
    DamageMap ofHand = damages;
    GameDataHelpers::CombineDamages(ofHand, item->GetDamageAmount(*character));
    addLine(GameDataHelpers::GetSumDamages(ofHand));
    if (!view) return;
    view->isBonus = false;
    view->SetData(ofHand);
  };
  showHand(hands ? hands->rightHand : nullptr, uiRightHandDamages);
  showHand(hands ? hands->leftHand : nullptr, uiLeftHandDamages);
  const GameInstance* game = GameInstance::Singleton();
  if (lines.empty() && character && game)
    addLine(ItemExtension::GetDamageAmount(game->DefaultWeaponItem(), 1, 1, *character).second);
  WriteText(uiTextWeaponDamages, lines);
}

// Fills the places of a sheet. Of two for the same thing the first counts.
template <class Pairs, class Key, class Show>
static void ForEachPlace(const Pairs& pairs, Key key, Show show) {
  OrderedMap<const BaseGameData*, bool> shown;
  for (const auto& pair : pairs)
    if (pair.*key && pair.ui && shown.TryAdd(pair.*key, true)) {
      show(*(pair.*key), *pair.ui);
      pair.ui->Show();
    }
}

void UICharacter::ShowAttributes(const AttributeMap& amounts) {
  const CharacterRef character = Data();
  ForEachPlace(uiCharacterAttributes, &UICharacterAttributePair::attribute,
               [&](class Attribute& attribute, UICharacterAttribute& entry) {
                 const int32_t index = CharacterDataExtension::IndexOfAttribute(*character, attribute.DataId());
                 const CharacterAttributePtr record =
                     index < 0 ? CharacterAttribute::Create(attribute) : character->Attributes()[index];
                 entry.Setup({record, amounts.Get(&attribute)}, character, index);
               });
}

void UICharacter::ShowCurrencies() {
  const CharacterRef character = Data();
  const IPlayerCharacterData* player = character.Player();
  if (!player) return;
  ForEachPlace(uiCharacterCurrencies, &UICharacterCurrencyPair::currency,
               [&](class Currency& currency, UICharacterCurrency& entry) {
                 const int32_t index = PlayerCharacterDataExtension::IndexOfCurrency(*player, currency.DataId());
                 entry.Setup(UICharacterCurrencyData(index < 0 ? CharacterCurrency::Create(currency)
                                                               : player->Currencies()[index]),
                             character, index);
               });
}

}  // namespace Kalvora
