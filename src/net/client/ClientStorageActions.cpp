#include "net/client/ClientStorageActions.h"

#include "core/GameInstance.h"
#include "net/messages/StorageMessages.h"
#include "ui/framework/IItemUIVisibilityManager.h"

namespace Kalvora {

struct StorageEvents {
  Event<const NotifyStorageOpenedMessage&> opened;
  Event<> closed;
  Event<const std::vector<CharacterItemPtr>&> itemsUpdated;
  std::vector<CharacterItemPtr> items;  // as the server has told
};
static StorageEvents& Events() { return engine::App::Current().Shared<StorageEvents>(); }

Event<const NotifyStorageOpenedMessage&>& ClientStorageActions::OnNotifyStorageOpened() { return Events().opened; }
Event<>& ClientStorageActions::OnNotifyStorageClosed() { return Events().closed; }
Event<const std::vector<CharacterItemPtr>&>& ClientStorageActions::OnNotifyStorageItemsUpdated() {
  return Events().itemsUpdated;
}

void ClientStorageActions::NotifyStorageOpened(const NotifyStorageOpenedMessage& storage) {
  GameInstance::OpenedStorageType() = storage.storageType;
  GameInstance::OpenedStorageOwnerId() = storage.storageOwnerId;
  if (IItemUIVisibilityManager* windows = GameInstance::ItemUIVisibilityManager())
    windows->ShowStorageDialog(storage.storageType, storage.storageOwnerId, storage.objectId, storage.weightLimit,
                               storage.slotLimit);
  Events().opened.Raise(storage);
}

void ClientStorageActions::NotifyStorageItemsUpdated(const std::vector<CharacterItemPtr>& items) {
  Events().items = items;
  if (items.size() > MAX_ITEMS) Events().items.resize(MAX_ITEMS);
  Events().itemsUpdated.Raise(std::vector(Events().items));  // listeners may ask for more
}

// False: it is about another list than this one.
static bool Make(const StorageItemChange& change, std::vector<CharacterItemPtr>& items) {
  using enum engine::ListOperation;
  if (change.operation == Clear) return items.clear(), true;
  const bool isNew = change.operation == Add || change.operation == Insert;
  if (change.index < 0 || std::cmp_greater_equal(change.index, items.size() + isNew)) return false;
  const auto place = items.begin() + change.index;
  if (isNew) items.insert(place, change.item);
  else if (change.HasItem()) *place = change.item;
  else items.erase(place);
  return true;
}
void ClientStorageActions::NotifyStorageItemsChanged(const std::vector<StorageItemChange>& changes) {
  if (changes.size() > MAX_ITEMS) return;  // each may move all
  std::vector<CharacterItemPtr> items = Events().items;
  for (const StorageItemChange& change : changes)
    if (!Make(change, items)) return;
  NotifyStorageItemsUpdated(items);
}

void ClientStorageActions::NotifyStorageClosed() {
  GameInstance::OpenedStorageType() = StorageType::None;
  GameInstance::OpenedStorageOwnerId().clear();
  if (IItemUIVisibilityManager* windows = GameInstance::ItemUIVisibilityManager()) windows->HideStorageDialog();
  Events().closed.Raise();
}

}  // namespace Kalvora
