// The list of games on the local network, to which anybody can send anything. The selected one must stay selected.
#include "ui/hud/UILanConnection.h"

#include <gmock/gmock.h>

#include "tests/kit/GameWindow.h"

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
  EXPECT_THAT(window.Texts(), Contains("Listening for games on your network ... One of you has to host one."));

  panel.OnReceivedBroadcast({"10.0.0.1", 1}, Said("a", "Ann", 3));
  EXPECT_EQ(panel.GetSelectedRemoteEndPoint()->address, "10.0.0.1") << "the first one is selected by itself";
  panel.OnReceivedBroadcast({"10.0.0.2", 1}, Said("b", "<size=99>Bob</size>"));
  window.Frame();
  window.Click(engine::PlainText("<size=99>Bob</size>"));
  panel.OnReceivedBroadcast({"10.0.0.3", 1}, Said("a", "Anna", 4));
  EXPECT_EQ(panel.GetSelectedRemoteEndPoint()->address, "10.0.0.2") << "whoever speaks, what was picked stays";
  EXPECT_THAT(window.Texts(), IsSupersetOf({"Anna", "Lv: 4"}));
  EXPECT_THAT(window.Texts(), testing::Not(Contains("Ann")));
  window.Frame();
  window.Click("Anna");
  EXPECT_EQ(panel.GetSelectedRemoteEndPoint()->address, "10.0.0.3") << "she hosts from another machine now";

  for (int i = 0; i < 300; ++i) panel.OnReceivedBroadcast({"10.0.0.4", 1}, Said(engine::Str("flood", i), "Flood"));
  EXPECT_LE(panel.gameObject->GetComponent<UIList>()->ListCount(), 100);
}
