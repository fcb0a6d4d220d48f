/*
 * Gives a game object the client's request and chat handlers through one call of AddMissing.
 */
#include "net/manager/ManagerParts.h"

#include "net/client/ClientHandlers.h"
#include "net/client/DefaultClientGameMessageHandlers.h"
#include "net/client/DefaultClientHandlers.h"

namespace Kalvora {

void AddClientHandlers(GameObject& object) {
  // AddMissing expands from left to right, so this is also the order of creation; a second call
  // for the same object finds them there.
  AddMissing<IClientCashShopHandlers, IClientMailHandlers, IClientStorageHandlers, IClientCharacterHandlers,
             IClientInventoryHandlers, IClientPartyHandlers, IClientGuildHandlers, IClientFriendHandlers,
             IClientBankHandlers, DefaultClientGameMessageHandlers, DefaultClientOnlineCharacterHandlers,
             DefaultClientChatHandlers>(object);
}

}  // namespace Kalvora
