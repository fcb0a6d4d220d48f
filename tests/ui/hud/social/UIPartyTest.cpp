// The party window: what it shows of the members, and whom its buttons affect.
#include "ui/hud/social/UIParty.h"

#include "core/localisation/UITextKeys.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientSocialActions.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/social/SocialGroups.h"
#include "tests/ui/hud/social/SocialWindow.h"
#include "ui/hud/UIPlayerActivateMenu.h"
#include "ui/hud/social/UIInvitation.h"

using namespace Kalvora;
using engine::AckCode;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using Consts = GameNetworkingConsts;

namespace {

struct PartyWindow : SocialWindow {
  PartyWindow(const std::string& layout = "ui/social/Party") : SocialWindow(layout) {}
  // Makes a party of these people. The first one leads it.
  void Join(const std::vector<std::string>& names) {
    party = std::make_shared<PartyData>(7, true, false, Person(names[0]));
    for (const std::string& name : names) {
      party->AddMember(Person(name));
      party->UpdateMember(Person(name));
    }
    GameInstance::JoinedParty() = party;
    hero.SetPartyId(7);
    ClientPartyActions::NotifyPartyUpdated();
    Frames(2);
  }
  std::shared_ptr<PartyData> party;
  UIParty& window = Get<UIParty>("Window");
};
void BeAloneInParty(SocialWindow& game) {
  GameInstance::JoinedParty() = std::make_shared<PartyData>(7, true, false, Person("Ann"));
  game.hero.SetPartyId(7);
}

}  // namespace

TEST(UIParty, ShowsWhoIsInItAndWhatThePlayerMayDo) {
  PartyWindow game;
  game.Open();
  EXPECT_THAT(game.Texts(), Contains("Found a party"));
  EXPECT_THAT(game.Texts(), Not(Contains("Leave")));
  EXPECT_FALSE(game.window.toggleShareExp->IsOn());

  game.others.offlineOffsets["Ben"] = 90;
  game.Join({"Ann", "Ben", "Cid"});
  EXPECT_THAT(game.Listed(game.window), ElementsAre("Ann", "Cid", "Ben"));
  EXPECT_THAT(game.Texts(),
              testing::IsSupersetOf({"Members: 3/8", "Leave", "Change", "Leader", "Level 7", "1 minute ago"}));
  EXPECT_TRUE(game.window.toggleShareExp->IsOn());
  EXPECT_FALSE(game.window.toggleShareItem->IsOn());
  game.party->Setting(false, true);
  ClientPartyActions::NotifyPartyUpdated();
  game.Frames(2);
  EXPECT_TRUE(!game.window.toggleShareExp->IsOn() && game.window.toggleShareItem->IsOn());
  EXPECT_THAT(game.Texts(), Not(Contains("Remove"))) << "nobody is chosen yet";
  for (const bool showsHer : {false, true}) {
    game.window.showsOwningCharacter = showsHer;
    ClientPartyActions::NotifyPartyUpdated();
    EXPECT_EQ(game.Listed(game.window).size(), showsHer ? 3u : 2u);
    EXPECT_THAT(game.Texts(), Contains("Members: 3/8"));
  }

  game.Click("Cid");
  EXPECT_THAT(game.Texts(), testing::IsSupersetOf({"Remove", "Make leader"}));
  game.party->SetLeader("Cid");
  ClientPartyActions::NotifyPartyUpdated();
  EXPECT_THAT(game.Listed(game.window), ElementsAre("Cid", "[Ann]", "Ben")) << "the place stays selected";
  EXPECT_THAT(game.Texts(), Not(Contains("Remove")));
  EXPECT_THAT(game.Texts(), Not(Contains("Change")));
  game.window.OnClickSettingParty();
  game.window.OnClickChangeLeader();
  EXPECT_FALSE(game.window.uiPartySetting->IsVisible());
  EXPECT_EQ(game.Dialog(), "");

  game.hero.SetPartyId(0);
  game.Frames(2);
  ClientPartyActions::NotifyPartyUpdated();  // late news of the old party
  EXPECT_THAT(game.Listed(game.window), IsEmpty());
  GameInstance::JoinedParty() = nullptr;
  EXPECT_THAT(game.Listed(game.window), IsEmpty());
  EXPECT_THAT(game.Texts(), Contains("Found a party"));
}

TEST(UIParty, RemovesWhomTheQuestionNamed) {
  PartyWindow game;
  KeptRequests kicks(Consts::KICK_MEMBER_FROM_PARTY);
  game.Open();
  game.Join({"Ann", "<color=red>Ben", "Cid"});
  game.Click(engine::PlainText("<color=red>Ben"));
  game.Click("Remove");
  EXPECT_EQ(game.Dialog(), "Do you really want to remove " + engine::PlainText("<color=red>Ben") + " from the party?");
  game.party->RemoveMember("<color=red>Ben");
  ClientPartyActions::NotifyPartyUpdated();
  EXPECT_THAT(game.Listed(game.window), ElementsAre("Ann", "[Cid]"));
  game.Answer(true);
  ASSERT_EQ(kicks.asked.size(), 1u);
  EXPECT_EQ(kicks.asked[0].memberId, "<color=red>Ben");
  kicks.Answer(AckCode::Error, {UITextKeys::UI_ERROR_CHARACTER_NOT_JOINED_PARTY});
  game.Frames(2);
  EXPECT_EQ(game.Dialog(), "The character isn't in the party");
}

TEST(UIParty, IsGivenAwayChangedAndLeft) {
  PartyWindow game;
  KeptRequests leaders(Consts::CHANGE_PARTY_LEADER);
  KeptRequests settings(Consts::CHANGE_PARTY_SETTING);
  KeptRequests left(Consts::LEAVE_PARTY);
  game.Open();
  game.Join({"Ann", "Ben"});
  game.Click("Ben");
  game.Click("Make leader");
  game.Answer(true);
  EXPECT_EQ(leaders.asked.at(0).memberId, "Ben");
  game.Click("Change");
  game.Click("Share loot");
  game.Click("Okay");
  game.Frames(2);
  EXPECT_TRUE(settings.asked.at(0).shareExp && settings.asked[0].shareItem);
  settings.Answer();
  game.Frames(2);
  game.Click("Leave");
  game.Answer(true);
  EXPECT_EQ(left.asked.size(), 1u);
}

TEST(UIParty, IsFoundedOnceHoweverOftenOneClicks) {
  PartyWindow game;
  KeptRequests founded(Consts::CREATE_PARTY);
  game.Open();
  game.Click("Found a party");
  game.Click("Share loot");  // it was on, like the other
  game.Click("Okay");
  game.Click("Okay");
  game.Frames(2);
  ASSERT_EQ(founded.asked.size(), 1u);
  EXPECT_TRUE(founded.asked[0].shareExp);
  EXPECT_FALSE(founded.asked[0].shareItem);
  founded.Answer(AckCode::Error, {UITextKeys::UI_ERROR_JOINED_ANOTHER_PARTY});
  game.Frames(2);
  EXPECT_TRUE(game.window.uiPartyCreate->IsVisible()) << "he may try again";
  game.window.uiPartyCreate->OnClickCreate();
  game.Frames(2);
  founded.Answer();
  game.Frames(2);
  EXPECT_FALSE(game.window.uiPartyCreate->IsVisible());

  game.Click("Found a party");
  game.Join({"Ann", "Ben"});
  EXPECT_FALSE(game.window.uiPartyCreate->IsVisible()) << "he has joined a friend's";
}

TEST(UIParty, IsFoundedByInvitingSomebody) {
  SocialWindow game("ui/hud/ActivateMenu");
  KeptRequests founded(Consts::CREATE_PARTY);
  KeptRequests invited(Consts::SEND_PARTY_INVITATION);
  auto& ben = SpawnEntity<BasePlayerCharacterEntity>("Ben");
  ben.SetId("Ben");
  game.Get<UIPlayerActivateMenu>("Window").SetData(&ben);
  game.Open();
  game.Click("Invite to my party");
  game.Click("Invite to my party");
  game.Frames(2);
  ASSERT_EQ(founded.asked.size(), 1u);
  EXPECT_TRUE(founded.asked[0].shareExp);
  EXPECT_THAT(invited.asked, IsEmpty()) << "into which party?";
  founded.Answer();
  game.Frames(2);
  ASSERT_EQ(invited.asked.size(), 1u);
  EXPECT_EQ(invited.asked[0].inviteeId, "Ben");

  ben.SetPartyId(9);
  game.Seconds(1);
  EXPECT_THAT(game.Texts(), Not(Contains("Invite to my party"))) << "Ben is in another one";
}

// Each has invited somebody in vain, and is alone in a party since.
TEST(UIParty, TwoWhoAreAloneInPartiesComeTogether) {
  SocialWindow game("ui/hud/ActivateMenu");
  KeptRequests invited(Consts::SEND_PARTY_INVITATION);
  KeptRequests left(Consts::LEAVE_PARTY);
  auto& ben = SpawnEntity<BasePlayerCharacterEntity>("Ben");
  ben.SetId("Ben");
  game.Get<UIPlayerActivateMenu>("Window").SetData(&ben);
  BeAloneInParty(game);
  const auto invite = [&](AckCode code, UITextKeys answer) {
    game.Get<UIPlayerActivateMenu>("Window").OnClickSendPartyInvitation();
    game.Frames(2);
    invited.Answer(code, {answer});
    game.Frames(2);
  };
  invite(AckCode::Success, UITextKeys::NONE);
  invite(AckCode::Error, UITextKeys::UI_ERROR_CHARACTER_JOINED_ANOTHER_PARTY);
  EXPECT_THAT(left.asked, IsEmpty()) << "the first one may still come";
  game.Seconds(11);
  invite(AckCode::Error, UITextKeys::UI_ERROR_CHARACTER_JOINED_ANOTHER_PARTY);
  EXPECT_EQ(left.asked.size(), 1u) << "now Ben can invite her";
}

TEST(UIParty, StripShowsTheOthersWhileThereAreAny) {
  PartyWindow game("ui/social/PartyStrip");
  game.Open();
  EXPECT_THAT(game.Texts(), IsEmpty());
  game.others.offlineOffsets["Cid"] = 90;
  game.Join({"Ann", "Ben", "Cid"});
  EXPECT_THAT(game.Texts(), ElementsAre("Ben", "Cid"));
  const auto isShaded = [&](std::string_view name) {
    for (const auto* member : game.canvas->GetComponentsInChildren<UISocialCharacter>())
      if (member->Data().characterName == name) return member->memberIsNotOnlineObjects[0]->IsActive();
    return false;
  };
  EXPECT_FALSE(isShaded("Ben"));
  EXPECT_TRUE(isShaded("Cid")) << "he is away";
}

TEST(UIInvitation, GoesWhenItIsAnsweredOrTooOld) {
  SocialWindow game("ui/social/PartyInvitation");
  auto& invitation = game.Get<UIPartyInvitation>("Window");
  KeptRequests accepted(Consts::ACCEPT_PARTY_INVITATION);
  KeptRequests declined(Consts::DECLINE_PARTY_INVITATION);
  const auto invite = [&] {
    invitation.SetData({.inviterName = "Ben", .inviterLevel = 1200, .partyId = 7});
    invitation.Show();
    game.Frames(2);
  };
  invite();
  EXPECT_THAT(game.Texts(), testing::IsSupersetOf({"Ben invites you to a party.", "Level 1,200"}));
  game.Click("Accept");
  game.Click("Accept");
  game.Frames(2);
  ASSERT_EQ(accepted.asked.size(), 1u);
  EXPECT_EQ(accepted.asked[0].partyId, 7);
  accepted.Answer(AckCode::Error, {UITextKeys::UI_ERROR_PARTY_INVITATION_NOT_FOUND});
  game.Frames(2);
  EXPECT_EQ(game.Dialog(), "The invitation has run out. Ask for another one");
  EXPECT_TRUE(invitation.IsVisible());

  invitation.OnClickDecline();
  EXPECT_FALSE(invitation.IsVisible());
  game.Frames(2);
  invite();
  declined.Answer();
  game.Seconds(5);
  invite();  // the inviting player is impatient; the server takes the answer no longer for that
  game.Seconds(4);
  EXPECT_TRUE(invitation.IsVisible()) << "a new one waits for its own answer";
  std::vector<UITextKeys> told;
  ClientGenericActions::OnClientReceiveGameMessage().Add(nullptr, [&](UITextKeys text) { told.push_back(text); });
  game.Seconds(2);
  EXPECT_FALSE(invitation.IsVisible());
  EXPECT_THAT(told, ElementsAre(UITextKeys::UI_ERROR_PARTY_INVITATION_NOT_FOUND)) << "he may have looked away";
}

TEST(UIInvitation, IsForThoseWhoAreAloneInAParty) {
  SocialWindow game("ui/social/PartyInvitation");
  auto& invitation = game.Get<UIPartyInvitation>("Window");
  KeptRequests left(Consts::LEAVE_PARTY);
  KeptRequests accepted(Consts::ACCEPT_PARTY_INVITATION);
  BeAloneInParty(game);
  invitation.SetData({.inviterName = "Ben", .inviterLevel = 12, .partyId = 8});
  invitation.Show();
  game.Frames(2);
  game.Click("Accept");
  game.Frames(2);
  ASSERT_EQ(left.asked.size(), 1u);
  EXPECT_THAT(accepted.asked, IsEmpty()) << "the server would refuse it";
  invitation.SetData({.inviterName = "Cid", .partyId = 9});  // comes meanwhile
  left.Answer();
  game.Frames(2);
  ASSERT_EQ(accepted.asked.size(), 1u);
  EXPECT_EQ(accepted.asked[0].partyId, 8);
}

TEST(UIInvitation, NamesItsKeysWhileTheyAnswerThisOne) {
  SocialWindow game("ui/social/PartyInvitation");
  auto& party = game.Get<UIPartyInvitation>("Window");
  auto& guild = *engine::Instantiate(*game.assets.Load<engine::GameObject>("ui/social/GuildInvitation"),
                                     {.parent = party.gameObject->Parent(), .worldPose = false, .active = true})
                     .GetComponent<UIGuildInvitation>();
  game.Shared<engine::Input>().cursorLocked = true;
  const auto hasKeys = [](const UIBase& question) { return question.gameObject->FindChild("Keys")->IsActive(); };
  party.Show(), guild.Show();
  game.Frames(2);
  EXPECT_TRUE(hasKeys(party));
  EXPECT_FALSE(hasKeys(guild)) << "which of the two would be answered?";
  party.Hide();
  game.Frames(2);
  EXPECT_TRUE(hasKeys(guild));

  KeptRequests declined(Consts::DECLINE_GUILD_INVITATION);
  guild.SetData({.guildId = 9, .guildName = "Wolves"});
  EXPECT_THAT(game.Texts(), Contains(testing::HasSubstr("Wolves")));
  guild.OnClickDecline();
  game.Frames(2);
  EXPECT_FALSE(guild.IsVisible());
  EXPECT_EQ(declined.asked.at(0).guildId, 9);
}
