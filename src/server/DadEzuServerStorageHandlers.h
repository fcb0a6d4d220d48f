// The storages of a game without servers, in memory: the host saves them with the world.
#pragma once

#include "engine/object/Component.h"
#include "net/server/ServerStorages.h"

namespace Kalvora {

class DadEzuServerStorageHandlers : public Described<DadEzuServerStorageHandlers, Component>,
                                    public IServerStorageHandlers {
 public:
  using ConnectionId = engine::ConnectionId;
  template <class T>
  using Task = engine::Task<T>;

  // ---- who has one open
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

 private:
  bool Leave(ConnectionId connection);  // the one it has open, if any
  template <class Rule>
  bool Change(const StorageId& storageId, const Rule& rule);

  OrderedMap<StorageId, CharacterItemList> storageItems_;
  // Who looks into one. They hear of each change, as long as nothing was changed behind their backs.
  struct Audience {
    std::vector<ConnectionId> clients;
    bool knowsAll = true;
  };
  OrderedMap<StorageId, Audience> usingStorageClients_;  // none without anybody
  OrderedMap<ConnectionId, StorageId> usingStorageIds_;
};

}  // namespace Kalvora
