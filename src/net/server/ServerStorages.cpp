#include "net/server/ServerStorages.h"

#include <algorithm>
#include <cmath>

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

// It comes unasked, wherever he is, when somebody else likes: he must still be able to take what he fights for there.
bool GiveWhatFits(BasePlayerCharacterEntity& player, std::vector<CharacterItemPtr>& items) {
  constexpr float SHARE = 0.75f;  // of his bag
  CarryLimits limits = CharacterDataExtension::CarryLimitsOf(player);
  limits.weightLimit *= SHARE;
  const auto hasSlots = [&] {
    const int16_t taken = CharacterDataExtension::GetTotalItemSlot(player.NonEquipItems());
    return !limits.isLimitSlot || static_cast<float>(taken) < SHARE * static_cast<float>(limits.slotLimit);
  };
  std::vector<CharacterItemPtr> rest;
  bool isGiven = false;
  for (const CharacterItemPtr& item : items) {
    const BaseItem* kind = item->GetItem();
    const float weight = kind ? kind->Weight() : 0;
    const float room = weight > 0 ? (limits.weightLimit - limits.totalItemWeight) / weight : HUGE_VALF;
    // Of a heavy stack he gets a part, or it would never come.
    const float amount = kind && hasSlots() ? std::clamp(room, 0.0f, static_cast<float>(item->amount)) : 0;
    const CharacterItemPtr part = amount >= 1 ? item->Clone() : nullptr;
    if (part) part->amount = static_cast<int16_t>(amount);
    if (!part ||
        CharacterDataExtension::IncreasingItemsWillOverwhelming(player.NonEquipItems(), std::vector{part}, limits)) {
      rest.push_back(item);
      continue;
    }
    limits.totalItemWeight += weight * part->amount;
    player.ReceiveItems({part});
    isGiven = true;
    if (part->amount == item->amount) continue;
    rest.push_back(item->Clone());
    rest.back()->amount = static_cast<int16_t>(item->amount - part->amount);
  }
  items = std::move(rest);
  return isGiven;
}

}  // namespace ServerStorageHandlersExtensions

}  // namespace Kalvora
