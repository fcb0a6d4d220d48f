/*
 * Hands an item's status effects for attacking or being attacked to
 * CharacterDataExtension::ApplyStatusEffect. There are two sets of four methods, one for equipment
 * at its own level and one for socket enhancers at a fixed level. Within a set the methods differ
 * just in the list they read, and an Applies overload guards each of them. An item that does not
 * pass is skipped without any report to the caller.
 */
#include "character/CharacterDataExtension.h"
#include "gamedata/ItemExtension.h"

namespace Kalvora {

// ---------------------------------------------------------------- equipment

static bool Applies(const IEquipmentItem* item, int16_t level, const BaseCharacterEntity* target) {
  // Level 0 and below gives no effects, level 1 is the first that does. The kind test covers a
  // null item, so the callers may dereference it once this is true.
  return level >= 1 && target && ItemExtension::IsEquipment(item);
}
void ItemExtension::ApplySelfStatusEffectsWhenAttacking(const IEquipmentItem* item, int16_t level,
                                                        const EntityInfo& applier, BaseCharacterEntity* target) {
  // The list is read inside the condition because a null item reaches this method too.
  if (Applies(item, level, target))
    CharacterDataExtension::ApplyStatusEffect(item->SelfStatusEffectsWhenAttacking(), level, applier, target);
}
void ItemExtension::ApplyEnemyStatusEffectsWhenAttacking(const IEquipmentItem* item, int16_t level,
                                                         const EntityInfo& applier, BaseCharacterEntity* target) {
  // The effects come from the enemy list, yet they land on the target as passed. The caller has to
  // pass the enemy.
  if (Applies(item, level, target))
    CharacterDataExtension::ApplyStatusEffect(item->EnemyStatusEffectsWhenAttacking(), level, applier, target);
}
void ItemExtension::ApplySelfStatusEffectsWhenAttacked(const IEquipmentItem* item, int16_t level,
                                                       const EntityInfo& applier, BaseCharacterEntity* target) {
  if (Applies(item, level, target))
    CharacterDataExtension::ApplyStatusEffect(item->SelfStatusEffectsWhenAttacked(), level, applier, target);
}
void ItemExtension::ApplyEnemyStatusEffectsWhenAttacked(const IEquipmentItem* item, int16_t level,
                                                        const EntityInfo& applier, BaseCharacterEntity* target) {
  // The applier goes through unchanged, here as in the other methods, so it has to be right when
  // it comes in.
  if (Applies(item, level, target))
    CharacterDataExtension::ApplyStatusEffect(item->EnemyStatusEffectsWhenAttacked(), level, applier, target);
}

// ---------------------------------------------------------------- in its sockets

constexpr int16_t ENHANCER_LEVEL = 1;  // enhancers have none of their own

// No level is tested, since the fixed one below would pass the equipment's test anyway. An
// overload of the same name keeps the methods of both sets alike.
static bool Applies(const ISocketEnhancerItem* item, const BaseCharacterEntity* target) {
  return target && ItemExtension::IsSocketEnhancer(item);
}
void ItemExtension::ApplySelfStatusEffectsWhenAttacking(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                        BaseCharacterEntity* target) {
  // An enhancer is judged by itself: the level of the equipment it sits in does not reach this
  // method and cannot strengthen the effect.
  if (Applies(item, target))
    CharacterDataExtension::ApplyStatusEffect(item->SelfStatusEffectsWhenAttacking(), ENHANCER_LEVEL, applier, target);
}
void ItemExtension::ApplyEnemyStatusEffectsWhenAttacking(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                         BaseCharacterEntity* target) {
  if (Applies(item, target))
    CharacterDataExtension::ApplyStatusEffect(item->EnemyStatusEffectsWhenAttacking(), ENHANCER_LEVEL, applier, target);
}
void ItemExtension::ApplySelfStatusEffectsWhenAttacked(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                       BaseCharacterEntity* target) {
  if (Applies(item, target))
    CharacterDataExtension::ApplyStatusEffect(item->SelfStatusEffectsWhenAttacked(), ENHANCER_LEVEL, applier, target);
}
void ItemExtension::ApplyEnemyStatusEffectsWhenAttacked(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                        BaseCharacterEntity* target) {
  // A change to how effects are handed over has to be made in all eight methods, as they share the
  // guards but not the call.
  if (Applies(item, target))
    CharacterDataExtension::ApplyStatusEffect(item->EnemyStatusEffectsWhenAttacked(), ENHANCER_LEVEL, applier, target);
}

}  // namespace Kalvora
