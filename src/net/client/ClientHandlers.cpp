#include "net/client/ClientHandlers.h"

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<IClientCashShopHandlers, IClientMailHandlers, IClientStorageHandlers,
                              IClientInventoryHandlers, IClientPartyHandlers, IClientGuildHandlers,
                              IClientFriendHandlers, IClientBankHandlers, IClientCharacterHandlers>
    registered;

engine::NetworkLink& ClientRequests::Server() const {
  if (!manager_) manager_ = gameObject->GetComponent<engine::NetworkManager>();
  return manager_->client;
}

void IClientCharacterHandlers::SubscribePlayerCharacter(const std::string& characterId,
                                                        BasePlayerCharacterEntity& character) {
  subscribed_[characterId] = &character;
}
// Who has come back under the same id since stays.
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
