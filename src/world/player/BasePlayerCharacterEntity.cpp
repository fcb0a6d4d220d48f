#include "world/player/BasePlayerCharacterEntity.h"

#include "core/EntityInfo.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/base/Log.h"
#include "entities/OverHead.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerNotices.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/settings/SteeringSetting.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/objects/VehicleEntity.h"
#include "world/player/PlayerCharacterCraftingComponent.h"
#include "world/player/PlayerCharacterItemLockAndExpireComponent.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

static const engine::Register<BasePlayerCharacterEntity> registered;

BasePlayerCharacterEntity::BasePlayerCharacterEntity() = default;
BasePlayerCharacterEntity::~BasePlayerCharacterEntity() = default;

void BasePlayerCharacterEntity::Describe(ClassBuilder<BasePlayerCharacterEntity>& entity) {
  entity.Fields<&BasePlayerCharacterEntity::characterDatabases, &BasePlayerCharacterEntity::controllerPrefab>()
      .Receives<&BasePlayerCharacterEntity::ServerUseItem, &BasePlayerCharacterEntity::ServerUseGuildSkill,
                &BasePlayerCharacterEntity::ServerEnterWarp, &BasePlayerCharacterEntity::ServerOpenStorage,
                &BasePlayerCharacterEntity::ServerAssignHotkey,
                &BasePlayerCharacterEntity::ServerAppendCraftingQueueItem,
                &BasePlayerCharacterEntity::ServerChangeCraftingQueueItem,
                &BasePlayerCharacterEntity::ServerCancelCraftingQueueItem,
                &BasePlayerCharacterEntity::ServerChangeQuestTracking>(engine::To::Server, engine::From::OwnerClient);
}

// ---------------------------------------------------------------- made and set up

void BasePlayerCharacterEntity::EntityAwake() {
  BaseCharacterEntity::EntityAwake();
  gameObject->tag = GameInstance::Singleton()->playerTag;
}

void BasePlayerCharacterEntity::InitialRequiredComponents() {
  BaseCharacterEntity::InitialRequiredComponents();
  building_ = &gameObject->GetOrAddComponent<PlayerCharacterBuildingComponent>();
  crafting_ = &gameObject->GetOrAddComponent<PlayerCharacterCraftingComponent>();
  dealing_ = &gameObject->GetOrAddComponent<PlayerCharacterDealingComponent>();
  npcAction_ = &gameObject->GetOrAddComponent<PlayerCharacterNpcActionComponent>();
  gameObject->GetOrAddComponent<PlayerCharacterItemLockAndExpireComponent>();
}

void BasePlayerCharacterEntity::PrepareRelatesData() {
  BaseCharacterEntity::PrepareRelatesData();
  GameInstance::AddCharacters({characterDatabases.begin(), characterDatabases.end()});
}

void BasePlayerCharacterEntity::SetupNetElements() {
  BaseCharacterEntity::SetupNetElements();
  // The player's own client writes the view direction and aim; the others get them from there.
  pitch.options = {.ownerWrites = true};
  targetEntityId.options = {
      .delivery = engine::Delivery::ReliableOrdered, .channel = ACTION_TO_SERVER_DATA_CHANNEL, .ownerWrites = true};
}

void BasePlayerCharacterEntity::OnSetup() {
  BaseCharacterEntity::OnSetup();
  if (IClientCharacterHandlers* characters = GameInstance::ClientCharacterHandlers())
    characters->SubscribePlayerCharacter(Id(), *this);
}

void BasePlayerCharacterEntity::InstantiateObjects(const std::vector<Ref<GameObject>>& templates) {
  InstantiateAt(*gameObject, templates);
}

void BasePlayerCharacterEntity::EntityOnSetOwnerClient() {
  BaseCharacterEntity::EntityOnSetOwnerClient();
  if (!IsClient()) return;
  const GameInstance& game = *GameInstance::Singleton();
  if (!IsOwnerClient()) {
    InstantiateObjects(game.nonOwningCharacterMiniMapObjects);
    return InstantiateUI(game.nonOwningCharacterUI);
  }
  GameInstance::SetPlayingCharacter(this);
  if (!BasePlayerCharacterController::Singleton()) {
    const auto controller = controllerPrefab ? controllerPrefab : SteeringSetting::ControllerPrefab();
    if (controller) engine::Instantiate(*controller).SetPlayerCharacterEntity(this);
    else engine::LogWarning(gameObject->name, "`Controller Prefab` is empty so it cannot be instantiated");
  }
  InstantiateObjects(game.owningCharacterObjects);
  InstantiateObjects(game.owningCharacterMiniMapObjects);
  InstantiateUI(game.owningCharacterUI);
}

void BasePlayerCharacterEntity::EntityUpdate() {
  BaseCharacterEntity::EntityUpdate();
  if (!IsDead()) return;
  StopMove();
  SetTargetEntity(nullptr);
}

void BasePlayerCharacterEntity::EntityOnDestroy() {
  BaseCharacterEntity::EntityOnDestroy();
  if (IClientCharacterHandlers* characters = GameInstance::ClientCharacterHandlers())
    characters->UnsubscribePlayerCharacter(Id(), *this);
  BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  if (controller && IsOwnerClient()) engine::Destroy(*controller->gameObject);
}

// ---------------------------------------------------------------- identity

EntityInfo BasePlayerCharacterEntity::GetInfo() const {
  return {.type = std::string(EntityTypes::Player),
          .objectId = ObjectId(),
          .id = Id(),
          .dataId = DataId(),
          .factionId = FactionId(),
          .partyId = PartyId(),
          .guildId = GuildId(),
          .isInSafeArea = IsInSafeArea()};
}

// Its totals start from those of its class.
void BasePlayerCharacterEntity::OnDataIdChange(bool, const int32_t& value) {
  CharacterDataCacheManager::MarkListChange(*this);
  onDataIdChange.Raise(value);
}

int32_t BasePlayerCharacterEntity::IndexOfCharacterDatabase(int32_t classDataId) const {
  for (size_t i = 0; i < characterDatabases.size(); ++i)
    if (characterDatabases[i] && characterDatabases[i]->DataId() == classDataId) return static_cast<int32_t>(i);
  return -1;
}

bool BasePlayerCharacterEntity::CanDoActions() const {
  return BaseCharacterEntity::CanDoActions() && !dealing_->IsDealing() && !IsWarping();
}

void BasePlayerCharacterEntity::SendGameMessage(UITextKeys message) const {
  if (IServerGameMessageHandlers* messages = GameInstance::ServerGameMessageHandlers())
    messages->SendGameMessage(ConnectionId(), message);
}
void BasePlayerCharacterEntity::ReceiveItems(const std::vector<CharacterItemPtr>& items) {
  CharacterDataExtension::IncreaseItems(*this, items, [&](int32_t itemDataId, int16_t, int16_t amount) {
    if (IServerGameMessageHandlers* messages = GameInstance::ServerGameMessageHandlers())
      messages->NotifyRewardItem(ConnectionId(), itemDataId, amount);
  });
  CharacterDataExtension::FillEmptySlots(*this);
}

// ---------------------------------------------------------------- where it is

const std::string& BasePlayerCharacterEntity::CurrentMapName() const {
  const auto* manager = BaseGameNetworkManager::Singleton();
  return manager ? manager->GetCurrentMapId(*this) : RespawnMapName();
}
Vector3 BasePlayerCharacterEntity::CurrentPosition() const {
  const auto* manager = BaseGameNetworkManager::Singleton();
  return manager ? manager->GetCurrentPosition(*this) : transform->Position();
}
void BasePlayerCharacterEntity::SetCurrentPosition(const Vector3& position) {
  if (auto* manager = BaseGameNetworkManager::Singleton()) manager->SetCurrentPosition(*this, position);
}

Vector3 BasePlayerCharacterEntity::CurrentRotation() const {
  if (!IsFlatWorld()) return transform->Rotation().EulerAngles();
  const Vector2 direction = Direction2D();
  return Quaternion::LookRotation({direction.x, direction.y, 0}).EulerAngles();
}
void BasePlayerCharacterEntity::SetCurrentRotation(const Vector3& rotation) {
  const Quaternion turned = Quaternion::Euler(rotation);
  if (!IsFlatWorld()) return transform->SetRotation(turned);
  const Vector3 forward = turned * Vector3{0, 0, 1};
  SetDirection2D({forward.x, forward.y});
}

int32_t BasePlayerCharacterEntity::MountDataId() const {
  const IVehicleEntity* vehicle = PassengingVehicleEntity();
  const BaseGameEntity* mount = vehicle ? vehicle->Entity() : nullptr;
  return mount && !mount->IsSceneObject() && PassengingVehicleSeatIndex() == 0 ? mount->EntityId() : 0;
}

}  // namespace Kalvora
