#include "gamedata/ItemExtension.h"

#include "core/Unbuilt.h"

namespace Kalvora {

void ItemExtension::ApplySelfStatusEffectsWhenAttacking(const IEquipmentItem* item, int16_t level,
                                                        const EntityInfo& applier, BaseCharacterEntity* target) {
  Unbuilt();
}
void ItemExtension::ApplyEnemyStatusEffectsWhenAttacking(const IEquipmentItem* item, int16_t level,
                                                         const EntityInfo& applier, BaseCharacterEntity* target) {
  Unbuilt();
}
void ItemExtension::ApplySelfStatusEffectsWhenAttacked(const IEquipmentItem* item, int16_t level,
                                                       const EntityInfo& applier, BaseCharacterEntity* target) {
  Unbuilt();
}
void ItemExtension::ApplyEnemyStatusEffectsWhenAttacked(const IEquipmentItem* item, int16_t level,
                                                        const EntityInfo& applier, BaseCharacterEntity* target) {
  Unbuilt();
}
void ItemExtension::ApplySelfStatusEffectsWhenAttacking(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                        BaseCharacterEntity* target) {
  Unbuilt();
}
void ItemExtension::ApplyEnemyStatusEffectsWhenAttacking(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                         BaseCharacterEntity* target) {
  Unbuilt();
}
void ItemExtension::ApplySelfStatusEffectsWhenAttacked(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                       BaseCharacterEntity* target) {
  Unbuilt();
}
void ItemExtension::ApplyEnemyStatusEffectsWhenAttacked(const ISocketEnhancerItem* item, const EntityInfo& applier,
                                                        BaseCharacterEntity* target) {
  Unbuilt();
}

}  // namespace Kalvora
