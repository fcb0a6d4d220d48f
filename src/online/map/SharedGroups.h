// Parties and guilds of the online game. Each map server caches those of its players. A change is saved in the database
// first, then made here, and then sent to all other map servers.
//
// The changes of two servers may arrive in another order than they were saved, and none arrive while the central server
// is down. So a group is read again when a change doesn't match the cache, every few seconds while the connection is
// lost, and after a reconnect: the database is authoritative.
#pragma once

#include <map>
#include <set>

#include "engine/object/App.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapPersistence.h"
#include "server/GroupRequests.h"

namespace Kalvora::MMO {

// Base serves the players' requests in every kind of game; the two messages carry its changes from server to server.
template <class Base, class Kind, auto CHANGE, auto MEMBER_CHANGE>
class SharedGroups : public Described<SharedGroups<Base, Kind, CHANGE, MEMBER_CHANGE>, Base> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override {
    Base::RegisterRequests(server);
    ClusterClient& cluster = Map().cluster;
    cluster.OnMessage(CHANGE, this, &SharedGroups::HandleChange);
    cluster.OnMessage(MEMBER_CHANGE, this, &SharedGroups::HandleMemberChange);
    cluster.onRegistered.Add(this, &SharedGroups::HandleRegistered);
    cluster.onDisconnected.Add(this, &SharedGroups::HandleDisconnected);
  }

  // Loads a member's group before the member joins this map; 0: the character has none. Groups that still list the
  // character are read again, too: the server that removed it may have crashed before it announced that.
  engine::Task<> MakeKnown(int32_t id, std::string memberId) {
    std::set<int32_t> changed;
    for (const Group* group : Kind::GetAll())
      if (group->IsMember(memberId) != (group->id == id)) changed.insert(group->id);
    if (id != 0 && !Kind::Find(id)) changed.insert(id);
    for (const int32_t each : changed) co_await ReadAgain(each);
  }

 protected:
  using Player = BasePlayerCharacterEntity;
  using Group = typename Kind::Group;
  using Change = typename Kind::Change;
  using MemberChange = UpdateSocialMemberMessage;
  using Types = DatabaseRequestTypes;

  MapNetworkManager& Map() const { return *this->gameObject->template GetComponent<MapNetworkManager>(); }

  // Reads a group from the database. It has no id when it doesn't exist any more.
  virtual engine::Task<Group> Read(int32_t id) = 0;
  virtual void PutIntoMemory(const Group& group) = 0;  // puts it into this server's memory
  virtual bool IsNews(const Group& /*group*/, const Change& /*change*/) const { return true; }

  // Requests a change of the database, and waits for the definite result. With a player, in the player's turn.
  template <class Asked, class Record>
  engine::Task<bool> AskDatabase(engine::Request<Asked, Record> request, std::type_identity_t<Asked> asked,
                                 UITextKeys& refusal, Ref<Player> player = {}) {
    MapPersistence& persistence = Map().Persistence();
    bool isDone = false;
    if (persistence.IsReady())
      isDone = (co_await persistence.Ask(player, request, std::move(asked))).code == engine::AckCode::Success;
    if (!isDone) refusal = persistence.ErrorOrUnavailable(refusal);
    co_return isDone;
  }

  // Announces joined and left members to the other servers. When the database refuses a join that the cache allowed, it
  // reads the group again for the reason.
  engine::Task<bool> Settle(bool isSaved, MemberChange change, UITextKeys isFull, UITextKeys hasJoinedAnother,
                            UITextKeys& refusal) {
    if (isSaved) Tell(change);
    if (isSaved || change.type != MemberChange::UpdateType::Add ||
        refusal == UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE)
      co_return isSaved;
    co_await ReadAgain(change.socialId);
    const Group* group = Kind::Find(change.socialId);
    refusal = group && group->CountMember() >= group->MaxMember() ? isFull : hasJoinedAnother;
    co_return false;
  }

  void Tell(const Change& change) {
    Remember(change.id, {});
    Map().cluster.Tell(CHANGE, change);
  }
  void Tell(const MemberChange& change) {
    Remember(change.socialId, change.character.id);
    Map().cluster.Tell(MEMBER_CHANGE, change);
  }

  // Reads a group from the database, again when a change has arrived meanwhile; but only a few times, since its members
  // could change it all the time while joining players wait for it.
  engine::Task<> ReadAgain(int32_t id) {
    constexpr int MAX_AT_ONCE = 5;
    if (bool* isOld = reading_.Find(id)) {
      *isOld = true;
      while (reading_.Has(id)) co_await engine::NextFrame();
      co_return;
    }
    Group now;
    int times = 0;
    do {
      reading_[id] = false;
      now = co_await Read(id);
    } while (reading_.Get(id) && ++times < MAX_AT_ONCE);
    const bool isOld = reading_.Get(id);
    reading_.Remove(id);
    ReplaceGroup(id, std::move(now));
    if (isOld) ReadAgainLater(id).Forget();
  }
  void LookAgain(int32_t id) override { ReadAgain(id).Forget(); }
  engine::Task<> ReadAgainLater(int32_t id) {
    constexpr int PAUSE_MS = 1000;
    co_await engine::Delay(PAUSE_MS, engine::Clock::Unscaled);
    LookAgain(id);
  }

 private:
  // Caches a group as it was read, and sends it to its members here. Players here who aren't members any more are told
  // so.
  void ReplaceGroup(int32_t id, Group now) {
    const std::vector<Player*> players = GameInstance::ServerUserHandlers()->GetPlayerCharacters();
    for (auto& [memberId, member] : now.members)  // for players on this server, the memory is newer than the database
      if (const SocialCharacterData* playing = Map().FindOther(memberId)) member = *playing;
    for (const Player* player : players) now.SocialGroupData::UpdateMember(SocialCharacterData::Create(*player));
    if (now.id != 0) PutIntoMemory(now);
    for (Player* player : players) {
      if (now.IsMember(player->Id())) {
        Kind::Join(*player, id);
        Kind::SendAll(player->ConnectionId(), now);
      } else {
        this->Dismiss(player->Id(), id);
      }
    }
    if (now.id != 0) Kind::SendMembers(now);
    else Kind::Remove(id);
  }

  // ---- messages of other servers
  void HandleChange(const engine::MessageHandlerData&, const Change& change) {
    if (bool* isOld = reading_.Find(change.id)) *isOld = true;
    Group* group = Kind::Find(change.id);
    if (group && IsNews(*group, change)) this->CarryOut(*group, change);
  }
  void HandleMemberChange(const engine::MessageHandlerData&, const MemberChange& change) {
    using enum MemberChange::UpdateType;
    if (bool* isOld = reading_.Find(change.socialId)) *isOld = true;
    Group* group = Kind::Find(change.socialId);
    // A player here may have joined a group that has no other member here.
    const bool isUnknown = !group && change.type != Remove && Map().Has(change.character.id);
    if (isUnknown || (group && change.type == Update)) ReadAgain(change.socialId).Forget();
    else if (group) this->CarryOut(*group, change);
  }

  // ---- the connection to the central server was lost, and with it the last changes
  void Remember(int32_t groupId, const std::string& memberId) {
    if (bool* isOld = reading_.Find(groupId)) *isOld = true;
    constexpr double LONG_AGO = 60;  // seconds: by then a lost connection has timed out
    const double now = engine::App::Current().time.unscaledTime;
    if (Map().cluster.IsRegistered())
      std::erase_if(told_, [&](const auto& each) { return each.second < now - LONG_AGO; });
    told_[{groupId, memberId}] = now;
  }
  void HandleRegistered() {
    for (const auto& [told, at] : told_)
      Map().cluster.Tell(
          MEMBER_CHANGE,
          {.type = MemberChange::UpdateType::Update, .socialId = told.first, .character = {.id = told.second}});
    told_.clear();
    ReadAllAgain().Forget();
  }
  // Raised again with each attempt to connect.
  void HandleDisconnected(engine::ConnectionId, const engine::DisconnectInfo&) {
    constexpr double SECONDS_BETWEEN = 5;
    const double now = engine::App::Current().time.unscaledTime;
    if (now < nextLook_ || !Map().Persistence().IsReady()) return;
    nextLook_ = now + SECONDS_BETWEEN;
    ReadAllAgain().Forget();
  }
  engine::Task<> ReadAllAgain() {
    const auto played =
        co_await Map().Persistence().Ask(Ref<Player>(), Types::RequestReadFriends, {std::string(PLAYED)});
    std::set<int32_t> ids;
    for (const SocialCharacterData& character : played.response.List) ids.insert(Kind::IdOf(character));
    for (const Player* player : GameInstance::ServerUserHandlers()->GetPlayerCharacters())
      ids.insert(Kind::IdOf(*player));
    ids.erase(0);
    for (const Group* group : Kind::GetAll())
      if (const int32_t id = group->id; !ids.contains(id)) Kind::Remove(id);  // it has no member here
    for (const int32_t id : ids) ReadAgain(id).Forget();
  }

  OrderedMap<int32_t, bool> reading_;  // groups that are being read: whether they have changed since
  std::map<std::pair<int32_t, std::string>, double> told_;  // announced: which group, which member, and when
  double nextLook_ = 0;                                     // while the central server is away
};

}  // namespace Kalvora::MMO
