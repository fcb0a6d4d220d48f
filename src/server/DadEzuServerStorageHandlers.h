// The storages of a game without servers: the host saves them with the world.
#pragma once

#include <unordered_set>

#include "server/BaseServerStorageHandlers.h"

namespace Kalvora {

class DadEzuServerStorageHandlers : public Described<DadEzuServerStorageHandlers, BaseServerStorageHandlers> {
 public:
  bool TakeChanged(const StorageId& storageId) override { return changed_.erase(storageId) > 0; }

 protected:
  void OnMayChange(const StorageId& storageId) override { changed_.insert(storageId); }

 private:
  std::unordered_set<StorageId> changed_;  // perhaps, since they were saved
};

}  // namespace Kalvora
