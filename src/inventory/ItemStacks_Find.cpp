/*
 * Answers where something is and how many there are, without changing the character. The lookups
 * walk a list from the front and give the first match or -1, and the counts add up amounts over
 * all matching stacks. FindItemById joins the lookups by id into one search over the weapon sets,
 * the non-equipped and the equipped items, and IsEquipped judges by the place it reports.
 */
#include "character/CharacterRelatesDataExtension.h"
#include "gamedata/ItemExtension.h"
#include "inventory/ItemStacks.h"

namespace Kalvora::CharacterDataExtension {

// ---------------------------------------------------------------- items

std::vector<CharacterItemPtr> Clone(const CharacterItemList& items) {
  std::vector<CharacterItemPtr> clones;
  // A null entry becomes a blank record, so the copy has the same length and each item keeps its
  // position.
  for (const CharacterItemPtr& item : items) clones.push_back(item ? item->Clone() : std::make_shared<CharacterItem>());
  return clones;
}

int32_t IndexOfEmptyItemSlot(const CharacterItemList& items) {
  const auto found = std::ranges::find_if(items, IsFreeSlot);
  return found == items.end() ? -1 : static_cast<int32_t>(found - items.begin());
}
int32_t IndexOfEmptyNonEquipItemSlot(const ICharacterData& character) {
  return IndexOfEmptyItemSlot(character.NonEquipItems());
}

// An entry with the right dataId but an amount of 0 doesn't count, whereas IndexOfNonEquipItem
// would find it.
bool HasOneInNonEquipItems(const ICharacterData& character, int32_t dataId) {
  return IndexOf(character.NonEquipItems(),
                 [&](const CharacterItem& item) { return item.dataId == dataId && item.amount > 0; }) >= 0;
}
int32_t CountNonEquipItems(const ICharacterData& character, int32_t dataId) {
  // Wider than one stack's amount needs, because the sum may exceed 16 bits: two stacks of 20000
  // make 40000.
  int32_t count = 0;
  for (const CharacterItemPtr& item : character.NonEquipItems())
    if (item && item->dataId == dataId) count += item->amount;
  return count;
}

static bool IsAmmoOf(const CharacterItem& item, const AmmoType* ammoType) {
  // A null ammoType matches nothing. Without the first check it would match any ammunition whose
  // own type is null.
  return ammoType && item.GetAmmoItem() && item.GetAmmoItem()->AmmoType() == ammoType;
}
int32_t CountAmmos(const ICharacterData& character, const AmmoType* ammoType) {
  int32_t count = 0;
  for (const CharacterItemPtr& item : character.NonEquipItems())
    if (item && IsAmmoOf(*item, ammoType)) count += item->amount;
  return count;
}
// Gives the stack nearest the front, while DecreaseAmmos starts at the end. With several stacks,
// this needn't be the one used next.
int32_t IndexOfAmmoItem(const ICharacterData& character, const AmmoType* ammoType) {
  return IndexOf(character.NonEquipItems(), [&](const CharacterItem& item) { return IsAmmoOf(item, ammoType); });
}

static int32_t IndexOfItem(const CharacterItemList& items, int32_t dataId) {
  return IndexOf(items, [&](const CharacterItem& item) { return item.dataId == dataId; });
}
static int32_t IndexOfItem(const CharacterItemList& items, std::string_view id) {
  // Blank entries carry no id, so an empty one would find such an entry instead of an item.
  return id.empty() ? -1 : IndexOf(items, [&](const CharacterItem& item) { return item.id == id; });
}
// Weapons held in the hands are kept in the weapon sets and aren't found here; FindItemById looks
// there too.
int32_t IndexOfEquipItem(const ICharacterData& character, int32_t dataId) {
  return IndexOfItem(character.EquipItems(), dataId);
}
int32_t IndexOfEquipItem(const ICharacterData& character, std::string_view id) {
  return IndexOfItem(character.EquipItems(), id);
}
int32_t IndexOfNonEquipItem(const ICharacterData& character, int32_t dataId) {
  return IndexOfItem(character.NonEquipItems(), dataId);
}
int32_t IndexOfNonEquipItem(const ICharacterData& character, std::string_view id) {
  return IndexOfItem(character.NonEquipItems(), id);
}

int32_t IndexOfEquipItemByEquipPosition(const ICharacterData& character, std::string_view equipPosition,
                                        uint8_t equipSlotIndex) {
  // No position is asked for, so no item should match, whatever its own position turns out to be.
  if (equipPosition.empty()) return -1;
  return IndexOf(character.EquipItems(), [&](const CharacterItem& item) {
    // The slot index tells apart items worn at the same position: with two of them under indexes 0
    // and 1, both the position and the index must agree.
    return item.GetEquipmentItem() && item.equipSlotIndex == equipSlotIndex &&
           ItemExtension::GetEquipPosition(item.GetArmorItem()) == equipPosition;
  });
}

// ---------------------------------------------------------------- by id, wherever it is

bool FindItemById(const ICharacterData& character, std::string_view id, FoundItem& found) {
  // Reset before anything else, so that a reused found doesn't keep the result of an earlier
  // search when this one fails.
  found = {.characterItem = CharacterItem::Empty};
  if (id.empty()) return false;
  // Every set is searched, not only the one in use. Weapon sets come first, and the search ends at
  // the first match.
  const auto& sets = character.SelectableWeaponSets();
  for (int i = 0; i < sets.Count(); ++i) {
    if (!sets[i]) continue;
    for (const bool isLeftHand : {false, true}) {
      const CharacterItemPtr& item = isLeftHand ? sets[i]->leftHand : sets[i]->rightHand;
      if (!item || item->id != id) continue;
      // A weapon in the left hand of the second set gives EquipWeaponLeft, index -1 and set 1.
      found = {isLeftHand ? InventoryType::EquipWeaponLeft : InventoryType::EquipWeaponRight, -1,
               static_cast<uint8_t>(i), item};
      return true;
    }
  }
  if (const int32_t index = IndexOfNonEquipItem(character, id); index >= 0) {
    found = {InventoryType::NonEquipItems, index, 0, character.NonEquipItems()[index]};
    return true;
  }
  if (const int32_t index = IndexOfEquipItem(character, id); index >= 0) {
    found = {InventoryType::EquipItems, index, 0, character.EquipItems()[index]};
    return true;
  }
  return false;
}

// A weapon in any of the sets counts as equipped, also when another set is in use.
bool IsEquipped(const ICharacterData& character, std::string_view id, FoundItem& found) {
  return FindItemById(character, id, found) && found.inventoryType != InventoryType::NonEquipItems;
}

// ---------------------------------------------------------------- the other records

int32_t IndexOfAttribute(const ICharacterData& character, int32_t dataId) {
  return IndexOf(character.Attributes(),
                 [&](const CharacterAttribute& attribute) { return attribute.dataId == dataId; });
}
int32_t IndexOfSkill(const ICharacterData& character, int32_t dataId) {
  return IndexOf(character.Skills(), [&](const CharacterSkill& skill) { return skill.dataId == dataId; });
}
int32_t IndexOfSkillUsage(const ICharacterData& character, int32_t dataId, SkillUsageType type) {
  return IndexOf(character.SkillUsages(),
                 [&](const CharacterSkillUsage& usage) { return usage.dataId == dataId && usage.type == type; });
}

// Both must match, since the same dataId may occur under another type. When several match, this
// gives the first; IndexesOfBuff gives them all.
int32_t IndexOfBuff(const ICharacterData& character, int32_t dataId, BuffType type) {
  return IndexOf(character.Buffs(),
                 [&](const CharacterBuff& buff) { return buff.dataId == dataId && buff.type == type; });
}
// The positions come in rising order. A caller that removes these buffs by position has to go from
// the last to the first, or each removal shifts the ones still to come.
std::vector<int32_t> IndexesOfBuff(const ICharacterData& character, int32_t dataId, BuffType type) {
  std::vector<int32_t> indexes;
  const auto& buffs = character.Buffs();
  for (int i = 0; i < buffs.Count(); ++i)
    if (buffs[i] && buffs[i]->dataId == dataId && buffs[i]->type == type) indexes.push_back(i);
  return indexes;
}

int32_t IndexOfSummon(const ICharacterData& character, uint32_t objectId) {
  return IndexOf(character.Summons(), [&](const CharacterSummon& summon) { return summon.objectId == objectId; });
}
// Finds the first summon of this type, whatever its dataId; the form below narrows it to one kind.
int32_t IndexOfSummon(const ICharacterData& character, SummonType type) {
  return IndexOf(character.Summons(), [&](const CharacterSummon& summon) { return summon.type == type; });
}
int32_t IndexOfSummon(const ICharacterData& character, int32_t dataId, SummonType type) {
  return IndexOf(character.Summons(),
                 [&](const CharacterSummon& summon) { return summon.dataId == dataId && summon.type == type; });
}

}  // namespace Kalvora::CharacterDataExtension
