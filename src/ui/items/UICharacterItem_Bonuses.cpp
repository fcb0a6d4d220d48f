// The bonuses and requirements of an item.
#include "character/CharacterDataCache.h"
#include "character/CharacterItem.h"
#include "core/GameDataHelpers.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemExtension.h"
#include "ui/character/UIAmountLists.h"
#include "ui/character/UIBuff.h"
#include "ui/character/UICharacterStats.h"
#include "ui/character/UIDamageElementAmount.h"
#include "ui/character/UIEquipmentItemRequirement.h"
#include "ui/character/UIEquipmentSet.h"
#include "ui/character/UIEquipmentSockets.h"
#include "ui/items/UICharacterItem.h"

namespace Kalvora {

void UICharacterItem::DescribeBonuses(ClassBuilder<UICharacterItem>& view) {
  using Self = UICharacterItem;
  view.Fields<&Self::uiRequirement, &Self::uiIncreaseStats, &Self::uiIncreaseStatsRate, &Self::uiIncreaseAttributes,
              &Self::uiIncreaseAttributesRate, &Self::uiIncreaseResistances, &Self::uiIncreaseArmors,
              &Self::uiIncreaseDamages, &Self::uiIncreaseSkillLevels, &Self::uiEquipmentSet, &Self::uiEquipmentSockets,
              &Self::uiArmorAmount, &Self::uiDamageAmount, &Self::uiBuff>();
}

template <class View>
static void ShowPart(bool isShown, const Ref<View>& view, const typename View::DataType& data) {
  if (!view) return;
  if (isShown) view->SetData(data);
  view->SetVisible(isShown);
}
template <class View, class Amounts>
static void ShowBonus(const Ref<View>& view, const Amounts& amounts) {
  if (view) view->isBonus = true;
  if constexpr (std::same_as<Amounts, CharacterStats>) ShowPart(amounts != CharacterStats::Empty, view, amounts);
  else ShowPart(amounts.Count() > 0, view, amounts);
}
template <class View, class Amounts>
static void ShowBonus(const Ref<View>& view, const Amounts& amounts, typename View::DisplayType displayType) {
  if (view) view->displayType = displayType;
  ShowBonus(view, amounts);
}

void UICharacterItem::ShowBonuses() {
  ShowRequirement();
  ShowAmounts();
  if (uiIncreaseStats || uiIncreaseStatsRate || uiIncreaseAttributes || uiIncreaseAttributesRate ||
      uiIncreaseResistances || uiIncreaseArmors || uiIncreaseDamages || uiIncreaseSkillLevels)
    ShowIncreases();
}

void UICharacterItem::ShowRequirement() {
  IEquipmentItem* equipment = EquipmentItem();
  const bool hasRequirement =
      equipment && (equipment->Requirement().level > 0 || equipment->Requirement().HasAvailableClasses() ||
                    equipment->RequireAttributeAmounts().Count() > 0);
  ShowPart(hasRequirement, uiRequirement, equipment);
}

void UICharacterItem::ShowIncreases() {
  Bonus bonus;
  if (const IEquipmentItem* equipment = EquipmentItem())
    bonus = IsSample(*CharacterItem()) ? ItemExtension::GetIncreases(equipment, Level())
                                       : ItemExtension::GetIncreases(equipment, Level(), CharacterItem()->randomSeed);
  else if (const ISocketEnhancerItem* enhancer = SocketEnhancerItem()) bonus += enhancer->SocketEnhanceEffect();
  else if (const IAmmoItem* ammo = AmmoItem()) bonus.increaseDamages = ItemExtension::GetIncreaseDamages(ammo, Level());
  ShowBonus(uiIncreaseStats, bonus.stats, UICharacterStats::DisplayType::Simple);
  ShowBonus(uiIncreaseStatsRate, bonus.statsRate, UICharacterStats::DisplayType::Rate);
  ShowBonus(uiIncreaseAttributes, bonus.attributes, UIAttributeAmounts::DisplayType::Simple);
  ShowBonus(uiIncreaseAttributesRate, bonus.attributesRate, UIAttributeAmounts::DisplayType::Rate);
  ShowBonus(uiIncreaseResistances, bonus.resistances);
  ShowBonus(uiIncreaseArmors, bonus.armors);
  ShowBonus(uiIncreaseDamages, bonus.increaseDamages);
  ShowBonus(uiIncreaseSkillLevels, bonus.skills, UISkillLevels::DisplayType::Simple);
}

// Armour and damage are those of the piece as it is, worn as it may be.
void UICharacterItem::ShowAmounts() {
  const IEquipmentItem* equipment = EquipmentItem();
  EquipmentSet* set = equipment ? equipment->EquipmentSet() : nullptr;
  if (set && set->effects.empty()) set = nullptr;
  const CharacterRef character = set && uiEquipmentSet ? Character() : nullptr;
  const int32_t* worn = character ? CharacterDataCacheManager::GetCaches(*character).equipmentSets.Find(set) : nullptr;
  ShowPart(set != nullptr, uiEquipmentSet, {set, worn ? *worn : 0});

  const int32_t maxSocket = equipment ? equipment->MaxSocket() : 0;
  ShowPart(maxSocket > 0, uiEquipmentSockets,
           {maxSocket > 0 ? CharacterItem()->sockets : std::vector<int32_t>(), maxSocket});

  const IPotionItem* potion = PotionItem();
  ShowPart(potion != nullptr, uiBuff, potion ? UIBuffData(potion->Buff(), Level()) : UIBuffData());
  if (uiArmorAmount) {
    const auto [element, amount] =
        DefendItem() ? CharacterItem()->GetArmorAmount() : std::pair<DamageElement*, float>();
    ShowPart(DefendItem() != nullptr, uiArmorAmount, {element, amount});
  }
  if (uiDamageAmount) {
    std::pair<DamageElement*, MinMaxFloat> damage;
    if (const IWeaponItem* weapon = WeaponItem())
      damage = GameDataHelpers::ToKeyValuePair(weapon->DamageAmount(), CharacterItem()->level,
                                               CharacterItem()->GetEquipmentStatsRate(), 0);
    ShowPart(WeaponItem() != nullptr, uiDamageAmount, {damage.first, damage.second});
  }
}

}  // namespace Kalvora
