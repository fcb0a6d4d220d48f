#include "tests/trial/TrialDoor.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "tests/kit/TestApp.h"

using engine::Vector3;

// The gate's file connects its event `opened` to Ring.
class TrialBell : public engine::Described<TrialBell, engine::Component> {
 public:
  static void Describe(engine::ClassBuilder<TrialBell>& bell) { bell.Methods<&TrialBell::Ring>(); }
  void Ring() { ++rung; }
  int rung = 0;
};
static const engine::Register<TrialBell> registered;

struct TrialDoors : testing::Test {
  TestApp app{{}, {.assets = "tests/trial/assets"}};
  const TrialItem* key = app.assets.Load<TrialItem>("items/GateKey");
  TrialDoor& door = Instantiate(*app.assets.Load<TrialDoor>("props/Gate"), {.position = Vector3{0, 0, 4}});
};

TEST_F(TrialDoors, RingWhenOpenedAndShutByThemselves) {
  EXPECT_TRUE(door.Open());
  EXPECT_EQ(door.gameObject->GetComponentInChildren<TrialBell>()->rung, 1);
  app.Seconds(4.9);
  EXPECT_TRUE(door.IsOpen());
  app.Seconds(0.2);
  EXPECT_FALSE(door.IsOpen());
}

TEST_F(TrialDoors, StayOpenTheirWholeTimeWhenOpenedAgain) {
  door.Open();
  app.Seconds(3);
  door.Shut();
  door.Open();
  app.Seconds(3);
  EXPECT_TRUE(door.IsOpen());
}

TEST_F(TrialDoors, OpenOnlyWithTheirKeyWhileLocked) {
  const auto* iron = app.assets.Load<TrialItem>("items/Iron");
  EXPECT_FALSE(door.Lock(iron));
  EXPECT_TRUE(door.Lock(key));
  EXPECT_FALSE(door.Open());
  EXPECT_FALSE(door.Open(iron));
  EXPECT_TRUE(door.Open(key));
  EXPECT_FALSE(door.Lock(key)) << "it is open";
}

TEST_F(TrialDoors, SwingTheirHandleAroundTheHinge) {
  const Vector3 visitor{1, 1, 5};
  EXPECT_EQ(door.handle->transform.Position(), Vector3(1, 1, 4));
  EXPECT_TRUE(door.IsInReach(visitor));
  door.Open();
  EXPECT_LT(Distance(door.handle->transform.Position(), Vector3(0, 1, 3)), 0.001f);
  EXPECT_FALSE(door.IsInReach(visitor));
}

TEST(TrialDoorFiles, LogMistakesAndLoadTheRest) {
  TestApp app({{"props/Gate", R"({
    "TrialDoor": {
      "secondsOpen": 2,
      "colour": "red",
      "key": "items/LostKey",
      "handle": "#Knob",
      "opened": "#Handle.Turn"
    },
    "children": [{ "name": "Handle" }]
  })"}});
  const engine::LogCapture log;
  const auto* door = app.assets.Load<TrialDoor>("props/Gate");
  ASSERT_TRUE(door);
  EXPECT_EQ(door->secondsOpen, 2);
  EXPECT_THAT(log.Lines(), testing::ElementsAre(
                               "[Assets] props/Gate.json:4: TrialDoor.colour: there is no such field",
                               "[Assets] props/Gate.json:5: TrialDoor.key: there is no items/LostKey",
                               "[Assets] props/Gate.json:6: TrialDoor.handle: there is no #Knob",
                               "[Assets] props/Gate.json:7: TrialDoor.opened: nothing on Handle has a method Turn"));
}
