// Serialises characters and buildings into requests to the database, and restores buildings to their saved state.
#include <sodium.h>

#include <array>

#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "inventory/KeptCharacter.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "online/map/MapPersistence.h"
#include "world/buildings/StorageEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using engine::Task;

template <class Record>
static std::vector<uint8_t> BytesOf(const Record& record) {
  ByteWriter writer;
  engine::WriteWire(writer, record);
  return writer.Take();
}
// A hash of an owner's saved state, for change detection; 0: not in the database. It is keyed: otherwise a player could
// give an item away, craft a hash collision, and still have the item in the database.
static size_t NumberOf(const std::vector<uint8_t>& bytes) {
  static const auto key = [] {
    std::array<uint8_t, crypto_shorthash_KEYBYTES> made;
    crypto_shorthash_keygen(made.data());
    return made;
  }();
  uint64_t number = 0;
  static_assert(sizeof number == crypto_shorthash_BYTES);
  crypto_shorthash(reinterpret_cast<uint8_t*>(&number), bytes.data(), bytes.size(), key.data());
  return number | 1;
}

// ---------------------------------------------------------------- characters

void MapPersistence::WriteCharacter(const Owner& owner, Part& part, SaveTransaction& together) {
  const Player& player = *owner.player;
  part.isGone = owner.isGone;
  part.received = owner.received;
  together.Received.insert(together.Received.end(), owner.received.begin(), owner.received.end());

  const auto character = PlayerCharacterDataExtension::AsItIsNow(player);
  const int64_t now = character->LastUpdate();
  character->SetLastUpdate(0);  // passing time alone is no change
  part.stored.number = NumberOf(BytesOf(*character));
  character->SetLastUpdate(now);
  SavedSummonBuffs buffs{player.Id(), PlayerCharacterDataExtension::SummonBuffsOf(player.Summons().Items())};
  part.stored.hasSummonBuffs = !buffs.SummonBuffs.empty();
  if (part.stored.hasSummonBuffs || owner.stored.hasSummonBuffs) together.SummonBuffs.push_back(std::move(buffs));
  // A character that is granted something is always included: the service checks whether it can carry that.
  if (part.stored.number != owner.stored.number || !owner.received.empty() || together.Gives.CharacterId == player.Id())
    together.Characters.push_back(character);
}

// ---------------------------------------------------------------- buildings

static BuildingSaveData RecordOf(const BuildingEntity& building) {
  BuildingSaveData record;
  BuildingSaveDataExtension::CloneTo(building, record);
  return record;
}
// Rounds a building's remaining lifetime to large steps: otherwise it would change every second.
static size_t NumberOf(BuildingSaveData record) {
  constexpr float NEWS = 30;  // seconds less to live
  record.remainsLifeTime = std::floor(record.remainsLifeTime / NEWS);
  return NumberOf(BytesOf(record));
}
static std::vector<CharacterItemPtr> ItemsIn(const BuildingEntity& building) {
  IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers();
  const auto* chest = engine::Cast<StorageEntity>(&building);
  const CharacterItemList* items =
      chest && storages ? storages->GetAllStorageItems().Find(chest->StorageId()) : nullptr;
  return items ? items->Items() : std::vector<CharacterItemPtr>();
}

void MapPersistence::WriteBuilding(const Owner& owner, const std::string& id, Part& part, SaveTransaction& together) {
  part.stored = owner.stored;
  part.isGone = owner.isGone || (owner.building && owner.building->IsDestroyed());
  if (part.isGone) {
    if (owner.stored.number != 0) together.GoneBuildings.push_back(id);
    if (!owner.forBuilder.Items.empty()) together.ForOwners.push_back(owner.forBuilder);
    return;
  }
  if (!owner.building) return;  // the world has ended around it
  owner.building->Identity().hasChanged = false;
  const BuildingSaveData record = RecordOf(*owner.building);
  part.stored.number = NumberOf(record);
  part.stored.record = BytesOf(record);
  if (part.stored.number != owner.stored.number) together.Buildings.push_back(record);
  const std::vector<CharacterItemPtr> items = ItemsIn(*owner.building);
  part.stored.items = BytesOf(items);
  if (part.stored.items != owner.stored.items && (!items.empty() || !owner.stored.items.empty()))
    together.Storages.push_back({id, items});
}

bool MapPersistence::SendToBuilder(const BuildingEntity& building, const std::vector<CharacterItemPtr>& items) {
  const auto found = owners_.find(OwnerOf(building));
  if (leasedMap_.empty() || found == owners_.end() || !found->second.building) return false;
  found->second.forBuilder = {building.CreatorId(), building.Title(), items};
  return true;
}

void MapPersistence::Add(BuildingEntity& building) {
  if (leasedMap_.empty()) return;
  const std::string key = OwnerOf(building);
  Owner& owner = Remember(key);
  owner.building = &building;
  owner.isGone = false;
  building.onNetworkDestroy.Add(this, [this, key, which = Ref<BuildingEntity>(&building)](uint8_t reasons) {
    const auto found = owners_.find(key);
    if (reasons == engine::DESTROY_REQUESTED && found != owners_.end() && found->second.building == which)
      found->second.isGone = true;
  });
}

Task<bool> MapPersistence::TakeMap(std::vector<BuildingSaveData>& buildings, std::vector<SavedStorage>& storages) {
  const SendingPtr sending = Write({}, {.TakesMap = mapName_});
  const auto standing = co_await Send(sending, DatabaseRequestTypes::RequestReadBuildings, {mapName_});
  if (standing.code != engine::AckCode::Success) co_return false;
  leasedMap_ = mapName_;
  buildings = standing.response.List;

  // Reads the chests a hundred at a time. Ten thousand at once would block all requests, and from a remote database
  // they would time out, so the map would never start.
  constexpr size_t AT_ONCE = 100;
  std::vector<std::pair<std::string, Task<engine::Answer<ReadStorageItemsResp>>>> chests;
  for (const BuildingSaveData& building : buildings) {
    if (!engine::Cast<StorageEntity>(GameInstance::BuildingEntities().Get(building.entityId).Get())) continue;
    if (chests.size() >= AT_ONCE) co_await chests[chests.size() - AT_ONCE].second;
    chests.emplace_back(building.id,
                        Ask({}, DatabaseRequestTypes::RequestReadStorageItems, {StorageType::Building, building.id}));
  }
  storages.clear();
  for (const auto& [id, chest] : chests) {
    const auto found = co_await chest;
    storages.push_back({id, found.response.StorageCharacterItems});
  }

  for (const BuildingSaveData& building : buildings) {
    Owner& owner = Remember(OwnerOfBuilding(building.id));
    owner.stored.number = NumberOf(building);
    owner.stored.record = BytesOf(building);
  }
  for (const SavedStorage& storage : storages)
    Remember(OwnerOfBuilding(storage.BuildingId)).stored.items = BytesOf(storage.Items);
  co_return true;
}

// Restores a building's saved state: it was changed by a player whose character another server has taken.
void MapPersistence::RestoreBuilding(const Owner& owner) {
  BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  if (owner.stored.record.empty()) {
    if (owner.building) owner.building->NetworkDestroy();
    return;
  }
  BuildingSaveData record;
  ByteReader reader(owner.stored.record);
  engine::ReadWire(reader, record);
  const bool stands = owner.building && !owner.building->IsDestroyed();
  if (stands) BuildingSaveDataExtension::CloneTo(record, *owner.building);
  else {
    if (owner.building) owner.building->NetworkDestroy();  // its remains make room
    if (manager) manager->CreateBuildingEntity(record, true);
  }
  Owner& again = Remember(OwnerOfBuilding(record.id));  // it is saved again from now on
  if (stands) again.building = owner.building;
  again.stored = owner.stored;

  IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers();
  if (!storages || owner.stored.items.empty()) return;
  std::vector<CharacterItemPtr> items;
  ByteReader itemReader(owner.stored.items);
  engine::ReadWire(itemReader, items);
  CharacterItemList list;
  list.Assign(items);
  storages->SetStorageItems({StorageType::Building, record.id}, list);
  storages->NotifyStorageItemsUpdated(StorageType::Building, record.id);
}

}  // namespace Kalvora::MMO
