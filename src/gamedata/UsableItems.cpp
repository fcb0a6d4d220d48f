#include "gamedata/UsableItems.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "combat/Buff.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/MapInfo.h"
#include "gamedata/Placements.h"
#include "world/BuildingEntity.h"
#include "world/VehicleEntity.h"

namespace Kalvora {

static const engine::Register<PotionItem, PetItem, MountItem, BuildingItem, SkillItem, WarpToMapItem,
                              WarpToRespawnPointItem>
    registered;

void PotionItem::Describe(ClassBuilder<PotionItem>& item) {
  item.Fields<&PotionItem::buff, &PotionItem::useItemCooldown>();
}
void PetItem::Describe(ClassBuilder<PetItem>& item) { item.Fields<&PetItem::petEntity, &PetItem::useItemCooldown>(); }
void MountItem::Describe(ClassBuilder<MountItem>& item) {
  item.Fields<&MountItem::mountEntity, &MountItem::useItemCooldown>();
}
void BuildingItem::Describe(ClassBuilder<BuildingItem>& item) {
  item.Fields<&BuildingItem::buildingEntity, &BuildingItem::useItemCooldown>();
}
void SkillItem::Describe(ClassBuilder<SkillItem>& item) {
  item.Fields<&SkillItem::usingSkill, &SkillItem::usingSkillLevel, &SkillItem::useItemCooldown>();
}
void WarpToMapItem::Describe(ClassBuilder<WarpToMapItem>& item) {
  item.Fields<&WarpToMapItem::warpPortalType, &WarpToMapItem::warpToMapInfo, &WarpToMapItem::warpToPosition,
              &WarpToMapItem::warpOverrideRotation, &WarpToMapItem::warpToRotation, &WarpToMapItem::useItemCooldown>();
}
void WarpToRespawnPointItem::Describe(ClassBuilder<WarpToRespawnPointItem>& item) {
  item.Fields<&WarpToRespawnPointItem::useItemCooldown>();
}

void PotionItem::UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) { Unbuilt(); }
std::string PotionItem::TypeTitle() const { return Unbuilt(); }
void PotionItem::PrepareRelatesData() { Unbuilt(); }
void PetItem::UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) { Unbuilt(); }
std::string PetItem::TypeTitle() const { return Unbuilt(); }
void PetItem::PrepareRelatesData() { Unbuilt(); }
void MountItem::UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) { Unbuilt(); }
std::string MountItem::TypeTitle() const { return Unbuilt(); }
void MountItem::PrepareRelatesData() { Unbuilt(); }
AimPosition BuildingItem::UpdateAimControls(const Vector2& aimAxes, int16_t level) { return Unbuilt(); }
void BuildingItem::FinishAimControls(bool isCancel) { Unbuilt(); }
std::string BuildingItem::TypeTitle() const { return Unbuilt(); }
void BuildingItem::PrepareRelatesData() { Unbuilt(); }
bool SkillItem::HasCustomAimControls() const { return Unbuilt(); }
AimPosition SkillItem::UpdateAimControls(const Vector2& aimAxes, int16_t level) { return Unbuilt(); }
void SkillItem::FinishAimControls(bool isCancel) { Unbuilt(); }
bool SkillItem::IsChanneledAbility() const { return Unbuilt(); }
std::string SkillItem::TypeTitle() const { return Unbuilt(); }
void SkillItem::PrepareRelatesData() { Unbuilt(); }
void WarpToMapItem::UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) {
  Unbuilt();
}
std::string WarpToMapItem::TypeTitle() const { return Unbuilt(); }
void WarpToRespawnPointItem::UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) {
  Unbuilt();
}
std::string WarpToRespawnPointItem::TypeTitle() const { return Unbuilt(); }

}  // namespace Kalvora
