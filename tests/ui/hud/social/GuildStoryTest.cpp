// A guild of two friends in the starter game, by clicks in its windows. Rowan founds it and invites Maud. She gets a
// higher role, the guild learns a skill, and she leaves.
#include <gmock/gmock.h>

#include "core/BaseGameData.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientSocialActions.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/server/ServerGroups.h"
#include "net/social/SocialGroups.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/kit/Hand.h"
#include "tests/net/LanPlayers.h"
#include "ui/hud/social/UIInvitation.h"
#include "ui/hud/social/UISocialCharacter.h"

using namespace Kalvora;

namespace {

class TwoFriends : public LanPlayers {
 protected:
  Player& Enter(const std::string& name, StartType type) {
    Player& player = Start(name);
    EXPECT_TRUE(Enters(player, type, name, [](PlayerCharacterData& character) { character.SetGold(1000); }));
    return player;
  }
  // Opens a window in front of all others.
  GameObject& Open(Player& player, const std::string& layout) {
    return player.Run([&]() -> GameObject& {
      GameObject& screen = engine::CreateObject("Screen");
      screen.AddComponent<engine::Canvas>().order = 1000;
      return engine::Instantiate(*player.app.assets.Load<GameObject>(layout),
                                 {.parent = &screen, .worldPose = false, .active = true});
    });
  }
  // The frontmost text that reads exactly so.
  const GameObject* Find(Player& player, std::string_view words) {
    const GameObject* found = nullptr;
    player.Run([&] {
      for (const auto* text : player.app.scenes.FindAll<engine::BaseText>())
        if (text->GetText() == words) found = text->gameObject;
    });
    return found;
  }
  void Click(Player& player, std::string_view words) {
    ASSERT_TRUE(Until([&] { return Find(player, words) != nullptr; }, 3)) << "nothing says " << words;
    Seconds(0.1);
    const auto feed = [&](const auto& event) {
      player.Run([&] { player.app.Shared<engine::Input>().Feed(event); });
      Frame();
    };
    feed(engine::PointerMoved{player.Run([&] { return Hand::MiddleOf(*Find(player, words)); }), {}});
    feed(engine::PointerButton{0, true});
    feed(engine::PointerButton{0, false});
    Seconds(0.1);
  }
};

}  // namespace

TEST_F(TwoFriends, HaveAGuildFromItsFirstMemberToTheFirstWhoLeaves) {
  Player &rowan = Enter("Rowan", StartType::Host), &maud = Enter("Maud", StartType::Client);
  Open(rowan, "ui/social/Guild");
  Click(rowan, "Found a guild");
  Click(rowan, "Name");
  rowan.Run([&] { rowan.app.Shared<engine::Input>().Feed(engine::TextTyped{"Wolves"}); });
  Frame();
  Click(rowan, "Found");
  ASSERT_TRUE(Until([&] { return rowan.Me()->GuildId() > 0; }, 3));
  const auto guild = [&] {
    return rowan.Run([&] { return GameInstance::ServerGuildHandlers()->TryGetGuild(rowan.Me()->GuildId()); });
  };
  EXPECT_EQ(guild()->guildName, "Wolves");

  auto& invitation = *Open(maud, "ui/social/GuildInvitation").GetComponent<UIGuildInvitation>();
  maud.Run([&] {
    ClientGuildActions::OnNotifyGuildInvitation().Add(&invitation, [&](const GuildInvitationData& data) {
      invitation.SetData(data);
      invitation.Show();
    });
  });
  rowan.Run([&] { GameInstance::ClientGuildHandlers()->RequestSendGuildInvitation({maud.Me()->Id()}); });
  Click(maud, "Accept");
  ASSERT_TRUE(Until([&] { return guild()->CountMember() == 2; }, 3));
  EXPECT_FALSE(maud.Run([&] { return invitation.IsVisible(); }));

  Click(rowan, "Maud");
  Click(rowan, "Give a role");
  const std::string highest = guild()->roles[1].roleName, lowest = guild()->roles.back().roleName;
  Click(rowan, lowest);  // opens the list of roles
  Click(rowan, highest);
  Click(rowan, "Apply");
  EXPECT_TRUE(Until([&] { return guild()->GetMemberRole(maud.Me()->Id()) == 1; }, 3));

  rowan.Run([&] {
    guild()->skillPoint = 2;
    GameInstance::JoinedGuild()->skillPoint = 2;
  });
  const int32_t longTable = BaseGameData::MakeDataId("LongTable");
  Click(rowan, "Skills");
  Click(rowan, "The Long Table");
  Click(rowan, "Learn");
  EXPECT_TRUE(Until([&] { return rowan.Run([&] { return guild()->GetSkillLevel(longTable); }) == 1; }, 3));
  Click(rowan, "Raise the Banner");
  Click(rowan, "Learn");
  Click(rowan, "Use");
  EXPECT_TRUE(Until([&] { return rowan.Me()->Buffs().Count() == 1; }, 3));

  Open(maud, "ui/social/Guild");
  Click(maud, "Leave");
  Click(maud, "Yes");
  EXPECT_TRUE(Until([&] { return guild()->CountMember() == 1 && maud.Me()->GuildId() == 0; }, 3));
  EXPECT_TRUE(Until([&] { return Find(maud, "Found a guild") != nullptr; }, 3));

  Click(rowan, "Leave");
  EXPECT_TRUE(Find(rowan, "You lead the guild: it ends, and its gold and things are lost. Leave all the same?"));
}

TEST_F(TwoFriends, SeeInTheirPartyHowTheOtherFares) {
  Player &rowan = Enter("Rowan", StartType::Host), &maud = Enter("Maud", StartType::Client);
  GameObject &rowansStrip = Open(rowan, "ui/social/PartyStrip"), &maudsStrip = Open(maud, "ui/social/PartyStrip");
  const auto health = [](Player& player, const GameObject& strip) {  // the other's; below 0: none shown
    return player.Run([&] {
      const auto* other = strip.GetComponentInChildren<UISocialCharacter>();
      return other ? other->uiGageHp.rate : -1;
    });
  };
  Open(rowan, "ui/social/Party");
  Click(rowan, "Found a party");
  Click(rowan, "Okay");
  ASSERT_TRUE(Until([&] { return rowan.Me()->PartyId() > 0; }, 3));

  auto& invitation = *Open(maud, "ui/social/PartyInvitation").GetComponent<UIPartyInvitation>();
  maud.Run([&] {
    ClientPartyActions::OnNotifyPartyInvitation().Add(&invitation, [&](const PartyInvitationData& data) {
      invitation.SetData(data);
      invitation.Show();
    });
  });
  rowan.Run([&] { GameInstance::ClientPartyHandlers()->RequestSendPartyInvitation({maud.Me()->Id()}); });
  Click(maud, "Accept");
  EXPECT_TRUE(Until([&] { return health(rowan, rowansStrip) > 0.9f && health(maud, maudsStrip) > 0.9f; }, 5));
  Hero& served = *rowan.manager->Find<Hero>(maud.Me()->ObjectId());
  rowan.Run([&] { served.SetCurrentHp(served.CurrentHp() / 3); });
  EXPECT_TRUE(Until([&] { return health(rowan, rowansStrip) < 0.7f; }, 5));
  rowan.Run([&] {
    rowansStrip.GetComponentInChildren<engine::Button>()->Click();
    EXPECT_EQ(BasePlayerCharacterController::Singleton()->SelectedEntity(), &served) << "and heal him, unclicked";
  });

  Click(rowan, "Maud");
  Click(rowan, "Remove");
  Click(rowan, "Yes");
  EXPECT_TRUE(Until([&] { return health(rowan, rowansStrip) < 0 && health(maud, maudsStrip) < 0; }, 5));
}
