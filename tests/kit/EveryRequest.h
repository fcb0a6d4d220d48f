// Every request that a player's program can send to a game's server, and to the online game's lobby. StrangersTest and
// OnlineStrangers fail when a server answers a request that is missing here.
//
//   ForEach(REQUESTS, [&](const auto& request) { ... });      a function, since so large a tuple compiles slowly
#pragma once

#include "net/GameNetworkingConsts.h"
#include "net/messages/BankMessages.h"
#include "net/messages/CashShopMessages.h"
#include "net/messages/CharacterMessages.h"
#include "net/messages/FriendMessages.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/InventoryMessages.h"
#include "net/messages/MailMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/messages/StorageMessages.h"
#include "online/lobby/LobbyRecords.h"
#include "online/lobby/MMORequestTypes.h"

template <class All, class Visit>
void ForEach(const All& all, const Visit& visit) {
  all([&](const auto&... each) { (visit(each), ...); });
}

inline constexpr auto REQUESTS = [](const auto& work) {
  using Consts = Kalvora::GameNetworkingConsts;
  work(Consts::CASH_SHOP_INFO, Consts::CASH_SHOP_BUY, Consts::MAIL_LIST, Consts::READ_MAIL, Consts::CLAIM_MAIL_ITEMS,
       Consts::DELETE_MAIL, Consts::SEND_MAIL, Consts::MAIL_NOTIFICATION, Consts::CLAIM_ALL_MAILS_ITEMS,
       Consts::DELETE_ALL_MAILS, Consts::MOVE_ITEM_FROM_STORAGE, Consts::MOVE_ITEM_TO_STORAGE,
       Consts::SWAP_OR_MERGE_STORAGE_ITEM, Consts::OPEN_STORAGE, Consts::CLOSE_STORAGE, Consts::SWAP_OR_MERGE_ITEM,
       Consts::EQUIP_WEAPON, Consts::EQUIP_ARMOR, Consts::UN_EQUIP_WEAPON, Consts::UN_EQUIP_ARMOR,
       Consts::SWITCH_EQUIP_WEAPON_SET, Consts::DISMANTLE_ITEM, Consts::DISMANTLE_ITEMS, Consts::ENHANCE_SOCKET_ITEM,
       Consts::REFINE_ITEM, Consts::REMOVE_ENHANCER_FROM_ITEM, Consts::REPAIR_ITEM, Consts::REPAIR_EQUIP_ITEMS,
       Consts::SELL_ITEM, Consts::SELL_ITEMS, Consts::CREATE_PARTY, Consts::CHANGE_PARTY_LEADER,
       Consts::CHANGE_PARTY_SETTING, Consts::SEND_PARTY_INVITATION, Consts::ACCEPT_PARTY_INVITATION,
       Consts::DECLINE_PARTY_INVITATION, Consts::KICK_MEMBER_FROM_PARTY, Consts::LEAVE_PARTY, Consts::CREATE_GUILD,
       Consts::CHANGE_GUILD_LEADER, Consts::CHANGE_GUILD_MESSAGE, Consts::CHANGE_GUILD_ROLE,
       Consts::CHANGE_MEMBER_GUILD_ROLE, Consts::SEND_GUILD_INVITATION, Consts::ACCEPT_GUILD_INVITATION,
       Consts::DECLINE_GUILD_INVITATION, Consts::KICK_MEMBER_FROM_GUILD, Consts::LEAVE_GUILD,
       Consts::INCREASE_GUILD_SKILL_LEVEL, Consts::SEND_GUILD_REQUEST, Consts::ACCEPT_GUILD_REQUEST,
       Consts::DECLINE_GUILD_REQUEST, Consts::GET_GUILD_REQUESTS, Consts::FIND_GUILDS, Consts::CHANGE_GUILD_MESSAGE2,
       Consts::CHANGE_GUILD_OPTIONS, Consts::CHANGE_GUILD_AUTO_ACCEPT_REQUESTS, Consts::FIND_CHARACTERS,
       Consts::GET_FRIENDS, Consts::ADD_FRIEND, Consts::REMOVE_FRIEND, Consts::SEND_FRIEND_REQUEST,
       Consts::ACCEPT_FRIEND_REQUEST, Consts::DECLINE_FRIEND_REQUEST, Consts::GET_FRIEND_REQUESTS,
       Consts::DEPOSIT_USER_GOLD, Consts::WITHDRAW_USER_GOLD, Consts::DEPOSIT_GUILD_GOLD, Consts::WITHDRAW_GUILD_GOLD,
       Consts::INCREASE_ATTRIBUTE_AMOUNT, Consts::INCREASE_SKILL_LEVEL, Consts::RESPAWN, Consts::PING);
};
inline constexpr auto LOBBY_REQUESTS = [](const auto& work) {
  using Types = Kalvora::MMO::MMORequestTypes;
  work(Types::RequestUserLogin, Types::RequestUserRegister, Types::RequestValidateAccessToken, Types::RequestCharacters,
       Types::RequestCreateCharacter, Types::RequestDeleteCharacter, Types::RequestSelectCharacter,
       Types::RequestUserLogout, Types::RequestRegisterRules, Types::RequestPacketVersion);
};
