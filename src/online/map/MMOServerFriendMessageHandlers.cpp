#include "online/map/MMOServerFriendMessageHandlers.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "entities/PlayerRateLimits.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerNotices.h"
#include "net/server/ServerUsers.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapPersistence.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;
using enum UITextKeys;
using Types = DatabaseRequestTypes;
using Self = MMOServerFriendMessageHandlers;

static const engine::Register<MMOServerFriendMessageHandlers> registered;

MapNetworkManager& MMOServerFriendMessageHandlers::Map() const {
  return *gameObject->GetComponent<MapNetworkManager>();
}

void MMOServerFriendMessageHandlers::RegisterRequests(engine::NetworkLink& server) {
  Map().cluster.OnMessage(MMOMessageTypes::UpdateFriends, this, &Self::HandleUpdateFriends);
  using Consts = GameNetworkingConsts;
  using Asker = Ref<Player>;
  Answer(server, Consts::FIND_CHARACTERS, [this](Asker player, const auto& asked, auto& answer) -> Done {
    if (!TryAcquire(*player, Limit::Chat)) answer.message = UI_ERROR_TOO_MANY_TRIES;  // all names are searched
    if (answer.message != NONE) co_return false;
    co_return Found(co_await Map().database->FindCharactersAsync({asked.characterName}), answer.characters, answer);
  });
  Answer(server, Consts::GET_FRIENDS, [this](Asker player, const auto&, auto& answer) -> Done {
    co_return Found(co_await Read(player, player->Id()), answer.friends, answer);
  });
  Answer(server, Consts::GET_FRIEND_REQUESTS, [this](Asker player, const auto&, auto& answer) -> Done {
    co_return Found(co_await ReadAsking(player), answer.friendRequests, answer);
  });

  Answer(server, Consts::ADD_FRIEND,
         [this](Asker player, const auto& asked, auto& answer) { return AskFor(player, asked.friendId, answer); });
  Answer(server, Consts::SEND_FRIEND_REQUEST,
         [this](Asker player, const auto& asked, auto& answer) { return AskFor(player, asked.requesteeId, answer); });
  Answer(server, Consts::ACCEPT_FRIEND_REQUEST, [this](Asker player, const auto& asked, auto& answer) -> Done {
    std::vector<SocialCharacterData> asking;
    if (!Found(co_await ReadAsking(player), asking, answer)) co_return false;
    answer.message = UI_ERROR_CHARACTER_NOT_FOUND;
    if (!player || !Has(asking, asked.requesterId)) co_return false;
    const bool isAccepted = co_await Add(player, asked.requesterId, answer);
    if (isAccepted) answer.message = UI_FRIEND_REQUEST_ACCEPTED;
    co_return isAccepted;
  });
  Answer(server, Consts::REMOVE_FRIEND, [this](Asker player, const auto& asked, auto& answer) {
    return Remove(player, asked.friendId, UI_FRIEND_REMOVED, answer);
  });
  Answer(server, Consts::DECLINE_FRIEND_REQUEST, [this](Asker player, const auto& asked, auto& answer) {
    return Remove(player, asked.requesterId, UI_FRIEND_REQUEST_DECLINED, answer);
  });
}

// Guilds have such links, too: from players who have applied there.
bool MMOServerFriendMessageHandlers::IsGuild(const std::string& id) { return id.starts_with(OF_GUILD); }
bool MMOServerFriendMessageHandlers::Has(const std::vector<SocialCharacterData>& people, const std::string& id) {
  return std::ranges::find(people, id, &SocialCharacterData::id) != people.end();
}
// Serialises each player's requests for lists: otherwise a hundred long ones could be read in one frame.
Task<Self::People> MMOServerFriendMessageHandlers::Read(Ref<Player> player, std::string whose) {
  if (!Map().Persistence().IsReady()) co_return People{.code = AckCode::Timeout};
  co_return co_await Map().Persistence().Ask(player, Types::RequestReadFriends, {std::move(whose)});
}
Task<Self::People> MMOServerFriendMessageHandlers::ReadAsking(Ref<Player> player) {
  return Read(player, engine::Str(ASKING, player->Id()));
}
// A failed request isn't an empty list.
bool MMOServerFriendMessageHandlers::Found(const People& read, std::vector<SocialCharacterData>& list,
                                           ResponseMessage& answer) {
  if (read.code != AckCode::Success) answer.message = UI_ERROR_SERVICE_NOT_AVAILABLE;
  list = read.response.List;
  return read.code == AckCode::Success;
}

Task<bool> MMOServerFriendMessageHandlers::AskFor(Ref<Player> player, std::string friendId, ResponseMessage& answer) {
  const Player* asked = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(friendId);
  if (TryAcquire(*player, asked ? Limit::Invite : Limit::Chat, asked)) co_return co_await Add(player, friendId, answer);
  answer.message = UI_ERROR_TOO_MANY_TRIES;
  co_return false;
}
// Sends a friend request. When the other player has sent one before, both are friends now.
Task<bool> MMOServerFriendMessageHandlers::Add(Ref<Player> player, std::string friendId, ResponseMessage& answer) {
  const std::string id = player->Id();
  MapPersistence& persistence = Map().Persistence();
  answer.message = !persistence.IsReady() ? UI_ERROR_SERVICE_NOT_AVAILABLE
                   : IsGuild(friendId)    ? UI_ERROR_CHARACTER_NOT_FOUND
                                          : NONE;
  if (answer.message != NONE) co_return false;
  const auto added =
      co_await persistence.Ask(player, Types::RequestCreateFriend, {id, friendId});  // one after the other, as above
  answer.message = persistence.ErrorOrUnavailable(UI_ERROR_CHARACTER_NOT_FOUND);
  if (added.code != AckCode::Success) co_return false;
  const bool isFriend = Has(added.response.List, friendId);
  answer.message = isFriend ? UI_FRIEND_ADDED : UI_FRIEND_REQUESTED;
  Tell(friendId);
  if (isFriend) Tell(id);
  else if (const Player* asked = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(friendId);
           asked && player)
    GameInstance::ServerGameMessageHandlers()->Send(
        asked->ConnectionId(), GameNetworkingConsts::CHAT,
        {.channel = ChatChannel::System,
         .message = engine::Str(player->CharacterName(), " would like to be your friend."),
         .sender = std::string(BaseGameNetworkManager::CHAT_SYSTEM_ANNOUNCER_SENDER),
         .sendByServer = true});
  co_return true;
}

Task<bool> MMOServerFriendMessageHandlers::Remove(Ref<Player> player, std::string friendId, UITextKeys done,
                                                  ResponseMessage& answer) {
  answer.message = UI_ERROR_TOO_MANY_TRIES;
  if (!TryAcquire(*player, Limit::Chat)) co_return false;  // resends the other player's list, friend or not
  const std::string id = player->Id();
  MapPersistence& persistence = Map().Persistence();
  answer.message = UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!persistence.IsReady()) co_return false;
  const auto removed = co_await persistence.Ask(player, Types::RequestDeleteFriend, {id, friendId});
  const bool isDone = removed.code == AckCode::Success;
  answer.message = isDone ? done : persistence.ErrorOrUnavailable(UI_ERROR_CHARACTER_NOT_FOUND);
  if (isDone) Tell(id), Tell(friendId);
  co_return isDone;
}

// ---------------------------------------------------------------- updates for both

void MMOServerFriendMessageHandlers::Tell(const std::string& characterId) {
  if (GameInstance::ServerUserHandlers()->TryGetConnectionId(characterId)) ShowFriends(characterId).Forget();
  else Map().cluster.Tell(MMOMessageTypes::UpdateFriends, characterId);
}
void MMOServerFriendMessageHandlers::HandleUpdateFriends(const engine::MessageHandlerData&,
                                                         const std::string& characterId) {
  ShowFriends(characterId).Forget();
}
// Sends lists one after the other, and each list once for all changes meanwhile: otherwise ten players removing a
// hundred friends would make the database read hundreds of long lists at once, and block all other requests.
Task<> MMOServerFriendMessageHandlers::ShowFriends(std::string characterId) {
  const auto lineOf = [](const std::string& id) { return GameInstance::ServerUserHandlers()->TryGetConnectionId(id); };
  if (!lineOf(characterId) || std::ranges::find(toShow_, characterId) != toShow_.end()) co_return;
  toShow_.push_back(characterId);
  if (std::exchange(isShowing_, true)) co_return;
  while (!toShow_.empty()) {
    const std::string next = toShow_.front();
    toShow_.pop_front();
    const auto read = co_await Map().database->ReadFriendsAsync({next});
    if (const auto line = lineOf(next); line && read.code == AckCode::Success)
      GameInstance::ServerGameMessageHandlers()->Send(*line, GameNetworkingConsts::UPDATE_FRIENDS, read.response.List);
  }
  isShowing_ = false;
}

}  // namespace Kalvora::MMO
