#include "net/client/ClientStorageActions.h"

#include "engine/object/App.h"

namespace Kalvora {

struct StorageEvents {
  Event<const std::vector<CharacterItemPtr>&> itemsUpdated;
};

Event<const std::vector<CharacterItemPtr>&>& ClientStorageActions::OnNotifyStorageItemsUpdated() {
  return engine::App::Current().Shared<StorageEvents>().itemsUpdated;
}

}  // namespace Kalvora
