// All messages and requests between clients and servers, besides replication, with their records (net/messages/). The
// numbers are sent over the network: never change or reuse one. Messages and requests are numbered apart.
//
//   server.OnMessage(GameNetworkingConsts::CHAT, this, &Manager::HandleChatAtServer);
//   client.Ask(SERVER_CONNECTION, GameNetworkingConsts::EQUIP_WEAPON, {.nonEquipIndex = 3});
#pragma once

#include "engine/net/Messages.h"

namespace Kalvora {

// Each constant ties a number to the records that travel under it, so sender and handler can't
// disagree about the type. Writing "struct" before a record's name also declares it, in the
// namespace Kalvora and not inside this struct. So this header includes none of the records, and
// code that sends or handles one must include its definition. Numbers have to fit in 16 bits, as
// MovementRoute keeps them in a uint16_t.
struct GameNetworkingConsts {
  // Works with records that are only declared so far, so it can't ask for their size or members
  // here.
  template <class Record>
  using Message = engine::Message<Record>;
  // The first record is what is asked, the second what comes back. One number covers both ways.
  template <class Asked, class Answered>
  using Request = engine::Request<Asked, Answered>;
  using Delivery = engine::Delivery;

  // ---------------------------------------------------------------- messages
  static constexpr int SOCIAL_DATA_CHANNEL = 5, MOVEMENT_DATA_CHANNEL = 2, AIM_DATA_CHANNEL = 1;

  // Without further arguments a message has the default delivery and channel of engine::Message.
  // Its number is independent of the requests: 100 is also CASH_SHOP_INFO there.
  static constexpr Message<struct GameMessage> GAME_MESSAGE{100};
  // An empty record: that the message arrives is all it says.
  static constexpr Message<engine::EmptyMessage> WARP{101};
  static constexpr Message<struct ChatMessage> CHAT{102};  // both ways
  static constexpr Message<struct UpdateMapInfoMessage> UPDATE_MAP_INFO{108};
  static constexpr Message<struct UpdateTimeOfDayMessage> UPDATE_TIME_OF_DAY{113};
  // 201 is PING among the requests, which is no clash.
  static constexpr Message<struct ProveCharacterMessage> PROVE_CHARACTER{201};  // before a friend's character comes in
  // Question and answer share 109 but have different records. Server and client register their
  // handlers apart, so the side that receives a message decides which of the two it is.
  // Registering one of them on the wrong side would read it as the other record.
  static constexpr Message<struct RequestOnlineCharacterMessage> REQUEST_ONLINE_CHARACTER{109};  // to the server
  static constexpr Message<struct NotifyOnlineCharacterMessage> NOTIFY_ONLINE_CHARACTER{109};    // back

  // rewards
  static constexpr Message<struct NotifyRewardExpMessage> NOTIFY_REWARD_EXP{110};
  static constexpr Message<struct NotifyRewardGoldMessage> NOTIFY_REWARD_GOLD{111};
  static constexpr Message<struct NotifyRewardItemMessage> NOTIFY_REWARD_ITEM{112};
  // Numbers follow no order within a topic: this one is 171 beside 110 to 112. A gap in the
  // numbers, such as 166, doesn't prove that one was never used, so take a new one beyond those in
  // use.
  static constexpr Message<struct NotifyRewardCurrencyMessage> NOTIFY_REWARD_CURRENCY{171};

  // an opened storage
  static constexpr Message<struct NotifyStorageOpenedMessage> NOTIFY_STORAGE_OPENED{114};
  static constexpr Message<engine::EmptyMessage> NOTIFY_STORAGE_CLOSED{115};
  // The whole list of items, which the changes below build on. A receiver needs this one first.
  static constexpr Message<std::vector<std::shared_ptr<class CharacterItem>>> NOTIFY_STORAGE_ITEMS_UPDATED{116};
  static constexpr Message<std::vector<struct StorageItemChange>> NOTIFY_STORAGE_ITEMS_CHANGED{202};  // since then

  // party, guild and friends
  static constexpr Message<struct UpdateSocialMemberMessage> UPDATE_PARTY_MEMBER{103, Delivery::ReliableOrdered,
                                                                                 SOCIAL_DATA_CHANNEL};
  // The four updates of parties and guilds have the same delivery and channel, so that they keep
  // their order among each other. If one moved to another channel, a change of a member could
  // overtake the update of the party it belongs to.
  static constexpr Message<struct UpdatePartyMessage> UPDATE_PARTY{104, Delivery::ReliableOrdered, SOCIAL_DATA_CHANNEL};
  // Has the same record as UPDATE_PARTY_MEMBER. Nothing but the number tells whether a party or a
  // guild is meant.
  static constexpr Message<struct UpdateSocialMemberMessage> UPDATE_GUILD_MEMBER{105, Delivery::ReliableOrdered,
                                                                                 SOCIAL_DATA_CHANNEL};
  static constexpr Message<struct UpdateGuildMessage> UPDATE_GUILD{106, Delivery::ReliableOrdered, SOCIAL_DATA_CHANNEL};
  // Carries a whole list and goes by the default delivery, not with the party and guild updates on
  // their channel.
  static constexpr Message<std::vector<struct SocialCharacterData>> UPDATE_FRIENDS{107};
  static constexpr Message<struct PartyInvitationData> NOTIFY_PARTY_INVITATION{117};
  static constexpr Message<struct GuildInvitationData> NOTIFY_GUILD_INVITATION{118};

  // Movement and aim, which the components of an entity write and read themselves (MovementMessage).
  static constexpr engine::MessageType MOVEMENT_INPUT{165, Delivery::ReliableOrdered, MOVEMENT_DATA_CHANNEL};
  // Goes both ways and may get lost: it isn't sent again, and the next one makes up for it. So
  // nothing that has to arrive may depend on a single one.
  static constexpr engine::MessageType SYNC_TRANSFORM{167, Delivery::Unreliable, MOVEMENT_DATA_CHANNEL};
  // Has to arrive, but isn't held in order with the other movement messages, so a client may get
  // it before or after some that were sent earlier.
  static constexpr engine::MessageType TELEPORT{168, Delivery::ReliableUnordered, MOVEMENT_DATA_CHANNEL};
  // Has the delivery and channel of MOVEMENT_INPUT, so an input sent before the stop can't arrive
  // after it and set the entity moving again.
  static constexpr engine::MessageType STOP_MOVE{169, Delivery::ReliableOrdered, MOVEMENT_DATA_CHANNEL};
  static constexpr engine::MessageType JUMP{170, Delivery::ReliableOrdered, MOVEMENT_DATA_CHANNEL};
  // The same message as JUMP, with the same number on purpose: the receiver finds its handler by
  // number and treats both alike. They differ in delivery alone, as this one isn't kept in order
  // with other messages. Both numbers must stay equal.
  static constexpr engine::MessageType JUMP_OF_OTHERS{170, Delivery::ReliableUnordered, MOVEMENT_DATA_CHANNEL};
  // Sequenced: one that arrives after a newer one is dropped, which suits a value that is simply
  // overwritten. It has a channel to itself, apart from movement. No record is named here; the
  // handler's parameter, an AimPosition, says what is read.
  static constexpr engine::MessageType SET_AIM_POSITION{173, Delivery::Sequenced, AIM_DATA_CHANNEL};

  // ---------------------------------------------------------------- requests of players, about ...

  // leaving: a LAN host responds when all changes of the guest's character have been sent
  static constexpr Request<engine::EmptyMessage, engine::EmptyMessage> LEAVE_GAME{200};
  // nothing: the response shows that the server has handled all that this client sent before
  static constexpr Request<engine::EmptyMessage, engine::EmptyMessage> PING{201};

  // the cash shop of the game
  static constexpr Request<engine::EmptyMessage, struct ResponseCashShopInfoMessage> CASH_SHOP_INFO{100};
  // Buying is a request rather than a message, so the client gets an answer to each purchase it
  // asks for.
  static constexpr Request<struct RequestCashShopBuyMessage, struct ResponseCashShopBuyMessage> CASH_SHOP_BUY{101};

  // mail
  static constexpr Request<struct RequestMailListMessage, struct ResponseMailListMessage> MAIL_LIST{104};
  static constexpr Request<struct RequestReadMailMessage, struct ResponseReadMailMessage> READ_MAIL{105};
  static constexpr Request<struct RequestClaimMailItemsMessage, struct ResponseClaimMailItemsMessage> CLAIM_MAIL_ITEMS{
      106};
  static constexpr Request<struct RequestDeleteMailMessage, struct ResponseDeleteMailMessage> DELETE_MAIL{107};
  static constexpr Request<struct RequestSendMailMessage, struct ResponseSendMailMessage> SEND_MAIL{108};
  // Asked by the client with an empty record. Whose mail is meant can only come from the
  // connection that asks.
  static constexpr Request<engine::EmptyMessage, struct ResponseMailNotificationMessage> MAIL_NOTIFICATION{174};
  // Names no mails, unlike CLAIM_MAIL_ITEMS, which has a record for what it asks. Which mails are
  // included is up to the server.
  static constexpr Request<engine::EmptyMessage, struct ResponseClaimAllMailsItemsMessage> CLAIM_ALL_MAILS_ITEMS{185};
  static constexpr Request<engine::EmptyMessage, struct ResponseDeleteAllMailsMessage> DELETE_ALL_MAILS{186};

  // storages
  static constexpr Request<struct RequestMoveItemFromStorageMessage, struct ResponseMoveItemFromStorageMessage>
      MOVE_ITEM_FROM_STORAGE{109};
  // Moving to a storage and from one are separate requests with separate records, so a handler
  // doesn't have to work out the direction.
  static constexpr Request<struct RequestMoveItemToStorageMessage, struct ResponseMoveItemToStorageMessage>
      MOVE_ITEM_TO_STORAGE{110};
  static constexpr Request<struct RequestSwapOrMergeStorageItemMessage, struct ResponseSwapOrMergeStorageItemMessage>
      SWAP_OR_MERGE_STORAGE_ITEM{111};
  static constexpr Request<struct RequestOpenStorageMessage, struct ResponseOpenStorageMessage> OPEN_STORAGE{144};
  // Names no storage, while OPEN_STORAGE has a record for it. The server therefore has to know by
  // itself what this player has open.
  static constexpr Request<engine::EmptyMessage, struct ResponseCloseStorageMessage> CLOSE_STORAGE{145};

  // inventory and equipment
  static constexpr Request<struct RequestSwapOrMergeItemMessage, struct ResponseSwapOrMergeItemMessage>
      SWAP_OR_MERGE_ITEM{112};
  static constexpr Request<struct RequestEquipWeaponMessage, struct ResponseEquipWeaponMessage> EQUIP_WEAPON{113};
  static constexpr Request<struct RequestEquipArmorMessage, struct ResponseEquipArmorMessage> EQUIP_ARMOR{114};
  static constexpr Request<struct RequestUnEquipWeaponMessage, struct ResponseUnEquipWeaponMessage> UN_EQUIP_WEAPON{
      115};
  static constexpr Request<struct RequestUnEquipArmorMessage, struct ResponseUnEquipArmorMessage> UN_EQUIP_ARMOR{116};
  static constexpr Request<struct RequestSwitchEquipWeaponSetMessage, struct ResponseSwitchEquipWeaponSetMessage>
      SWITCH_EQUIP_WEAPON_SET{146};
  static constexpr Request<struct RequestDismantleItemMessage, struct ResponseDismantleItemMessage> DISMANTLE_ITEM{149};
  // Several items in one request, with a number and records of its own. It doesn't replace
  // DISMANTLE_ITEM, and a change to one may be needed in the other. SELL_ITEM and SELL_ITEMS are
  // paired in the same way.
  static constexpr Request<struct RequestDismantleItemsMessage, struct ResponseDismantleItemsMessage> DISMANTLE_ITEMS{
      150};
  static constexpr Request<struct RequestEnhanceSocketItemMessage, struct ResponseEnhanceSocketItemMessage>
      ENHANCE_SOCKET_ITEM{151};
  static constexpr Request<struct RequestRefineItemMessage, struct ResponseRefineItemMessage> REFINE_ITEM{152};
  static constexpr Request<struct RequestRemoveEnhancerFromItemMessage, struct ResponseRemoveEnhancerFromItemMessage>
      REMOVE_ENHANCER_FROM_ITEM{153};
  static constexpr Request<struct RequestRepairItemMessage, struct ResponseRepairItemMessage> REPAIR_ITEM{154};
  // Needs no record, as the server knows what the character wears.
  static constexpr Request<engine::EmptyMessage, struct ResponseRepairEquipItemsMessage> REPAIR_EQUIP_ITEMS{155};
  static constexpr Request<struct RequestSellItemMessage, struct ResponseSellItemMessage> SELL_ITEM{156};
  static constexpr Request<struct RequestSellItemsMessage, struct ResponseSellItemsMessage> SELL_ITEMS{157};

  // its party
  static constexpr Request<struct RequestCreatePartyMessage, struct ResponseCreatePartyMessage> CREATE_PARTY{117};
  static constexpr Request<struct RequestChangePartyLeaderMessage, struct ResponseChangePartyLeaderMessage>
      CHANGE_PARTY_LEADER{118};
  static constexpr Request<struct RequestChangePartySettingMessage, struct ResponseChangePartySettingMessage>
      CHANGE_PARTY_SETTING{119};
  static constexpr Request<struct RequestSendPartyInvitationMessage, struct ResponseSendPartyInvitationMessage>
      SEND_PARTY_INVITATION{120};
  // Answers an invitation. The way leads from SEND_PARTY_INVITATION over the message
  // NOTIFY_PARTY_INVITATION to this request or to DECLINE_PARTY_INVITATION, so the middle step is
  // numbered among the messages and the others among the requests.
  static constexpr Request<struct RequestAcceptPartyInvitationMessage, struct ResponseAcceptPartyInvitationMessage>
      ACCEPT_PARTY_INVITATION{121};
  static constexpr Request<struct RequestDeclinePartyInvitationMessage, struct ResponseDeclinePartyInvitationMessage>
      DECLINE_PARTY_INVITATION{122};
  static constexpr Request<struct RequestKickMemberFromPartyMessage, struct ResponseKickMemberFromPartyMessage>
      KICK_MEMBER_FROM_PARTY{123};
  // Empty, as a player can leave only the party it is in. Removing somebody else takes
  // KICK_MEMBER_FROM_PARTY, which has a record to name them.
  static constexpr Request<engine::EmptyMessage, struct ResponseLeavePartyMessage> LEAVE_PARTY{124};

  // its guild
  static constexpr Request<struct RequestCreateGuildMessage, struct ResponseCreateGuildMessage> CREATE_GUILD{125};
  static constexpr Request<struct RequestChangeGuildLeaderMessage, struct ResponseChangeGuildLeaderMessage>
      CHANGE_GUILD_LEADER{126};
  static constexpr Request<struct RequestChangeGuildMessageMessage, struct ResponseChangeGuildMessageMessage>
      CHANGE_GUILD_MESSAGE{127};
  static constexpr Request<struct RequestChangeGuildRoleMessage, struct ResponseChangeGuildRoleMessage>
      CHANGE_GUILD_ROLE{128};
  // Changes which role a member has, while CHANGE_GUILD_ROLE is about a role itself.
  static constexpr Request<struct RequestChangeMemberGuildRoleMessage, struct ResponseChangeMemberGuildRoleMessage>
      CHANGE_MEMBER_GUILD_ROLE{129};
  static constexpr Request<struct RequestSendGuildInvitationMessage, struct ResponseSendGuildInvitationMessage>
      SEND_GUILD_INVITATION{130};
  static constexpr Request<struct RequestAcceptGuildInvitationMessage, struct ResponseAcceptGuildInvitationMessage>
      ACCEPT_GUILD_INVITATION{131};
  static constexpr Request<struct RequestDeclineGuildInvitationMessage, struct ResponseDeclineGuildInvitationMessage>
      DECLINE_GUILD_INVITATION{132};
  static constexpr Request<struct RequestKickMemberFromGuildMessage, struct ResponseKickMemberFromGuildMessage>
      KICK_MEMBER_FROM_GUILD{133};
  static constexpr Request<engine::EmptyMessage, struct ResponseLeaveGuildMessage> LEAVE_GUILD{134};
  static constexpr Request<struct RequestIncreaseGuildSkillLevelMessage, struct ResponseIncreaseGuildSkillLevelMessage>
      INCREASE_GUILD_SKILL_LEVEL{135};
  // The counterpart of an invitation: here the player asks the guild, and the guild accepts or
  // declines.
  static constexpr Request<struct RequestSendGuildRequestMessage, struct ResponseSendGuildRequestMessage>
      SEND_GUILD_REQUEST{161};
  static constexpr Request<struct RequestAcceptGuildRequestMessage, struct ResponseAcceptGuildRequestMessage>
      ACCEPT_GUILD_REQUEST{162};
  static constexpr Request<struct RequestDeclineGuildRequestMessage, struct ResponseDeclineGuildRequestMessage>
      DECLINE_GUILD_REQUEST{163};
  // Empty, so the guild has to be found from the player who asks.
  static constexpr Request<engine::EmptyMessage, struct ResponseGetGuildRequestsMessage> GET_GUILD_REQUESTS{176};
  static constexpr Request<struct RequestFindGuildsMessage, struct ResponseFindGuildsMessage> FIND_GUILDS{177};
  // Shares both records with CHANGE_GUILD_MESSAGE. The number alone, 127 or 178, says which of the
  // guild's two texts is to change, so the two need separate handlers.
  static constexpr Request<struct RequestChangeGuildMessageMessage, struct ResponseChangeGuildMessageMessage>
      CHANGE_GUILD_MESSAGE2{178};
  static constexpr Request<struct RequestChangeGuildOptionsMessage, struct ResponseChangeGuildOptionsMessage>
      CHANGE_GUILD_OPTIONS{179};
  static constexpr Request<struct RequestChangeGuildAutoAcceptRequestsMessage,
                           struct ResponseChangeGuildAutoAcceptRequestsMessage>
      CHANGE_GUILD_AUTO_ACCEPT_REQUESTS{184};

  // friends
  static constexpr Request<struct RequestFindCharactersMessage, struct ResponseSocialCharacterListMessage>
      FIND_CHARACTERS{136};
  static constexpr Request<engine::EmptyMessage, struct ResponseGetFriendsMessage> GET_FRIENDS{137};
  static constexpr Request<struct RequestAddFriendMessage, struct ResponseAddFriendMessage> ADD_FRIEND{138};
  static constexpr Request<struct RequestRemoveFriendMessage, struct ResponseRemoveFriendMessage> REMOVE_FRIEND{139};
  // Apart from ADD_FRIEND above, with its own number and records. This one is followed by an
  // accept or a decline.
  static constexpr Request<struct RequestSendFriendRequestMessage, struct ResponseSendFriendRequestMessage>
      SEND_FRIEND_REQUEST{158};
  static constexpr Request<struct RequestAcceptFriendRequestMessage, struct ResponseAcceptFriendRequestMessage>
      ACCEPT_FRIEND_REQUEST{159};
  static constexpr Request<struct RequestDeclineFriendRequestMessage, struct ResponseDeclineFriendRequestMessage>
      DECLINE_FRIEND_REQUEST{160};
  static constexpr Request<engine::EmptyMessage, struct ResponseGetFriendRequestsMessage> GET_FRIEND_REQUESTS{175};

  // the bank
  static constexpr Request<struct RequestDepositUserGoldMessage, struct ResponseDepositUserGoldMessage>
      DEPOSIT_USER_GOLD{140};
  // Taking out and paying in have separate numbers, for the player's gold as for the guild's. A
  // handler knows the direction from the request it was registered for.
  static constexpr Request<struct RequestWithdrawUserGoldMessage, struct ResponseWithdrawUserGoldMessage>
      WITHDRAW_USER_GOLD{141};
  static constexpr Request<struct RequestDepositGuildGoldMessage, struct ResponseDepositGuildGoldMessage>
      DEPOSIT_GUILD_GOLD{142};
  static constexpr Request<struct RequestWithdrawGuildGoldMessage, struct ResponseWithdrawGuildGoldMessage>
      WITHDRAW_GUILD_GOLD{143};

  // the character itself
  static constexpr Request<struct RequestIncreaseAttributeAmountMessage, struct ResponseIncreaseAttributeAmountMessage>
      INCREASE_ATTRIBUTE_AMOUNT{147};
  static constexpr Request<struct RequestIncreaseSkillLevelMessage, struct ResponseIncreaseSkillLevelMessage>
      INCREASE_SKILL_LEVEL{148};
  // 172 isn't used in the list of messages, where 171 and 173 are; the two lists are counted
  // apart.
  static constexpr Request<struct RequestRespawnMessage, struct ResponseRespawnMessage> RESPAWN{172};
};

}  // namespace Kalvora
