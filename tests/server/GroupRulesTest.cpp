// Who may change a party or a guild, and which refusal comes first when there are several reasons.
#include "character/CharacterData.h"
#include "gamedata/GuildSkill.h"
#include "net/server/DefaultServerGroupHandlers.h"
#include "net/social/SocialSystemSetting.h"
#include "server/ServerGuildHandlersExtensions.h"
#include "server/ServerPartyHandlersExtensions.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

namespace {

constexpr int32_t OURS = 3, FULL = 4, GONE = 99;

struct Hero : PlayerCharacterData {
  explicit Hero(const std::string& id, int32_t groupId = 0) {
    SetId(id);
    SetPartyId(groupId);
    SetGuildId(groupId);
  }
};

// Ada leads the group, Ben and Cid are members. Dora and Eve are in none, and Eve is invited. Fay's group doesn't exist
// any more.
class GroupRules : public testing::Test {
 protected:
  // What a rule answers, and which group it lets the player change.
  template <class Result>
  struct Case {
    const char* what;
    int refusal;
    Result result;
    int32_t groupId = OURS;  // if it isn't refused
  };
  template <class Result, size_t N>
  static void Check(const Case<Result> (&cases)[N]) {
    for (const auto& each : cases) {
      EXPECT_EQ(static_cast<int>(each.result.gameMessage), each.refusal) << each.what;
      EXPECT_EQ(each.result.group ? each.result.group->id : 0, each.refusal ? 0 : each.groupId) << each.what;
    }
  }

  TestGame game;
  SocialSystemSetting& setting = *game.instance.socialSystemSetting;
  const Hero ada{"ada", OURS}, ben{"ben", OURS}, cid{"cid", OURS}, dora{"dora"}, eve{"eve"}, fay{"fay", GONE};
};

}  // namespace

TEST_F(GroupRules, OfParties) {
  using namespace ServerPartyHandlersExtensions;
  auto& parties = engine::CreateObject("Parties").AddComponent<DefaultServerPartyHandlers>();
  parties.SetParty(OURS, {OURS, false, false, "ada"});
  for (const char* id : {"ben", "cid"}) parties.TryGetParty(OURS)->AddMember({.id = id});
  parties.SetParty(FULL, {FULL, false, false, "m0"});
  for (int i = 1; i < setting.maxPartyMember; ++i) parties.TryGetParty(FULL)->AddMember({.id = engine::Str('m', i)});
  for (const int32_t party : {OURS, FULL, GONE}) parties.AppendPartyInvitation(party, "eve");
  parties.AppendPartyInvitation(FULL, "ben");

  const Case<Result> cases[] = {
      {"found", 0, CanCreateParty(dora), 0},
      {"found another", 110, CanCreateParty(fay)},
      {"change the leader of none", 111, CanChangePartyLeader(parties, fay, "ada")},
      {"change the leader without being it", 112, CanChangePartyLeader(parties, ben, "ada")},
      {"change the leader to the same", 113, CanChangePartyLeader(parties, ada, "ada")},
      {"change the leader to a stranger", 115, CanChangePartyLeader(parties, ada, "dora")},
      {"change the leader", 0, CanChangePartyLeader(parties, ada, "ben")},
      {"set none", 111, CanChangePartySetting(parties, dora)},
      {"set without leading", 112, CanChangePartySetting(parties, ben)},
      {"set", 0, CanChangePartySetting(parties, ada)},
      {"invite to none", 111, CanSendPartyInvitation(parties, dora, ben)},
      {"invite without leading", 106, CanSendPartyInvitation(parties, ben, cid)},
      {"invite a member", 114, CanSendPartyInvitation(parties, ada, fay)},
      {"invite", 0, CanSendPartyInvitation(parties, ada, dora)},
      {"accept what has ended", 102, CanAcceptPartyInvitation(parties, GONE, eve)},
      {"accept uninvited", 103, CanAcceptPartyInvitation(parties, OURS, ben)},
      {"accept in another", 110, CanAcceptPartyInvitation(parties, FULL, ben)},
      {"accept a full one", 116, CanAcceptPartyInvitation(parties, FULL, eve)},
      {"accept", 0, CanAcceptPartyInvitation(parties, OURS, eve)},
      {"decline what has ended", 102, CanDeclinePartyInvitation(parties, GONE, eve)},
      {"decline uninvited", 103, CanDeclinePartyInvitation(parties, OURS, dora)},
      {"decline", 0, CanDeclinePartyInvitation(parties, FULL, ben), FULL},
      {"kick from none", 111, CanKickMemberFromParty(parties, dora, "dora")},
      {"kick the leader", 109, CanKickMemberFromParty(parties, ben, "ada")},
      {"kick oneself, the leader", 109, CanKickMemberFromParty(parties, ada, "ada")},
      {"kick without leading", 107, CanKickMemberFromParty(parties, ben, "ben")},
      {"kick a stranger", 115, CanKickMemberFromParty(parties, ada, "dora")},
      {"kick", 0, CanKickMemberFromParty(parties, ada, "ben")},
      {"leave none", 111, CanLeaveParty(parties, fay)},
      {"leave", 0, CanLeaveParty(parties, ada)},
  };
  Check(cases);

  setting.partyMemberCanInvite = setting.partyMemberCanKick = true;
  const Case<Result> withRights[] = {
      {"kick oneself", 108, CanKickMemberFromParty(parties, ben, "ben")},
      {"kick another", 0, CanKickMemberFromParty(parties, ben, "cid")},
      {"invite", 0, CanSendPartyInvitation(parties, ben, dora)},
  };
  Check(withRights);
}

TEST_F(GroupRules, OfGuilds) {
  using namespace ServerGuildHandlersExtensions;
  const auto makeSkill = [&](const char* name) {
    auto& skill = game.Make<GuildSkill>(name);
    GameInstance::AddGuildSkills({&skill});
    return skill.DataId();
  };
  const int32_t learned = makeSkill("Hunt"), other = makeSkill("Den");
  auto& guilds = engine::CreateObject("Guilds").AddComponent<DefaultServerGuildHandlers>();
  guilds.SetGuild(OURS, {OURS, "Wolves", "ada"});
  GuildData& ours = *guilds.TryGetGuild(OURS);
  ours.SetRole(1, {"Elder"});
  ours.SetRole(2, {"Guard", true, true});
  ours.AddMember({.id = "ben"}, 2);
  ours.AddMember({.id = "cid"});
  ours.AddMember({.id = "elder"}, 1);
  ours.AddMember({.id = "guard"}, 2);
  ours.SetSkillLevel(learned, 1);
  guilds.SetGuild(FULL, {FULL, "Crowd", "m0"});
  for (int i = 1; i < setting.maxGuildMember; ++i) guilds.TryGetGuild(FULL)->AddMember({.id = engine::Str('m', i)});
  for (const int32_t guild : {OURS, FULL, GONE}) guilds.AppendGuildInvitation(guild, "eve");
  for (const int32_t guild : {FULL, GONE}) guilds.AppendGuildInvitation(guild, "ben");
  Hero rich("rich");
  rich.SetGold(1000);
  const std::string text140(140, 'a'), umlauts = "äöüäöüäöüäöüäöüä";  // 16 letters

  const Case<Result> cases[] = {
      {"found without a name", 70, CanCreateGuild(ada, "")},
      {"found with a short name", 70, CanCreateGuild(ada, "W")},
      {"found with a long name", 71, CanCreateGuild(ada, umlauts + "a")},
      {"found with a name like another's", 72, CanCreateGuild(rich, "Wol\u00ADves")},
      {"found another", 127, CanCreateGuild(ada, umlauts)},
      {"found without gold", 24, CanCreateGuild(dora, "Wolves")},
      {"found", 0, CanCreateGuild(rich, umlauts), 0},

      {"change the leader of none", 128, CanChangeGuildLeader(guilds, fay, "ada")},
      {"change the leader without being it", 129, CanChangeGuildLeader(guilds, ben, "ada")},
      {"change the leader to the same", 130, CanChangeGuildLeader(guilds, ada, "ada")},
      {"change the leader to a stranger", 133, CanChangeGuildLeader(guilds, ada, "dora")},
      {"change the leader", 0, CanChangeGuildLeader(guilds, ada, "cid")},
      {"say something without leading", 129, CanChangeGuildMessage(guilds, ben, text140 + "a")},
      {"say too much", 77, CanChangeGuildMessage(guilds, ada, text140 + "a")},
      {"say something", 0, CanChangeGuildMessage(guilds, ada, text140)},
      {"say too much besides", 77, CanChangeGuildMessage2(guilds, ada, text140 + "a")},
      {"say nothing", 0, CanChangeGuildMessage2(guilds, ada, "")},
      {"choose for none", 128, CanChangeGuildOptions(guilds, dora)},
      {"choose without leading", 129, CanChangeGuildOptions(guilds, ben)},
      {"choose", 0, CanChangeGuildOptions(guilds, ada)},
      {"change a role without leading", 129, CanChangeGuildRole(guilds, ben, 6, "")},
      {"change a role it hasn't", 135, CanChangeGuildRole(guilds, ada, 6, "")},
      {"leave a role without a name", 73, CanChangeGuildRole(guilds, ada, 5, "")},
      {"give a role a long name", 74, CanChangeGuildRole(guilds, ada, 0, "Seventeen letters")},
      {"change a role", 0, CanChangeGuildRole(guilds, ada, 0, "Queen")},
      {"give a role without leading", 129, CanChangeGuildMemberRole(guilds, ben, "ada")},
      {"give the leader a role", 131, CanChangeGuildMemberRole(guilds, ada, "ada")},
      {"give a stranger a role", 133, CanChangeGuildMemberRole(guilds, ada, "dora")},
      {"give a role", 0, CanChangeGuildMemberRole(guilds, ada, "ben")},
      {"learn what is unknown", 42, CanIncreaseGuildSkillLevel(guilds, dora, 1)},
      {"learn for none", 128, CanIncreaseGuildSkillLevel(guilds, dora, learned)},
      {"learn without leading", 129, CanIncreaseGuildSkillLevel(guilds, ben, learned)},
      {"learn what is known", 136, CanIncreaseGuildSkillLevel(guilds, ada, learned)},
      {"learn without points", 137, CanIncreaseGuildSkillLevel(guilds, ada, other)},

      {"apply in another", 127, CanSendGuildRequest(guilds, ada, GONE)},
      {"apply for none", 118, CanSendGuildRequest(guilds, dora, GONE)},
      {"apply", 0, CanSendGuildRequest(guilds, dora, FULL), FULL},
      {"let in to none", 118, CanAcceptGuildRequest(guilds, fay)},
      {"let in without the right", 138, CanAcceptGuildRequest(guilds, cid)},
      {"let in to a full one", 134, CanAcceptGuildRequest(guilds, Hero("m0", FULL))},
      {"let in", 0, CanAcceptGuildRequest(guilds, ben)},
      {"turn away without the right", 139, CanDeclineGuildRequest(guilds, cid)},
      {"turn away from a full one", 134, CanDeclineGuildRequest(guilds, Hero("m0", FULL))},
      {"invite to none", 128, CanSendGuildInvitation(guilds, dora, eve)},
      {"invite without the right", 122, CanSendGuildInvitation(guilds, cid, fay)},
      {"invite a member", 132, CanSendGuildInvitation(guilds, ben, fay)},
      {"invite", 0, CanSendGuildInvitation(guilds, ben, dora)},
      {"accept uninvited", 119, CanAcceptGuildInvitation(guilds, 98, ben)},
      {"accept in another", 127, CanAcceptGuildInvitation(guilds, GONE, ben)},
      {"accept what has ended", 118, CanAcceptGuildInvitation(guilds, GONE, eve)},
      {"accept a full one", 134, CanAcceptGuildInvitation(guilds, FULL, eve)},
      {"accept", 0, CanAcceptGuildInvitation(guilds, OURS, eve)},
      {"decline uninvited", 119, CanDeclineGuildInvitation(guilds, 98, ben)},
      {"decline what has ended", 118, CanDeclineGuildInvitation(guilds, GONE, ben)},
      {"decline", 0, CanDeclineGuildInvitation(guilds, FULL, ben), FULL},

      {"kick from none", 128, CanKickMemberFromGuild(guilds, dora, "ada")},
      {"kick the leader", 125, CanKickMemberFromGuild(guilds, cid, "ada")},
      {"kick without the right", 123, CanKickMemberFromGuild(guilds, cid, "cid")},
      {"kick oneself", 124, CanKickMemberFromGuild(guilds, ben, "ben")},
      {"kick a higher one", 126, CanKickMemberFromGuild(guilds, ben, "elder")},
      {"kick an equal", 126, CanKickMemberFromGuild(guilds, ben, "guard")},
      {"kick a stranger", 133, CanKickMemberFromGuild(guilds, ben, "dora")},
      {"kick a lower one", 0, CanKickMemberFromGuild(guilds, ben, "cid")},
      {"kick, as the leader", 0, CanKickMemberFromGuild(guilds, ada, "elder")},
      {"leave none", 128, CanLeaveGuild(guilds, fay)},
      {"leave", 0, CanLeaveGuild(guilds, ada)},
      {"learn from none's deeds", 128, CanIncreaseGuildExp(guilds, dora, 1)},
      {"learn from one's deeds", 0, CanIncreaseGuildExp(guilds, cid, 1)},
  };
  Check(cases);
}
