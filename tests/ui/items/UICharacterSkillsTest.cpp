// The skill window: its list, the details of a skill, and how skills are learned.
#include "ui/items/UICharacterSkills.h"

#include <gmock/gmock.h>

#include "gamedata/Attributes.h"
#include "gamedata/PlayerCharacter.h"
#include "net/messages/CharacterMessages.h"
#include "tests/kit/HeroWindow.h"
#include "ui/items/UISkillRequirement.h"

using namespace Kalvora;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

struct Book : HeroWindow {
  Book() : HeroWindow("ui/items/Skills") {
    spark.maxLevel = 3;
    spark.defaultDescription = "Strikes like lightning.";
    spark.skillAttackType = Skill::SkillAttackType::Normal;
    spark.damageAmount.amount.baseAmount = {10, 20};
    spark.isDebuff = true;
    spark.debuff.duration.baseAmount = 6;
    spark.consumeMp.baseAmount = 9;
    spark.coolDownDuration.baseAmount = 10;
    spark.requirement.characterLevel = {.baseAmount = 1, .amountIncreaseEachLevel = 1000};
    ward.maxLevel = 0;  // has no highest level
    ward.category = " Defence";
    mage.skillLevels = {{&ward, 0}, {&spark, 1}};
    hood.increaseSkillLevels = {{&spark, 2}, {&lent, 1}};
    GameInstance::AddCharacters({&mage});
    GameInstance::AddSkills({&ward, &found, &lent});
    hero.SetDataId(mage.DataId());
    hero.SetLevel(1);
    hero.SetSkillPoint(1);
    hero.Skills().Add(CharacterSkill::Create(found, 2));
    hero.Skills().Add(CharacterSkill::Create(ward, 0));
  }
  std::vector<std::string> Listed() {  // with shown level, learned level and index in the hero's list
    Frame();
    std::vector<std::string> names;
    for (const auto* entry : list.uiContainer->GetComponentsInChildren<UICharacterSkill>())
      names.push_back(engine::Str(entry->Skill()->Id(), " ", entry->Level(), " ", entry->CharacterSkill()->level, " ",
                                  entry->IndexOfData()));
    return names;
  }
  std::string Explained() {
    Frame();
    return list.uiDialog->IsVisible() ? list.uiDialog->Skill()->Id() : "nothing";
  }

  Skill &ward = Make<Skill>("Ward"), &found = Make<Skill>("Found"), &lent = Make<Skill>("Lent");
  PlayerCharacter& mage = Make<PlayerCharacter>("Mage");
  UICharacterSkills& list = Get<UICharacterSkills>("Window");
};

}  // namespace

TEST(UICharacterSkills, ListsWhatClassLearningAndEquipmentGive) {
  Book book;
  book.Open();
  EXPECT_THAT(book.Listed(), ElementsAre("Ward 0 0 1", "Spark 3 0 -1", "Found 2 2 0", "Lent 1 0 -1"));
  book.Click("Spark");
  EXPECT_EQ(book.Explained(), "Spark");
  EXPECT_THAT(book.Texts(), testing::IsSupersetOf({"Strikes like lightning.", "Physical Damage: 10~20", "Duration: 6",
                                                   "Consume Mp: 9", "Cooldown: 10"}));
  book.hero.EquipItems().Clear();
  EXPECT_THAT(book.Listed(), ElementsAre("Ward 0 0 1", "Spark 1 0 -1", "Found 2 2 0"));
  EXPECT_EQ(book.Explained(), "Spark");
  EXPECT_EQ(book.list.uiDialog->Level(), 1);

  book.list.filterCategories = {"DEFENCE "};
  book.list.GenerateList();
  EXPECT_THAT(book.Listed(), ElementsAre("Ward 0 0 1"));
  EXPECT_EQ(book.list.CacheSelectionManager().SelectedUI(), nullptr);
  book.list.filterCategories.clear();

  book.hero.SetDataId(0);  // no class, no skills
  EXPECT_THAT(book.Listed(), ElementsAre());
  EXPECT_EQ(book.Explained(), "nothing");
  EXPECT_TRUE(book.list.listEmptyObject->IsActive());
}

TEST(UICharacterSkills, TeachWhatTheCharacterMayLearn) {
  Book book;
  KeptRequests lessons(GameNetworkingConsts::INCREASE_SKILL_LEVEL);
  book.ward.requireShield = true;
  book.Open();
  book.Click("Ward");
  book.Frame();
  EXPECT_THAT(book.Texts(), Contains("Learn"));
  EXPECT_THAT(book.Texts(), Contains(testing::HasSubstr("Shield")));
  book.Click("Learn");
  book.Frames(2);
  ASSERT_EQ(lessons.asked.size(), 1u);
  EXPECT_EQ(lessons.asked[0].dataId, book.ward.DataId());
  const auto buttons = book.list.uiContainer->GetComponentsInChildren<engine::Button>();
  const auto plus = std::ranges::find(buttons, "Learn", [](const auto* each) { return each->gameObject->name; });
  ASSERT_NE(plus, buttons.end());
  book.hand.Click(Hand::MiddleOf(*(*plus)->gameObject));
  book.Frames(2);
  EXPECT_EQ(lessons.asked.size(), 2u) << "the plus beside it teaches it, too";

  book.hero.SetSkillPoint(0);
  book.Seconds(0.6f);
  EXPECT_THAT(book.Texts(), Not(Contains("Learn")));
}

TEST(UICharacterSkill, SaysWhatFitsItsLevel) {
  Book book;
  book.Open();
  UICharacterSkill& view = *book.list.uiDialog;
  UICharacterSkill &now = *view.clones[0], &next = *view.uiNextLevelSkill;
  std::string told;
  view.onSetLevelZeroData.Add(&view, [&] { told += "0"; });
  view.onSetNonLevelZeroData.Add(&view, [&] { told += "+"; });
  view.onAbleToLevelUp.Add(&view, [&] { told += " can"; });
  view.onUnableToLevelUp.Add(&view, [&] { told += " can't"; });
  const struct {
    const char* what;
    BaseSkill* skill;
    int16_t learned, level;
    const char* told;
    int16_t next;  // 0: no next level
    const char* requirement;
  } cases[] = {
      {"nothing", nullptr, 0, 0, "0 can't", 0, ""},
      {"not learned yet", &book.spark, 0, 0, "0 can", 1, "Require Level: 1"},
      {"learned", &book.spark, 1, 1, "+ can't", 2, "Require Level: <color=red>1/1,001</color>"},
      {"given by the class", &book.spark, 0, 1, "+ can", 2, "Require Level: 1"},
      {"lent to the end", &book.spark, 0, 3, "+ can", 4, "Require Level: 1"},
      {"the last lesson", &book.spark, 2, 3, "+ can't", 4, "Require Level: <color=red>1/2,001</color>"},
      {"no lesson is left", &book.spark, 3, 4, "+ can't", 0, ""},
      {"without an end", &book.ward, 0, 7, "+ can", 0, ""},
  };
  view.Show();
  for (const auto& each : cases) {
    told.clear();
    view.SetData(each.skill ? UICharacterSkillData(CharacterSkill::Create(*each.skill, each.learned), each.level)
                            : UICharacterSkillData());
    EXPECT_EQ(told, each.told) << each.what;
    EXPECT_EQ(next.IsVisible() ? next.Level() : 0, each.next) << each.what;
    if (next.IsVisible()) EXPECT_EQ(next.uiRequirement->uiTextRequireLevel->GetText(), each.requirement) << each.what;
    EXPECT_EQ(now.uiTextConsumeMp->gameObject->IsActive(), each.skill == &book.spark && each.level > 0) << each.what;
  }
}

TEST(UICharacterSkill, ShowsNoPanelForAttributesAlone) {
  Book book;
  book.lent.maxLevel = 2;
  book.lent.requirement.attributeAmounts = {{&book.Make<Attribute>("Wit"), 5}};
  book.Open();
  UICharacterSkill& view = *book.list.uiDialog;
  view.SetData({CharacterSkill::Create(book.lent, 0), 0});
  EXPECT_TRUE(view.uiNextLevelSkill->IsVisible());
  EXPECT_FALSE(view.uiNextLevelSkill->uiRequirement->IsVisible());
}

TEST(UICharacterSkill, SaysWhichSkillsComeFirst) {
  Book book;
  book.lent.maxLevel = 2;
  book.lent.requirement.skillLevels = {{&book.found, 3}};
  book.Open();
  book.Click("Lent");
  book.Frames(2);
  EXPECT_THAT(book.Texts(), Contains(testing::HasSubstr("Found: <color=red>2/3")));
}

TEST(UICharacterSkill, CountsItsCooldownByItself) {
  Book book;
  const CharacterSkillUsagePtr usage = CharacterSkillUsage::Create(SkillUsageType::Skill, book.spark.DataId());
  usage->coolDownRemainsDuration = 5;
  book.hero.SkillUsages().Add(usage);
  book.Open();
  auto& entry = *book.list.uiContainer->GetComponentsInChildren<UICharacterSkill>().at(1);
  const float before = entry.CoolDownRemainsDuration();
  EXPECT_NEAR(before, 5, 0.1f);
  EXPECT_NEAR(entry.imageCoolDownGage->fill, before / 10, 0.01f);
  usage->coolDownRemainsDuration = before + 0.9f;  // a late message doesn't change it
  entry.ForceUpdate();
  EXPECT_EQ(entry.CoolDownRemainsDuration(), before);
  usage->coolDownRemainsDuration = before + 1.1f;
  entry.ForceUpdate();
  EXPECT_EQ(entry.CoolDownRemainsDuration(), before + 1.1f);
  entry.Setup({book.ward, 1}, &book.hero, 0);  // another skill in this entry is ready
  EXPECT_EQ(entry.CoolDownRemainsDuration(), 0);
}
