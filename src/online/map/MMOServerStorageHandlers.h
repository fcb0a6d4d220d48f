// The storages of a map server. Those of its buildings are in its memory, like the buildings; those of accounts and
// guilds are in the database, shared by all map servers. While a player here has one of them open, a copy is cached
// here, as of the last change.
#pragma once

#include "inventory/ItemStacks.h"
#include "online/map/MapPersistence.h"
#include "server/BaseServerStorageHandlers.h"

namespace Kalvora::MMO {

class MMOServerStorageHandlers : public Described<MMOServerStorageHandlers, BaseServerStorageHandlers> {
 public:
  Task<bool> IncreaseStorageItems(StorageId storageId, CharacterItemPtr addingItem) override;
  Task<DecreaseStorageItemsResult> DecreaseStorageItems(StorageId storageId, int32_t dataId, int16_t amount) override;
  Task<bool> MoveItem(Ref<BasePlayerCharacterEntity> player, const RequestMoveItemToStorageMessage& move,
                      UITextKeys& refusal) override;
  Task<bool> MoveItem(Ref<BasePlayerCharacterEntity> player, const RequestMoveItemFromStorageMessage& move,
                      UITextKeys& refusal) override;
  Task<bool> MoveItem(Ref<BasePlayerCharacterEntity> player, const RequestSwapOrMergeStorageItemMessage& move,
                      UITextKeys& refusal) override;
  bool ReturnToOwner(const StorageEntity& chest, const std::vector<CharacterItemPtr>& items) override;

 protected:
  using Player = BasePlayerCharacterEntity;
  Task<bool> Fetch(StorageId storageId, Ref<Player> player) override;
  void OnShut(const StorageId& storageId) override;
  void OnMayChange(const StorageId& storageId) override;

 private:
  // The place of a player's item: the bag, the body, or a hand.
  struct Place {
    InventoryType type;
    uint8_t slot;        // on the body, or the weapon set
    int32_t index = -1;  // in the bag
  };
  template <class Request>
  Task<bool> Exchange(Ref<Player> player, StorageId storageId, Request request, CharacterItemPtr given, Place place,
                      UITextKeys& refusal);
  Task<bool> Begin(Ref<Player> player, StorageId storageId, UITextKeys& refusal);
  template <class Asked, class Record>
  Task<engine::Answer<Record>> Ask(StorageId storageId, engine::Request<Asked, Record> request, Asked asked,
                                   Ref<Player> player = {});
  template <class Asked>
  Asked About(const StorageId& storageId) const;
  void Show(const StorageId& storageId, const std::vector<CharacterItemPtr>& items);
  MapPersistence& Persistence() const;
};

}  // namespace Kalvora::MMO
