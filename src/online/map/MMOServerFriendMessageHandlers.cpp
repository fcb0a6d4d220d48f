#include "online/map/MMOServerFriendMessageHandlers.h"

#include "core/GameInstance.h"
#include "entities/Burden.h"
#include "net/GameNetworkingConsts.h"
#include "net/server/ServerNotices.h"
#include "net/server/ServerUsers.h"
#include "online/map/MapKeeper.h"
#include "online/map/MapNetworkManager.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;
using enum UITextKeys;
using Types = DatabaseRequestTypes;

static const engine::Register<MMOServerFriendMessageHandlers> registered;

MapNetworkManager& MMOServerFriendMessageHandlers::Map() const {
  return *gameObject->GetComponent<MapNetworkManager>();
}

void MMOServerFriendMessageHandlers::RegisterRequests(engine::NetworkLink& server) {
  using Consts = GameNetworkingConsts;
  using Asker = Ref<Player>;
  // What can't be found out now is no empty list.
  const auto found = [](const engine::Answer<SocialCharactersResp>& read, auto& list, auto& answer) {
    if (read.code != AckCode::Success) answer.message = UI_ERROR_SERVICE_NOT_AVAILABLE;
    list = read.response.List;
    return read.code == AckCode::Success;
  };
  Answer(server, Consts::FIND_CHARACTERS, [this, found](Asker player, const auto& asked, auto& answer) -> Done {
    if (!MayBurden(*player, Burden::Line)) answer.message = UI_ERROR_NOT_ALLOWED;  // all names are looked through
    if (answer.message != NONE) co_return false;
    co_return found(co_await Map().database->FindCharactersAsync({asked.characterName}), answer.characters, answer);
  });
  Answer(server, Consts::GET_FRIENDS, [this, found](Asker player, const auto&, auto& answer) -> Done {
    co_return found(co_await Map().database->ReadFriendsAsync({player->Id()}), answer.friends, answer);
  });
  Answer(server, Consts::GET_FRIEND_REQUESTS, [this, found](Asker player, const auto&, auto& answer) -> Done {
    const std::string asking = engine::Str(ASKING, player->Id());
    co_return found(co_await Map().database->ReadFriendsAsync({asking}), answer.friendRequests, answer);
  });

  Answer(server, Consts::ADD_FRIEND,
         [this](Asker player, const auto& asked, auto& answer) { return Add(player, asked.friendId, answer); });
  Answer(server, Consts::SEND_FRIEND_REQUEST,
         [this](Asker player, const auto& asked, auto& answer) { return Add(player, asked.requesteeId, answer); });
  Answer(server, Consts::ACCEPT_FRIEND_REQUEST,
         [this](Asker player, const auto& asked, auto& answer) { return Add(player, asked.requesterId, answer); });
  Answer(server, Consts::REMOVE_FRIEND, [this](Asker player, const auto& asked, auto& answer) {
    return Remove(player, asked.friendId, UI_FRIEND_REMOVED, answer);
  });
  Answer(server, Consts::DECLINE_FRIEND_REQUEST, [this](Asker player, const auto& asked, auto& answer) {
    return Remove(player, asked.requesterId, UI_FRIEND_REQUEST_DECLINED, answer);
  });
}

Task<bool> MMOServerFriendMessageHandlers::Add(Ref<Player> player, std::string friendId, ResponseMessage& answer) {
  const std::string id = player->Id();
  if (!MayBurden(*player, Burden::Question)) answer.message = UI_ERROR_NOT_ALLOWED;
  if (answer.message != NONE) co_return false;
  const auto added = co_await Map().Keeper().Ask(Ref<Player>(), Types::RequestCreateFriend, {id, friendId});
  answer.message = UI_ERROR_CHARACTER_NOT_FOUND;
  if (added.code != AckCode::Success) co_return false;
  const auto& friends = added.response.List;
  const bool isFriend = std::ranges::find(friends, friendId, &SocialCharacterData::id) != friends.end();
  answer.message = isFriend ? UI_FRIEND_ADDED : UI_FRIEND_REQUESTED;
  if (!isFriend) co_return true;
  TellFriends(id).Forget();
  TellFriends(friendId).Forget();
  co_return true;
}

Task<bool> MMOServerFriendMessageHandlers::Remove(Ref<Player> player, std::string friendId, UITextKeys done,
                                                  ResponseMessage& answer) {
  const std::string id = player->Id();
  const auto removed = co_await Map().Keeper().Ask(Ref<Player>(), Types::RequestDeleteFriend, {id, friendId});
  const bool isDone = removed.code == AckCode::Success;
  answer.message = isDone ? done : UI_ERROR_CHARACTER_NOT_FOUND;
  if (isDone) {
    TellFriends(id).Forget();
    TellFriends(friendId).Forget();
  }
  co_return isDone;
}

Task<> MMOServerFriendMessageHandlers::TellFriends(std::string characterId) {
  if (!GameInstance::ServerUserHandlers()->TryGetConnectionId(characterId)) co_return;
  const auto read = co_await Map().database->ReadFriendsAsync({characterId});
  const auto connection = GameInstance::ServerUserHandlers()->TryGetConnectionId(characterId);
  if (read.code == AckCode::Success && connection)
    GameInstance::ServerGameMessageHandlers()->Send(*connection, GameNetworkingConsts::UPDATE_FRIENDS,
                                                    read.response.List);
}

}  // namespace Kalvora::MMO
