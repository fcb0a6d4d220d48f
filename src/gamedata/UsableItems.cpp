#include "gamedata/UsableItems.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/Placements.h"
#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/AimPosition.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/Buff.h"
#include "gamedata/ItemUses.h"
#include "gamedata/MapInfo.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerUsers.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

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

// ---------------------------------------------------------------- drunk, called, ridden

void PotionItem::UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) {
  ItemUses::Drink(character, itemIndex, *item);
}
std::string PotionItem::TypeTitle() const { return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_POTION); }
void PotionItem::PrepareRelatesData() {
  BaseItem::PrepareRelatesData();
  buff.PrepareRelatesData();
}

void PetItem::UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) {
  ItemUses::CallPet(character, itemIndex, *item);
}
std::string PetItem::TypeTitle() const { return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_PET); }
void PetItem::PrepareRelatesData() {
  BaseItem::PrepareRelatesData();
  GameInstance::AddCharacterEntities({Ref<BaseCharacterEntity>(petEntity)});
}

void MountItem::UseItem(BaseCharacterEntity& character, int16_t, const CharacterItemPtr& item) {
  ItemUses::Mount(character, *item, mountEntity);
}
std::string MountItem::TypeTitle() const { return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_MOUNT); }
void MountItem::PrepareRelatesData() {
  BaseItem::PrepareRelatesData();
  GameInstance::AddVehicleEntities({mountEntity});
}

// ---------------------------------------------------------------- aimed first

AimPosition BuildingItem::UpdateAimControls(const Vector2& aimAxes, int16_t) {
  auto* controller = BasePlayerCharacterController::Singleton();
  return controller ? controller->UpdateBuildAimControls(aimAxes, buildingEntity) : AimPosition();
}
void BuildingItem::FinishAimControls(bool isCancel) {
  if (auto* controller = BasePlayerCharacterController::Singleton()) controller->FinishBuildAimControls(isCancel);
}
std::string BuildingItem::TypeTitle() const { return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_BUILDING); }
void BuildingItem::PrepareRelatesData() {
  BaseItem::PrepareRelatesData();
  GameInstance::AddBuildingEntities({buildingEntity});
}

bool SkillItem::HasCustomAimControls() const { return usingSkill && usingSkill->HasCustomAimControls(); }
AimPosition SkillItem::UpdateAimControls(const Vector2& aimAxes, int16_t) {
  return usingSkill ? usingSkill->UpdateAimControls(aimAxes, usingSkillLevel) : AimPosition();
}
void SkillItem::FinishAimControls(bool isCancel) {
  if (usingSkill) usingSkill->FinishAimControls(isCancel);
}
bool SkillItem::IsChanneledAbility() const { return usingSkill && usingSkill->IsChanneledAbility(); }
std::string SkillItem::TypeTitle() const { return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_SKILL); }
void SkillItem::PrepareRelatesData() {
  BaseItem::PrepareRelatesData();
  GameInstance::AddSkills({usingSkill});
}

// ---------------------------------------------------------------- travelled with

// Whether the player can go there now. If not, the item is kept, and the player told.
static bool CanGo(const BasePlayerCharacterEntity& player, const std::string& mapId) {
  const auto* network = BaseGameNetworkManager::Singleton();
  if (network && network->CanWarpCharacter(&player, mapId)) return true;
  const bool isGuest = network && network->CanWarpCharacter(&player);  // could go, but not there
  player.SendGameMessage(isGuest ? UITextKeys::UI_ERROR_HOST_LEADS : UITextKeys::UI_ERROR_NOT_ALLOWED);
  return false;
}

void WarpToMapItem::UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) {
  auto* player = engine::Cast<BasePlayerCharacterEntity>(&character);
  const std::string mapId = warpToMapInfo ? warpToMapInfo->Id() : std::string();
  if (!player || !CanGo(*player, mapId) || !ItemUses::TakeOne(character, itemIndex, *item)) return;
  BaseGameNetworkManager::Singleton()->WarpCharacter(warpPortalType, *player, mapId, warpToPosition,
                                                     warpOverrideRotation, warpToRotation);
}
std::string WarpToMapItem::TypeTitle() const {
  return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_CONSUMABLE);
}

void WarpToRespawnPointItem::UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) {
  auto* player = engine::Cast<BasePlayerCharacterEntity>(&character);
  IServerCharacterHandlers* characters = GameInstance::ServerCharacterHandlers();
  if (!player || !characters) return;
  if (CanGo(*player, player->RespawnMapName()) && ItemUses::TakeOne(character, itemIndex, *item))
    characters->Respawn(0, *player);
}
std::string WarpToRespawnPointItem::TypeTitle() const {
  return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_CONSUMABLE);
}

}  // namespace Kalvora
