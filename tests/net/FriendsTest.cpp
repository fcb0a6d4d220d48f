// Friends play together for some evenings. No guard against strangers may get in their way.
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
    ASSERT_TRUE(Enters(player, StartType::Host, "Rowan"));
  }
  static std::string Reads(Player& player) {
    return player.Run([] { return UISceneGlobal::Singleton()->uiMessageDialog->Description(); });
  }
  // How many keepsakes this player has. Nobody sells, makes or finds those in the starter game.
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
  constexpr const char* MILL = "the old mill";  // four players share this address
  Player& rowan = Start("Rowan");
  KnowKeepsakes(rowan);  // only the host's game has this item, by an add-on
  std::map<std::string, Player*> household;
  for (const char* name : {"Maud", "Tom", "Ida", "Ada"}) household[name] = &StartAt(MILL, name);
  Player &maud = *household["Maud"], &tom = *household["Tom"], &ida = *household["Ida"], &odo = Start("Odo");

  // ---- the game is full: a newcomer reads so, and no player loses the slot
  Hosts(rowan, 6001);
  for (const auto& [name, player] : household) EXPECT_TRUE(Joins(*player, name)) << name;
  EXPECT_FALSE(Joins(odo, "Odo"));
  EXPECT_EQ(Reads(odo), "All places are taken.");
  for (const auto& [name, player] : household) EXPECT_TRUE(player->Me()) << name;

  // ---- who was kicked stays out for ten minutes, but others at the same address may join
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

  // ---- the fifth invitation still arrives, after four without an answer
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

  // ---- a guest keeps an item that her own program doesn't know
  rowan.Run([&] {
    Hero& her = *GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(ids["Maud"]);
    EXPECT_TRUE(
        CharacterDataExtension::IncreaseItems(her, CharacterItem::Create(BaseGameData::MakeDataId("Keepsake"))));
  });
  ASSERT_TRUE(Until([&] { return Keepsakes(maud) == 1; }, 2));
  Leaves(maud);
  ASSERT_TRUE(Enters(maud, StartType::SinglePlayer, "Maud"));
  EXPECT_EQ(Keepsakes(maud), 1);
  Seconds(2.5);  // until her program has saved

  // ---- the host goes on with copied files on another machine; Tom has deleted the hero and made one of the same name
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
