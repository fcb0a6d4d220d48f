#include "server/BaseServerStorageHandlers.h"

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "entities/OwnershipTransfer.h"
#include "entities/PlayerRateLimits.h"
#include "inventory/CharacterInventoryExtension.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerNotices.h"
#include "net/server/ServerUsers.h"
#include "world/buildings/StorageEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::Task;
using Consts = GameNetworkingConsts;

static CarryLimits LimitsOf(const Storage& storage) {
  return {.isLimitWeight = storage.weightLimit > 0,
          .weightLimit = static_cast<float>(storage.weightLimit),
          .isLimitSlot = storage.slotLimit > 0,
          .slotLimit = storage.slotLimit};
}

// A list that writes down how it is changed.
class WatchedItems : public CharacterItemList {
 public:
  explicit WatchedItems(const CharacterItemList& items) : CharacterItemList(items) {}
  std::vector<StorageItemChange> changes;

 private:
  void Changed(engine::ListOperation operation, int index) override {
    StorageItemChange& change = changes.emplace_back();
    change.operation = operation;
    change.index = index;
    if (change.HasItem()) change.item = (*this)[index];
  }
};

// ---------------------------------------------------------------- players with an open storage

// Opening a storage counts once for each 500 items, since its content is sent each time; never more than the burst of
// the rate limit. A refusal isn't counted, or a player that keeps clicking would never see the content.
static bool MayAskFor(const CharacterItemList* items, const BasePlayerCharacterEntity& player) {
  constexpr int ITEMS_OF_ONE = 500, MAX_DUE = 50;
  const int due = std::min(MAX_DUE, 1 + (items ? items->Count() / ITEMS_OF_ONE : 0));
  int counted = 0;
  while (counted < due && TryAcquire(player, Limit::Act)) ++counted;
  if (counted == due) return true;
  for (; counted > 0; --counted) Refund(player, Limit::Act);
  return false;
}

// A chest looks open while somebody uses it.
static void ShowOpen(const StorageId& storageId, bool isOpen) {
  if (StorageEntity* chest = ServerStorageHandlersExtensions::FindStorageEntity(storageId)) chest->SetIsOpen(isOpen);
}

void BaseServerStorageHandlers::OpenStorage(ConnectionId connection, IPlayerCharacterData& character,
                                            const StorageId& storageId) {
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  const BasePlayerCharacterEntity* player = users ? users->TryGetPlayerCharacter(connection) : nullptr;
  const bool mayAsk = !player || MayAskFor(storageItems_.Find(storageId), *player);
  if (mayAsk && CanAccessStorage(character, storageId)) Open(connection, storageId).Forget();
  else
    GameInstance::ServerGameMessageHandlers()->SendGameMessage(connection, UITextKeys::UI_ERROR_CANNOT_ACCESS_STORAGE);
}

Task<> BaseServerStorageHandlers::Open(ConnectionId connection, StorageId storageId) {
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  Ref<BasePlayerCharacterEntity> player = users ? users->TryGetPlayerCharacter(connection) : nullptr;
  const Task<bool> fetching = Fetch(storageId, player);
  const bool takesTime = !fetching.IsDone(), isHere = co_await fetching;
  player = users ? users->TryGetPlayerCharacter(connection) : nullptr;
  // The player has left the game meanwhile, or the guild.
  if (takesTime && users && !(player && CanAccessStorage(*player, storageId))) co_return;
  IServerGameMessageHandlers& notices = *GameInstance::ServerGameMessageHandlers();
  if (!isHere) {
    notices.SendGameMessage(connection, UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
    co_return;
  }
  // A player that has it open already stays: when the last one leaves, the fetched content would be dropped.
  const bool isOpenAlready = TryGetOpenedStorageId(connection) == storageId;
  if (!isOpenAlready) Leave(connection);
  Change(storageId, [](auto&, auto&) { return true; });  // its slots are all there
  if (!isOpenAlready) {
    usingStorageClients_[storageId].clients.push_back(connection);
    usingStorageIds_[connection] = storageId;
    ShowOpen(storageId, true);
  }

  uint32_t objectId = 0;
  const Storage storage = GetStorage(storageId, objectId);
  notices.Send(connection, Consts::NOTIFY_STORAGE_OPENED,
               {.storageType = storageId.storageType,
                .storageOwnerId = storageId.storageOwnerId,
                .objectId = objectId,
                .weightLimit = storage.weightLimit,
                .slotLimit = storage.slotLimit});
  notices.Send(connection, Consts::NOTIFY_STORAGE_ITEMS_UPDATED, storageItems_[storageId].Items());
}

bool BaseServerStorageHandlers::Leave(ConnectionId connection) {
  const std::optional<StorageId> storageId = TryGetOpenedStorageId(connection);
  if (!storageId) return false;
  usingStorageIds_.Remove(connection);
  std::vector<ConnectionId>& clients = usingStorageClients_[*storageId].clients;
  std::erase(clients, connection);
  if (!clients.empty()) return true;
  usingStorageClients_.Remove(*storageId);
  ShowOpen(*storageId, false);
  OnShut(*storageId);
  return true;
}

void BaseServerStorageHandlers::CloseStorage(ConnectionId connection) {
  if (Leave(connection)) GameInstance::ServerGameMessageHandlers()->Send(connection, Consts::NOTIFY_STORAGE_CLOSED);
}

std::optional<StorageId> BaseServerStorageHandlers::TryGetOpenedStorageId(ConnectionId connection) const {
  const StorageId* storageId = usingStorageIds_.Find(connection);
  return storageId ? std::optional(*storageId) : std::nullopt;
}

bool BaseServerStorageHandlers::IsStorageEntityOpen(const StorageEntity* storage) const {
  return storage && usingStorageClients_.Has(storage->StorageId());
}

void BaseServerStorageHandlers::NotifyStorageItemsUpdated(StorageType storageType, const std::string& storageOwnerId) {
  const StorageId storageId{storageType, storageOwnerId};
  Audience* audience = usingStorageClients_.Find(storageId);
  if (!audience) return;
  audience->knowsAll = true;
  GameInstance::ServerGameMessageHandlers()->Send(audience->clients, Consts::NOTIFY_STORAGE_ITEMS_UPDATED,
                                                  storageItems_[storageId].Items());
}

// ---------------------------------------------------------------- what is in them

std::vector<CharacterItemPtr> BaseServerStorageHandlers::GetStorageEntityItems(const StorageEntity* storage) {
  const CharacterItemList* items = storage ? storageItems_.Find(storage->StorageId()) : nullptr;
  return items ? items->Items() : std::vector<CharacterItemPtr>();
}

// The caller may change them.
CharacterItemList& BaseServerStorageHandlers::GetStorageItems(const StorageId& storageId) {
  OnMayChange(storageId);
  if (Audience* audience = usingStorageClients_.Find(storageId)) audience->knowsAll = false;
  return storageItems_[storageId];
}

void BaseServerStorageHandlers::ClearStorage() {
  storageItems_.Clear();
  usingStorageClients_.Clear();
  usingStorageIds_.Clear();
}

// Sends the changes to players with the storage open.
bool BaseServerStorageHandlers::Change(const StorageId& storageId, const Rule& rule) {
  OnMayChange(storageId);
  uint32_t objectId = 0;
  const CarryLimits limits = LimitsOf(GetStorage(storageId, objectId));
  CharacterItemList& stored = storageItems_[storageId];
  WatchedItems items(stored);
  if (!rule(items, limits)) return false;
  CharacterDataExtension::FillEmptySlots(items, limits.isLimitSlot, limits.slotLimit);
  if (items.changes.empty()) return true;
  stored = items;
  const Audience* audience = usingStorageClients_.Find(storageId);
  if (audience && audience->knowsAll)
    GameInstance::ServerGameMessageHandlers()->Send(audience->clients, Consts::NOTIFY_STORAGE_ITEMS_CHANGED,
                                                    items.changes);
  else NotifyStorageItemsUpdated(storageId.storageType, storageId.storageOwnerId);
  return true;
}

Task<bool> BaseServerStorageHandlers::IncreaseStorageItems(StorageId storageId, CharacterItemPtr addingItem) {
  if (IsEmptySlot(addingItem)) co_return false;
  co_return Change(storageId, [&](CharacterItemList& items, const CarryLimits& limits) {
    UITextKeys refusal = UITextKeys::NONE;
    return CharacterInventoryExtension::AddToStorage(items, limits, addingItem, refusal);
  });
}

Task<DecreaseStorageItemsResult> BaseServerStorageHandlers::DecreaseStorageItems(StorageId storageId, int32_t dataId,
                                                                                 int16_t amount) {
  DecreaseStorageItemsResult result;
  result.isSuccess = Change(storageId, [&](CharacterItemList& items, const CarryLimits& limits) {
    return CharacterDataExtension::DecreaseItems(items, dataId, amount, limits.isLimitSlot, &result.decreasedItems);
  });
  co_return result;
}

// Tells that a player and a chest have to be saved together.
static bool Told(bool isMoved, const BasePlayerCharacterEntity& player, const StorageId& storageId) {
  const StorageEntity* chest = isMoved ? ServerStorageHandlersExtensions::FindStorageEntity(storageId) : nullptr;
  if (chest) OnOwnershipTransfer().Raise(player, *chest);
  return isMoved;
}

Task<bool> BaseServerStorageHandlers::MoveItem(Ref<BasePlayerCharacterEntity> player,
                                               const RequestMoveItemToStorageMessage& move, UITextKeys& refusal) {
  const StorageId storageId{move.storageType, move.storageOwnerId};
  const bool isMoved = Change(storageId, [&](CharacterItemList& items, const CarryLimits& limits) {
    return CharacterInventoryExtension::MoveItemToStorage(
        *player, limits, items, move.storageItemIndex, move.inventoryType, move.inventoryItemIndex,
        move.inventoryItemAmount, move.equipSlotIndexOrWeaponSet, refusal);
  });
  co_return Told(isMoved, *player, storageId);
}

Task<bool> BaseServerStorageHandlers::MoveItem(Ref<BasePlayerCharacterEntity> player,
                                               const RequestMoveItemFromStorageMessage& move, UITextKeys& refusal) {
  const StorageId storageId{move.storageType, move.storageOwnerId};
  const bool isMoved = Change(storageId, [&](CharacterItemList& items, const CarryLimits& limits) {
    return CharacterInventoryExtension::MoveItemFromStorage(
        *player, limits, items, move.storageItemIndex, move.storageItemAmount, move.inventoryType,
        move.inventoryItemIndex, move.equipSlotIndexOrWeaponSet, refusal);
  });
  co_return Told(isMoved, *player, storageId);
}

Task<bool> BaseServerStorageHandlers::MoveItem(Ref<BasePlayerCharacterEntity> /*player*/,
                                               const RequestSwapOrMergeStorageItemMessage& move, UITextKeys& refusal) {
  co_return Change({move.storageType, move.storageOwnerId}, [&](CharacterItemList& items, const CarryLimits& limits) {
    return CharacterInventoryExtension::SwapOrMergeItem(items, limits.isLimitSlot, move.fromIndex, move.toIndex,
                                                        refusal);
  });
}

}  // namespace Kalvora
