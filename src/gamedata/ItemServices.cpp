#include "gamedata/ItemServices.h"

#include "character/CharacterRelatesDataExtension.h"
#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "inventory/ItemStacks.h"

namespace Kalvora::ItemServices {

// ---------------------------------------------------------------- materials

static bool IsMaterial(const CharacterItemPtr& carried, const BaseItem& item, const CharacterItemPtr& changing) {
  return carried != changing && NotEmptySlot(carried) && carried->dataId == item.DataId();
}

bool HasMaterials(const IPlayerCharacterData& character, const ItemMap& materials, const CharacterItemPtr& changing) {
  return std::ranges::all_of(materials, [&](const auto& material) {
    int64_t count = 0;
    for (const CharacterItemPtr& carried : character.NonEquipItems())
      if (IsMaterial(carried, *material.first, changing)) count += carried->amount;
    return count >= material.second;
  });
}

// Of several pieces the plainest goes first, then the last one.
static int32_t IndexOfMaterial(const CharacterItemList& items, const BaseItem& item, const CharacterItemPtr& changing) {
  const auto worth = [&](int32_t index) {
    const CharacterItem& piece = *items[index];
    return std::pair(std::ranges::count_if(piece.sockets, [](int32_t gem) { return gem != 0; }), piece.level);
  };
  int32_t plainest = -1;
  for (int32_t i = items.Count() - 1; i >= 0; --i)
    if (IsMaterial(items[i], item, changing) && (plainest < 0 || worth(i) < worth(plainest))) plainest = i;
  return plainest;
}

// What is in the sockets of a piece stays with the player, as when it is dismantled.
static void Take(CharacterItemList& items, const ItemMap& materials, const CharacterItemPtr& changing) {
  const bool isLimitSlot = GameInstance::Singleton()->IsLimitInventorySlot();
  for (const auto& [item, amount] : materials) {
    for (int32_t remaining = amount; remaining > 0;) {
      const int32_t index = IndexOfMaterial(items, *item, changing);
      if (index < 0) break;
      const CharacterItemPtr piece = items[index];
      const auto taken = static_cast<int16_t>(std::min<int32_t>(piece->amount, remaining));
      CharacterDataExtension::DecreaseItemsByIndex(items, index, taken, isLimitSlot);
      remaining -= taken;
      for (const int32_t gem : piece->sockets)
        if (GameInstance::Items().Has(gem)) CharacterDataExtension::IncreaseItems(items, CharacterItem::Create(gem));
    }
  }
}

void TakeMaterials(IPlayerCharacterData& character, const ItemMap& materials, const CharacterItemPtr& changing) {
  Take(character.NonEquipItems(), materials, changing);
  CharacterDataExtension::FillEmptySlots(character);
}

// A window asks this for each of its recipes, so only stacks that may change are copied: any, when gems come out.
CharacterItemList LeftWithout(const IPlayerCharacterData& character, const ItemMap& materials, int16_t slotLimit) {
  std::vector<CharacterItemPtr> carried = character.NonEquipItems().Items();
  const auto isTaken = [&](const CharacterItemPtr& item) {
    return std::ranges::any_of(materials, [&](const auto& each) { return IsMaterial(item, *each.first, {}); });
  };
  const bool hasGems = std::ranges::any_of(carried, [&](const CharacterItemPtr& item) {
    return isTaken(item) && std::ranges::any_of(item->sockets, [](int32_t gem) { return gem != 0; });
  });
  for (CharacterItemPtr& item : carried)
    if (isTaken(item) || (hasGems && item)) item = item->Clone();
  CharacterItemList items;
  items.Assign(std::move(carried));
  Take(items, materials, {});
  CharacterDataExtension::FillEmptySlots(items, GameInstance::Singleton()->IsLimitInventorySlot(), slotLimit);
  return items;
}

// ---------------------------------------------------------------- places

Piece InHand(IPlayerCharacterData& character, bool isLeftHand) {
  const auto put = [&character, isLeftHand](const CharacterItemPtr& item) {
    const EquipWeaponsPtr hands = character.EquipWeapons();
    (isLeftHand ? hands->leftHand : hands->rightHand) = item;
    character.SetEquipWeapons(hands);
  };
  const EquipWeaponsPtr hands = character.EquipWeapons();
  return {isLeftHand ? hands->leftHand : hands->rightHand, put, [put] { put(std::make_shared<CharacterItem>()); }};
}

// The list may have moved up since: what a service used up came out of it. So the piece is looked for again.
Piece InList(CharacterItemList& list, int32_t index) {
  if (!list.HasIndex(index)) return {};
  const CharacterItemPtr item = list[index];
  const auto indexNow = [&list, item] { return static_cast<int32_t>(std::ranges::find(list, item) - list.begin()); };
  const auto putBack = [&list, indexNow](const CharacterItemPtr& changed) {
    if (const int32_t at = indexNow(); list.HasIndex(at)) list.Set(at, changed);
  };
  const auto destroy = [&list, indexNow] {
    const int32_t at = indexNow();
    if (!list.HasIndex(at)) return;
    if (GameInstance::Singleton()->IsLimitInventorySlot()) list.Set(at, std::make_shared<CharacterItem>());
    else list.RemoveAt(at);
  };
  return {item, putBack, destroy};
}

}  // namespace Kalvora::ItemServices
