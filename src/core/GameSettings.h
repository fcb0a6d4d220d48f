// The choices a designer makes in the settings of GameInstance.
#pragma once

#include "core/Amounts.h"
#include "engine/object/Assets.h"

namespace Kalvora {

enum class DimensionType : uint8_t { Dimension3D, Dimension2D };
enum class InventorySystem : uint8_t { Simple, LimitSlots };
enum class CurrentPositionSaveMode : uint8_t { UseCurrentPosition, UseRespawnPosition };
enum class PlayerDropItemMode : uint8_t { DropOnGround, DestroyItem };
enum class DeadDropItemMode : uint8_t { DropOnGround, CorpseLooting };
enum class TestInEditorMode : uint8_t { Standalone, Mobile };

// Some kinds of item. An item passes when the flag of its kind is set.
struct ItemTypeFilter {
  bool includeJunk = false, includeArmor = false, includeWeapon = false, includeShield = false, includePotion = false;
  bool includeAmmo = false, includeBuilding = false, includePet = false, includeSocketEnhancer = false;
  bool includeMount = false, includeSkill = false;
  static void Describe(ClassBuilder<ItemTypeFilter>& filter);

  bool Filter(const CharacterItemPtr& item) const;  // false for an empty slot
  std::vector<CharacterItemPtr> Filters(const CharacterItemList& fromList) const;
};

// The limits of one storage.
struct Storage {
  int16_t weightLimit = 0, slotLimit = 0;
  static void Describe(ClassBuilder<Storage>& storage);
};

class NewCharacterSetting : public Described<NewCharacterSetting, Asset> {
 public:
  static void Describe(ClassBuilder<NewCharacterSetting>& setting);
  int32_t startGold = 0;
  std::vector<ItemAmount> startItems;
};

}  // namespace Kalvora
