#include "net/client/DefaultClientGameMessageHandlers.h"

#include "core/GameInstance.h"
#include "engine/net/NetworkLink.h"
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientSocialActions.h"
#include "net/client/ClientStorageActions.h"
#include "net/messages/GameMessages.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/messages/SocialMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/social/SocialGroups.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DefaultClientGameMessageHandlers> registered;

void DefaultClientGameMessageHandlers::RegisterMessages(engine::NetworkLink& client) {
  using Self = DefaultClientGameMessageHandlers;
  using Consts = GameNetworkingConsts;
  client.OnMessage(Consts::UPDATE_PARTY_MEMBER, this, &Self::HandleUpdatePartyMember);
  client.OnMessage(Consts::UPDATE_PARTY, this, &Self::HandleUpdateParty);
  client.OnMessage(Consts::UPDATE_GUILD_MEMBER, this, &Self::HandleUpdateGuildMember);
  client.OnMessage(Consts::UPDATE_GUILD, this, &Self::HandleUpdateGuild);

  // All other messages are only passed on.
  using Generic = ClientGenericActions;
  client.OnMessage(Consts::GAME_MESSAGE, this,
                   [](const GameMessage& news) { Generic::ClientReceiveGameMessage(news.message); });
  client.OnMessage(Consts::NOTIFY_REWARD_EXP, this,
                   [](const NotifyRewardExpMessage& reward) { Generic::NotifyRewardExp(reward.exp); });
  client.OnMessage(Consts::NOTIFY_REWARD_GOLD, this,
                   [](const NotifyRewardGoldMessage& reward) { Generic::NotifyRewardGold(reward.gold); });
  client.OnMessage(Consts::NOTIFY_REWARD_ITEM, this, [](const NotifyRewardItemMessage& reward) {
    Generic::NotifyRewardItem(reward.dataId, reward.amount);
  });
  client.OnMessage(Consts::NOTIFY_REWARD_CURRENCY, this, [](const NotifyRewardCurrencyMessage& reward) {
    Generic::NotifyRewardCurrency(reward.dataId, reward.amount);
  });
  client.OnMessage(Consts::NOTIFY_STORAGE_OPENED, this, &ClientStorageActions::NotifyStorageOpened);
  client.OnMessage(Consts::NOTIFY_STORAGE_CLOSED, this,
                   [](const engine::EmptyMessage&) { ClientStorageActions::NotifyStorageClosed(); });
  client.OnMessage(Consts::NOTIFY_STORAGE_ITEMS_UPDATED, this, &ClientStorageActions::NotifyStorageItemsUpdated);
  client.OnMessage(Consts::NOTIFY_STORAGE_ITEMS_CHANGED, this, &ClientStorageActions::NotifyStorageItemsChanged);
  client.OnMessage(Consts::UPDATE_FRIENDS, this, &ClientFriendActions::NotifyFriendsUpdated);
  client.OnMessage(Consts::NOTIFY_PARTY_INVITATION, this, &ClientPartyActions::NotifyPartyInvitation);
  client.OnMessage(Consts::NOTIFY_GUILD_INVITATION, this, &ClientGuildActions::NotifyGuildInvitation);
}

// ---------------------------------------------------------------- the party

void DefaultClientGameMessageHandlers::HandleUpdatePartyMember(const MessageHandlerData&,
                                                               const UpdateSocialMemberMessage& message) {
  if (const auto party = GameInstance::JoinedParty()) party->UpdateSocialGroupMember(message);
  ClientPartyActions::NotifyPartyUpdated();
}

void DefaultClientGameMessageHandlers::HandleUpdateParty(const MessageHandlerData&, const UpdatePartyMessage& message) {
  using enum UpdatePartyMessage::UpdateType;
  std::shared_ptr<PartyData>& party = GameInstance::JoinedParty();
  if (message.type == Create)
    party = std::make_shared<PartyData>(message.id, message.shareExp, message.shareItem, message.characterId);
  else if (party && party->id == message.id && message.type == Terminate) party = nullptr;
  else if (party && party->id == message.id) party->Update(message);
  ClientPartyActions::NotifyPartyUpdated();
}

// ---------------------------------------------------------------- the guild

// What a guild has learned counts for its members.
static void RebuildPlayersTotals() {
  if (BasePlayerCharacterEntity* character = GameInstance::PlayingCharacterEntity()) character->ForceMakeCaches();
}

void DefaultClientGameMessageHandlers::HandleUpdateGuildMember(const MessageHandlerData&,
                                                               const UpdateSocialMemberMessage& message) {
  if (const auto guild = GameInstance::JoinedGuild()) guild->UpdateSocialGroupMember(message);
  ClientGuildActions::NotifyGuildUpdated();
}

void DefaultClientGameMessageHandlers::HandleUpdateGuild(const MessageHandlerData&, const UpdateGuildMessage& message) {
  using enum UpdateGuildMessage::UpdateType;
  std::shared_ptr<GuildData>& guild = GameInstance::JoinedGuild();
  if (message.type == Create) {
    guild = std::make_shared<GuildData>(message.id, message.guildName, message.characterId);
  } else if (guild && guild->id == message.id) {
    if (message.type == Terminate) guild = nullptr;
    else guild->Update(message);
    if (message.type == Terminate || message.type == SetSkillLevel) RebuildPlayersTotals();
  }
  ClientGuildActions::NotifyGuildUpdated();
}

}  // namespace Kalvora
