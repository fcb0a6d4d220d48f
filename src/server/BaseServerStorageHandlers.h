// The storages of a server: what is in them, in memory, and which players look into which one. Those players see each
// change at once. Storages that are saved elsewhere a subclass loads when a player opens them (Fetch), and lets go
// when the last one has closed them.
#pragma once

#include <functional>

#include "engine/object/Component.h"
#include "net/server/ServerStorages.h"

namespace Kalvora {

struct CarryLimits;

class BaseServerStorageHandlers : public Described<BaseServerStorageHandlers, Component>,
                                  public IServerStorageHandlers {
 public:
  using ConnectionId = engine::ConnectionId;
  template <class T>
  using Task = engine::Task<T>;

  // ---- players with an open storage
  void OpenStorage(ConnectionId connection, IPlayerCharacterData& character, const StorageId& storageId) override;
  void CloseStorage(ConnectionId connection) override;
  std::optional<StorageId> TryGetOpenedStorageId(ConnectionId connection) const override;
  bool IsStorageEntityOpen(const StorageEntity* storage) const override;
  void NotifyStorageItemsUpdated(StorageType storageType, const std::string& storageOwnerId) override;

  // ---- what is in them
  OrderedMap<StorageId, CharacterItemList>& GetAllStorageItems() override { return storageItems_; }
  CharacterItemList& GetStorageItems(const StorageId& storageId) override;
  void SetStorageItems(const StorageId& storageId, const CharacterItemList& items) override {
    GetStorageItems(storageId) = items;
  }
  std::vector<CharacterItemPtr> GetStorageEntityItems(const StorageEntity* storage) override;
  void ClearStorage() override;

  // ---- changes
  Task<bool> IncreaseStorageItems(StorageId storageId, CharacterItemPtr addingItem) override;
  Task<DecreaseStorageItemsResult> DecreaseStorageItems(StorageId storageId, int32_t dataId, int16_t amount) override;
  Task<bool> MoveItem(Ref<BasePlayerCharacterEntity> player, const RequestMoveItemToStorageMessage& move,
                      UITextKeys& refusal) override;
  Task<bool> MoveItem(Ref<BasePlayerCharacterEntity> player, const RequestMoveItemFromStorageMessage& move,
                      UITextKeys& refusal) override;
  Task<bool> MoveItem(Ref<BasePlayerCharacterEntity> player, const RequestSwapOrMergeStorageItemMessage& move,
                      UITextKeys& refusal) override;

 protected:
  // Loads it for a player that opens it. False: it isn't available now.
  virtual Task<bool> Fetch(StorageId /*storageId*/, Ref<BasePlayerCharacterEntity> /*player*/) { co_return true; }
  virtual void OnShut(const StorageId& /*storageId*/) {}       // the last player has closed it
  virtual void OnMayChange(const StorageId& /*storageId*/) {}  // the caller may change it now

  // The rule gets the items and what the storage can take, and answers whether it is done: a function
  // bool(CharacterItemList&, const CarryLimits&).
  using Rule = std::function<bool(CharacterItemList&, const CarryLimits&)>;
  bool Change(const StorageId& storageId, const Rule& rule);
  bool IsOpen(const StorageId& storageId) const { return usingStorageClients_.Has(storageId); }

 private:
  Task<void> Open(ConnectionId connection, StorageId storageId);
  bool Leave(ConnectionId connection);  // the one it has open, if any

  OrderedMap<StorageId, CharacterItemList> storageItems_;
  // The players with the storage open. They are sent each change, as long as they have been sent all earlier ones.
  struct Audience {
    std::vector<ConnectionId> clients;
    bool knowsAll = true;
  };
  OrderedMap<StorageId, Audience> usingStorageClients_;  // only open ones
  OrderedMap<ConnectionId, StorageId> usingStorageIds_;
};

}  // namespace Kalvora
