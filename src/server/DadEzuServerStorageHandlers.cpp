#include "server/DadEzuServerStorageHandlers.h"

#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "entities/OwnershipTransfer.h"
#include "inventory/ItemStacks.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerUsers.h"
#include "world/buildings/StorageEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DadEzuServerStorageHandlers> registered;

// ---------------------------------------------------------------- what waits for its owner

static constexpr std::string_view WAITS_FOR = "waits for ";  // a storage that no building has

bool DadEzuServerStorageHandlers::ReturnToOwner(const StorageEntity& chest,
                                                const std::vector<CharacterItemPtr>& items) {
  constexpr int64_t MAX_ITEMS = 10'000;  // more than any hoarder has: the rest doesn't fill the host's file
  if (items.empty()) return true;
  const StorageId waitingFor{StorageType::Building, engine::Str(WAITS_FOR, chest.CreatorId())};
  CharacterItemList& waiting = GetAllStorageItems()[waitingFor];
  if (waiting.Count() + std::ssize(items) > MAX_ITEMS) return false;
  for (const CharacterItemPtr& item : items) waiting.Add(item);
  OnMayChange(waitingFor);
  looksAgainAt_ = 0;
  return true;
}

void DadEzuServerStorageHandlers::FixedUpdate() {
  constexpr double SECONDS = 5;
  const double now = engine::App::Current().time.fixedTime;
  if (now >= looksAgainAt_) {
    looksAgainAt_ = now + SECONDS;
    due_.clear();
    for (const auto& [storageId, waiting] : GetAllStorageItems())
      if (storageId.storageType == StorageType::Building && storageId.storageOwnerId.starts_with(WAITS_FOR))
        due_.push_back(storageId);
  }
  std::erase_if(due_, [this](const StorageId& waitingFor) { return GiveToOwner(waitingFor); });
}

// A guest whose connection was just lost still looks connected, and wouldn't receive the items.
bool DadEzuServerStorageHandlers::GiveToOwner(const StorageId& waitingFor) {
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  const std::string owner = waitingFor.storageOwnerId.substr(WAITS_FOR.size());
  BasePlayerCharacterEntity* player = users ? users->TryGetPlayerCharacterById(owner) : nullptr;
  CharacterItemList* waiting = GetAllStorageItems().Find(waitingFor);
  if (!player || !waiting) return true;
  if (!WillSurelyKeep(*player)) return false;
  std::vector<CharacterItemPtr> items = waiting->Items();
  if (!ServerStorageHandlersExtensions::GiveWhatFits(*player, items)) return true;
  OnMayChange(waitingFor);
  if (items.empty()) GetAllStorageItems().Remove(waitingFor);
  else waiting->Assign(std::move(items));
  return true;
}

}  // namespace Kalvora
