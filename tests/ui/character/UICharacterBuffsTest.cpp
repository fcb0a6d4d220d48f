#include "ui/character/UICharacterBuffs.h"

#include <gmock/gmock.h>

#include "character/CharacterData.h"
#include "gamedata/Skill.h"
#include "tests/kit/GameWindow.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

// The hero's row of buffs. The buff of a song lasts 20 seconds.
struct BuffsOfHero : GameWindow {
  BuffsOfHero() : GameWindow("ui/character/Buffs"), list(Get<UICharacterBuffs>("Window")) {
    song.skillBuffType = Skill::SkillBuffType::BuffToUser;
    song.buff.duration.baseAmount = 20;
    song.buff.increaseStats.baseStats.hp = 30;
    GameInstance::AddSkills({&song});
    hero.SetCurrentHp(10);
    Open();
  }
  CharacterBuffPtr AddBuff(float remains) {
    const CharacterBuffPtr buff = CharacterBuff::Create(BuffType::SkillBuff, song.DataId(), 1);
    buff->buffRemainsDuration = remains;
    buffs.push_back(buff);
    return buff;
  }
  std::vector<std::string> Show() {
    auto shown = std::make_shared<PlayerCharacterData>();  // a copy, as the server sends it
    shown->SetCurrentHp(hero.CurrentHp());
    for (const CharacterBuffPtr& buff : buffs) shown->Buffs().Add(std::make_shared<CharacterBuff>(*buff));
    list.UpdateData(shown.get());
    return Texts();
  }

  Skill& song = Make<Skill>("Song");
  UICharacterBuffs& list;
  std::vector<CharacterBuffPtr> buffs;
};

}  // namespace

TEST(UICharacterBuffs, CountDownByThemselvesUntilTheServerSaysOtherwise) {
  BuffsOfHero window;
  const CharacterBuffPtr buff = window.AddBuff(4.6f);
  EXPECT_THAT(window.Show(), ElementsAre("5"));
  window.Seconds(0.2f);
  EXPECT_THAT(window.Texts(), ElementsAre("4"));

  const auto& entry = *window.list.uiContainer->GetComponentInChildren<UICharacterBuff>();
  const float before = entry.RemainsDuration();
  buff->buffRemainsDuration = before + 0.5f;  // a late message doesn't change the countdown
  window.Show();
  EXPECT_EQ(entry.RemainsDuration(), before);
  EXPECT_NEAR(entry.imageDurationGage->fill, before / 20, 0.001f);
  buff->buffRemainsDuration = 10;  // the song is repeated
  EXPECT_THAT(window.Show(), ElementsAre("10"));

  buff->buffRemainsDuration = 4;  // the program stood still for a while
  EXPECT_THAT(window.Show(), ElementsAre("4"));

  window.buffs.clear();  // another buff takes its entry
  window.AddBuff(2);
  EXPECT_THAT(window.Show(), ElementsAre("2"));
}

TEST(UICharacterBuffs, ShowWhatRunsOnTheLivingAndExplainTheChosenOne) {
  BuffsOfHero window;
  window.AddBuff(0);
  window.AddBuff(7);
  EXPECT_THAT(window.Show(), ElementsAre("7"));
  window.Click("7");
  EXPECT_THAT(window.Texts(), ElementsAre("7", "Song", "Duration: 20", "Hp: +30"));
  window.hero.SetCurrentHp(0);
  EXPECT_THAT(window.Show(), ElementsAre());
}
