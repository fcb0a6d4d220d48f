#include "tests/trial/TrialBag.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "tests/kit/TestApp.h"

using Content = std::vector<std::pair<std::string, int>>;  // titles and amounts

struct TrialBags : testing::Test {
  TestApp app{{}, {.assets = "tests/trial/assets"}};
  TrialItem& iron = *app.assets.Load<TrialItem>("items/Iron");
  TrialBag& bag = Instantiate(*app.assets.Load<TrialBag>("characters/Smith"));
  TrialBag& chest = engine::CreateObject("Chest").AddComponent<TrialBag>();

  static Content ContentOf(const TrialBag& bag) {
    Content content;
    for (const auto& stack : bag.stacks) content.emplace_back(stack->item->title, stack->amount);
    return content;
  }
};

TEST_F(TrialBags, BeginWithWhatTheirFileSays) {
  EXPECT_EQ(ContentOf(bag), (Content{{"Iron", 10}, {"Iron", 2}, {"Key of the gate", 1}}));
  EXPECT_EQ(bag.Weight(), 12 * 1.5f + 0.25f);
}

TEST_F(TrialBags, FillTheirStacksBeforeTheyBeginNewOnes) {
  const TrialStackPtr held = bag.stacks[1];
  int told = 0;
  bag.stacks.onChanged.Add(&bag, [&] { ++told; });
  bag.Add(iron, 9);
  EXPECT_EQ(ContentOf(bag), (Content{{"Iron", 10}, {"Iron", 10}, {"Key of the gate", 1}, {"Iron", 1}}));
  EXPECT_EQ(held->amount, 10);
  EXPECT_EQ(told, 2) << "one stack filled, one new";
}

TEST_F(TrialBags, AreTheSameAfterASave) {
  const auto read = engine::ReadSaveRecords(engine::WriteSaveRecords(*bag.Save()));
  ASSERT_TRUE(read) << read.error();
  EXPECT_TRUE(chest.Load(**read));
  EXPECT_EQ(ContentOf(chest), ContentOf(bag));
  EXPECT_FALSE(chest.Load(engine::SaveRecord("SomethingElse")));
  EXPECT_EQ(ContentOf(chest), ContentOf(bag));
}

TEST_F(TrialBags, AreTheSameAfterAMessage) {
  engine::ByteWriter writer;
  bag.Serialize(writer);
  engine::ByteReader cut(writer.Bytes().first(writer.Size() - 1));
  chest.Deserialize(cut);
  EXPECT_TRUE(cut.Failed());
  EXPECT_TRUE(chest.stacks.Empty());
  engine::ByteReader whole(writer.Bytes());
  chest.Deserialize(whole);
  EXPECT_EQ(ContentOf(chest), ContentOf(bag));
}

TEST(TrialBagFiles, LogMistakesAndLoadTheRest) {
  TestApp app({{"items/Iron", R"({ "class": "TrialItem" })"}, {"characters/Smith", R"({
    "TrialBag": {
      "size": 5,
      "maxStack": "ten",
      "startItems": [
        { "item": "items/Steel", "amount": 1 },
        { "item": "items/Iron", "amount": 2 }
      ]
    }
  })"}});
  const engine::LogCapture log;
  const TrialBag& bag = Instantiate(*app.assets.Load<TrialBag>("characters/Smith"));
  EXPECT_EQ(bag.stacks.Count(), 1);
  EXPECT_THAT(log.Lines(),
              testing::ElementsAre(
                  "[Assets] characters/Smith.json:3: TrialBag.size: there is no such field",
                  "[Assets] characters/Smith.json:4: TrialBag.maxStack: expected a whole number, found \"ten\"",
                  "[Assets] characters/Smith.json:6: TrialBag.startItems: there is no items/Steel"));
}
