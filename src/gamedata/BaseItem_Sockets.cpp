#include "gamedata/BaseItem.h"

#include "core/Unbuilt.h"

namespace Kalvora {

bool BaseItem::EnhanceSocketItem(IPlayerCharacterData& character, const CharacterItemPtr& enhancingItem,
                                 int32_t enhancerId, int32_t socketIndex, const OnChanged& onEnhanceSocket,
                                 UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::EnhanceSocketRightHandItem(IPlayerCharacterData& character, int32_t enhancerId, int32_t socketIndex,
                                          UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::EnhanceSocketLeftHandItem(IPlayerCharacterData& character, int32_t enhancerId, int32_t socketIndex,
                                         UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::EnhanceSocketEquipItem(IPlayerCharacterData& character, int32_t index, int32_t enhancerId,
                                      int32_t socketIndex, UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::EnhanceSocketNonEquipItem(IPlayerCharacterData& character, int32_t index, int32_t enhancerId,
                                         int32_t socketIndex, UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::RemoveEnhancerFromItem(IPlayerCharacterData& character, const CharacterItemPtr& enhancedItem,
                                      int32_t socketIndex, bool returnEnhancer, const OnChanged& onRemoveEnhancer,
                                      UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::RemoveEnhancerFromRightHandItem(IPlayerCharacterData& character, int32_t socketIndex,
                                               bool returnEnhancer, UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::RemoveEnhancerFromLeftHandItem(IPlayerCharacterData& character, int32_t socketIndex, bool returnEnhancer,
                                              UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::RemoveEnhancerFromEquipItem(IPlayerCharacterData& character, int32_t index, int32_t socketIndex,
                                           bool returnEnhancer, UITextKeys& gameMessage) {
  return Unbuilt();
}
bool BaseItem::RemoveEnhancerFromNonEquipItem(IPlayerCharacterData& character, int32_t index, int32_t socketIndex,
                                              bool returnEnhancer, UITextKeys& gameMessage) {
  return Unbuilt();
}

}  // namespace Kalvora
