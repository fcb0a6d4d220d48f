// The games that are heard on the local network: what anybody may send there, and which one stays selected.
#include "ui/hud/UILanConnection.h"

#include <gmock/gmock.h>

#include "engine/base/Signatures.h"
#include "inventory/CharacterSaveFiles.h"
#include "tests/kit/GameWindow.h"
#include "tests/kit/HomeScreen.h"

using namespace Kalvora;
using testing::Contains;
using testing::IsSupersetOf;

namespace {
struct JoinWindow : GameWindow {
  JoinWindow() : GameWindow("ui/home/Join") { Open(); }
  UILanConnection& panel = Get<UILanConnection>("Window");
};
}  // namespace

static std::string Said(std::string id, std::string name, int16_t level = 1) {
  return DiscoveryData{std::move(id), std::move(name), level}.Write();
}

TEST(UILanConnection, KeepsEachHostOnceAndTheOneThatWasPicked) {
  JoinWindow window;
  UILanConnection& panel = window.panel;
  EXPECT_FALSE(panel.GetSelectedRemoteEndPoint());
  EXPECT_EQ(panel.NetworkAddress(), "127.0.0.1");

  for (const std::string& noise : {std::string(), Said("", "Nobody"), Said("long", std::string(500, 'x')),
                                   std::string("{"), std::string("[]"), std::string(R"({"id": 3})")})
    panel.OnReceivedBroadcast({"10.0.0.66", 1}, noise);
  EXPECT_THAT(window.Texts(), Contains("Listening for games on your network ..."));

  engine::App::Current().preferences.SetText("KNOWN_HOST_b", "his key");
  panel.OnReceivedBroadcast({"10.0.0.1", 1}, Said("a", "Ann", 3));
  EXPECT_EQ(panel.GetSelectedRemoteEndPoint()->address, "10.0.0.1") << "the first one is selected by itself";
  panel.OnReceivedBroadcast({"10.0.0.2", 1}, Said("b", "<size=99>Bob</size>"));
  EXPECT_EQ(panel.GetSelectedRemoteEndPoint()->address, "10.0.0.2") << "or else somebody whose guest one has been";
  window.Frame();
  EXPECT_THAT(window.Texts(), IsSupersetOf({"Never been there", "Been there"}));
  window.Click(engine::PlainText("<size=99>Bob</size>"));
  panel.OnReceivedBroadcast({"10.0.0.3", 1}, Said("a", "Anna", 4));
  EXPECT_EQ(panel.GetSelectedRemoteEndPoint()->address, "10.0.0.2") << "whoever speaks, what was picked stays";
  EXPECT_THAT(window.Texts(), IsSupersetOf({"Anna", "Lv: 4"}));
  EXPECT_THAT(window.Texts(), testing::Not(Contains("Ann")));

  for (int i = 0; i < 300; ++i) panel.OnReceivedBroadcast({"10.0.0.4", 1}, Said(engine::Str("flood", i), "Flood"));
  const UIList& list = *panel.gameObject->GetComponent<UIList>();
  EXPECT_EQ(list.ListCount(), 6) << "one machine can't hide all others";
  for (int i = 0; i < 200; ++i)
    panel.OnReceivedBroadcast({engine::Str("10.0.1.", i), 1}, Said(engine::Str("many", i), "Many"));
  const int32_t full = list.ListCount();
  panel.OnReceivedBroadcast({"10.0.0.5", 1}, Said("stranger", "Sly"));
  EXPECT_EQ(list.ListCount(), full);
  engine::App::Current().preferences.SetText("KNOWN_HOST_c", "her key");
  panel.OnReceivedBroadcast({"10.0.0.5", 1}, Said("c", "Cleo"));
  EXPECT_EQ(list.ListCount(), full + 1) << "nor many a friend";
}

// Hears somebody called Rowan at each of these addresses, and asks there in vain for him. Answers where.
static std::string AskForRowan(HomeScreen& game, const std::vector<std::string>& heardAt) {
  return game.Run([&] {
    auto& panel = game.Get<UILanConnection>();
    for (const std::string& address : heardAt) panel.OnReceivedBroadcast({address, 1}, Said("rowan", "Rowan"));
    DadEzuNetworkManager& network = *DadEzuNetworkManager::Singleton();
    network.hostId = panel.SelectedHostId();
    network.StartClient(panel.GetSelectedRemoteEndPoint()->address, 1);
    game.Frame();
    network.StopClient();
    game.Frame();
    return network.networkAddress;
  });
}

// He shouts four times as often as the friend, whose game was full when she came.
TEST(UILanConnection, WhoShoutsAFriendsNameHidesHimOnceAtMost) {
  const TestFolder folder;
  HomeScreen game(folder.path);
  game.Click("Join a friend");
  const std::vector<std::string> heardAt{"10.0.0.1", "10.0.0.66", "10.0.0.66", "10.0.0.66", "10.0.0.66"};
  std::string last = AskForRowan(game, heardAt);
  for (int times = 0; times < 4; ++times) {
    const std::string next = AskForRowan(game, heardAt);
    EXPECT_NE(next, last);
    last = next;
  }
}

// Who passes on what is said there could shut her out whenever he likes, and her program would remember his address.
TEST(UILanConnection, NobodyLeadsToAFriendThroughHisOwnMachine) {
  JoinWindow window;
  UILanConnection& panel = window.panel;
  const std::string secret = engine::NewSecret(),
                    id = PlayerCharacterDataExtension::CharacterIdOf(engine::PublicKeyOf(secret));
  DiscoveryData rowan{id, "Rowan", 1};
  rowan.Sign("192.168.1.5 10.0.0.1", secret);
  DiscoveryData forged = rowan;
  forged.Sign("10.0.0.66", engine::NewSecret());
  engine::App::Current().preferences.SetText("PLACE_OF_HOST_" + id, "10.0.0.66");
  for (const std::string& said : {rowan.Write(), forged.Write(), Said(id, "Rowan")}) {
    panel.OnReceivedBroadcast({"10.0.0.66", 1}, said);
    panel.OnReceivedBroadcast({"10.0.0.1", 1}, rowan.Write());
    panel.OnReceivedBroadcast({"10.0.0.66", 1}, said);
    EXPECT_EQ(panel.GetSelectedRemoteEndPoint()->address, "10.0.0.1");
  }
}

// Of an old character nobody can tell whose key it is, but for those who have been there.
TEST(UILanConnection, NobodyLeadsToAnOldFriendThroughHisOwnMachine) {
  JoinWindow window;
  UILanConnection& panel = window.panel;
  const std::string secret = engine::NewSecret();
  engine::App::Current().preferences.SetText("KNOWN_HOST_rowan", engine::PublicKeyOf(secret));
  DiscoveryData rowan{"rowan", "Rowan", 1};
  rowan.Sign("10.0.0.1", secret);
  DiscoveryData forged = rowan;
  forged.Sign("10.0.0.66", engine::NewSecret());
  for (const std::string& said : {rowan.Write(), forged.Write()}) {
    panel.OnReceivedBroadcast({"10.0.0.1", 1}, rowan.Write());
    panel.OnReceivedBroadcast({"10.0.0.66", 1}, said);
    EXPECT_EQ(panel.GetSelectedRemoteEndPoint()->address, "10.0.0.1");
  }
}

// She had never been at Rowan's when she was in a stranger's game, who called himself by Rowan's id.
TEST(UILanConnection, AStrangerWhoseGuestOneWasDoesntHideAFriend) {
  JoinWindow window;
  UILanConnection& panel = window.panel;
  const std::string secret = engine::NewSecret(), strangers = engine::NewSecret(),
                    id = PlayerCharacterDataExtension::CharacterIdOf(engine::PublicKeyOf(secret));
  engine::App::Current().preferences.SetText("KNOWN_HOST_" + id, engine::PublicKeyOf(strangers));
  DiscoveryData rowan{id, "Rowan", 1};
  rowan.Sign("10.0.0.1", secret);
  engine::Time& time = engine::App::Current().time;
  time.SetUnixMilliseconds(time.UnixMilliseconds() + 60'000);
  DiscoveryData stranger{id, "Come in", 1};
  stranger.Sign("10.0.0.66", strangers);
  for (int times = 0; times < 2; ++times) {
    panel.OnReceivedBroadcast({"10.0.0.66", 1}, stranger.Write());
    panel.OnReceivedBroadcast({"10.0.0.1", 1}, rowan.Write());
    panel.OnReceivedBroadcast({"10.0.0.66", 1}, stranger.Write());
    EXPECT_EQ(panel.GetSelectedRemoteEndPoint()->address, "10.0.0.1");
  }
}

// His laptop has slept and got another address, and somebody took the old one, for which he had signed.
TEST(UILanConnection, NobodyLeadsToAFriendFromWhereHeWasBefore) {
  JoinWindow window;
  UILanConnection& panel = window.panel;
  const std::string secret = engine::NewSecret();
  DiscoveryData before{PlayerCharacterDataExtension::CharacterIdOf(engine::PublicKeyOf(secret)), "Rowan", 1};
  before.Sign("10.0.0.1", secret);
  engine::Time& time = engine::App::Current().time;
  time.SetUnixMilliseconds(time.UnixMilliseconds() + 60'000);
  DiscoveryData now = before;
  now.Sign("10.0.0.2", secret);
  for (int times = 0; times < 3; ++times) {
    panel.OnReceivedBroadcast({"10.0.0.1", 1}, before.Write());
    panel.OnReceivedBroadcast({"10.0.0.2", 1}, now.Write());
    panel.OnReceivedBroadcast({"10.0.0.1", 1}, before.Write());
    EXPECT_EQ(panel.GetSelectedRemoteEndPoint()->address, "10.0.0.2");
  }
}

TEST(UILanConnection, WhoShoutsAFriendsNameFromEverywhereDoesntHideWhereHeWasBefore) {
  const TestFolder folder;
  HomeScreen game(folder.path);
  game.Run([] { engine::App::Current().preferences.SetText("PLACE_OF_HOST_rowan", "10.0.0.7"); });
  game.Click("Join a friend");
  std::vector<std::string> everywhere;
  for (int i = 1; i < 255; ++i) everywhere.push_back(engine::Str("10.0.0.", i));
  for (int times = 0; times < 3; ++times) {
    EXPECT_EQ(AskForRowan(game, everywhere), "10.0.0.7");
    EXPECT_NE(AskForRowan(game, everywhere), "10.0.0.7") << "he may have moved";
  }
}
