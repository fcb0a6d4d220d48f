// Parties and guilds of the online game. Each map server has those of its players in memory; a change is kept in the
// database first, then it happens here, and then on all other map servers, which are told.
#pragma once

#include "online/map/MapKeeper.h"
#include "online/map/MapNetworkManager.h"
#include "server/GroupRequests.h"

namespace Kalvora::MMO {

// Base is what answers players in every kind of game; the two messages carry its changes from server to server.
template <class Base, class Kind, auto CHANGE, auto MEMBER_CHANGE>
class SharedGroups : public Described<SharedGroups<Base, Kind, CHANGE, MEMBER_CHANGE>, Base> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override {
    Base::RegisterRequests(server);
    ClusterClient& cluster = Map().cluster;
    cluster.OnMessage(CHANGE, this, &SharedGroups::HandleChange);
    cluster.OnMessage(MEMBER_CHANGE, this, &SharedGroups::HandleMemberChange);
    cluster.onRegistered.Add(this, &SharedGroups::HandleRegistered);
  }

 protected:
  using Player = BasePlayerCharacterEntity;
  using Group = typename Kind::Group;
  using Change = typename Kind::Change;
  using MemberChange = UpdateSocialMemberMessage;
  using Types = DatabaseRequestTypes;

  MapNetworkManager& Map() const { return *this->gameObject->template GetComponent<MapNetworkManager>(); }

  // As the database has it; without an id when it is no more.
  virtual engine::Task<Group> Read(int32_t id) = 0;
  virtual void Know(const Group& group) = 0;  // has it in memory from now on

  // Whether the database has done it. That is certain: it is waited for.
  template <class Asked, class Record>
  engine::Task<bool> Does(engine::Request<Asked, Record> request, std::type_identity_t<Asked> asked) {
    const auto answer = co_await Map().Keeper().Ask(Ref<Player>(), request, std::move(asked));
    co_return answer.code == engine::AckCode::Success;
  }
  void Tell(const Change& change) { Map().cluster.Send(engine::SERVER_CONNECTION, CHANGE, change); }
  void Tell(const MemberChange& change) { Map().cluster.Send(engine::SERVER_CONNECTION, MEMBER_CHANGE, change); }

 private:
  void HandleChange(const engine::MessageHandlerData&, const Change& change) {
    if (Group* group = Kind::Find(change.id)) this->Happen(*group, change);
  }
  void HandleMemberChange(const engine::MessageHandlerData&, const MemberChange& change) {
    if (Group* group = Kind::Find(change.socialId)) return this->Happen(*group, change);
    // He is here, and was let in by somebody elsewhere: this server meets his group for the first time.
    if (change.type == MemberChange::UpdateType::Add && this->FindPlayer(change.character.id)) Meet(change).Forget();
  }
  engine::Task<> Meet(MemberChange change) {
    const Group group = co_await Read(change.socialId);
    if (group.id == 0) co_return;
    Know(group);
    this->Happen(*Kind::Find(group.id), change);
  }

  // While the central server was away, nobody was told anything.
  void HandleRegistered() { ReadAllAgain().Forget(); }
  engine::Task<> ReadAllAgain() {
    std::vector<int32_t> ids;
    for (const Group* group : Kind::GetAll()) ids.push_back(group->id);
    for (const int32_t id : ids) {
      const Group now = co_await Read(id);
      Group* group = Kind::Find(id);
      if (!group) continue;
      if (now.id == 0) {
        this->Happen(*group, Change{.type = Change::UpdateType::Terminate});
        continue;
      }
      for (const auto& [memberId, member] : OrderedMap<std::string, SocialCharacterData>(group->members))
        if (!now.IsMember(memberId))
          this->Happen(*group, MemberChange{.type = MemberChange::UpdateType::Remove, .character = {.id = memberId}});
      Know(now);
      for (const auto& [memberId, member] : now.members)
        if (const Player* player = this->FindPlayer(memberId)) Kind::SendAll(player->ConnectionId(), now);
    }
  }
};

}  // namespace Kalvora::MMO
