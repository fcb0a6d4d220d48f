/*
 * Implements the types that equipment is sorted by: their field lists, their default instances,
 * the data they refer to and a few derived values. Two of those values, the effectiveness
 * attributes of a weapon type and the gifts of an equipment set, are worked out on first request
 * and kept in mutable members, so the fields they come from should be final by then. Damage
 * reduction is not computed here but handed to the gameplay rule of the running game instance.
 */
#include "gamedata/EquipmentTypes.h"

#include "character/BaseGameplayRule.h"
#include "core/Amounts.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "gamedata/DamageInfo.h"
#include "gamedata/Equipment.h"
#include "presentation/models/GameEffect.h"

namespace Kalvora {

// AmmoType is registered too, although it adds no fields and has no Describe of its own.
static const engine::Register<ArmorType, AmmoType, WeaponType, DamageElement, EquipmentSet> registered;

void ArmorType::Describe(ClassBuilder<ArmorType>& type) {
  type.Fields<&ArmorType::equippableSlots, &ArmorType::equipPosition>();
}
void WeaponType::Describe(ClassBuilder<WeaponType>& type) {
  type.Fields<&WeaponType::equipType, &WeaponType::damageInfo, &WeaponType::effectivenessAttributes,
              &WeaponType::requireAmmoType>();
}
void DamageElement::Describe(ClassBuilder<DamageElement>& element) {
  element.Fields<&DamageElement::maxResistanceAmount, &DamageElement::damageHitEffects>();
}
void EquipmentSet::Describe(ClassBuilder<EquipmentSet>& set) { set.Fields<&EquipmentSet::effects>(); }

// ---------------------------------------------------------------- armour

std::string ArmorType::EquipPosition() const {
  // Works on a copy, so neither the id nor the stored field is altered.
  std::string position = equipPosition.empty() ? Id() : equipPosition;
  // Changes the letters a to z only, whatever the locale: "Head_2" becomes "HEAD_2". Digits, signs
  // and the bytes of non-ASCII letters stay as they are.
  for (char& letter : position)
    if (letter >= 'a' && letter <= 'z') letter = static_cast<char>(letter - 'a' + 'A');
  return position;
}
// Turns this object into the fallback type and returns it, so the call can be chained to its
// creation.
ArmorType& ArmorType::GenerateDefaultArmorType() {
  SetName(std::string(GameDataConst::UNKNOW_ARMOR_TYPE_ID));
  defaultTitle = GameDataConst::UNKNOW_ARMOR_TYPE_TITLE;
  return *this;
}

// ---------------------------------------------------------------- weapons

const AttributeMap& WeaponType::CacheEffectivenessAttributes() const {
  // Emplacing first marks the value as present, so a weapon type without such attributes keeps its
  // empty map and is not combined again.
  if (!effectiveness_)
    GameDataHelpers::CombineDamageEffectivenessAttributes(effectiveness_.emplace(), effectivenessAttributes);
  return *effectiveness_;
}
WeaponType& WeaponType::GenerateDefaultWeaponType() {
  SetName(std::string(GameDataConst::UNKNOW_WEAPON_TYPE_ID));
  defaultTitle = GameDataConst::UNKNOW_WEAPON_TYPE_TITLE;
  return *this;
}
void WeaponType::PrepareRelatesData() {
  BaseGameData::PrepareRelatesData();
  GameInstance::AddAmmoTypes({requireAmmoType});
}

// ---------------------------------------------------------------- damage

float DamageElement::GetDamageReducedByResistance(const ElementMap& resistances, const ElementMap& armors,
                                                  float damageAmount) {
  // Needs a live game instance with its gameplay rule set, as neither is checked. The element
  // passes itself along so that the rule knows which one the damage belongs to.
  return GameInstance::Singleton()->gameplayRule->GetDamageReducedByResistance(resistances, armors, damageAmount, this);
}
DamageElement& DamageElement::GenerateDefaultDamageElement(
    const std::vector<Ref<GameEffect>>& defaultDamageHitEffects) {
  SetName(std::string(GameDataConst::DEFAULT_DAMAGE_ID));
  defaultTitle = GameDataConst::DEFAULT_DAMAGE_TITLE;
  maxResistanceAmount = 1;
  damageHitEffects = defaultDamageHitEffects;
  return *this;
}
void DamageElement::PrepareRelatesData() {
  BaseGameData::PrepareRelatesData();
  GameInstance::AddPoolingObjects(damageHitEffects);
}

// ---------------------------------------------------------------- sets

const std::vector<Gift>& EquipmentSet::CacheEffects() const {
  // Compares counts only: with three effects and an empty cache it builds three gifts, and the
  // next call finds 3 and 3 and returns them. An entry edited in place does not trigger a rebuild.
  // A rebuild invalidates references to the earlier gifts.
  if (cacheEffects_.size() != effects.size()) {
    cacheEffects_.clear();
    for (const EquipmentBonus& effect : effects) {
      // Given a name because the next line takes its address. Each entry gets a gift of its own,
      // in the same order, so index 0 still stands for two worn pieces and index 2 for four.
      const Bonus bonus = Bonus() += effect;
      cacheEffects_.push_back(Gift({&bonus}));
    }
  }
  return cacheEffects_;
}
void EquipmentSet::PrepareRelatesData() {
  BaseGameData::PrepareRelatesData();
  // Reads the raw effects, not the cached gifts, so registration does not fill the cache early.
  for (const EquipmentBonus& effect : effects) {
    GameInstance::AddAttributes(effect.attributes);
    GameInstance::AddAttributes(effect.attributesRate);
    GameInstance::AddDamageElements(effect.resistances);
    GameInstance::AddDamageElements(effect.armors);
    GameInstance::AddDamageElements(effect.damages);
    GameInstance::AddSkills(effect.skills);
  }
}

}  // namespace Kalvora
