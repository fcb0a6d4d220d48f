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
  const auto pass = [&]<class Record>(const engine::Message<Record>& message, void (*to)(const Record&)) {
    client.SetHandler(engine::NetworkLink::FIRST_GAME_KIND + message.type.id, this,
                      [to](const MessageHandlerData& data) {
                        Record record{};
                        engine::ReadWire(data.reader, record);
                        if (!data.reader.Failed()) to(record);
                      });
  };
  using Generic = ClientGenericActions;
  pass(Consts::GAME_MESSAGE, +[](const GameMessage& news) { Generic::ClientReceiveGameMessage(news.message); });
  pass(Consts::NOTIFY_REWARD_EXP, +[](const NotifyRewardExpMessage& reward) { Generic::NotifyRewardExp(reward.exp); });
  pass(
      Consts::NOTIFY_REWARD_GOLD,
      +[](const NotifyRewardGoldMessage& reward) { Generic::NotifyRewardGold(reward.gold); });
  pass(
      Consts::NOTIFY_REWARD_ITEM,
      +[](const NotifyRewardItemMessage& reward) { Generic::NotifyRewardItem(reward.dataId, reward.amount); });
  pass(
      Consts::NOTIFY_REWARD_CURRENCY,
      +[](const NotifyRewardCurrencyMessage& reward) { Generic::NotifyRewardCurrency(reward.dataId, reward.amount); });
  pass(Consts::NOTIFY_STORAGE_OPENED, &ClientStorageActions::NotifyStorageOpened);
  pass(
      Consts::NOTIFY_STORAGE_CLOSED, +[](const engine::EmptyMessage&) { ClientStorageActions::NotifyStorageClosed(); });
  pass(Consts::NOTIFY_STORAGE_ITEMS_UPDATED, &ClientStorageActions::NotifyStorageItemsUpdated);
  pass(Consts::NOTIFY_STORAGE_ITEMS_CHANGED, &ClientStorageActions::NotifyStorageItemsChanged);
  pass(Consts::UPDATE_FRIENDS, &ClientFriendActions::NotifyFriendsUpdated);
  pass(Consts::NOTIFY_PARTY_INVITATION, &ClientPartyActions::NotifyPartyInvitation);
  pass(Consts::NOTIFY_GUILD_INVITATION, &ClientGuildActions::NotifyGuildInvitation);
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
