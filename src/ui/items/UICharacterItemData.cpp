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
    : UICharacterItemData(CharacterItem::Create(item, targetLevel), targetLevel, inventoryType) {}

}  // namespace Kalvora
