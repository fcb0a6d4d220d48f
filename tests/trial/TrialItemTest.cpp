#include "tests/trial/TrialItem.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "tests/kit/TestApp.h"

TEST(TrialItems, AreReadFromTheirFiles) {
  TestApp app({}, {.assets = "tests/trial/assets"});
  const auto* key = app.assets.Load<TrialItem>("items/GateKey");
  ASSERT_TRUE(key);
  EXPECT_EQ(key->title, "Key of the gate");
  EXPECT_EQ(key->kind, TrialItemKind::Key);
  EXPECT_EQ(key->weight, 0.25f);
  EXPECT_EQ(key->price, 20);
  ASSERT_EQ(key->materials.size(), 2u);
  EXPECT_EQ(key->materials[0], app.assets.Load<TrialItem>("items/Iron")) << "an asset is there once";
}

TEST(TrialItems, LogMistakesAndLoadTheRest) {
  TestApp app({{"items/Sword", R"({
    "class": "TrialItem",
    "title": "Sword",
    "wieght": 3,
    "price": 2.5,
    "kind": "Weapon",
    "materials": ["items/Steel"]
  })"}});
  const engine::LogCapture log;
  const auto* sword = app.assets.Load<TrialItem>("items/Sword");
  ASSERT_TRUE(sword);
  EXPECT_EQ(sword->title, "Sword");
  EXPECT_THAT(log.Lines(),
              testing::ElementsAre(
                  "[Assets] items/Sword.json:4: TrialItem.wieght: there is no such field",
                  "[Assets] items/Sword.json:5: TrialItem.price: expected a whole number, found 2.5",
                  "[Assets] items/Sword.json:6: TrialItem.kind: expected one of Material, Food, Key, found \"Weapon\"",
                  "[Assets] items/Sword.json:7: TrialItem.materials: there is no items/Steel"));
}
