#include "server/DadEzuServerStorageHandlers.h"

#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "entities/Burden.h"
#include "inventory/ItemStacks.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerUsers.h"
#include "world/buildings/StorageEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DadEzuServerStorageHandlers> registered;

// ---------------------------------------------------------------- what guests put away

int DadEzuServerStorageHandlers::CountThings(const StorageId& storageId) {
  const CharacterItemList* items = GetAllStorageItems().Find(storageId);
  return items ? CharacterDataExtension::GetTotalItemSlot(*items) : 0;
}

// Whose measure of belongings counts, by address. Nobody's for personal storages: guests take those home again.
static std::string WhoLeaves(const BasePlayerCharacterEntity& player, StorageType storageType) {
  return storageType == StorageType::Player ? std::string() : AddressOf(player.ConnectionId());
}

engine::Task<bool> DadEzuServerStorageHandlers::MoveItem(Ref<BasePlayerCharacterEntity> player,
                                                         const RequestMoveItemToStorageMessage& move,
                                                         UITextKeys& refusal) {
  const StorageId storageId{move.storageType, move.storageOwnerId};
  const std::string address = WhoLeaves(*player, move.storageType);
  const int before = CountThings(storageId);
  if (!MayBurden(address, Burden::Belonging)) {
    refusal = UITextKeys::UI_ERROR_NOT_ALLOWED;
    co_return false;
  }
  const bool isMoved = co_await BaseServerStorageHandlers::MoveItem(player, move, refusal);
  if (CountThings(storageId) <= before) WasWelcome(address, Burden::Belonging);
  co_return isMoved;
}

engine::Task<bool> DadEzuServerStorageHandlers::MoveItem(Ref<BasePlayerCharacterEntity> player,
                                                         const RequestMoveItemFromStorageMessage& move,
                                                         UITextKeys& refusal) {
  const StorageId storageId{move.storageType, move.storageOwnerId};
  const std::string address = WhoLeaves(*player, move.storageType);
  const int before = CountThings(storageId);
  const bool isMoved = co_await BaseServerStorageHandlers::MoveItem(player, move, refusal);
  if (CountThings(storageId) < before) WasWelcome(address, Burden::Belonging);
  co_return isMoved;
}

// ---------------------------------------------------------------- what waits for its owner

static constexpr std::string_view WAITS_FOR = "waits for ";  // a storage that no building has

bool DadEzuServerStorageHandlers::KeepForOwner(const StorageEntity& chest, const std::vector<CharacterItemPtr>& items) {
  // At most this waits for all who have built from one address, and so much for each of them in any case: more than any
  // hoarder has. Somebody could else fill the host's file and memory with the same things again and again, also as ever
  // new characters.
  constexpr int64_t MOST = 10'000, ALWAYS = 300;
  if (items.empty()) return true;
  const auto waitingFor = [](const std::string& owner) {
    return StorageId{StorageType::Building, engine::Str(WAITS_FOR, owner)};
  };
  const auto count = [&](const std::string& owner) -> int64_t {
    const CharacterItemList* waiting = GetAllStorageItems().Find(waitingFor(owner));
    return waiting ? waiting->Count() : 0;
  };
  const int64_t own = count(chest.CreatorId()) + std::ssize(items);
  int64_t ofHousehold = own;
  if (!chest.builtFrom.empty()) {
    std::set<std::string>& household = households_[chest.builtFrom];
    household.insert(chest.CreatorId());
    ofHousehold = std::ssize(items);
    for (const std::string& each : household) ofHousehold += count(each);
  }
  // So much of one evening is no player's: it is gone, and doesn't bury the village either. What was built on an
  // earlier one, from an address that is no longer known, drops to the ground.
  if (ofHousehold > MOST && own > ALWAYS) return !chest.builtFrom.empty();
  CharacterItemList& waiting = GetAllStorageItems()[waitingFor(chest.CreatorId())];
  for (const CharacterItemPtr& item : items) waiting.Add(item);
  OnMayChange(waitingFor(chest.CreatorId()));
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
