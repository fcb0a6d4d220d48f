// The storages of this server: their content, and which player has which one open. Subclasses decide where they are
// saved; so each change may take a while, and returns whether it has succeeded. Otherwise nothing has changed.
#pragma once

#include <optional>

#include "core/Names.h"
#include "core/StorageId.h"
#include "engine/net/Messages.h"
#include "engine/task/Task.h"

namespace Kalvora {

class StorageEntity;
struct RequestMoveItemFromStorageMessage;
struct RequestMoveItemToStorageMessage;
struct RequestSwapOrMergeStorageItemMessage;
struct Storage;
enum class UITextKeys : uint16_t;

struct DecreaseStorageItemsResult {
  bool isSuccess = false;
  OrderedMap<int32_t, int16_t> decreasedItems;  // taken, by place in the list
};

class IServerStorageHandlers {
 public:
  virtual ~IServerStorageHandlers() = default;
  virtual OrderedMap<StorageId, CharacterItemList>& GetAllStorageItems() = 0;  // to save them
  // Whether it may have changed since this was last asked: the same one needn't be copied again.
  virtual bool TakeChanged(const StorageId& /*storageId*/) { return true; }
  virtual void OpenStorage(engine::ConnectionId connection, IPlayerCharacterData& character,
                           const StorageId& storageId) = 0;  // tells the player what is in it, or why not
  virtual void CloseStorage(engine::ConnectionId connection) = 0;
  virtual std::optional<StorageId> TryGetOpenedStorageId(engine::ConnectionId connection) const = 0;

  virtual engine::Task<bool> IncreaseStorageItems(StorageId storageId, CharacterItemPtr addingItem) = 0;
  virtual engine::Task<DecreaseStorageItemsResult> DecreaseStorageItems(StorageId storageId, int32_t dataId,
                                                                        int16_t amount) = 0;  // all or nothing
  // Into a storage, out of it, or inside it: what the player has changes with it, in one piece. Whether the player may
  // has been asked.
  virtual engine::Task<bool> MoveItem(Ref<BasePlayerCharacterEntity> player,
                                      const RequestMoveItemToStorageMessage& move, UITextKeys& refusal) = 0;
  virtual engine::Task<bool> MoveItem(Ref<BasePlayerCharacterEntity> player,
                                      const RequestMoveItemFromStorageMessage& move, UITextKeys& refusal) = 0;
  virtual engine::Task<bool> MoveItem(Ref<BasePlayerCharacterEntity> player,
                                      const RequestSwapOrMergeStorageItemMessage& move, UITextKeys& refusal) = 0;

  virtual CharacterItemList& GetStorageItems(const StorageId& storageId) = 0;  // until another storage is asked for
  virtual void SetStorageItems(const StorageId& storageId, const CharacterItemList& items) = 0;

  virtual bool IsStorageEntityOpen(const StorageEntity* storage) const = 0;
  virtual std::vector<CharacterItemPtr> GetStorageEntityItems(const StorageEntity* storage) = 0;
  // Its limits, 0 for none, and which building it is in.
  virtual Storage GetStorage(const StorageId& storageId, uint32_t& objectId) const;
  virtual bool CanAccessStorage(const IPlayerCharacterData& character, const StorageId& storageId) const;
  // What was in a chest that falls waits for its owner, wherever that player is. False: it has to lie there.
  virtual bool ReturnToOwner(const StorageEntity& /*chest*/, const std::vector<CharacterItemPtr>& /*items*/) {
    return false;
  }
  virtual void ClearStorage() = 0;
  virtual void NotifyStorageItemsUpdated(StorageType storageType, const std::string& storageOwnerId) = 0;
};

namespace ServerStorageHandlersExtensions {

// Which storage a player means: the own one, the guild's, or that of the building with this object id. False: there is
// none.
bool GetStorageId(const IPlayerCharacterData& character, StorageType storageType, uint32_t objectId,
                  StorageId& storageId);
StorageEntity* FindStorageEntity(const StorageId& storageId);  // the building it is in, while that stands
// Into the player's bag, of which a quarter stays free. What goes there isn't among the items any more; false: nothing.
bool GiveWhatFits(BasePlayerCharacterEntity& player, std::vector<CharacterItemPtr>& items);

}  // namespace ServerStorageHandlersExtensions

}  // namespace Kalvora
