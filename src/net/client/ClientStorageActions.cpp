#include "net/client/ClientStorageActions.h"

#include "core/GameInstance.h"
#include "net/messages/StorageMessages.h"
#include "ui/framework/IItemUIVisibilityManager.h"

namespace Kalvora {

struct StorageEvents {
  Event<const NotifyStorageOpenedMessage&> opened;
  Event<> closed;
  Event<const std::vector<CharacterItemPtr>&> itemsUpdated;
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
void ClientStorageActions::NotifyStorageClosed() {
  GameInstance::OpenedStorageType() = StorageType::None;
  GameInstance::OpenedStorageOwnerId().clear();
  if (IItemUIVisibilityManager* windows = GameInstance::ItemUIVisibilityManager()) windows->HideStorageDialog();
  Events().closed.Raise();
}

}  // namespace Kalvora
