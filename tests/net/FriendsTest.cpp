// Friends who play some evenings together. Whatever guards a game against strangers, none of this gets harder.
#include "gamedata/EquipmentItems.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientSocialActions.h"
#include "net/manager/NetworkSetting.h"
#include "net/messages/GameMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/server/ServerUsers.h"
#include "tests/net/LanPlayers.h"
#include "ui/framework/UIMessageDialog.h"
#include "ui/framework/UISceneGlobal.h"

using namespace Kalvora;

namespace {

class Friends : public LanPlayers {
 protected:
  Player& StartAt(const std::string& home, const std::string& name) {
    Player& player = Start(name);
    player.home = home;
    return player;
  }
  bool Joins(Player& player, const std::string& name) {
    Play(player, StartType::Client, name);
    Until([&] { return player.Me() || !player.manager->IsClient(); });
    return player.Me() != nullptr;
  }
  void Leaves(Player& player) {
    player.Run([&] { player.manager->StopHost(); });
    Seconds(0.3);
  }
  void Hosts(Player& player, int32_t port) {
    for (const auto& each : players) each->Run([&] { GameInstance::Singleton()->networkSetting->networkPort = port; });
    Play(player, StartType::Host, "Rowan");
    ASSERT_TRUE(Until([&] { return player.Me() != nullptr; }));
  }
  static std::string Reads(Player& player) {
    return player.Run([] { return UISceneGlobal::Singleton()->uiMessageDialog->Description(); });
  }
  // How many she has of what nobody sells, makes or finds here.
  static int Keepsakes(Player& player) {
    return player.Run([&] {
      const auto isOne = [](const CharacterItemPtr& item) {
        return item->dataId == BaseGameData::MakeDataId("Keepsake");
      };
      return static_cast<int>(std::ranges::count_if(player.Me()->NonEquipItems(), isOne));
    });
  }
  static void KnowKeepsakes(Player& player) {
    player.Run([] { GameInstance::AddItems({&engine::App::Current().assets.Create<JunkItem>("Keepsake")}); });
  }
};

}  // namespace

TEST_F(Friends, PlaySomeEveningsTogether) {
  constexpr const char* MILL = "the old mill";  // where four of them live
  Player& rowan = Start("Rowan");
  KnowKeepsakes(rowan);  // by an add-on that nobody else has
  std::map<std::string, Player*> household;
  for (const char* name : {"Maud", "Tom", "Ida", "Ada"}) household[name] = &StartAt(MILL, name);
  Player &maud = *household["Maud"], &tom = *household["Tom"], &ida = *household["Ida"], &odo = Start("Odo");

  // ---- the game is full, and whoever plays stays
  Hosts(rowan, 6001);
  for (const auto& [name, player] : household) EXPECT_TRUE(Joins(*player, name)) << name;
  EXPECT_FALSE(Joins(odo, "Odo"));
  EXPECT_EQ(Reads(odo), "All places are taken.");
  for (const auto& [name, player] : household) EXPECT_TRUE(player->Me()) << name;

  // ---- whom the host kicks stays out for ten minutes; the others of her house don't
  rowan.Run([] { GameInstance::ClientChatHandlers()->SendChatMessage({.message = "/kick Ida"}); });
  ASSERT_TRUE(Until([&] { return !ida.Me(); }, 5));
  EXPECT_TRUE(Reads(ida).starts_with("You were sent out of this game.")) << Reads(ida);
  EXPECT_FALSE(Joins(ida, "Ida"));
  EXPECT_FALSE(Joins(ida, "Idalia")) << "a new hero";
  EXPECT_TRUE(Reads(ida).starts_with("Somebody who plays from where you are")) << Reads(ida);
  Leaves(tom);
  EXPECT_TRUE(Joins(tom, "Tom"));
  EXPECT_TRUE(maud.Me() && Joins(odo, "Odo"));
  Leaves(odo);
  rowan.app.time.realTime += 600;
  EXPECT_TRUE(Joins(ida, "Ida"));

  // ---- Tom is making tea, and misses four invitations; the fifth arrives
  int invitations = 0;
  tom.Run([&] {
    ClientPartyActions::OnNotifyPartyInvitation().Add(nullptr, [&](const PartyInvitationData&) { ++invitations; });
  });
  maud.Run([] { (void)GameInstance::ClientPartyHandlers()->RequestCreateParty.Ask({}); });
  for (int i = 0; i < 5; ++i) {
    Seconds(1);
    maud.Run(
        [] { (void)GameInstance::ClientPartyHandlers()->RequestSendPartyInvitation.Ask({.inviteeId = ids["Tom"]}); });
  }
  EXPECT_TRUE(Until([&] { return invitations == 5; }, 2)) << invitations;

  // ---- what somebody wins is hers, also where her own program doesn't know it
  rowan.Run([&] {
    Hero& her = *GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(ids["Maud"]);
    EXPECT_TRUE(
        CharacterDataExtension::IncreaseItems(her, CharacterItem::Create(BaseGameData::MakeDataId("Keepsake"))));
  });
  ASSERT_TRUE(Until([&] { return Keepsakes(maud) == 1; }, 2));
  Leaves(maud);
  Play(maud, StartType::SinglePlayer, "Maud");
  ASSERT_TRUE(Until([&] { return maud.Me() != nullptr; }));
  EXPECT_EQ(Keepsakes(maud), 1);
  Seconds(2.5);  // she saves

  // ---- another evening, on another machine; Tom begins anew under his old name
  for (const auto& player : players) Leaves(*player);
  rowan.Run([] { SaveFiles().Flush(); });
  std::filesystem::copy(folder.path / "Rowan", folder.path / "Rowan's laptop",
                        std::filesystem::copy_options::recursive);
  Player& laptop = Start("Rowan's laptop");
  KnowKeepsakes(laptop);
  Hosts(laptop, 6002);
  tom.Run([] { PlayerCharacterDataExtension::DeletePersistentCharacterData(ids["Tom"]); });
  for (Player* each : {&maud, &tom}) EXPECT_TRUE(Joins(*each, each == &maud ? "Maud" : "Tom"));
  EXPECT_EQ(tom.Me()->CharacterName(), "Tom");
  EXPECT_EQ(Keepsakes(maud), 1);
  EXPECT_EQ(laptop.Run([] { return GameInstance::ServerUserHandlers()->GetPlayerCharacters().size(); }), 3u);
}
