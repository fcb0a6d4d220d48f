#include "inventory/ItemStacks.h"

#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora::CharacterDataExtension {

std::vector<CharacterItemPtr> Clone(const CharacterItemList& items) { return Unbuilt(); }
bool HasOneInNonEquipItems(const ICharacterData& character, int32_t dataId) { return Unbuilt(); }
int32_t CountNonEquipItems(const ICharacterData& character, int32_t dataId) { return Unbuilt(); }
int32_t CountAmmos(const ICharacterData& character, const AmmoType* ammoType) { return Unbuilt(); }
int32_t IndexOfEmptyItemSlot(const CharacterItemList& items) { return Unbuilt(); }
int32_t IndexOfEmptyNonEquipItemSlot(const ICharacterData& character) { return Unbuilt(); }
int32_t IndexOfAttribute(const ICharacterData& character, int32_t dataId) { return Unbuilt(); }
int32_t IndexOfSkill(const ICharacterData& character, int32_t dataId) { return Unbuilt(); }
int32_t IndexOfSkillUsage(const ICharacterData& character, int32_t dataId, SkillUsageType type) { return Unbuilt(); }
int32_t IndexOfBuff(const ICharacterData& character, int32_t dataId, BuffType type) { return Unbuilt(); }
std::vector<int32_t> IndexesOfBuff(const ICharacterData& character, int32_t dataId, BuffType type) { return Unbuilt(); }
int32_t IndexOfEquipItem(const ICharacterData& character, int32_t dataId) { return Unbuilt(); }
int32_t IndexOfEquipItem(const ICharacterData& character, std::string_view id) { return Unbuilt(); }
int32_t IndexOfEquipItemByEquipPosition(const ICharacterData& character, std::string_view equipPosition,
                                        uint8_t equipSlotIndex) {
  return Unbuilt();
}
int32_t IndexOfNonEquipItem(const ICharacterData& character, int32_t dataId) { return Unbuilt(); }
int32_t IndexOfNonEquipItem(const ICharacterData& character, std::string_view id) { return Unbuilt(); }
int32_t IndexOfAmmoItem(const ICharacterData& character, const AmmoType* ammoType) { return Unbuilt(); }
int32_t IndexOfSummon(const ICharacterData& character, uint32_t objectId) { return Unbuilt(); }
int32_t IndexOfSummon(const ICharacterData& character, SummonType type) { return Unbuilt(); }
int32_t IndexOfSummon(const ICharacterData& character, int32_t dataId, SummonType type) { return Unbuilt(); }
bool FindItemById(const ICharacterData& character, std::string_view id, FoundItem& found) { return Unbuilt(); }
bool IsEquipped(const ICharacterData& character, std::string_view id, FoundItem& found) { return Unbuilt(); }

}  // namespace Kalvora::CharacterDataExtension
