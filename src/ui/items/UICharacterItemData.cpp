#include "ui/items/UICharacterItemData.h"

#include "character/CharacterItem.h"

namespace Kalvora {

UICharacterItemData::UICharacterItemData(CharacterItemPtr characterItem, int16_t targetLevel,
                                         InventoryType inventoryType)
    : characterItem(std::move(characterItem)), targetLevel(targetLevel), inventoryType(inventoryType) {}
UICharacterItemData::UICharacterItemData(CharacterItemPtr item, InventoryType inventoryType)
    : characterItem(std::move(item)),
      targetLevel(characterItem ? characterItem->level : 0),
      inventoryType(inventoryType) {}
UICharacterItemData::UICharacterItemData(const BaseItem& item, int16_t targetLevel, InventoryType inventoryType)
    : UICharacterItemData(SampleOf(item, targetLevel), targetLevel, inventoryType) {}

static const std::string SAMPLE = "sample ";

CharacterItemPtr SampleOf(const BaseItem& item, int16_t level, int16_t amount) {
  CharacterItemPtr sample = CharacterItem::Create(item, level, amount);
  sample->id = SAMPLE + sample->id;
  return sample;
}
bool IsSample(const CharacterItem& item) { return item.id.starts_with(SAMPLE); }

}  // namespace Kalvora
