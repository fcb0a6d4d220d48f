// Questions about an item that go by its kind, whatever class it is. "No item" is of no kind and gives nothing.
#pragma once

#include "core/EntityInfo.h"
#include "core/Names.h"
#include "gamedata/Bonus.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"

namespace Kalvora {

// Nothing is stored here: every method is static and works from its arguments. The parameters are
// interfaces, and since one class may implement several of them, the type of the pointer is no
// proof of the kind.
class ItemExtension {
 public:
  // Null matches no type, not even Junk. The tests below all come down to this one, so they accept
  // null as well.
  static bool Is(const IItem* item, ItemType type) { return item && item->ItemType() == type; }
  static bool IsJunk(const IItem* item) { return Is(item, ItemType::Junk); }
  static bool IsArmor(const IItem* item) { return Is(item, ItemType::Armor); }
  static bool IsWeapon(const IItem* item) { return Is(item, ItemType::Weapon); }
  static bool IsShield(const IItem* item) { return Is(item, ItemType::Shield); }
  static bool IsPotion(const IItem* item) { return Is(item, ItemType::Potion); }
  static bool IsAmmo(const IItem* item) { return Is(item, ItemType::Ammo); }
  static bool IsBuilding(const IItem* item) { return Is(item, ItemType::Building); }
  static bool IsPet(const IItem* item) { return Is(item, ItemType::Pet); }
  static bool IsSocketEnhancer(const IItem* item) { return Is(item, ItemType::SocketEnhancer); }
  static bool IsMount(const IItem* item) { return Is(item, ItemType::Mount); }
  static bool IsSkill(const IItem* item) { return Is(item, ItemType::Skill); }
  // Armor and shields are grouped because both give an armor amount, which GetArmorAmount reads
  // for either.
  static bool IsDefendEquipment(const IItem* item) { return IsArmor(item) || IsShield(item); }
  // This is the gate for CanEquip, GetIncreases and the equipment status effects. Ammunition and
  // socket enhancers fall outside it although they carry bonuses too, and have methods of their
  // own.
  static bool IsEquipment(const IItem* item) { return IsDefendEquipment(item) || IsWeapon(item); }
  // Equipment, ammunition, socket enhancers and junk are not usable in this sense. A new kind that
  // characters use directly has to be added to this list.
  static bool IsUsable(const IItem* item) {
    return IsPotion(item) || IsBuilding(item) || IsPet(item) || IsMount(item) || IsSkill(item);
  }

  // ---- wearing and using it: ItemExtension.cpp
  static bool CanEquip(const IEquipmentItem* item, const ICharacterData& character, UITextKeys& gameMessage);
  static bool CanAttack(const IWeaponItem* item, const BaseCharacterEntity* character);  // with what it shoots at hand
  static std::string GetEquipPosition(const IArmorItem* item);
  static bool HasEquipSlot(const IArmorItem* item, uint8_t equipSlotIndex);  // far more than any character has
  static WeaponItemEquipType GetEquipType(const IWeaponItem* item);
  static bool TryGetWeaponItemEquipType(const IWeaponItem* item, WeaponItemEquipType& equipType);
  // The pointer belongs to the item or to the game instance, so callers must not delete it.
  static WeaponType* GetWeaponTypeOrDefault(const IWeaponItem* item);

  // ---- what it gives at its level, without and with its own random bonus: ItemExtension_Stats.cpp
  static Bonus GetIncreases(const IEquipmentItem* item, int16_t level);
  // The seed settles the random part: the same item, level and seed give the same bonus each time,
  // so the seed is all that has to be known to get it back.
  static Bonus GetIncreases(const IEquipmentItem* item, int16_t level, int32_t randomSeed);
  // Anything but ammunition gives an empty map.
  static DamageMap GetIncreaseDamages(const IAmmoItem* item, int16_t level);
  // For an item that is neither armor nor shield the pair is a null element and 0, so look at the
  // element before using it as a key.
  static std::pair<DamageElement*, float> GetArmorAmount(const IDefendEquipmentItem* item, int16_t level, float rate);
  static std::pair<DamageElement*, MinMaxFloat> GetDamageAmount(const IWeaponItem* item, int16_t itemLevel,
                                                                float statsRate, const ICharacterData& character);
  // This gives 0 for a non-weapon and for a weapon without a type.
  static float GetEffectivenessDamage(const IWeaponItem* item, const ICharacterData& character);

  // ---- the status effects it may give in a fight: ItemExtension_StatusEffects.cpp
  static void ApplySelfStatusEffectsWhenAttacking(const IEquipmentItem* item, int16_t level, const EntityInfo& applier,
                                                  BaseCharacterEntity* target);
  // Self and Enemy say which of the item's lists is read. The target is whoever the caller passes,
  // and nothing here checks that it fits the list.
  static void ApplyEnemyStatusEffectsWhenAttacking(const IEquipmentItem* item, int16_t level, const EntityInfo& applier,
                                                   BaseCharacterEntity* target);
  static void ApplySelfStatusEffectsWhenAttacked(const IEquipmentItem* item, int16_t level, const EntityInfo& applier,
                                                 BaseCharacterEntity* target);
  static void ApplyEnemyStatusEffectsWhenAttacked(const IEquipmentItem* item, int16_t level, const EntityInfo& applier,
                                                  BaseCharacterEntity* target);
  // The socket forms take no level. That difference in the number of arguments also lets the
  // compiler choose between the overloads for a class such as Item, which converts to both
  // interfaces.
  static void ApplySelfStatusEffectsWhenAttacking(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                  BaseCharacterEntity* target);
  static void ApplyEnemyStatusEffectsWhenAttacking(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                   BaseCharacterEntity* target);
  static void ApplySelfStatusEffectsWhenAttacked(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                 BaseCharacterEntity* target);
  static void ApplyEnemyStatusEffectsWhenAttacked(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                  BaseCharacterEntity* target);
};

}  // namespace Kalvora
