// The row of pets and summoned creatures.
#include "ui/items/UICharacterSummons.h"

#include <gmock/gmock.h>

#include "tests/kit/HeroWindow.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

struct Companions : HeroWindow {
  Companions() : HeroWindow("ui/items/Summons") { GameInstance::AddSkills({&song}); }
  void Call(uint32_t objectId, SummonType type, int32_t dataId, float seconds = 0) {
    const CharacterSummonPtr summon = CharacterSummon::Create(type, dataId);
    summon->objectId = objectId;
    summon->summonRemainsDuration = seconds;
    hero.Summons().Add(summon);
  }
  std::vector<std::string> Shown() {  // their object ids and numbers
    Frames(2);
    std::vector<std::string> names;
    for (const auto* entry : list.uiContainer->GetComponentsInChildren<UICharacterSummon>())
      names.push_back(engine::Str(entry->CharacterSummon()->objectId, " x", entry->uiTextStack->GetText()));
    return names;
  }

  Skill& song = Make<Skill>("Song");
  UICharacterSummons& list = Get<UICharacterSummons>("Window");
};

}  // namespace

TEST(UICharacterSummons, StackByTheirSkillBehindThePets) {
  Companions row;
  row.Open();
  row.Call(1, SummonType::Skill, row.spark.DataId(), 20);
  row.Call(2, SummonType::PetItem, row.bell.DataId());
  row.Call(3, SummonType::Skill, row.song.DataId(), 9);
  row.Call(4, SummonType::Skill, row.spark.DataId(), 20);
  row.Call(5, SummonType::PetItem, row.bell.DataId());
  row.Call(6, SummonType::Skill, row.spark.DataId(), 20);
  EXPECT_THAT(row.Shown(), ElementsAre("5 x1", "2 x1", "1 x3", "3 x1"));

  auto& chosen = *row.list.uiDialog;
  row.Click("9");
  EXPECT_EQ(chosen.CharacterSummon()->objectId, 3u);
  EXPECT_THAT(row.Texts(), testing::Contains("Song"));
  row.hero.Summons().RemoveAt(4);
  EXPECT_THAT(row.Shown(), ElementsAre("2 x1", "1 x3", "3 x1"));
  EXPECT_TRUE(chosen.IsVisible());
  EXPECT_EQ(chosen.CharacterSummon()->objectId, 3u);
  row.hero.Summons().RemoveAt(2);
  EXPECT_THAT(row.Shown(), ElementsAre("2 x1", "1 x3"));
  EXPECT_FALSE(chosen.IsVisible());
}

TEST(UICharacterSummons, PetsCanBeSentAway) {
  Companions row;
  row.Call(1, SummonType::Skill, row.spark.DataId(), 20);
  row.Call(2, SummonType::PetItem, row.bell.DataId());
  row.Call(3, SummonType::Custom, 7);
  row.Open();
  for (auto* entry : row.list.uiContainer->GetComponentsInChildren<UICharacterSummon>()) entry->OnClickUnSummon();
  row.Frames(2);
  EXPECT_THAT(row.Shown(), ElementsAre("1 x1"));
}
