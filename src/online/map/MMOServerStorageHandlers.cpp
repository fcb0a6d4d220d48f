#include "online/map/MMOServerStorageHandlers.h"

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/GameSettings.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/GameObject.h"
#include "inventory/CharacterInventoryExtension.h"
#include "net/messages/StorageMessages.h"
#include "online/map/MMOServerStorageMessageHandlers.h"
#include "world/buildings/StorageEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Answer;
using engine::Task;
using Types = DatabaseRequestTypes;

static const engine::Register<MMOServerStorageHandlers, MMOServerStorageMessageHandlers> registered;

static bool IsShared(const StorageId& storageId) {  // by all map servers
  return storageId.storageType == StorageType::Player || storageId.storageType == StorageType::Guild;
}

MapPersistence& MMOServerStorageHandlers::Persistence() const { return *gameObject->GetComponent<MapPersistence>(); }

bool MMOServerStorageHandlers::ReturnToOwner(const StorageEntity& chest, const std::vector<CharacterItemPtr>& items) {
  return Persistence().SendToBuilder(chest, items);
}

// ---------------------------------------------------------------- the copy

// Reads a shared storage from the database, in the player's turn: otherwise a hundred clicks would serialise all of it
// a hundred times in one frame.
Task<bool> MMOServerStorageHandlers::Fetch(StorageId storageId, Ref<Player> player) {
  if (!IsShared(storageId)) co_return true;
  if (!Persistence().IsReady()) co_return false;
  const auto found = co_await Persistence().Ask(player, Types::RequestReadStorageItems,
                                                {storageId.storageType, storageId.storageOwnerId});
  if (found.code != AckCode::Success) co_return false;
  CharacterItemList items;
  items.Assign(found.response.StorageCharacterItems);
  if (IsOpen(storageId)) Show(storageId, items.Items());
  else SetStorageItems(storageId, items);
  co_return true;
}
void MMOServerStorageHandlers::OnShut(const StorageId& storageId) {
  if (IsShared(storageId)) GetAllStorageItems().Remove(storageId);
}

// The content of a building is saved with it.
void MMOServerStorageHandlers::OnMayChange(const StorageId& storageId) {
  if (StorageEntity* chest = ServerStorageHandlersExtensions::FindStorageEntity(storageId))
    chest->Identity().hasChanged = true;
}

static bool IsSame(const CharacterItemPtr& a, const CharacterItemPtr& b) {
  if (!a || !b) return a == b;
  ByteWriter writers[2];
  a->Serialize(writers[0]);
  b->Serialize(writers[1]);
  return std::ranges::equal(writers[0].Bytes(), writers[1].Bytes());
}

// Updates the copy to the database's present state. Players with the storage open see the changes.
void MMOServerStorageHandlers::Show(const StorageId& storageId, const std::vector<CharacterItemPtr>& items) {
  if (!IsOpen(storageId)) return OnShut(storageId);
  Change(storageId, [&](CharacterItemList& shown, const CarryLimits&) {
    const auto count = static_cast<int>(items.size());
    while (shown.Count() > count) shown.RemoveAt(shown.Count() - 1);
    for (int i = 0; i < count; ++i) {
      const CharacterItemPtr& item = items[static_cast<size_t>(i)];
      if (i >= shown.Count()) shown.Add(item);
      else if (!IsSame(shown[i], item)) shown.Set(i, item);
    }
    return true;
  });
}

// ---------------------------------------------------------------- requests to the database

template <class Asked>
Asked MMOServerStorageHandlers::About(const StorageId& storageId) const {
  uint32_t objectId = 0;
  const Storage limits = GetStorage(storageId, objectId);
  Asked asked;
  asked.StorageType = storageId.storageType;
  asked.StorageOwnerId = storageId.storageOwnerId;
  asked.WeightLimit = limits.weightLimit;
  asked.SlotLimit = limits.slotLimit;
  return asked;
}

// Requests a change that involves no character's items. A player's request waits for the player's turn, since each
// response contains the whole storage.
template <class Asked, class Record>
Task<Answer<Record>> MMOServerStorageHandlers::Ask(StorageId storageId, engine::Request<Asked, Record> request,
                                                   Asked asked, Ref<Player> player) {
  if (!Persistence().IsReady())
    co_return Answer<Record>{.code = AckCode::Error, .response = {.Error = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE}};
  auto answer = co_await Persistence().Ask(player, request, std::move(asked));
  if (answer.code == AckCode::Success) Show(storageId, answer.response.StorageCharacterItems);
  co_return answer;
}

Task<bool> MMOServerStorageHandlers::IncreaseStorageItems(StorageId storageId, CharacterItemPtr addingItem) {
  if (!IsShared(storageId)) co_return co_await BaseServerStorageHandlers::IncreaseStorageItems(storageId, addingItem);
  if (IsEmptySlot(addingItem)) co_return false;
  auto asked = About<IncreaseStorageItemsReq>(storageId);
  asked.Item = addingItem->Clone();
  co_return (co_await Ask(storageId, Types::RequestIncreaseStorageItems, asked)).code == AckCode::Success;
}

Task<DecreaseStorageItemsResult> MMOServerStorageHandlers::DecreaseStorageItems(StorageId storageId, int32_t dataId,
                                                                                int16_t amount) {
  if (!IsShared(storageId))
    co_return co_await BaseServerStorageHandlers::DecreaseStorageItems(storageId, dataId, amount);
  auto asked = About<DecreaseStorageItemsReq>(storageId);
  asked.DataId = dataId;
  asked.Amount = amount;
  const auto answer = co_await Ask(storageId, Types::RequestDecreaseStorageItems, asked);
  DecreaseStorageItemsResult result{.isSuccess = answer.code == AckCode::Success};
  if (result.isSuccess)
    for (const ItemIndexAmountMap& taken : answer.response.DecreasedItems)
      result.decreasedItems[taken.Index] = taken.Amount;
  co_return result;
}

Task<bool> MMOServerStorageHandlers::MoveItem(Ref<Player> player, const RequestSwapOrMergeStorageItemMessage& move,
                                              UITextKeys& refusal) {
  const StorageId storageId{move.storageType, move.storageOwnerId};
  if (!IsShared(storageId)) co_return co_await BaseServerStorageHandlers::MoveItem(player, move, refusal);
  auto asked = About<SwapOrMergeStorageItemReq>(storageId);
  asked.CharacterId = player->Id();
  asked.FromIndex = move.fromIndex;
  asked.ToIndex = move.toIndex;
  const auto answer = co_await Ask(storageId, Types::RequestSwapOrMergeStorageItem, asked, player);
  refusal = answer.response.Error;
  if (answer.code != AckCode::Success && refusal == UITextKeys::NONE)
    refusal = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  co_return answer.code == AckCode::Success;
}

// ---------------------------------------------------------------- equipment

static EquipWeaponsPtr Hands(const BasePlayerCharacterEntity& player, uint8_t weaponSet) {
  return player.SelectableWeaponSets().HasIndex(weaponSet) ? player.SelectableWeaponSets()[weaponSet] : nullptr;
}
static bool IsWorn(InventoryType type) { return type != InventoryType::NonEquipItems; }
static bool IsLeft(InventoryType type) { return type == InventoryType::EquipWeaponLeft; }

// Whether the player can equip an item of the storage. `worn` is set to the item in that slot now.
static bool CanPutOn(BasePlayerCharacterEntity& player, const CharacterItemPtr& stored, InventoryType type,
                     uint8_t slot, CharacterItemPtr& worn, UITextKeys& refusal) {
  using namespace CharacterInventoryExtension;
  if (type == InventoryType::EquipItems) {
    int32_t wornIndex = -1;
    if (!CanEquipItem(player, stored, slot, refusal, wornIndex)) return false;
    worn = wornIndex < 0 ? nullptr : player.EquipItems()[wornIndex];
    return true;
  }
  bool rightGoes = false, leftGoes = false;
  if (!CanEquipWeapon(player, stored, slot, IsLeft(type), refusal, rightGoes, leftGoes)) return false;
  // The other hand's item goes to the bag, if there is room.
  if ((IsLeft(type) ? rightGoes : leftGoes) && !UnEquipWeapon(player, slot, !IsLeft(type), false, refusal))
    return false;
  const EquipWeaponsPtr hands = Hands(player, slot);
  worn = !hands ? nullptr : IsLeft(type) ? hands->leftHand : hands->rightHand;
  return true;
}

static void PutOn(BasePlayerCharacterEntity& player, const std::string& itemId, InventoryType type, uint8_t slot) {
  UITextKeys refusal{};  // refused: it stays in the bag
  const int32_t index = CharacterDataExtension::IndexOfNonEquipItem(player, itemId);
  if (index < 0) return;
  if (type == InventoryType::EquipItems) CharacterInventoryExtension::EquipArmor(player, index, slot, refusal);
  else CharacterInventoryExtension::EquipWeapon(player, index, slot, IsLeft(type), refusal);
}

static void TakeOff(BasePlayerCharacterEntity& player, const CharacterItemPtr& item, InventoryType type, uint8_t slot) {
  if (type == InventoryType::EquipItems) {
    CharacterItemList& worn = player.EquipItems();
    const auto index = static_cast<int32_t>(std::ranges::find(worn, item) - worn.begin());
    if (worn.HasIndex(index)) worn.RemoveAt(index);
  } else if (const EquipWeaponsPtr hands = Hands(player, slot)) {
    (IsLeft(type) ? hands->leftHand : hands->rightHand) = std::make_shared<CharacterItem>();
    player.SelectableWeaponSets().Set(slot, hands);
  }
}

// ---------------------------------------------------------------- between a player and a storage

// Waits for a copy of the storage, and for the player's turn. The copy is removed when the storage is closed
// meanwhile.
Task<bool> MMOServerStorageHandlers::Begin(Ref<Player> player, StorageId storageId, UITextKeys& refusal) {
  refusal = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  do {
    if (!GetAllStorageItems().Has(storageId) && !co_await Fetch(storageId, player)) co_return false;
    if (!Persistence().IsReady() || !co_await Persistence().Turn(player)) co_return false;
  } while (!GetAllStorageItems().Has(storageId));
  co_return true;
}

// Moves items between a player and a storage. Items taken from the player (`given`) are part of the request. Items out
// of the storage are in the bag afterwards, or in the equipment slot.
template <class Request>
Task<bool> MMOServerStorageHandlers::Exchange(Ref<Player> player, StorageId storageId, Request request,
                                              CharacterItemPtr given, Place place, UITextKeys& refusal) {
  request.CharacterId = player->Id();
  if (given) request.Inventory = {given->Clone()};
  constexpr auto ASKS = [] {
    if constexpr (std::same_as<Request, MoveItemToStorageReq>) return Types::RequestMoveItemToStorage;
    else return Types::RequestMoveItemFromStorage;
  }();
  const auto answer =
      co_await Persistence().Ask(player, ASKS, request, {.CharacterId = player->Id(), .Slot = place.index});
  refusal = answer.response.Error;
  if (answer.code == AckCode::Success) {
    Show(storageId, answer.response.StorageCharacterItems);
    if (player && IsWorn(place.type))
      for (const CharacterItemPtr& item : answer.response.InventoryItemItems)
        if (NotEmptySlot(item)) PutOn(*player, item->id, place.type, place.slot);
    co_return true;
  }
  if (refusal == UITextKeys::NONE) refusal = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (player && NotEmptySlot(given)) {
    CharacterItemList& bag = player->NonEquipItems();
    const int32_t rest = CharacterDataExtension::IndexOfNonEquipItem(*player, given->id);  // of its stack
    if (rest >= 0 && bag[rest]->amount + given->amount <= given->GetMaxStack()) {
      given->amount = static_cast<int16_t>(given->amount + bag[rest]->amount);
      bag.Set(rest, given);
    } else {
      PutInto(*player, {.Items = {given}, .Slot = place.index});
    }
    if (IsWorn(place.type)) PutOn(*player, given->id, place.type, place.slot);
  }
  // What the player saw there is gone: a member of the guild has taken it on another map.
  if (IsOpen(storageId) &&
      (refusal == UITextKeys::UI_ERROR_INVALID_ITEM_INDEX || refusal == UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS))
    co_await Fetch(storageId, player);
  co_return false;
}

Task<bool> MMOServerStorageHandlers::MoveItem(Ref<Player> player, const RequestMoveItemToStorageMessage& move,
                                              UITextKeys& refusal) {
  using namespace CharacterInventoryExtension;
  const StorageId storageId{move.storageType, move.storageOwnerId};
  if (!IsShared(storageId)) co_return co_await BaseServerStorageHandlers::MoveItem(player, move, refusal);
  if (!co_await Begin(player, storageId, refusal)) co_return false;
  const CharacterItemList& stored = GetAllStorageItems()[storageId];
  const int32_t index = move.inventoryItemIndex;
  auto request = About<MoveItemToStorageReq>(storageId);
  request.StorageItemIndex = move.storageItemIndex;

  if (!IsWorn(move.inventoryType)) {
    const CharacterItemPtr carried = FindTakeable(player->NonEquipItems(), index, move.inventoryItemAmount, refusal);
    if (!carried) co_return false;
    const CharacterItemPtr given = carried->Clone();
    if (!HoldsOther(stored, move.storageItemIndex, *carried)) given->amount = move.inventoryItemAmount;
    request.InventoryItemAmount = given->amount;
    CharacterDataExtension::DecreaseItemsByIndex(*player, index, given->amount);
    CharacterDataExtension::FillEmptySlots(*player);
    co_return co_await Exchange(player, storageId, request, given, {move.inventoryType, 0, move.inventoryItemIndex},
                                refusal);
  }

  Place place{move.inventoryType, move.equipSlotIndexOrWeaponSet};
  CharacterItemPtr worn;
  if (place.type == InventoryType::EquipItems) {
    if (player->EquipItems().HasIndex(index)) worn = player->EquipItems()[index];
    if (worn) place.slot = worn->equipSlotIndex;
  } else {
    if (place.slot >= GameInstance::Singleton()->maxEquipWeaponSet) place.slot = player->EquipWeaponSet();
    if (const EquipWeaponsPtr hands = Hands(*player, place.slot))
      worn = IsLeft(place.type) ? hands->leftHand : hands->rightHand;
  }
  refusal = UITextKeys::UI_ERROR_INVALID_ITEM_INDEX;
  if (IsEmptySlot(worn)) co_return false;
  if (stored.HasIndex(move.storageItemIndex) && NotEmptySlot(stored[move.storageItemIndex])) {  // it is put on instead
    CharacterItemPtr replaced;
    if (!CanPutOn(*player, stored[move.storageItemIndex], place.type, place.slot, replaced, refusal)) co_return false;
    refusal = UITextKeys::UI_ERROR_CANNOT_EQUIP;  // wrong equipment slot
    if (replaced != worn) co_return false;
    const RequestMoveItemFromStorageMessage exchange{.storageType = move.storageType,
                                                     .storageOwnerId = move.storageOwnerId,
                                                     .storageItemIndex = move.storageItemIndex,
                                                     .inventoryType = place.type,
                                                     .equipSlotIndexOrWeaponSet = place.slot};
    co_return co_await MoveItem(player, exchange, refusal);
  }
  request.InventoryItemAmount = worn->amount;
  TakeOff(*player, worn, place.type, place.slot);
  co_return co_await Exchange(player, storageId, request, worn, place, refusal);
}

Task<bool> MMOServerStorageHandlers::MoveItem(Ref<Player> player, const RequestMoveItemFromStorageMessage& move,
                                              UITextKeys& refusal) {
  using namespace CharacterInventoryExtension;
  const StorageId storageId{move.storageType, move.storageOwnerId};
  if (!IsShared(storageId)) co_return co_await BaseServerStorageHandlers::MoveItem(player, move, refusal);
  if (!co_await Begin(player, storageId, refusal)) co_return false;
  const CharacterItemList& items = GetAllStorageItems()[storageId];
  auto request = About<MoveItemFromStorageReq>(storageId);
  request.StorageItemIndex = move.storageItemIndex;

  if (!IsWorn(move.inventoryType)) {
    const CharacterItemPtr stored = FindTakeable(items, move.storageItemIndex, move.storageItemAmount, refusal);
    if (!stored) co_return false;
    request.StorageItemAmount = move.storageItemAmount;
    CharacterItemPtr given;
    if (HoldsOther(player->NonEquipItems(), move.inventoryItemIndex, *stored)) {
      given = player->NonEquipItems()[move.inventoryItemIndex];
      if (NotEmptySlot(given)) {
        CharacterDataExtension::DecreaseItemsByIndex(*player, move.inventoryItemIndex, given->amount);
        CharacterDataExtension::FillEmptySlots(*player);
      }
    }
    co_return co_await Exchange(player, storageId, request, given, {move.inventoryType, 0, move.inventoryItemIndex},
                                refusal);
  }

  refusal = UITextKeys::UI_ERROR_INVALID_ITEM_INDEX;
  if (!items.HasIndex(move.storageItemIndex) || IsEmptySlot(items[move.storageItemIndex])) co_return false;
  const CharacterItemPtr stored = items[move.storageItemIndex];
  Place place{move.inventoryType, move.equipSlotIndexOrWeaponSet};
  if (place.type != InventoryType::EquipItems && place.slot >= GameInstance::Singleton()->maxEquipWeaponSet)
    place.slot = player->EquipWeaponSet();
  CharacterItemPtr worn;
  if (!CanPutOn(*player, stored, place.type, place.slot, worn, refusal)) co_return false;
  request.StorageItemAmount = stored->amount;
  if (NotEmptySlot(worn)) TakeOff(*player, worn, place.type, place.slot);
  else worn = CharacterItem::CreateEmptySlot();  // exchanged like anything else, or it would need room in the bag
  co_return co_await Exchange(player, storageId, request, worn, place, refusal);
}

}  // namespace Kalvora::MMO
