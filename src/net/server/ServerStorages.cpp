#include "net/server/ServerStorages.h"

#include <algorithm>

#include "character/CharacterRelatesDataExtension.h"
#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "entities/OwnershipTransfer.h"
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
    case StorageType::Guild:
      return GuildOf(character) && engine::Str(character.GuildId()) == storageId.storageOwnerId;
    case StorageType::Building: {
      const StorageEntity* building = FindStorageEntity(storageId);
      if (!building || building->IsDestroyed()) return false;
      // The password was asked when the chest was opened, and things move only in an open one.
      const bool hasPassword = building->Lockable() && building->IsLocked() && !building->LockPassword().empty();
      return hasPassword || building->canUseByEveryone || building->IsCreator(character.Id());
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

// How much of an item fits into a player's bag with a quarter of it left free: it comes unasked, and the player must
// still be able to take what is fought for just then. Of a heavy stack a part fits, or it would never come.
static int16_t AmountThatFits(const CharacterItem& item, const CarryLimits& limits, int takenSlots) {
  constexpr float SHARE = 0.75f;  // of the bag
  const BaseItem* kind = item.GetItem();
  if (!kind || (limits.isLimitSlot && static_cast<float>(takenSlots) >= SHARE * limits.slotLimit)) return 0;
  const float room = SHARE * limits.weightLimit - limits.totalItemWeight;
  if (kind->Weight() <= 0) return item.amount;
  return static_cast<int16_t>(std::clamp(room / kind->Weight(), 0.0f, static_cast<float>(item.amount)));
}

bool GiveWhatFits(BasePlayerCharacterEntity& player, std::vector<CharacterItemPtr>& items) {
  if (!WillSurelyKeep(player)) return false;
  using CharacterDataExtension::GetTotalItemSlot, CharacterDataExtension::IncreasingItemsWillOverwhelming;
  int takenSlots = GetTotalItemSlot(player.NonEquipItems());  // thousands may wait for a full bag
  CarryLimits limits = CharacterDataExtension::CarryLimitsOf(player);
  std::vector<CharacterItemPtr> rest;
  bool isGiven = false;
  for (const CharacterItemPtr& item : items) {
    const CharacterItemPtr part = item->Clone(), left = item->Clone();
    part->amount = AmountThatFits(*item, limits, takenSlots);
    const bool fits =
        part->amount > 0 && !IncreasingItemsWillOverwhelming(player.NonEquipItems(), std::vector{part}, limits);
    if (fits) {
      left->amount = static_cast<int16_t>(item->amount - part->amount);
      limits.totalItemWeight += item->GetItem()->Weight() * part->amount;
      player.ReceiveItems({part});
      takenSlots = GetTotalItemSlot(player.NonEquipItems());
      isGiven = true;
    }
    if (left->amount > 0) rest.push_back(left);
  }
  items = std::move(rest);
  return isGiven;
}

}  // namespace ServerStorageHandlersExtensions

}  // namespace Kalvora
