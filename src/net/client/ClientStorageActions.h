// What a player's program hears about the storage he has open.
#pragma once

#include "core/Names.h"
#include "engine/object/Event.h"

namespace Kalvora {

class ClientStorageActions {
 public:
  static Event<const std::vector<CharacterItemPtr>&>& OnNotifyStorageItemsUpdated();
  static void NotifyStorageItemsUpdated(const std::vector<CharacterItemPtr>& items) {
    OnNotifyStorageItemsUpdated().Raise(items);
  }
};

}  // namespace Kalvora
