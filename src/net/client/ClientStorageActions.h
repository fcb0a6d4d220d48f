// What a player's program hears about the storage that is open: which it is (GameInstance keeps that), and what is in
// it.
#pragma once

#include "core/Names.h"
#include "engine/object/Event.h"

namespace Kalvora {

struct NotifyStorageOpenedMessage;
struct StorageItemChange;

class ClientStorageActions {
 public:
  // No player has more, whatever a host says: each thing gets an entry in a window, and a guest's own are saved every
  // few seconds.
  static constexpr size_t MOST_ITEMS = 10'000;

  static Event<const NotifyStorageOpenedMessage&>& OnNotifyStorageOpened();  // its window stands by then
  static Event<>& OnNotifyStorageClosed();
  static Event<const std::vector<CharacterItemPtr>&>& OnNotifyStorageItemsUpdated();

  static void NotifyStorageOpened(const NotifyStorageOpenedMessage& storage);
  static void NotifyStorageClosed();
  static void NotifyStorageItemsUpdated(const std::vector<CharacterItemPtr>& items);
  static void NotifyStorageItemsChanged(const std::vector<StorageItemChange>& changes);
};

}  // namespace Kalvora
