// What the services that change one piece of equipment share: the materials they use up, and how the changed piece goes
// back to its place. Recipes use up materials the same way.
#pragma once

#include "gamedata/BaseItem.h"

namespace Kalvora::ItemServices {

// Materials are carried items. A piece that is being changed is not material for itself.
bool HasMaterials(const IPlayerCharacterData& character, const ItemMap& materials,
                  const CharacterItemPtr& changing = {});
void TakeMaterials(IPlayerCharacterData& character, const ItemMap& materials, const CharacterItemPtr& changing = {});
// What would be in the bag once they are taken.
CharacterItemList LeftWithout(const IPlayerCharacterData& character, const ItemMap& materials, int16_t slotLimit);

// One piece of a character: in a hand, worn or carried. Without an item where there is none.
struct Piece {
  CharacterItemPtr item;
  BaseItem::OnChanged putBack;  // publishes the change
  BaseItem::OnDestroyed destroy;
};
Piece InHand(IPlayerCharacterData& character, bool isLeftHand);
Piece InList(CharacterItemList& list, int32_t index);

}  // namespace Kalvora::ItemServices
