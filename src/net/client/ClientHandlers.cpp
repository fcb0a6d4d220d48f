#include "net/client/ClientHandlers.h"

#include "core/localisation/UITextKeys.h"
#include "inventory/ItemStacks.h"
#include "net/messages/StorageMessages.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<IClientCashShopHandlers, IClientMailHandlers, IClientStorageHandlers,
                              IClientInventoryHandlers, IClientPartyHandlers, IClientGuildHandlers,
                              IClientFriendHandlers, IClientBankHandlers, IClientCharacterHandlers>
    registered;

engine::NetworkLink* ClientRequests::Server() const {
  if (!manager_ && gameObject) manager_ = gameObject->GetComponent<engine::NetworkManager>();
  return manager_ ? &manager_->client : nullptr;
}

void ClientRequests::ShowAnswer(engine::AckCode code, UITextKeys message, bool isAwaited) {
  using enum engine::AckCode;
  if (!isAwaited && code == Timeout) message = UITextKeys::UI_ERROR_REQUEST_TIMEOUT;
  if (!isAwaited && code == Unimplemented) message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  ClientGenericActions::ClientReceiveGameMessage(message);
}

UITextKeys ClientRequests::TextFor(const RequestMoveItemToStorageMessage& asked, UITextKeys message) {
  // Where something is exchanged for what is worn, it may be the bag.
  const bool isOnlyStored = asked.inventoryType == InventoryType::NonEquipItems || asked.storageItemIndex < 0;
  return isOnlyStored && message == UITextKeys::UI_ERROR_WILL_OVERWHELMING
             ? UITextKeys::UI_ERROR_STORAGE_WILL_OVERWHELMING
             : message;
}

void IClientChatHandlers::SendChatMessage(const ChatMessage& /*message*/) {
  ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
}

void IClientCharacterHandlers::SubscribePlayerCharacter(const std::string& characterId,
                                                        BasePlayerCharacterEntity& character) {
  subscribed_[characterId] = &character;
}
// Another entity that has got the same id since stays subscribed.
void IClientCharacterHandlers::UnsubscribePlayerCharacter(const std::string& characterId,
                                                          const BasePlayerCharacterEntity& character) {
  const auto found = subscribed_.find(characterId);
  if (found != subscribed_.end() && (!found->second || found->second.Get() == &character)) subscribed_.erase(found);
}
BasePlayerCharacterEntity* IClientCharacterHandlers::TryGetSubscribedPlayerCharacter(
    const std::string& characterId) const {
  const auto found = subscribed_.find(characterId);
  return found == subscribed_.end() ? nullptr : found->second.Get();
}

}  // namespace Kalvora
