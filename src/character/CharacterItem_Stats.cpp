#include "character/BaseGameplayRule.h"
#include "character/CharacterItem.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemExtension.h"

namespace Kalvora {

// ---------------------------------------------------------------- the piece itself

float CharacterItem::GetEquipmentStatsRate() const {
  return GameInstance::Singleton()->gameplayRule->GetEquipmentStatsRate(*this);
}
std::pair<DamageElement*, float> CharacterItem::GetArmorAmount() const {
  if (!GetDefendItem()) return {};
  return ItemExtension::GetArmorAmount(GetDefendItem(), level, GetEquipmentStatsRate());
}
std::pair<DamageElement*, MinMaxFloat> CharacterItem::GetDamageAmount(const ICharacterData& character) const {
  if (!GetWeaponItem()) return {};
  return ItemExtension::GetDamageAmount(GetWeaponItem(), level, GetEquipmentStatsRate(), character);
}
CharacterStats CharacterItem::GetIncreaseStats() const {
  return ItemExtension::GetIncreaseStats(GetEquipmentItem(), level, randomSeed);
}
CharacterStats CharacterItem::GetIncreaseStatsRate() const {
  return ItemExtension::GetIncreaseStatsRate(GetEquipmentItem(), level, randomSeed);
}
AttributeMap CharacterItem::GetIncreaseAttributes() const {
  return ItemExtension::GetIncreaseAttributes(GetEquipmentItem(), level, randomSeed);
}
AttributeMap CharacterItem::GetIncreaseAttributesRate() const {
  return ItemExtension::GetIncreaseAttributesRate(GetEquipmentItem(), level, randomSeed);
}
ElementMap CharacterItem::GetIncreaseResistances() const {
  return ItemExtension::GetIncreaseResistances(GetEquipmentItem(), level, randomSeed);
}
ElementMap CharacterItem::GetIncreaseArmors() const {
  return ItemExtension::GetIncreaseArmors(GetEquipmentItem(), level, randomSeed);
}
DamageMap CharacterItem::GetIncreaseDamages() const {
  return ItemExtension::GetIncreaseDamages(GetEquipmentItem(), level, randomSeed);
}
SkillMap CharacterItem::GetIncreaseSkills() const {
  return ItemExtension::GetIncreaseSkills(GetEquipmentItem(), randomSeed);
}

// ---------------------------------------------------------------- in its sockets

// Sums over the enhancers of a piece of equipment. A socket may name anything, or what the game no longer has.
template <class Total, class Add>
static Total SumSockets(const CharacterItem& item, const Add& add) {
  Total total{};
  if (item.sockets.empty() || !item.GetEquipmentItem()) return total;
  for (const int32_t enhancerId : item.sockets) {
    BaseItem* enhancer = enhancerId == 0 ? nullptr : GameInstance::Items().Get(enhancerId);
    if (!ItemExtension::IsSocketEnhancer(enhancer)) continue;
    if (const auto* effect = engine::Cast<ISocketEnhancerItem>(enhancer)) add(total, effect->SocketEnhanceEffect());
  }
  return total;
}

CharacterStats CharacterItem::GetSocketsIncreaseStats() const {
  return SumSockets<CharacterStats>(*this, [](auto& sum, const EquipmentBonus& bonus) { sum += bonus.stats; });
}
CharacterStats CharacterItem::GetSocketsIncreaseStatsRate() const {
  return SumSockets<CharacterStats>(*this, [](auto& sum, const EquipmentBonus& bonus) { sum += bonus.statsRate; });
}
AttributeMap CharacterItem::GetSocketsIncreaseAttributes() const {
  return SumSockets<AttributeMap>(
      *this, [](auto& sum, const EquipmentBonus& bonus) { GameDataHelpers::CombineAttributes(sum, bonus.attributes); });
}
AttributeMap CharacterItem::GetSocketsIncreaseAttributesRate() const {
  return SumSockets<AttributeMap>(*this, [](auto& sum, const EquipmentBonus& bonus) {
    GameDataHelpers::CombineAttributes(sum, bonus.attributesRate);
  });
}
ElementMap CharacterItem::GetSocketsIncreaseResistances() const {
  return SumSockets<ElementMap>(*this, [](auto& sum, const EquipmentBonus& bonus) {
    GameDataHelpers::CombineResistances(sum, bonus.resistances);
  });
}
ElementMap CharacterItem::GetSocketsIncreaseArmors() const {
  return SumSockets<ElementMap>(
      *this, [](auto& sum, const EquipmentBonus& bonus) { GameDataHelpers::CombineArmors(sum, bonus.armors); });
}
DamageMap CharacterItem::GetSocketsIncreaseDamages() const {
  return SumSockets<DamageMap>(
      *this, [](auto& sum, const EquipmentBonus& bonus) { GameDataHelpers::CombineDamages(sum, bonus.damages); });
}
SkillMap CharacterItem::GetSocketsIncreaseSkills() const {
  return SumSockets<SkillMap>(
      *this, [](auto& sum, const EquipmentBonus& bonus) { GameDataHelpers::CombineSkills(sum, bonus.skills); });
}

}  // namespace Kalvora
