// The guild window: what members read, and what the leader can change.
#include "ui/hud/social/UIGuild.h"

#include "core/localisation/UITextKeys.h"
#include "engine/ui/Pointers.h"
#include "gamedata/GuildSkill.h"
#include "net/client/ClientSocialActions.h"
#include "net/messages/GuildMessages.h"
#include "net/social/SocialGroups.h"
#include "net/social/SocialSystemSetting.h"
#include "tests/ui/hud/social/SocialWindow.h"
#include "ui/hud/social/UIGuildCreate.h"
#include "ui/hud/social/UIGuildIcon.h"
#include "ui/hud/social/UIGuildList.h"

using namespace Kalvora;
using engine::AckCode;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;
using Consts = GameNetworkingConsts;

namespace {

struct GuildWindow : SocialWindow {
  GuildWindow(const std::string& layout = "ui/social/Guild") : SocialWindow(layout) {
    hunt.maxLevel = 3;
    hunt.skillType = GuildSkillType::Active;
    hunt.coolDownDuration.baseAmount = 60;
    den.skillType = GuildSkillType::Passive;
    den.increaseMaxMember.baseAmount = 5;
    GameInstance::AddGuildSkills({&hunt, &den});
    GameInstance::AddGuildIcons({&apple, &book});
  }
  void Join(const std::string& leader = "Ann") {
    guild = std::make_shared<GuildData>(7, "Wolves", Person(leader));
    for (const char* name : {"Ann", "Ben", "Cid"})
      if (!guild->IsMember(name)) guild->AddMember(Person(name));
    guild->skillPoint = 1;
    guild->rank = 7;
    GameInstance::JoinedGuild() = guild;
    hero.SetGuildId(7);
    Changed();
  }
  void Changed() {
    ClientGuildActions::NotifyGuildUpdated();
    Frames(2);
  }

  GuildSkill &hunt = Make<GuildSkill>("Hunt"), &den = Make<GuildSkill>("Den");
  GuildIcon &apple = Make<GuildIcon>("Apple"), &book = Make<GuildIcon>("Book");
  std::shared_ptr<GuildData> guild;
};

}  // namespace

TEST(UIGuild, ShowsNothingFalseWithoutAGuild) {
  GuildWindow game;
  auto& window = game.Get<UIGuild>("Window");
  GameObject& rank = engine::CreateObject("Rank", window.gameObject);  // the game's own layout has no rank
  rank.AddComponent<engine::Text>();
  window.textRank = &rank.AddComponent<TextWrapper>();
  const auto summary = [&] {
    game.Frames(2);
    return std::vector<std::string>{window.textGuildName->GetText(),      window.textLeaderName->GetText(),
                                    window.textLevel->GetText(),          window.textSkillPoint->GetText(),
                                    window.textRank->GetText(),           window.textMessage->GetText(),
                                    window.uiGageExp.textValue->GetText()};
  };
  game.Open();
  const auto without = ElementsAre("Unknown", "Leader: Unknown", "Level 0", "Skill points: 0", "N/A", "", "Exp: 0/0");
  EXPECT_THAT(summary(), without);
  EXPECT_THAT(game.Texts(), Contains("Found a guild"));

  game.instance.socialSystemSetting->guildExpTree = {300, 700};
  game.Join();
  game.guild->exp = 20;
  game.guild->guildMessage = "Howl!";
  game.guild->guildMessage2 = "Meet at dusk.";
  game.Changed();
  EXPECT_EQ(window.textMessage2->GetText(), "Meet at dusk.");
  EXPECT_THAT(summary(),
              ElementsAre("Wolves", "Leader: Ann", "Level 1", "Skill points: 1", "7", "Howl!", "Exp: 20/300"));
  game.guild->level = 3;
  game.Changed();
  EXPECT_EQ(window.uiGageExp.textValue->GetText(), "Exp: 700/700") << "at the top";

  game.hero.SetGuildId(0);
  GameInstance::JoinedGuild() = nullptr;
  EXPECT_THAT(summary(), without);
}

TEST(UIGuild, ChangesNothingByItself) {
  GuildWindow game;
  KeptRequests accepts(Consts::CHANGE_GUILD_AUTO_ACCEPT_REQUESTS);
  KeptRequests options(Consts::CHANGE_GUILD_OPTIONS);
  KeptRequests messages(Consts::CHANGE_GUILD_MESSAGE);
  KeptRequests applicants(Consts::GET_GUILD_REQUESTS);
  auto& window = game.Get<UIGuild>("Window");
  game.Open();
  game.Join();
  game.guild->autoAcceptRequests = true;
  game.guild->options = GuildOptions{game.book.DataId()}.Write();
  game.Changed();
  EXPECT_TRUE(window.toggleAutoAcceptRequests->IsOn());
  EXPECT_EQ(window.uiGuildIcon->Data(), &game.book);
  game.Click("Emblem");
  game.Frames(2);
  auto& picker = game.Get<UIGuildIconEditing>("Emblem");
  EXPECT_EQ(picker.CacheSelectionManager().SelectedUI()->Data(), &game.book);
  EXPECT_TRUE(accepts.asked.empty() && options.asked.empty() && messages.asked.empty() && applicants.asked.empty());

  picker.CacheSelectionManager().Get(0)->OnClickSelect();
  game.Frames(2);
  ASSERT_EQ(options.asked.size(), 1u);
  EXPECT_EQ(options.asked[0].options, engine::Str(R"({"iconDataId":)", game.apple.DataId(), "}"));
  game.guild->options = "{ damaged";
  game.Changed();
  EXPECT_EQ(window.uiGuildIcon->Data(), &game.apple) << "the first";
  picker.CacheSelectionManager().Get(1)->OnClickSelect();
  picker.Hide();
  picker.Show();
  EXPECT_EQ(picker.CacheSelectionManager().SelectedUI()->Data(), &game.apple) << "not what was tried last";

  // Text that the leader is writing stays, whatever else changes.
  window.inputFieldMessage->SetText("Ho");
  game.guild->exp = 5;
  game.Changed();
  EXPECT_EQ(window.inputFieldMessage->GetText(), "Ho");
  window.OnClickSetGuildMessage();
  game.Frames(2);
  EXPECT_EQ(messages.asked.at(0).message, "Ho");
  game.guild->guildMessage = "Run!";
  game.Changed();
  EXPECT_EQ(window.inputFieldMessage->GetText(), "Run!");
}

TEST(UIGuild, NamesTheRolesOfANewOneInThePlayersLanguage) {
  GuildWindow game;
  game.Speak();
  LanguageManager::ChangeLanguage("DEU");
  KeptRequests changed(Consts::CHANGE_GUILD_ROLE);
  auto& window = game.Get<UIGuild>("Window");
  game.Open();
  game.Join();
  window.RoleSelectionManager().Select(2);
  window.OnClickSetRole();
  EXPECT_EQ(window.uiGuildRoleSetting->inputFieldRoleName->GetText(), "Mitglied 2");
  window.uiGuildRoleSetting->OnClickSetting();
  game.Frames(2);
  ASSERT_EQ(changed.asked.size(), 1u);
  EXPECT_EQ(changed.asked[0].name, "Member 2") << "others read it in their own";
}

TEST(UIGuild, OffersNothingToDoWithItsLeader) {
  GuildWindow game;
  game.Open();
  game.Join();
  const auto offers = [&](const char* member) {
    game.Click(member);
    game.Frames(2);
    return testing::Value(game.Texts(), Contains("Make leader"));
  };
  EXPECT_TRUE(offers("Ben"));
  EXPECT_FALSE(offers("Ann"));
  EXPECT_TRUE(offers("Cid"));
}

TEST(UIGuild, DoesWhatItsLeaderClicks) {
  GuildWindow game;
  KeptRequests leaders(Consts::CHANGE_GUILD_LEADER);
  KeptRequests kicks(Consts::KICK_MEMBER_FROM_GUILD);
  KeptRequests news(Consts::CHANGE_GUILD_MESSAGE2);
  KeptRequests accepts(Consts::CHANGE_GUILD_AUTO_ACCEPT_REQUESTS);
  KeptRequests applicants(Consts::GET_GUILD_REQUESTS);
  KeptRequests declined(Consts::DECLINE_GUILD_REQUEST);
  game.Open();
  game.Join();
  game.Click("Ben");
  game.Click("Make leader");
  game.Answer(true);
  EXPECT_EQ(leaders.asked.at(0).memberId, "Ben");
  game.Click("Cid");
  game.Click("Remove");
  game.Answer(true);
  EXPECT_EQ(kicks.asked.at(0).memberId, "Cid");

  game.Click("News");
  game.Get<UIGuild>("Window").inputFieldMessage2->SetText("Meet at the well");
  game.Click("Tell the members");
  game.Click("Requests");
  game.Click("Everybody who asks may join");
  game.Frames(2);
  EXPECT_EQ(news.asked.at(0).message, "Meet at the well");
  EXPECT_TRUE(accepts.asked.at(0).autoAcceptRequests);
  applicants.Answer(AckCode::Success, {{}, {Person("Dan")}});
  game.Frames(2);
  game.hand.Click("ButtonDecline");
  game.Frames(2);
  EXPECT_EQ(declined.asked.at(0).requesterId, "Dan");
  const size_t lists = applicants.asked.size();
  declined.Answer();
  game.Frames(2);
  EXPECT_EQ(applicants.asked.size(), lists + 1) << "listed anew, without the declined one";
}

TEST(UIGuild, GivesRoles) {
  GuildWindow game;
  KeptRequests changed(Consts::CHANGE_GUILD_ROLE);
  KeptRequests given(Consts::CHANGE_MEMBER_GUILD_ROLE);
  auto& window = game.Get<UIGuild>("Window");
  game.Open();
  game.Join();
  game.guild->roles[1].canKick = game.guild->roles[2].canInvite = true;
  game.guild->roles[1].canInvite = game.guild->roles[2].canKick = false;
  game.Changed();
  game.Click("Roles");
  for (const int each : {1, 2}) {
    window.RoleSelectionManager().Select(each);
    window.OnClickSetRole();
  }
  game.Frames(2);
  EXPECT_THAT(game.Texts(), testing::IsSupersetOf({"Member 1", "Member 2", "Can invite", "Cannot kick"}));
  UIGuildRoleSetting& role = *window.uiGuildRoleSetting;
  EXPECT_EQ(role.inputFieldRoleName->GetText(), game.guild->roles[2].roleName);

  const struct {
    const char *name, *share, *complaint;
  } cases[] = {{"", "5", "Guild role name is too short"},
               {"Cook", "", "The share of experience must be a number"},
               {"Cook", "300", "A role can give the guild from 0 to 20% of experience."},
               {"Cook", "25", ""}};
  for (const auto& [name, share, complaint] : cases) {
    role.inputFieldRoleName->SetText(name);
    role.inputFieldShareExpPercentage->SetText(share);
    role.OnClickSetting();
    EXPECT_EQ(game.Dialog(), complaint);
    UISceneGlobal::Singleton()->uiMessageDialog->Hide();
  }
  game.Frames(2);
  ASSERT_EQ(changed.asked.size(), 1u);
  EXPECT_EQ(changed.asked[0].guildRole, 2);
  EXPECT_EQ(changed.asked[0].shareExpPercentage, 25);
  EXPECT_TRUE(changed.asked[0].canInvite && !changed.asked[0].canKick) << "a new name changes no rights";
  EXPECT_TRUE(role.IsVisible());
  changed.Answer();
  game.Frames(2);
  EXPECT_FALSE(role.IsVisible());
  EXPECT_EQ(game.Dialog(), "A role can give the guild from 0 to 20% of experience.") << "so much it has become";
  UISceneGlobal::Singleton()->uiMessageDialog->Hide();

  game.Click("Members");
  game.Click("Ben");
  game.Click("Give a role");
  UIGuildMemberRoleSetting& member = *window.uiGuildMemberRoleSetting;
  EXPECT_EQ(member.dropdownRoles->Options()->size(), game.guild->roles.size());
  EXPECT_EQ(member.dropdownRoles->Value(), game.guild->LowestMemberRole());
  member.dropdownRoles->SetValue(0);
  member.OnClickSetting();
  EXPECT_EQ(game.Dialog(), "Invalid guild role") << "the first is the leader's alone";
  UISceneGlobal::Singleton()->uiMessageDialog->Hide();
  member.dropdownRoles->SetValue(1);
  member.OnClickSetting();
  game.Frames(2);
  ASSERT_EQ(given.asked.size(), 1u);
  EXPECT_EQ(given.asked[0].memberId, "Ben");
  EXPECT_EQ(given.asked[0].guildRole, 1);
}

TEST(UIGuildCreate, SaysWhatItTakes) {
  GuildWindow game;
  KeptRequests founded(Consts::CREATE_GUILD);
  auto& dialog = game.Get<UIGuildCreate>("Found");
  game.Open();
  for (const auto& [gold, text] : {std::pair{1000, "Gold: 1,000/1,000"}, {999, "Gold: <color=red>999/1,000</color>"}}) {
    game.hero.SetGold(gold);
    dialog.Hide();
    dialog.Show();
    EXPECT_EQ(dialog.uiTextRequireGold->GetText(), text);
  }
  EXPECT_EQ(engine::Pointers::Current().Selected(), dialog.inputFieldGuildName->gameObject) << "one can write at once";
  dialog.inputFieldGuildName->SetText("Wolves: yes");
  dialog.OnClickCreate();
  EXPECT_NE(game.Dialog(), "");
  UISceneGlobal::Singleton()->uiMessageDialog->Hide();
  dialog.inputFieldGuildName->SetText("Wolves");
  for (const AckCode code : {AckCode::Error, AckCode::Success}) {
    dialog.OnClickCreate();
    dialog.OnClickCreate();
    game.Frames(2);
    EXPECT_FALSE(dialog.inputFieldGuildName->IsInteractable());
    EXPECT_EQ(founded.asked.back().guildName, "Wolves");
    founded.Answer(code, {code == AckCode::Error ? UITextKeys::UI_ERROR_GUILD_NAME_EXISTED : UITextKeys::NONE});
    game.Frames(2);
    EXPECT_TRUE(dialog.inputFieldGuildName->IsInteractable());
    EXPECT_EQ(dialog.inputFieldGuildName->GetText(), code == AckCode::Error ? "Wolves" : "");
  }
  EXPECT_EQ(founded.asked.size(), 2u);
  EXPECT_FALSE(dialog.IsVisible());
}

TEST(UIGuildSkill, TellsWhatThePlayerCanDoWithIt) {
  GuildWindow game("ui/social/GuildSkillFacts");
  auto& view = game.Get<UIGuildSkill>("Window");
  std::string told;
  view.onSetLevelZeroData.Add(nullptr, [&] { told += "new "; });
  view.onSetNonLevelZeroData.Add(nullptr, [&] { told += "known "; });
  view.onAbleToLevelUp.Add(nullptr, [&] { told += "learn "; });
  view.onAbleToUse.Add(nullptr, [&] { told += "use "; });
  view.onUnableToUse.Add(nullptr, [&] { told += "rest "; });
  game.Open();
  game.Join();

  const struct {
    GuildSkill& skill;
    int16_t level, points;
    const char *leader, *expected;
  } cases[] = {
      {game.hunt, 0, 1, "Ann", "new learn rest "}, {game.hunt, 1, 1, "Ann", "known learn use "},
      {game.hunt, 3, 1, "Ann", "known use "},      {game.hunt, 1, 0, "Ann", "known use "},
      {game.hunt, 1, 1, "Ben", "known use "},      {game.den, 0, 1, "Ann", "new learn rest "},
      {game.den, 1, 1, "Ann", "known rest "},
  };
  for (const auto& [skill, level, points, leader, expected] : cases) {
    game.guild->SetLeader(leader);
    game.guild->skillPoint = points;
    told.clear();
    view.SetData({&skill, level});
    EXPECT_EQ(told, expected) << skill.Id() << " " << level;
  }
  game.Frame();
  EXPECT_THAT(game.Texts(), ElementsAre("Members +5")) << "no cooldown, no buff, nothing that is 0";

  // The server's cooldown replaces the shown one only when they differ by more than a second.
  const auto usage = CharacterSkillUsage::Create(SkillUsageType::GuildSkill, game.hunt.DataId());
  usage->coolDownRemainsDuration = 10;
  game.hero.SkillUsages().Add(usage);
  view.SetData({&game.hunt, 1});
  for (const auto& [served, shown] : {std::pair{10.4f, 10.0f}, {11.4f, 11.4f}}) {
    usage->coolDownRemainsDuration = served;
    view.ForceUpdate();
    EXPECT_FLOAT_EQ(view.CoolDownRemainsDuration(), shown);
  }
}

TEST(UIGuildList, FindsGuildsToJoin) {
  GuildWindow game;
  KeptRequests searches(Consts::FIND_GUILDS);
  KeptRequests joined(Consts::SEND_GUILD_REQUEST);
  auto& list = game.Get<UIGuildList>("Guilds");
  game.Open();
  ASSERT_EQ(searches.asked.size(), 1u);
  EXPECT_EQ(searches.asked[0].guildName, "");
  EXPECT_EQ(searches.asked[0].fieldOptions, GuildListFieldOptions::All);
  const GuildListEntry wolves{.id = 3, .guildName = "Wolves"},
      bears{.id = 4, .guildName = "Bears", .fieldOptions = GuildListFieldOptions::All, .guildMessage = "Honey for all"};
  searches.Answer(AckCode::Success, {{}, {wolves, bears}});
  game.Frames(2);
  game.Click("Bears");
  game.Frames(2);
  EXPECT_THAT(game.Texts(), Contains("Honey for all"));
  list.CacheSelectionManager().SelectedUI()->OnClickSendGuildRequest();
  list.OnClickFind();
  game.Frames(2);
  searches.Answer(AckCode::Success, {{}, {bears, wolves}});
  game.Frames(2);
  EXPECT_EQ(list.CacheSelectionManager().SelectedUI()->Data().id, 4) << "the guild stays selected, wherever it is";
  EXPECT_EQ(game.Dialog(), "Do you want to ask the guild Bears to take you in?");
  game.Answer(true);
  EXPECT_EQ(joined.asked.at(0).guildId, 4);

  list.OnClickFind();
  game.Frames(2);
  searches.Answer(AckCode::Timeout);
  game.Frames(2);
  EXPECT_EQ(list.CacheSelectionManager().Count(), 2);
  list.OnClickFind();
  game.Frames(2);
  searches.Answer();
  game.Frames(2);
  EXPECT_THAT(game.Texts(), Contains("No guild found"));
  list.OnClickFind();
  game.Frames(2);
  searches.Answer(AckCode::Unimplemented);
  game.Frames(2);
  EXPECT_TRUE(list.notInThisGameObject->IsActive()) << "friends on a local network invite each other";
}
