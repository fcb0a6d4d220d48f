// How parties and guilds change when players ask: a rule says whether they may; then the change is saved, then it
// happens, and then the members hear of it. What differs between the two is a Kind: what they are, where the server has
// them, what their members' characters know of it.
//
// Every server has the groups of its players in memory. Each kind of game decides where they are saved (Save).
#pragma once

#include <map>

#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "entities/PlayerRateLimits.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/GameMessages.h"
#include "net/messages/SocialMessages.h"
#include "net/server/ServerGameMessageHandlersExtensions.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "server/PlayerRequests.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

template <class Kind>
class GroupRequests : public Described<GroupRequests<Kind>, PlayerRequests> {
 protected:
  using Player = BasePlayerCharacterEntity;
  using Group = typename Kind::Group;
  using Change = typename Kind::Change;  // of the group itself
  using MemberChange = UpdateSocialMemberMessage;
  using Checked = ValidateSocialRequestResult<Group>;
  using Done = engine::Task<bool>;

  // ---- a change is saved first, and one that can't be saved doesn't happen: false, or no id, and maybe a better
  // reason than the one given. SaveNew also takes from the leader what founding a group costs. Save corrects the change
  // when it has been saved in another way.
  virtual engine::Task<int32_t> SaveNew(Group group, Ref<Player> leader, UITextKeys& refusal) = 0;
  virtual Done Save(Change& /*change*/, UITextKeys& /*refusal*/) { co_return true; }
  virtual Done Save(MemberChange& /*change*/, UITextKeys& /*refusal*/) { co_return true; }

  virtual void OnApplied(Group& /*group*/, const Change& /*change*/) {}  // what else changes with it
  virtual void LookAgain(int32_t /*groupId*/) {}  // what has happened doesn't fit what is known here

  Done Create(Checked may, Ref<Player> leader, Group group, ResponseMessage& answer) {
    if (may.IsSuccess() && !TryAcquire(*leader, Limit::Create)) may = {UITextKeys::UI_ERROR_TOO_MANY_TRIES};
    answer.message = may.gameMessage;
    if (!may.IsSuccess()) co_return false;
    answer.message = UITextKeys::UI_ERROR_INTERNAL_SERVER_ERROR;
    group.id = co_await SaveNew(group, leader, answer.message);
    if (group.id == 0 || !leader) co_return false;
    answer.message = UITextKeys::NONE;
    Kind::Create(*leader, group);
    Kind::SendAll(leader->ConnectionId(), group);
    co_return true;
  }

  Done Apply(Checked may, Change change, ResponseMessage& answer) {
    Group* group = co_await Begin(may, change, answer);
    if (group) CarryOut(*group, change);
    co_return group != nullptr;
  }

  Done Join(Checked may, Ref<Player> player, UITextKeys welcome, ResponseMessage& answer) {
    return Join(may, SocialCharacterData::Create(*player), welcome, answer);
  }
  Done Join(Checked may, SocialCharacterData member, UITextKeys welcome, ResponseMessage& answer) {
    MemberChange change{.type = MemberChange::UpdateType::Add, .character = member};
    Group* group = co_await Begin(may, change, answer);
    if (!group) co_return false;
    CarryOut(*group, change);
    answer.message = welcome;
    co_return true;
  }

  // A removed member is told first, with a text; one that leaves is told last.
  Done Kick(Checked may, std::string memberId, ResponseMessage& answer, bool leaves = false) {
    MemberChange change{.type = MemberChange::UpdateType::Remove, .character = {.id = memberId}};
    Group* group = co_await Begin(may, change, answer);
    if (group && !leaves) Dismiss(memberId, group->id);
    if (group) CarryOut(*group, change, leaves ? nullptr : Kind::REMOVED);
    co_return group != nullptr;
  }

  // Without its leader it ends.
  Done Leave(Checked may, std::string playerId, ResponseMessage& answer) {
    if (may.IsSuccess() && may.group->IsLeader(playerId))
      return Apply(may, Change{.type = Change::UpdateType::Terminate}, answer);
    return Kick(may, playerId, answer, true);
  }

  // ---- what has been saved, by this server or another one, becomes true for all its members here
  void CarryOut(Group& group, Change change) {
    change.id = group.id;
    if (change.type == Change::UpdateType::Terminate) {
      for (const auto& [memberId, member] : group.members) Dismiss(memberId, group.id, Kind::ENDED);
      return Kind::Remove(group.id);
    }
    group.Update(change);
    ServerGameMessageHandlersExtensions::SendUpdateToMembers(group, change);
    OnApplied(group, change);
    if (change.type == Change::UpdateType::ChangeLeader && !group.IsLeader(change.characterId)) LookAgain(group.id);
  }
  void CarryOut(Group& group, const MemberChange& change, const char* newsToRemoved = Kind::REMOVED) {
    const SocialCharacterData& member = change.character;
    if (change.type == MemberChange::UpdateType::Remove) {
      group.RemoveMember(member.id);
      Kind::SendRemove(group, member.id);
      if (group.IsLeader(member.id)) LookAgain(group.id);
      return Dismiss(member.id, group.id, newsToRemoved);
    }
    group.AddMember(member);
    Kind::RemoveInvitation(group.id, member.id);
    if (Player* player = FindPlayer(member.id)) {
      Kind::Join(*player, group.id);
      Kind::SendAll(player->ConnectionId(), group);
    }
    Kind::SendAdd(group, member);
  }

  static Player* FindPlayer(const std::string& characterId) {  // none when it isn't online
    const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
    return users ? users->TryGetPlayerCharacterById(characterId) : nullptr;
  }
  // A member who isn't online learns it later. `news` is what the member reads in the chat; null: the member knows.
  static void Dismiss(const std::string& memberId, int32_t groupId, const char* news = Kind::REMOVED) {
    Player* member = FindPlayer(memberId);
    if (!member || Kind::IdOf(*member) != groupId) return;
    Kind::Leave(*member);
    Kind::SendEnd(member->ConnectionId(), groupId);
    if (news)
      GameInstance::ServerGameMessageHandlers()->Send(member->ConnectionId(), GameNetworkingConsts::CHAT,
                                                      {.channel = ChatChannel::System, .message = news});
  }

 private:
  // Saves a change, and returns the group that may change now. It is looked up again, since saving may take a while.
  template <class News>
  engine::Task<Group*> Begin(Checked may, News& change, ResponseMessage& answer) {
    answer.message = may.gameMessage;
    if (!may.IsSuccess()) co_return nullptr;
    const int32_t id = may.group->id;
    std::string whose = may.group->leaderId;  // the leader that changes it, or the member that joins or leaves
    if constexpr (std::same_as<News, MemberChange>) change.socialId = id, whose = change.character.id;
    else change.id = id;
    // As many at a time as a window may save: a hundred at once would all have to be saved in one frame.
    constexpr int AT_A_TIME = 4;
    std::erase_if(underWay_, [](const auto& each) { return each.second.use_count() == 1; });
    const std::shared_ptr<int> place = underWay_.try_emplace(whose, std::make_shared<int>()).first->second;
    answer.message = UITextKeys::UI_ERROR_NOT_ALLOWED;
    if (place.use_count() > 1 + AT_A_TIME) co_return nullptr;
    answer.message = UITextKeys::UI_ERROR_INTERNAL_SERVER_ERROR;
    Group* group = co_await Save(change, answer.message) ? Kind::Find(id) : nullptr;
    if (group) answer.message = UITextKeys::NONE;
    co_return group;
  }

  std::map<std::string, std::shared_ptr<int>> underWay_;  // by character: each change holds it
};

}  // namespace Kalvora
