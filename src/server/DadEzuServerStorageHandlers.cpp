#include "server/DadEzuServerStorageHandlers.h"

#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "inventory/ItemStacks.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerUsers.h"
#include "world/buildings/StorageEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DadEzuServerStorageHandlers> registered;

// ---------------------------------------------------------------- what waits for its owner

static constexpr std::string_view WAITS_FOR = "waits for ";  // a storage that no building has

bool DadEzuServerStorageHandlers::KeepForOwner(const StorageEntity& chest, const std::vector<CharacterItemPtr>& items) {
  constexpr int64_t MOST = 10'000;  // more than any hoarder has: the rest doesn't fill the host's file
  if (items.empty()) return true;
  const StorageId waitingFor{StorageType::Building, engine::Str(WAITS_FOR, chest.CreatorId())};
  CharacterItemList& waiting = GetAllStorageItems()[waitingFor];
  if (waiting.Count() + std::ssize(items) > MOST) return false;
  for (const CharacterItemPtr& item : items) waiting.Add(item);
  OnMayChange(waitingFor);
  return true;
}

void DadEzuServerStorageHandlers::FixedUpdate() {
  constexpr double SECONDS = 5;
  const double now = engine::App::Current().time.fixedTime;
  if (now < looksAgainAt_) return;
  looksAgainAt_ = now + SECONDS;
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  std::vector<StorageId> given;
  for (auto& [storageId, waiting] : GetAllStorageItems()) {
    const std::string_view owner = storageId.storageOwnerId;
    if (!users || storageId.storageType != StorageType::Building || !owner.starts_with(WAITS_FOR)) continue;
    BasePlayerCharacterEntity* player = users->TryGetPlayerCharacterById(std::string(owner.substr(WAITS_FOR.size())));
    if (!player) continue;
    std::vector<CharacterItemPtr> items = waiting.Items();
    if (!ServerStorageHandlersExtensions::GiveWhatFits(*player, items)) continue;
    if (items.empty()) given.push_back(storageId);
    waiting.Assign(std::move(items));
    OnMayChange(storageId);
  }
  for (const StorageId& storageId : given) GetAllStorageItems().Remove(storageId);
}

}  // namespace Kalvora
