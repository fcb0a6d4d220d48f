#include "character/BaseGameplayRule.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "core/localisation/Refusal.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemExtension.h"
#include "gamedata/ItemServices.h"
#include "inventory/ItemStacks.h"

namespace Kalvora {

using namespace CharacterDataExtension;

static bool HasSocket(const CharacterItem& item, int32_t index) {
  return index >= 0 && std::cmp_less(index, item.sockets.size());
}

// ---------------------------------------------------------------- putting one in

// A negative index takes the first free socket.
bool BaseItem::EnhanceSocketItem(IPlayerCharacterData& character, const CharacterItemPtr& enhancingItem,
                                 int32_t enhancerId, int32_t socketIndex, const OnChanged& onEnhanceSocket,
                                 UITextKeys& gameMessage) {
  gameMessage = UITextKeys::NONE;
  const Refusal refuse(gameMessage);
  if (IsEmptySlot(enhancingItem)) return refuse(UITextKeys::UI_ERROR_ITEM_NOT_FOUND);
  if (!enhancingItem->GetEquipmentItem()) return refuse(UITextKeys::UI_ERROR_ITEM_NOT_EQUIPMENT);
  const size_t maxSocket = GameInstance::Singleton()->gameplayRule->GetItemMaxSocket(character, *enhancingItem);
  if (maxSocket == 0) return refuse(UITextKeys::UI_ERROR_NO_EMPTY_SOCKET);

  std::vector<int32_t>& sockets = enhancingItem->sockets;
  if (sockets.size() < maxSocket) sockets.resize(maxSocket);
  if (socketIndex < 0) {
    const auto free = std::ranges::find(sockets, 0);
    if (free == sockets.end()) return refuse(UITextKeys::UI_ERROR_NO_EMPTY_SOCKET);
    socketIndex = static_cast<int32_t>(free - sockets.begin());
  }
  if (!HasSocket(*enhancingItem, socketIndex) || sockets[static_cast<size_t>(socketIndex)] != 0)
    return refuse(UITextKeys::UI_ERROR_SOCKET_NOT_EMPTY);
  if (!ItemExtension::IsSocketEnhancer(GameInstance::Items().Get(enhancerId)))
    return refuse(UITextKeys::UI_ERROR_CANNOT_ENHANCE_SOCKET);
  if (!DecreaseItems(character, enhancerId, 1)) return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_SOCKET_ENCHANER);

  FillEmptySlots(character);
  sockets[static_cast<size_t>(socketIndex)] = enhancerId;
  onEnhanceSocket(enhancingItem);
  return true;
}

static bool Enhance(IPlayerCharacterData& character, const ItemServices::Piece& piece, int32_t enhancerId,
                    int32_t socketIndex, UITextKeys& gameMessage) {
  return BaseItem::EnhanceSocketItem(character, piece.item, enhancerId, socketIndex, piece.putBack, gameMessage);
}
bool BaseItem::EnhanceSocketRightHandItem(IPlayerCharacterData& character, int32_t enhancerId, int32_t socketIndex,
                                          UITextKeys& gameMessage) {
  return Enhance(character, ItemServices::InHand(character, false), enhancerId, socketIndex, gameMessage);
}
bool BaseItem::EnhanceSocketLeftHandItem(IPlayerCharacterData& character, int32_t enhancerId, int32_t socketIndex,
                                         UITextKeys& gameMessage) {
  return Enhance(character, ItemServices::InHand(character, true), enhancerId, socketIndex, gameMessage);
}
bool BaseItem::EnhanceSocketEquipItem(IPlayerCharacterData& character, int32_t index, int32_t enhancerId,
                                      int32_t socketIndex, UITextKeys& gameMessage) {
  return Enhance(character, ItemServices::InList(character.EquipItems(), index), enhancerId, socketIndex, gameMessage);
}
bool BaseItem::EnhanceSocketNonEquipItem(IPlayerCharacterData& character, int32_t index, int32_t enhancerId,
                                         int32_t socketIndex, UITextKeys& gameMessage) {
  return Enhance(character, ItemServices::InList(character.NonEquipItems(), index), enhancerId, socketIndex,
                 gameMessage);
}

// ---------------------------------------------------------------- taking one out

bool BaseItem::RemoveEnhancerFromItem(IPlayerCharacterData& character, const CharacterItemPtr& enhancedItem,
                                      int32_t socketIndex, bool returnEnhancer, const OnChanged& onRemoveEnhancer,
                                      UITextKeys& gameMessage) {
  gameMessage = UITextKeys::NONE;
  const Refusal refuse(gameMessage);
  if (IsEmptySlot(enhancedItem)) return refuse(UITextKeys::UI_ERROR_ITEM_NOT_FOUND);
  if (!HasSocket(*enhancedItem, socketIndex)) return refuse(UITextKeys::UI_ERROR_INVALID_ENHANCER_ITEM_INDEX);
  int32_t& socket = enhancedItem->sockets[static_cast<size_t>(socketIndex)];
  if (socket == 0) return refuse(UITextKeys::UI_ERROR_NO_ENHANCER);
  if (returnEnhancer) {
    if (IncreasingItemsWillOverwhelming(character, socket, 1)) return refuse(UITextKeys::UI_ERROR_WILL_OVERWHELMING);
    IncreaseItems(character, CharacterItem::Create(socket));
    FillEmptySlots(character);
  }
  socket = 0;
  onRemoveEnhancer(enhancedItem);
  GameInstance::Singleton()->gameplayRule->DecreaseCurrenciesWhenRemoveEnhancer(character);
  return true;
}

static bool RemoveEnhancer(IPlayerCharacterData& character, const ItemServices::Piece& piece, int32_t socketIndex,
                           bool returnEnhancer, UITextKeys& gameMessage) {
  return BaseItem::RemoveEnhancerFromItem(character, piece.item, socketIndex, returnEnhancer, piece.putBack,
                                          gameMessage);
}
bool BaseItem::RemoveEnhancerFromRightHandItem(IPlayerCharacterData& character, int32_t socketIndex,
                                               bool returnEnhancer, UITextKeys& gameMessage) {
  return RemoveEnhancer(character, ItemServices::InHand(character, false), socketIndex, returnEnhancer, gameMessage);
}
bool BaseItem::RemoveEnhancerFromLeftHandItem(IPlayerCharacterData& character, int32_t socketIndex, bool returnEnhancer,
                                              UITextKeys& gameMessage) {
  return RemoveEnhancer(character, ItemServices::InHand(character, true), socketIndex, returnEnhancer, gameMessage);
}
bool BaseItem::RemoveEnhancerFromEquipItem(IPlayerCharacterData& character, int32_t index, int32_t socketIndex,
                                           bool returnEnhancer, UITextKeys& gameMessage) {
  return RemoveEnhancer(character, ItemServices::InList(character.EquipItems(), index), socketIndex, returnEnhancer,
                        gameMessage);
}
bool BaseItem::RemoveEnhancerFromNonEquipItem(IPlayerCharacterData& character, int32_t index, int32_t socketIndex,
                                              bool returnEnhancer, UITextKeys& gameMessage) {
  return RemoveEnhancer(character, ItemServices::InList(character.NonEquipItems(), index), socketIndex, returnEnhancer,
                        gameMessage);
}

}  // namespace Kalvora
