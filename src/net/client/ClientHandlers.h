// The client's requests to its server. One group of requests each, reached through GameInstance while a client runs;
// each request is a member that is called like a function:
//
//   GameInstance::ClientInventoryHandlers()->RequestEquipWeapon({.nonEquipIndex = 3}, {this, &UIItem::Equipped});
//   const auto answer = co_await GameInstance::ClientInventoryHandlers()->RequestEquipWeapon.Ask({.nonEquipIndex = 3});
//
// Nothing is checked here: the server refuses with a reason, which is shown to the player. Listeners of the request's
// onResponse get every response, before the caller. The records are in net/messages/.
//
// Each callback runs exactly once, unless its owner is destroyed by then. Without a server it runs at once: with
// Unimplemented where the game has no such service, with Timeout without a connection.
#pragma once

#include <unordered_map>

#include "core/Names.h"
#include "engine/net/NetworkManager.h"
#include "engine/object/App.h"
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientGenericActions.h"

namespace Kalvora {

struct ChatMessage;
struct RequestMoveItemToStorageMessage;

class ClientRequests : public Described<ClientRequests, Component> {
 public:
  engine::NetworkLink* Server() const;  // the connection; none for handlers that stand in for a missing service

  // Shows the player the server's text, and the result of a request without a callback.
  static void ShowAnswer(engine::AckCode code, UITextKeys message, bool isAwaited);
  // What the player reads for the server's text, which doesn't tell a full storage from a full bag.
  static UITextKeys TextFor(const RequestMoveItemToStorageMessage& asked, UITextKeys message);
  static UITextKeys TextFor(const auto& /*asked*/, UITextKeys message) { return message; }

 private:
  mutable Ref<engine::NetworkManager> manager_;
};

template <class Handlers>
Handlers& NullHandlers() {
  return engine::App::Current().Shared<Handlers>();
}

template <auto REQUEST, class Type = decltype(REQUEST)>
class RequestSender;
template <auto REQUEST, class Asked, class Answered>
class RequestSender<REQUEST, engine::Request<Asked, Answered>> {
 public:
  using Callback = engine::ResponseCallback<Answered>;
  explicit RequestSender(const ClientRequests& requests) : requests_(requests) {}
  RequestSender(const RequestSender&) = delete;

  Event<const engine::ResponseHandlerData&, engine::AckCode, const Answered&> onResponse;

  // Returns whether it was sent; the response comes later.
  bool operator()(const Asked& asked, Callback callback = {}) const {
    const auto finish = [this, asked, requests = Ref<const ClientRequests>(&requests_), callback = std::move(callback)](
                            const engine::ResponseHandlerData& data, engine::AckCode code, const Answered& answer) {
      UITextKeys message{};
      if constexpr (requires { answer.message; }) message = answer.message;
      ClientRequests::ShowAnswer(code, ClientRequests::TextFor(asked, message), static_cast<bool>(callback));
      if (requests) onResponse.Raise(data, code, answer);
      callback(data, code, answer);
    };
    engine::NetworkLink* server = requests_.Server();
    if (server && server->SendRequest(engine::SERVER_CONNECTION, REQUEST, asked, finish)) return true;
    finish({}, server ? engine::AckCode::Timeout : engine::AckCode::Unimplemented, {});
    return false;
  }
  bool operator()(Callback callback = {}) const
    requires std::same_as<Asked, engine::EmptyMessage>
  {
    return (*this)(engine::EmptyMessage(), std::move(callback));
  }
  engine::Task<engine::Answer<Answered>> Ask(const Asked& asked = {}) const {
    const engine::Completion<engine::Answer<Answered>> completion;
    const auto finish = [completion](const engine::ResponseHandlerData& data, engine::AckCode code,
                                     const Answered& answer) {
      completion.Set(engine::Answer<Answered>{code, answer, data});
    };
    (*this)(asked, finish);
    return completion.Result();
  }

 private:
  const ClientRequests& requests_;
};

class IClientCashShopHandlers : public Described<IClientCashShopHandlers, ClientRequests> {
 public:
  RequestSender<GameNetworkingConsts::CASH_SHOP_INFO> RequestCashShopInfo{*this};
  RequestSender<GameNetworkingConsts::CASH_SHOP_BUY> RequestCashShopBuy{*this};
};

class IClientMailHandlers : public Described<IClientMailHandlers, ClientRequests> {
 public:
  RequestSender<GameNetworkingConsts::MAIL_LIST> RequestMailList{*this};
  RequestSender<GameNetworkingConsts::READ_MAIL> RequestReadMail{*this};
  RequestSender<GameNetworkingConsts::CLAIM_MAIL_ITEMS> RequestClaimMailItems{*this};
  RequestSender<GameNetworkingConsts::DELETE_MAIL> RequestDeleteMail{*this};
  RequestSender<GameNetworkingConsts::SEND_MAIL> RequestSendMail{*this};
  RequestSender<GameNetworkingConsts::MAIL_NOTIFICATION> RequestMailNotification{*this};
  RequestSender<GameNetworkingConsts::CLAIM_ALL_MAILS_ITEMS> RequestClaimAllMailsItems{*this};
  RequestSender<GameNetworkingConsts::DELETE_ALL_MAILS> RequestDeleteAllMails{*this};
};

class IClientStorageHandlers : public Described<IClientStorageHandlers, ClientRequests> {
 public:
  RequestSender<GameNetworkingConsts::MOVE_ITEM_FROM_STORAGE> RequestMoveItemFromStorage{*this};
  RequestSender<GameNetworkingConsts::MOVE_ITEM_TO_STORAGE> RequestMoveItemToStorage{*this};
  RequestSender<GameNetworkingConsts::SWAP_OR_MERGE_STORAGE_ITEM> RequestSwapOrMergeStorageItem{*this};
  RequestSender<GameNetworkingConsts::OPEN_STORAGE> RequestOpenStorage{*this};
  RequestSender<GameNetworkingConsts::CLOSE_STORAGE> RequestCloseStorage{*this};
};

class IClientInventoryHandlers : public Described<IClientInventoryHandlers, ClientRequests> {
 public:
  RequestSender<GameNetworkingConsts::SWAP_OR_MERGE_ITEM> RequestSwapOrMergeItem{*this};
  RequestSender<GameNetworkingConsts::EQUIP_WEAPON> RequestEquipWeapon{*this};
  RequestSender<GameNetworkingConsts::EQUIP_ARMOR> RequestEquipArmor{*this};
  RequestSender<GameNetworkingConsts::UN_EQUIP_WEAPON> RequestUnEquipWeapon{*this};
  RequestSender<GameNetworkingConsts::UN_EQUIP_ARMOR> RequestUnEquipArmor{*this};
  RequestSender<GameNetworkingConsts::SWITCH_EQUIP_WEAPON_SET> RequestSwitchEquipWeaponSet{*this};
  RequestSender<GameNetworkingConsts::DISMANTLE_ITEM> RequestDismantleItem{*this};
  RequestSender<GameNetworkingConsts::DISMANTLE_ITEMS> RequestDismantleItems{*this};
  RequestSender<GameNetworkingConsts::ENHANCE_SOCKET_ITEM> RequestEnhanceSocketItem{*this};
  RequestSender<GameNetworkingConsts::REFINE_ITEM> RequestRefineItem{*this};
  RequestSender<GameNetworkingConsts::REMOVE_ENHANCER_FROM_ITEM> RequestRemoveEnhancerFromItem{*this};
  RequestSender<GameNetworkingConsts::REPAIR_ITEM> RequestRepairItem{*this};
  RequestSender<GameNetworkingConsts::REPAIR_EQUIP_ITEMS> RequestRepairEquipItems{*this};
  RequestSender<GameNetworkingConsts::SELL_ITEM> RequestSellItem{*this};
  RequestSender<GameNetworkingConsts::SELL_ITEMS> RequestSellItems{*this};
};

class IClientPartyHandlers : public Described<IClientPartyHandlers, ClientRequests> {
 public:
  RequestSender<GameNetworkingConsts::CREATE_PARTY> RequestCreateParty{*this};
  RequestSender<GameNetworkingConsts::CHANGE_PARTY_LEADER> RequestChangePartyLeader{*this};
  RequestSender<GameNetworkingConsts::CHANGE_PARTY_SETTING> RequestChangePartySetting{*this};
  RequestSender<GameNetworkingConsts::SEND_PARTY_INVITATION> RequestSendPartyInvitation{*this};
  RequestSender<GameNetworkingConsts::ACCEPT_PARTY_INVITATION> RequestAcceptPartyInvitation{*this};
  RequestSender<GameNetworkingConsts::DECLINE_PARTY_INVITATION> RequestDeclinePartyInvitation{*this};
  RequestSender<GameNetworkingConsts::KICK_MEMBER_FROM_PARTY> RequestKickMemberFromParty{*this};
  RequestSender<GameNetworkingConsts::LEAVE_PARTY> RequestLeaveParty{*this};
};

class IClientGuildHandlers : public Described<IClientGuildHandlers, ClientRequests> {
 public:
  RequestSender<GameNetworkingConsts::CREATE_GUILD> RequestCreateGuild{*this};
  RequestSender<GameNetworkingConsts::CHANGE_GUILD_LEADER> RequestChangeGuildLeader{*this};
  RequestSender<GameNetworkingConsts::CHANGE_GUILD_MESSAGE> RequestChangeGuildMessage{*this};
  RequestSender<GameNetworkingConsts::CHANGE_GUILD_ROLE> RequestChangeGuildRole{*this};
  RequestSender<GameNetworkingConsts::CHANGE_MEMBER_GUILD_ROLE> RequestChangeMemberGuildRole{*this};
  RequestSender<GameNetworkingConsts::SEND_GUILD_INVITATION> RequestSendGuildInvitation{*this};
  RequestSender<GameNetworkingConsts::ACCEPT_GUILD_INVITATION> RequestAcceptGuildInvitation{*this};
  RequestSender<GameNetworkingConsts::DECLINE_GUILD_INVITATION> RequestDeclineGuildInvitation{*this};
  RequestSender<GameNetworkingConsts::KICK_MEMBER_FROM_GUILD> RequestKickMemberFromGuild{*this};
  RequestSender<GameNetworkingConsts::LEAVE_GUILD> RequestLeaveGuild{*this};
  RequestSender<GameNetworkingConsts::INCREASE_GUILD_SKILL_LEVEL> RequestIncreaseGuildSkillLevel{*this};
  RequestSender<GameNetworkingConsts::SEND_GUILD_REQUEST> RequestSendGuildRequest{*this};
  RequestSender<GameNetworkingConsts::ACCEPT_GUILD_REQUEST> RequestAcceptGuildRequest{*this};
  RequestSender<GameNetworkingConsts::DECLINE_GUILD_REQUEST> RequestDeclineGuildRequest{*this};
  RequestSender<GameNetworkingConsts::GET_GUILD_REQUESTS> RequestGetGuildRequests{*this};
  RequestSender<GameNetworkingConsts::FIND_GUILDS> RequestFindGuilds{*this};
  RequestSender<GameNetworkingConsts::CHANGE_GUILD_MESSAGE2> RequestChangeGuildMessage2{*this};
  RequestSender<GameNetworkingConsts::CHANGE_GUILD_OPTIONS> RequestChangeGuildOptions{*this};
  RequestSender<GameNetworkingConsts::CHANGE_GUILD_AUTO_ACCEPT_REQUESTS> RequestChangeGuildAutoAcceptRequests{*this};
};

class IClientFriendHandlers : public Described<IClientFriendHandlers, ClientRequests> {
 public:
  RequestSender<GameNetworkingConsts::FIND_CHARACTERS> RequestFindCharacters{*this};
  RequestSender<GameNetworkingConsts::GET_FRIENDS> RequestGetFriends{*this};
  RequestSender<GameNetworkingConsts::ADD_FRIEND> RequestAddFriend{*this};
  RequestSender<GameNetworkingConsts::REMOVE_FRIEND> RequestRemoveFriend{*this};
  RequestSender<GameNetworkingConsts::SEND_FRIEND_REQUEST> RequestSendFriendRequest{*this};
  RequestSender<GameNetworkingConsts::ACCEPT_FRIEND_REQUEST> RequestAcceptFriendRequest{*this};
  RequestSender<GameNetworkingConsts::DECLINE_FRIEND_REQUEST> RequestDeclineFriendRequest{*this};
  RequestSender<GameNetworkingConsts::GET_FRIEND_REQUESTS> RequestGetFriendRequests{*this};
};

class IClientBankHandlers : public Described<IClientBankHandlers, ClientRequests> {
 public:
  RequestSender<GameNetworkingConsts::DEPOSIT_USER_GOLD> RequestDepositUserGold{*this};
  RequestSender<GameNetworkingConsts::WITHDRAW_USER_GOLD> RequestWithdrawUserGold{*this};
  RequestSender<GameNetworkingConsts::DEPOSIT_GUILD_GOLD> RequestDepositGuildGold{*this};
  RequestSender<GameNetworkingConsts::WITHDRAW_GUILD_GOLD> RequestWithdrawGuildGold{*this};
};

class IClientCharacterHandlers : public Described<IClientCharacterHandlers, ClientRequests> {
 public:
  RequestSender<GameNetworkingConsts::INCREASE_ATTRIBUTE_AMOUNT> RequestIncreaseAttributeAmount{*this};
  RequestSender<GameNetworkingConsts::INCREASE_SKILL_LEVEL> RequestIncreaseSkillLevel{*this};
  RequestSender<GameNetworkingConsts::RESPAWN> RequestRespawn{*this};
  RequestSender<GameNetworkingConsts::PING> RequestPing{*this};

  // The players visible to this client, by character id.
  void SubscribePlayerCharacter(const std::string& characterId, BasePlayerCharacterEntity& character);
  void UnsubscribePlayerCharacter(const std::string& characterId, const BasePlayerCharacterEntity& character);
  BasePlayerCharacterEntity* TryGetSubscribedPlayerCharacter(const std::string& characterId) const;
  void ClearSubscribedPlayerCharacters() { subscribed_.clear(); }

 private:
  std::unordered_map<std::string, Ref<BasePlayerCharacterEntity>> subscribed_;
};

// Which characters are online: requested from the server, and cached. The base class knows of none.
class IClientOnlineCharacterHandlers {
 public:
  virtual ~IClientOnlineCharacterHandlers() = default;
  virtual bool IsCharacterOnline(const std::string& /*characterId*/) const { return false; }
  virtual int32_t GetCharacterOfflineOffsets(const std::string& /*characterId*/) const { return 0; }  // seconds since
  virtual void RequestOnlineCharacter(const std::string& /*characterId*/) {}
  virtual void HandleNotifyOnlineCharacter(const engine::MessageHandlerData& /*data*/) {}
  virtual void ClearOnlineCharacters() {}
};

class IClientChatHandlers {
 public:
  virtual ~IClientChatHandlers() = default;
  virtual void SendChatMessage(const ChatMessage& message);  // by itself it says that no chat is there
};

}  // namespace Kalvora
