#include "core/GameInstance.h"

#include "core/Amounts.h"
#include "core/DayNightTime.h"
#include "core/EnhancerRemoval.h"
#include "core/GameDatabase.h"
#include "core/GameSettings.h"
#include "core/Placements.h"
#include "core/References.h"
#include "engine/input/Input.h"
#include "engine/object/GameObject.h"
#include "gamedata/BaseItem.h"
#include "gamedata/CashShop.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemExtension.h"
#include "inventory/GameSaveSystem.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/manager/NetworkSetting.h"
#include "net/social/SocialSystemSetting.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/ServerCharacter.h"
#include "presentation/models/GameEffect.h"
#include "server/GMCommands.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/hud/NpcQuestIndicator.h"
#include "ui/hud/UICharacterEntity.h"
#include "ui/hud/UINpcEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<GameInstance> registered;

GameInstance::GameInstance() = default;
GameInstance::~GameInstance() = default;

void GameInstance::Describe(ClassBuilder<GameInstance>& game) {
  game.Fields<
      &GameInstance::dimensionType, &GameInstance::saveSystem, &GameInstance::gameplayRule,
      &GameInstance::dayNightTimeUpdater, &GameInstance::gmCommands, &GameInstance::networkSetting,
      &GameInstance::itemDropEntityPrefab, &GameInstance::warpPortalEntityPrefab, &GameInstance::playerCorpsePrefab,
      &GameInstance::monsterCorpsePrefab, &GameInstance::uiSceneGameplayPrefab,
      &GameInstance::uiSceneGameplayMobilePrefab, &GameInstance::defaultControllerPrefab,
      &GameInstance::serverCharacterPrefab, &GameInstance::owningCharacterObjects,
      &GameInstance::owningCharacterMiniMapObjects, &GameInstance::nonOwningCharacterMiniMapObjects,
      &GameInstance::monsterCharacterMiniMapObjects, &GameInstance::npcMiniMapObjects, &GameInstance::owningCharacterUI,
      &GameInstance::nonOwningCharacterUI, &GameInstance::monsterCharacterUI, &GameInstance::npcUI,
      &GameInstance::npcQuestIndicator, &GameInstance::levelUpEffect, &GameInstance::stunEffects,
      &GameInstance::muteEffects, &GameInstance::freezeEffects, &GameInstance::expTree, &GameInstance::gameDatabase,
      &GameInstance::npcDatabase, &GameInstance::warpPortalDatabase, &GameInstance::socialSystemSetting,
      &GameInstance::defaultWeaponItem, &GameInstance::defaultDamageElement, &GameInstance::defaultDamageHitEffects,
      &GameInstance::playerTag, &GameInstance::monsterTag, &GameInstance::npcTag, &GameInstance::itemDropTag,
      &GameInstance::buildingTag, &GameInstance::harvestableTag, &GameInstance::characterLayer,
      &GameInstance::itemDropLayer, &GameInstance::buildingLayer, &GameInstance::harvestableLayer,
      &GameInstance::ignoreRaycastLayers, &GameInstance::itemAppearDuration, &GameInstance::itemLootLockDuration,
      &GameInstance::canPickupItemsWhichDropsByPlayersImmediately, &GameInstance::dealingRequestDuration,
      &GameInstance::pickUpItemDistance, &GameInstance::dropDistance, &GameInstance::conversationDistance,
      &GameInstance::localChatDistance, &GameInstance::combatTextDistance, &GameInstance::maxEquipWeaponSet,
      &GameInstance::currentPositionSaveMode, &GameInstance::playerDropItemMode, &GameInstance::playerDeadDropItemMode,
      &GameInstance::playerCorpseAppearDuration, &GameInstance::monsterDeadDropItemMode,
      &GameInstance::monsterCorpseAppearDuration, &GameInstance::returnMoveSpeedDelayAfterAction,
      &GameInstance::mountDelay, &GameInstance::useItemDelay, &GameInstance::dismantleFilter,
      &GameInstance::canRefineItemByPlayer, &GameInstance::canDismantleItemByPlayer,
      &GameInstance::canRepairItemByPlayer, &GameInstance::inventorySystem, &GameInstance::doNotFillEmptySlots,
      &GameInstance::baseSlotLimit, &GameInstance::playerStorage, &GameInstance::guildStorage,
      &GameInstance::enhancerRemoval, &GameInstance::minSummonDistance, &GameInstance::maxSummonDistance,
      &GameInstance::minFollowSummonerDistance, &GameInstance::maxFollowSummonerDistance,
      &GameInstance::petDeadLockDuration, &GameInstance::petUnSummonLockDuration,
      &GameInstance::joinInstanceMapDistance, &GameInstance::newCharacterSetting, &GameInstance::startGold,
      &GameInstance::startItems, &GameInstance::homeScene, &GameInstance::homeMobileScene,
      &GameInstance::minCharacterNameLength, &GameInstance::maxCharacterNameLength, &GameInstance::maxCharacterSaves,
      &GameInstance::serverTargetFrameRate, &GameInstance::standaloneVSyncCount,
      &GameInstance::standaloneTargetFrameRate, &GameInstance::mobileVSyncCount, &GameInstance::mobileTargetFrameRate,
      &GameInstance::testInEditorMode, &GameInstance::cashShopDatabase>();
}

// ---------------------------------------------------------------- the live instance

GameInstance* GameInstance::Singleton() { return engine::Live<GameInstance>(); }
void GameInstance::SetSingleton(GameInstance* instance) { engine::Live<GameInstance>() = instance; }

IPlayerCharacterData* GameInstance::PlayingCharacter() {
  const GameSlots& slots = Slots();
  if (BasePlayerCharacterEntity* entity = slots.playingCharacterEntity) return entity;
  return slots.playingRecord.get();
}
void GameInstance::SetPlayingCharacter(std::shared_ptr<IPlayerCharacterData> record) {
  Slots().playingCharacterEntity = nullptr;
  Slots().playingRecord = std::move(record);
}
void GameInstance::SetPlayingCharacter(BasePlayerCharacterEntity* entity) {
  Slots().playingCharacterEntity = entity;
  Slots().playingRecord = nullptr;
}

// ---------------------------------------------------------------- what the settings come to

bool GameInstance::DoNotLoadHomeScene() const {
  for (const auto& [reason, prevents] : loadHomeScenePreventions)
    if (prevents) return true;
  return false;
}

IWeaponItem* GameInstance::DefaultWeaponItem() const {
  return ItemExtension::IsWeapon(defaultWeaponItem) ? dynamic_cast<IWeaponItem*>(defaultWeaponItem) : nullptr;
}
IWeaponItem* GameInstance::MonsterWeaponItem() const {
  return ItemExtension::IsWeapon(monsterWeaponItem) ? dynamic_cast<IWeaponItem*>(monsterWeaponItem) : nullptr;
}

// On a phone, or in the editor that plays one.
static bool IsMobile(const GameInstance& game) {
  const engine::Platform platform = engine::Input::Current().platform;
  return platform == engine::Platform::Mobile ||
         (platform == engine::Platform::Editor && game.testInEditorMode == TestInEditorMode::Mobile);
}
Ref<BaseUISceneGameplay> GameInstance::UISceneGameplayPrefab() const {
  return IsMobile(*this) && uiSceneGameplayMobilePrefab ? uiSceneGameplayMobilePrefab : uiSceneGameplayPrefab;
}
const std::string& GameInstance::HomeSceneName() const {
  return IsMobile(*this) && homeMobileScene.IsSet() ? homeMobileScene.sceneName : homeScene.sceneName;
}

// ---------------------------------------------------------------- layers

// The engine's own: see-through effects, what rays ignore, water.
constexpr int32_t EFFECTS_AND_WATER = 0x12, IGNORED_BY_RAYS = 0x4;

int32_t GameInstance::MixWithIgnoreRaycastLayers(int32_t mask) const {
  for (const LayerReference& layer : ignoreRaycastLayers) mask |= layer.Mask();
  return mask | IGNORED_BY_RAYS;
}
int32_t GameInstance::GetTargetLayerMask() const { return ~MixWithIgnoreRaycastLayers(EFFECTS_AND_WATER); }
bool GameInstance::IsDamageableLayer(int32_t layer) const {
  return layer == characterLayer || layer == buildingLayer || layer == harvestableLayer;
}
int32_t GameInstance::GetDamageableLayerMask() const {
  return characterLayer.Mask() | buildingLayer.Mask() | harvestableLayer.Mask();
}
int32_t GameInstance::GetBuildLayerMask() const {
  return ~(characterLayer.Mask() | itemDropLayer.Mask() | harvestableLayer.Mask() | EFFECTS_AND_WATER |
           IGNORED_BY_RAYS);
}
int32_t GameInstance::GetItemDropGroundDetectionLayerMask() const {
  return ~MixWithIgnoreRaycastLayers(characterLayer.Mask() | itemDropLayer.Mask() | EFFECTS_AND_WATER);
}
int32_t GameInstance::GetGameEntityGroundDetectionLayerMask() const { return GetItemDropGroundDetectionLayerMask(); }
int32_t GameInstance::GetHarvestableSpawnGroundDetectionLayerMask() const {
  return ~MixWithIgnoreRaycastLayers(characterLayer.Mask() | itemDropLayer.Mask() | buildingLayer.Mask() |
                                     harvestableLayer.Mask() | EFFECTS_AND_WATER);
}
int32_t GameInstance::GetAreaSkillGroundDetectionLayerMask() const {
  return ~MixWithIgnoreRaycastLayers(characterLayer.Mask() | itemDropLayer.Mask() | harvestableLayer.Mask() |
                                     EFFECTS_AND_WATER);
}

GameTables& GameInstance::Tables() { return engine::App::Current().Shared<GameTables>(); }
GameSlots& GameInstance::Slots() { return engine::App::Current().Shared<GameSlots>(); }

}  // namespace Kalvora
