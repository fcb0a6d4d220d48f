// The open storage at the client: which it is (GameInstance has that), and its content.
#pragma once

#include "core/Names.h"
#include "engine/object/Event.h"

namespace Kalvora {

struct NotifyStorageOpenedMessage;
struct StorageItemChange;

class ClientStorageActions {
 public:
  // A limit against hostile hosts: each item gets an entry in a window, and a guest's own are saved every few seconds.
  static constexpr size_t MAX_ITEMS = 10'000;

  static Event<const NotifyStorageOpenedMessage&>& OnNotifyStorageOpened();  // its window stands by then
  static Event<>& OnNotifyStorageClosed();
  static Event<const std::vector<CharacterItemPtr>&>& OnNotifyStorageItemsUpdated();

  static void NotifyStorageOpened(const NotifyStorageOpenedMessage& storage);
  static void NotifyStorageClosed();
  static void NotifyStorageItemsUpdated(const std::vector<CharacterItemPtr>& items);
  static void NotifyStorageItemsChanged(const std::vector<StorageItemChange>& changes);
};

}  // namespace Kalvora
