// The slots that tie the parts of the running program together without their knowing each other. Reached through
// GameInstance.
#pragma once

#include "core/Names.h"
#include "core/StorageId.h"

namespace Kalvora {

// Through these a player's program asks its server; written when a client starts.
struct ClientHandlers {
  Ref<IClientCashShopHandlers> clientCashShopHandlers;
  Ref<IClientMailHandlers> clientMailHandlers;
  Ref<IClientCharacterHandlers> clientCharacterHandlers;
  Ref<IClientInventoryHandlers> clientInventoryHandlers;
  Ref<IClientStorageHandlers> clientStorageHandlers;
  Ref<IClientPartyHandlers> clientPartyHandlers;
  Ref<IClientGuildHandlers> clientGuildHandlers;
  Ref<IClientFriendHandlers> clientFriendHandlers;
  Ref<IClientBankHandlers> clientBankHandlers;
  Ref<IClientOnlineCharacterHandlers> clientOnlineCharacterHandlers;
  Ref<IClientChatHandlers> clientChatHandlers;
};

// What this program's server knows and does for everybody; written when it starts.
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
