#include "gamedata/BaseItem.h"

#include "core/Unbuilt.h"

namespace Kalvora {

bool BaseItem::CanRefine(const IPlayerCharacterData& character, int16_t level, UITextKeys& gameMessage) const {
  return Unbuilt();
}
bool BaseItem::RefineItem(IPlayerCharacterData& character, const CharacterItemPtr& refiningItem,
                          const OnChanged& onRefine, const OnDestroyed& onDestroy, UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::RefineRightHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage) { return Unbuilt(); }
bool BaseItem::RefineLeftHandItem(IPlayerCharacterData& character, UITextKeys& gameMessage) { return Unbuilt(); }
bool BaseItem::RefineEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::RefineNonEquipItem(IPlayerCharacterData& character, int32_t index, UITextKeys& gameMessage) {
  return Unbuilt();
}

}  // namespace Kalvora
