#include "character/CharacterRelatesDataExtension.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/localisation/UITextKeys.h"
#include "inventory/CharacterInventoryExtension.h"
#include "online/database/DatabaseStore.h"
#include "online/database/StoredRecords.h"

namespace Kalvora::MMO {

static CarryLimits LimitsOf(int16_t weightLimit, int16_t slotLimit) {  // 0: none
  return {.isLimitWeight = weightLimit > 0,
          .weightLimit = static_cast<float>(weightLimit),
          .isLimitSlot = slotLimit > 0,
          .slotLimit = slotLimit};
}

static int32_t GuildOf(const std::string& storageOwnerId) {
  return engine::ParseNumber<int32_t>(storageOwnerId).value_or(0);
}

CharacterItemList DatabaseStore::StorageItems(StorageType storageType, const std::string& storageOwnerId) {
  RowsReader rows = Run("SELECT items FROM storages WHERE storageType = ? AND ownerId = ?",
                        {static_cast<int>(storageType), storageOwnerId});
  std::vector<CharacterItemPtr> items;
  if (rows.Read() && !Unpack(rows.GetBlob(0), items))
    throw DatabaseError(engine::Str("storage ", StorageId{storageType, storageOwnerId}.GetId(), " is damaged"));
  CharacterItemList list;
  list.Assign(std::move(items));
  return list;
}
void DatabaseStore::SaveStorageItems(StorageType storageType, const std::string& storageOwnerId,
                                     const std::vector<CharacterItemPtr>& items) {
  if (storageOwnerId.empty()) throw StoreRefusal("this storage is nobody's");
  if (storageType == StorageType::Guild) Find("guild", "SELECT id FROM guilds WHERE id = ?", {GuildOf(storageOwnerId)});
  Run("REPLACE INTO storages (storageType, ownerId, items) VALUES (?, ?, ?)",
      {static_cast<int>(storageType), storageOwnerId, Pack(items)});
}

ReadStorageItemsResp DatabaseStore::ReadStorageItems(const ReadStorageItemsReq& asked) {
  return {StorageItems(asked.StorageType, asked.StorageOwnerId).Items()};
}

// The rule gets the items and the storage's limits, and sets the reason of a refusal in the response.
template <class Answered, class Asked, class Rule>
Answered DatabaseStore::ChangeStorage(const Asked& asked, const Rule& rule) {
  if constexpr (requires { asked.CharacterId; }) {
    if (asked.StorageType == StorageType::Guild) ExpectMember(asked.CharacterId, GuildOf(asked.StorageOwnerId));
    if (asked.StorageType == StorageType::Player)
      Find("character of this account", "SELECT id FROM characters WHERE id = ? AND userId = ?",
           {asked.CharacterId, asked.StorageOwnerId});
  }
  Answered answer;
  CharacterItemList items = StorageItems(asked.StorageType, asked.StorageOwnerId);
  const CarryLimits limits = LimitsOf(asked.WeightLimit, asked.SlotLimit);
  const auto fillSlots = [&] { CharacterDataExtension::FillEmptySlots(items, limits.isLimitSlot, limits.slotLimit); };
  fillSlots();  // as players see it
  if (!rule(items, limits, answer)) {
    if (answer.Error == UITextKeys::NONE) answer.Error = UITextKeys::UI_ERROR_INVALID_DATA;
    return answer;
  }
  answer.Error = UITextKeys::NONE;
  fillSlots();
  SaveStorageItems(asked.StorageType, asked.StorageOwnerId, items.Items());
  answer.StorageCharacterItems = items.Items();
  return answer;
}

// ---------------------------------------------------------------- between a bag and a storage

// Moves items between a character's bag and a storage. When the request grants to the character, its Inventory is only
// what was taken out of the bag for this; otherwise it is the whole bag, which is saved with the storage.
template <class Answered, class Asked, class Rule>
Answered DatabaseStore::MoveItem(const Asked& asked, const Rule& rule) {
  const bool isGiven = given_ && given_->CharacterId == asked.CharacterId;
  const PlayerCharacterData* sent = isGiven ? Sent(asked.CharacterId) : nullptr;
  PlayerCharacterPtr stored;
  if (!sent) stored = Character(Find("character", "SELECT * FROM heroes WHERE id = ?", {asked.CharacterId}));
  PlayerCharacterData character;
  PlayerCharacterDataExtension::CloneTo(sent ? *sent : *stored, character);
  character.NonEquipItems().Assign(asked.Inventory);

  return ChangeStorage<Answered>(asked, [&](CharacterItemList& items, const CarryLimits& limits, Answered& answer) {
    if (!rule(character, items, limits, answer.Error)) return false;
    answer.InventoryItemItems = character.NonEquipItems().Items();
    if (!isGiven) {
      std::vector<std::string> taken;
      SaveCharacter(character, taken);
      if (!taken.empty()) throw StoreRefusal(taken);
      return true;
    }
    for (const CharacterItemPtr& item : answer.InventoryItemItems)
      if (!IsFreeSlot(item)) given_->Items.push_back(item);
    // A character that holds something out exchanges it, whatever both weigh.
    if (!asked.Inventory.empty() ||
        !CharacterDataExtension::IncreasingItemsWillOverwhelming(sent ? *sent : *stored, given_->Items))
      return true;
    answer.Error = UITextKeys::UI_ERROR_WILL_OVERWHELMING;
    return false;
  });
}

MoveItemToStorageResp DatabaseStore::MoveItemToStorage(const MoveItemToStorageReq& asked) {
  return MoveItem<MoveItemToStorageResp>(asked, [&](PlayerCharacterData& character, CharacterItemList& items,
                                                    const CarryLimits& limits, UITextKeys& refusal) {
    return CharacterInventoryExtension::MoveItemToStorage(character, limits, items, asked.StorageItemIndex,
                                                          InventoryType::NonEquipItems, asked.InventoryItemIndex,
                                                          asked.InventoryItemAmount, 0, refusal);
  });
}
MoveItemFromStorageResp DatabaseStore::MoveItemFromStorage(const MoveItemFromStorageReq& asked) {
  return MoveItem<MoveItemFromStorageResp>(asked, [&](PlayerCharacterData& character, CharacterItemList& items,
                                                      const CarryLimits& limits, UITextKeys& refusal) {
    // What a character holds out is exchanged, also for another piece of the same kind.
    CharacterItemList& heldOut = character.NonEquipItems();
    if (given_ && !heldOut.Items().empty()) {
      const auto stored =
          CharacterInventoryExtension::FindTakeable(items, asked.StorageItemIndex, asked.StorageItemAmount, refusal);
      if (!stored) return false;
      items.Set(asked.StorageItemIndex, heldOut[0]->Clone(true));
      heldOut.Set(0, stored->Clone(true));
      return true;
    }
    return CharacterInventoryExtension::MoveItemFromStorage(character, limits, items, asked.StorageItemIndex,
                                                            asked.StorageItemAmount, InventoryType::NonEquipItems,
                                                            asked.InventoryItemIndex, 0, refusal);
  });
}

// ---------------------------------------------------------------- inside one storage

SwapOrMergeStorageItemResp DatabaseStore::SwapOrMergeStorageItem(const SwapOrMergeStorageItemReq& asked) {
  return ChangeStorage<SwapOrMergeStorageItemResp>(
      asked, [&](CharacterItemList& items, const CarryLimits& limits, auto& answer) {
        return CharacterInventoryExtension::SwapOrMergeItem(items, limits.isLimitSlot, asked.FromIndex, asked.ToIndex,
                                                            answer.Error);
      });
}

IncreaseStorageItemsResp DatabaseStore::IncreaseStorageItems(const IncreaseStorageItemsReq& asked) {
  return ChangeStorage<IncreaseStorageItemsResp>(
      asked, [&](CharacterItemList& items, const CarryLimits& limits, auto& answer) {
        answer.Error = UITextKeys::UI_ERROR_INVALID_ITEM_DATA;
        return NotEmptySlot(asked.Item) &&
               CharacterInventoryExtension::AddToStorage(items, limits, asked.Item, answer.Error);
      });
}

DecreaseStorageItemsResp DatabaseStore::DecreaseStorageItems(const DecreaseStorageItemsReq& asked) {
  return ChangeStorage<DecreaseStorageItemsResp>(
      asked, [&](CharacterItemList& items, const CarryLimits& limits, auto& answer) {
        CharacterDataExtension::TakenByIndex taken;
        answer.Error = UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS;
        if (asked.Amount < 1 ||
            !CharacterDataExtension::DecreaseItems(items, asked.DataId, asked.Amount, limits.isLimitSlot, &taken))
          return false;
        for (const auto& [index, amount] : taken) answer.DecreasedItems.push_back({index, amount});
        return true;
      });
}

}  // namespace Kalvora::MMO
