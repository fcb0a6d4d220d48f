#include "net/server/ServerStorages.h"

#include "character/CharacterRelatesDataExtension.h"
#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerUsers.h"
#include "world/buildings/StorageEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using ServerStorageHandlersExtensions::FindStorageEntity;

Storage IServerStorageHandlers::GetStorage(const StorageId& storageId, uint32_t& objectId) const {
  objectId = 0;
  if (storageId.storageType == StorageType::Player) return GameInstance::Singleton()->playerStorage;
  if (storageId.storageType == StorageType::Guild) return GameInstance::Singleton()->guildStorage;
  const StorageEntity* building = FindStorageEntity(storageId);
  if (!building) return {};
  objectId = building->ObjectId();
  return building->storage;
}

bool IServerStorageHandlers::CanAccessStorage(const IPlayerCharacterData& character, const StorageId& storageId) const {
  switch (storageId.storageType) {
    case StorageType::Player:
      return character.UserId() == storageId.storageOwnerId;
    case StorageType::Guild: {
      IServerGuildHandlers* guilds = GameInstance::ServerGuildHandlers();
      return guilds && guilds->TryGetGuild(character.GuildId()) &&
             engine::Str(character.GuildId()) == storageId.storageOwnerId;
    }
    case StorageType::Building: {
      const StorageEntity* building = FindStorageEntity(storageId);
      return building && !building->IsDestroyed() &&
             (building->canUseByEveryone || building->IsCreator(character.Id()));
    }
    default:
      return true;  // a storage of the game's own code; players can't name one
  }
}

namespace ServerStorageHandlersExtensions {

bool GetStorageId(const IPlayerCharacterData& character, StorageType storageType, uint32_t objectId,
                  StorageId& storageId) {
  std::string owner;
  if (storageType == StorageType::Player) owner = character.UserId();
  else if (storageType == StorageType::Guild && character.GuildId() > 0) owner = engine::Str(character.GuildId());
  else if (storageType == StorageType::Building)
    if (const auto* building = engine::Cast<StorageEntity>(BaseGameEntity::FindByObjectId(objectId)))
      owner = building->Id();
  if (owner.empty()) return false;
  storageId = {storageType, std::move(owner)};
  return true;
}

StorageEntity* FindStorageEntity(const StorageId& storageId) {
  const IServerBuildingHandlers* buildings = GameInstance::ServerBuildingHandlers();
  if (!buildings || storageId.storageType != StorageType::Building) return nullptr;
  return engine::Cast<StorageEntity>(buildings->TryGetBuilding(storageId.storageOwnerId));
}

bool IsToBeSaved(const BuildingEntity& building) {
  if (!building.IsDestroyed()) return true;
  IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers();
  const auto* chest = engine::Cast<StorageEntity>(&building);
  return chest && storages && std::ranges::any_of(storages->GetStorageEntityItems(chest), NotEmptySlot);
}

std::vector<CharacterItemPtr> GiveWhatFits(BasePlayerCharacterEntity& player,
                                           const std::vector<CharacterItemPtr>& items) {
  CarryLimits limits = CharacterDataExtension::CarryLimitsOf(player);
  std::vector<CharacterItemPtr> rest;
  for (const CharacterItemPtr& item : items) {
    const BaseItem* kind = item->GetItem();
    const float weight = limits.totalItemWeight + (kind ? kind->Weight() : 0) * item->amount;
    if (!kind || weight > limits.weightLimit ||
        CharacterDataExtension::IncreasingItemsWillOverwhelming(player.NonEquipItems(), std::vector{item}, limits)) {
      rest.push_back(item);
      continue;
    }
    limits.totalItemWeight = weight;
    player.ReceiveItems({item});
  }
  return rest;
}

}  // namespace ServerStorageHandlersExtensions

}  // namespace Kalvora
