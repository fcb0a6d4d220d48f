// The slots that tie the parts of the running program together without their knowing each other. Reached through
// GameInstance.
#pragma once

#include "core/Names.h"
#include "core/StorageId.h"

namespace Kalvora {

template <class Handlers>
Handlers& NullHandlers();  // net/client/ClientHandlers.h

// Requests of windows. They are safe at any time: without a server the response is Unimplemented.
template <class Handlers>
class AskedHandlers : public Ref<Handlers> {
 public:
  using Ref<Handlers>::Ref;
  AskedHandlers(const Ref<Handlers>& handlers) : Ref<Handlers>(handlers) {}  // NOLINT

  Handlers& operator*() const {
    Handlers* handlers = this->Get();
    return handlers ? *handlers : NullHandlers<Handlers>();
  }
  Handlers* operator->() const { return &**this; }
};

// Through these a player's program asks its server; written when a client starts.
struct ClientHandlers {
  AskedHandlers<IClientCashShopHandlers> clientCashShopHandlers;
  AskedHandlers<IClientMailHandlers> clientMailHandlers;
  AskedHandlers<IClientCharacterHandlers> clientCharacterHandlers;
  AskedHandlers<IClientInventoryHandlers> clientInventoryHandlers;
  AskedHandlers<IClientStorageHandlers> clientStorageHandlers;
  AskedHandlers<IClientPartyHandlers> clientPartyHandlers;
  AskedHandlers<IClientGuildHandlers> clientGuildHandlers;
  AskedHandlers<IClientFriendHandlers> clientFriendHandlers;
  AskedHandlers<IClientBankHandlers> clientBankHandlers;
  AskedHandlers<IClientOnlineCharacterHandlers> clientOnlineCharacterHandlers;
  AskedHandlers<IClientChatHandlers> clientChatHandlers;
};

// The services of this program's server; set when it starts.
struct ServerHandlers {
  Ref<IServerMailHandlers> serverMailHandlers;
  Ref<IServerUserHandlers> serverUserHandlers;
  Ref<IServerBuildingHandlers> serverBuildingHandlers;
  Ref<IServerGameMessageHandlers> serverGameMessageHandlers;
  Ref<IServerCharacterHandlers> serverCharacterHandlers;
  Ref<IServerStorageHandlers> serverStorageHandlers;
  Ref<IServerPartyHandlers> serverPartyHandlers;
  Ref<IServerGuildHandlers> serverGuildHandlers;
  Ref<IServerChatHandlers> serverChatHandlers;
};

struct GameSlots : ClientHandlers, ServerHandlers {
  // Written by the gameplay windows while they are shown, and by add-ons.
  Ref<IItemUIVisibilityManager> itemUIVisibilityManager;
  Ref<IItemsContainerUIVisibilityManager> itemsContainerUIVisibilityManager;
  Ref<ICustomSummonManager> customSummonManager;

  // The player of this program.
  std::string userId, userToken, selectedCharacterId;
  std::shared_ptr<IPlayerCharacterData> playingRecord;    // before the character stands in the world ...
  Ref<BasePlayerCharacterEntity> playingCharacterEntity;  // ... and then
  std::shared_ptr<PartyData> joinedParty;
  std::shared_ptr<GuildData> joinedGuild;
  StorageType openedStorageType = StorageType::None;
  std::string openedStorageOwnerId;
};

}  // namespace Kalvora
