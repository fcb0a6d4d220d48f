// The storages of a game without servers: the host saves them with the world. So is the content of destroyed chests
// whose owners are away, or can't carry it now.
#pragma once

#include <unordered_set>

#include "server/BaseServerStorageHandlers.h"

namespace Kalvora {

class DadEzuServerStorageHandlers : public Described<DadEzuServerStorageHandlers, BaseServerStorageHandlers> {
 public:
  bool TakeChanged(const StorageId& storageId) override { return changed_.erase(storageId) > 0; }
  bool ReturnToOwner(const StorageEntity& chest, const std::vector<CharacterItemPtr>& items) override;
  void FixedUpdate() override;

 protected:
  void OnMayChange(const StorageId& storageId) override { changed_.insert(storageId); }

 private:
  bool GiveToOwner(const StorageId& waitingFor);  // false: try again in the next step

  std::unordered_set<StorageId> changed_;  // perhaps, since they were saved
  std::vector<StorageId> due_;             // items that wait for their owners
  double looksAgainAt_ = 0;                // for them, on the fixed clock
};

}  // namespace Kalvora
