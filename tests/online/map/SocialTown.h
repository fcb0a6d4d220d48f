// Players on two maps, and what their programs know of each other: Ada and Ben stand in the village, Cat in the forest.
//
//   town.Ask("Ada", Consts::LEAVE_PARTY)        "done", or the text that the answer names: "UI_ERROR_NOT_JOINED_PARTY"
//   town.PartyOf("Cat")                         in her program: "Ada* Cat", the leader with a star; "" when she has none
#pragma once

#include <algorithm>

#include "gamedata/GuildSkill.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientSocialActions.h"
#include "net/messages/FriendMessages.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/social/SocialGroups.h"
#include "net/social/SocialSystemSetting.h"
#include "tests/online/map/SavedTown.h"

class SocialTown : TestFolder, public SavedTown {
 public:
  SocialTown() : SavedTown(MakeSociety, (path / "world").string()) {
    Join("Cat");
    Go("Cat", "Forest");
  }

  std::string MapOf(const std::string& name) {
    for (const char* map : {"Village", "Forest"})
      if (HeroAt(map, name)) return map;
    throw std::runtime_error(name + " is nowhere");
  }
  // Runs `work` on the hero's own map server.
  template <class Work>
  decltype(auto) As(const std::string& name, const Work& work) {
    const std::string map = MapOf(name);
    OnlineTown::Hero& hero = *HeroAt(map, name);
    return At(map).Run([&] { return work(hero); });
  }
  void Go(const std::string& name, const std::string& map) {
    MapManager& from = At(MapOf(name)).manager;
    As(name, [&](auto& hero) { from.WarpCharacter(hero, map, {}, false, {}); });
    EXPECT_TRUE(Until([&] { return HeroAt(map, name) && Person(name).Me(); })) << name << " doesn't come to " << map;
    Seconds(0.5);
  }
  std::string Id(const std::string& name) {
    return As(name, [](auto& hero) { return hero.Id(); });
  }

  template <class Asked, class Answered>
  std::string Ask(const std::string& name, const engine::Request<Asked, Answered>& request,
                  const std::type_identity_t<Asked>& asked = {}) {
    const auto answer = Begin(name, request, asked);
    if (!Until([&] { return answer.IsDone(); })) return "nothing";
    Seconds(0.3);  // until all programs have heard of it
    const auto& [code, response, data] = answer.Result();
    const bool isText = response.message != Kalvora::UITextKeys::NONE;
    return std::string(isText                             ? engine::EnumName(response.message)
                       : code == engine::AckCode::Success ? "done"
                                                          : engine::EnumName(code));
  }

  std::string PartyOf(const std::string& name) { return GroupOf(name, &Kalvora::GameInstance::JoinedParty); }
  std::string GuildOf(const std::string& name) { return GroupOf(name, &Kalvora::GameInstance::JoinedGuild); }
  int32_t PartyId() {  // the newest one's
    return static_cast<int32_t>(Number("SELECT MAX(id) FROM parties"));
  }
  int32_t GuildId() { return static_cast<int32_t>(Number("SELECT MAX(id) FROM guilds")); }
  int64_t Number(const char* sql) {
    return database->Run([&] {
      auto rows = database->manager.database->Run(sql);
      return rows.Read() ? rows.GetInt64(0) : -1;
    });
  }

  // The leader makes a party and invites the others one by one. They must stand near each other.
  void MakeParty(const std::string& leader, const std::vector<std::string>& others) {
    using Consts = Kalvora::GameNetworkingConsts;
    EXPECT_EQ(Ask(leader, Consts::CREATE_PARTY, {.shareExp = true}), "done");
    for (const std::string& name : others) {
      EXPECT_EQ(Ask(leader, Consts::SEND_PARTY_INVITATION, {Id(name)}), "done");
      EXPECT_EQ(Ask(name, Consts::ACCEPT_PARTY_INVITATION, {PartyId()}), "UI_PARTY_INVITATION_ACCEPTED");
    }
  }
  void MakeGuild(const std::string& leader, const std::string& name) {
    As(leader, [](auto& hero) { hero.SetGold(hero.Gold() + 1000); });
    EXPECT_EQ(Ask(leader, Kalvora::GameNetworkingConsts::CREATE_GUILD, {name}), "done");
  }

 private:
  template <class Joined>
  std::string GroupOf(const std::string& name, Joined joined) {
    return Person(name).Run([&] {
      const auto& group = joined();
      std::vector<std::string> names;
      if (group)
        for (const auto& [id, member] : group->members)
          names.push_back(member.characterName + (group->IsLeader(id) ? "*" : ""));
      std::ranges::sort(names);
      std::string all;
      for (const std::string& each : names) all += (all.empty() ? "" : " ") + each;
      return all;
    });
  }
  static void MakeSociety() {
    using namespace Kalvora;
    auto& skill = engine::App::Current().assets.Create<GuildSkill>("Hunt");
    skill.maxLevel = 2;
    GameInstance::AddGuildSkills({&skill});
    SocialSystemSetting& setting = *GameInstance::Singleton()->socialSystemSetting;
    setting.guildExpTree = {100, 1000};
    setting.maxGuildMember = 3;
    setting.createGuildRequireItems = {{GameInstance::Items().Get(BaseGameData::MakeDataId("Apple")), 2}};
  }
};
