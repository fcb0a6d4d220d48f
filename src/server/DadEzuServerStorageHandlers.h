// The storages of a game without servers, in memory: the host saves them with the world.
#pragma once

#include "engine/object/Component.h"
#include "net/server/ServerStorages.h"

namespace Kalvora {

class DadEzuServerStorageHandlers : public Described<DadEzuServerStorageHandlers, Component>,
                                    public IServerStorageHandlers {
 public:
  using ConnectionId = engine::ConnectionId;
  OrderedMap<StorageId, CharacterItemList>& GetAllStorageItems() override { return storageItems_; }
  void OpenStorage(ConnectionId connection, IPlayerCharacterData& character, const StorageId& storageId) override;
  void CloseStorage(ConnectionId connection) override;
  std::optional<StorageId> TryGetOpenedStorageId(ConnectionId connection) const override;
  engine::Task<bool> IncreaseStorageItems(StorageId storageId, CharacterItemPtr addingItem) override;
  engine::Task<DecreaseStorageItemsResult> DecreaseStorageItems(StorageId storageId, int32_t dataId,
                                                                int16_t amount) override;
  CharacterItemList& GetStorageItems(const StorageId& storageId) override { return storageItems_[storageId]; }
  void SetStorageItems(const StorageId& storageId, const CharacterItemList& items) override {
    storageItems_[storageId] = items;
  }
  bool IsStorageEntityOpen(const StorageEntity* storage) const override;
  std::vector<CharacterItemPtr> GetStorageEntityItems(const StorageEntity* storage) override;
  Storage GetStorage(const StorageId& storageId, uint32_t& objectId) const override;
  bool CanAccessStorage(const IPlayerCharacterData& character, const StorageId& storageId) const override;
  void ClearStorage() override { storageItems_.Clear(); }
  void NotifyStorageItemsUpdated(StorageType storageType, const std::string& storageOwnerId) override;

 private:
  OrderedMap<StorageId, CharacterItemList> storageItems_;
};

}  // namespace Kalvora
