#include "core/GenericUtils.h"

#include "engine/physics/Colliders3D.h"
#include "engine/ui/InputField.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

// Saved games and other programs refer to game data by these numbers, so they must never change.
TEST(GenericUtils, HashesIdsInTwoLanes) {
  EXPECT_EQ(GenericUtils::GenerateHashId(""), 0);
  EXPECT_EQ(GenericUtils::GenerateHashId("a"), 372029373);
  EXPECT_EQ(GenericUtils::GenerateHashId("ab"), 1093630535);
  EXPECT_EQ(GenericUtils::GenerateHashId("abc"), 1099313834);
  EXPECT_EQ(GenericUtils::GenerateHashId(std::string_view("a\0b", 3)), 372029373);
}

// Names must not contain letters that are invisible, or look like others.
TEST(GenericUtils, ReadableNamesHideNothing) {
  for (const char* name :
       {"José", "Lady Ada", "Иван", "山田　太郎", "نوشین‌زاده", "\U0001F469\u200D\u2764\uFE0F"})
    EXPECT_TRUE(GenericUtils::IsReadable(name)) << name;
  for (const char* name :
       {"Jose\u0301", "Ada\u00AD", "Ada\u200D", "Lady\u00A0Ada", "Ada\u3000", "Ada\uFE0F", "Ada \u03A2",
        "Ada\U000E0041", "Ada\U0001D173", "\U0001D5A0\U0001D5BD\U0001D5BA", "\u202EadA", "\uFDFD"})
    EXPECT_FALSE(GenericUtils::IsReadable(name)) << name;
}

TEST(GenericUtils, DatesAsPeopleSayThem) {
  TestGame game;
  constexpr int64_t DAY = 86400;
  const struct {
    int64_t secondsAgo;
    const char* expected;
  } cases[] = {{59, "now"},
               {60, "a minute"},
               {120, "2 minutes"},
               {3599, "59 minutes"},
               {3600, "an hour"},
               {7200, "2 hours"},
               {DAY, "yesterday"},
               {6 * DAY, "6 days"},
               {7 * DAY, "1 weeks"},
               {8 * DAY, "2 weeks"},
               {29 * DAY, "5 weeks"},
               {30 * DAY, "1 months"},
               {359 * DAY, "11 months"},
               {-60, "now"},
               {-DAY, "Unknow"}};
  const GenericUtils::PrettyDateTexts texts{"now",       "a minute", "an hour",   "yesterday", "{0} minutes",
                                            "{0} hours", "{0} days", "{0} weeks", "{0} months"};
  for (const auto& [secondsAgo, expected] : cases)
    EXPECT_EQ(GenericUtils::GetPrettyDate(game.time.UnixSeconds() - secondsAgo, texts), expected) << secondsAgo;
}

TEST(GenericUtils, TypingSteersNothing) {
  TestGame game;
  auto& field = engine::CreateObject("Field").AddComponent<engine::InputField>();
  EXPECT_FALSE(GenericUtils::IsFocusInputField());
  field.Focus();
  EXPECT_TRUE(GenericUtils::IsFocusInputField());
  field.Unfocus();
  EXPECT_FALSE(GenericUtils::IsFocusInputField());
}

TEST(GenericUtils, RemovesPartsAndWhatHasThem) {
  TestGame game;
  engine::GameObject& house = engine::CreateObject("House");
  engine::GameObject& room = engine::CreateObject("Room", &house);
  engine::GameObject& cupboard = engine::CreateObject("Cupboard", &room);
  for (engine::GameObject* each : {&house, &room, &room, &cupboard}) each->AddComponent<engine::BoxCollider>();
  const auto left = [&] { return house.GetComponentsInChildren<engine::Collider>(true).size(); };
  cupboard.SetActive(false);
  GenericUtils::RemoveComponentsInChildren<engine::Collider>(room, false);
  EXPECT_EQ(left(), 2u) << "the cupboard is put away";
  GenericUtils::RemoveComponentsInParent<engine::Collider>(room, false);
  EXPECT_EQ(left(), 1u);
  for (int i = 0; i < 2; ++i) room.AddComponent<engine::BoxCollider>();
  GenericUtils::RemoveObjectsByComponentInChildren<engine::Collider>(house, true);
  EXPECT_EQ(house.ChildCount(), 0);
}

TEST(GameInstance, MasksOfTheDefaultLayers) {
  const TestGame game;
  EXPECT_EQ(game.instance.GetTargetLayerMask(), -2071);
  EXPECT_EQ(game.instance.GetDamageableLayerMask(), 24832);
  EXPECT_EQ(game.instance.GetBuildLayerMask(), -17175);
  EXPECT_EQ(game.instance.GetItemDropGroundDetectionLayerMask(), -2839);
  EXPECT_EQ(game.instance.GetHarvestableSpawnGroundDetectionLayerMask(), -27415);
  EXPECT_EQ(game.instance.GetAreaSkillGroundDetectionLayerMask(), -19223);
}
