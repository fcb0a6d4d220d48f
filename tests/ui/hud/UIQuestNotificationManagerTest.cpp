// The messages about the progress of quests.
#include "ui/hud/UIQuestNotificationManager.h"

#include "character/CharacterQuest.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/Quest.h"
#include "tests/kit/HeroWindow.h"
#include "ui/hud/UIGameMessageHandler.h"

using namespace Kalvora;

namespace {

struct Notices : HeroWindow {
  Notices() : HeroWindow("ui/Label") {
    slimes.tasks = {{.taskType = QuestTaskType::KillMonster, .monsterCharacterAmount = {&slime, 5}}};
    letters.tasks = {{.taskType = QuestTaskType::CollectItem, .itemAmount = {&letter, 3}}};
    GameInstance::AddQuests({&slimes, &letters});
    manager.messageHandler = &ticker;
    manager.questAcceptMessagePrefab = manager.questTaskUpdateMessagePrefab = manager.questCompleteMessagePrefab =
        &Get<TextWrapper>("Window");
    ticker.visibleDuration = 60;
    ticker.messageContainer = &lines;
  }
  template <class Change>
  std::string After(Change change) {
    const size_t before = lines.Children().size();
    change();
    Frame();
    std::string said;
    for (size_t i = before; i < lines.Children().size(); ++i)
      said += lines.Children()[i]->GetComponent<TextWrapper>()->GetText() + "; ";
    return said;
  }
  void Kill(int count) {
    const CharacterQuestPtr quest = hero.Quests()[0];
    quest->AddKillMonster(slime.DataId(), count);
    hero.Quests().Set(0, quest);
  }

  MonsterCharacter& slime = Make<MonsterCharacter>("Slime");
  Quest &slimes = Make<Quest>("Slimes"), &letters = Make<Quest>("Letters");
  engine::GameObject& lines = engine::CreateObject("Lines");
  UIGameMessageHandler& ticker = engine::CreateObject("Ticker").AddComponent<UIGameMessageHandler>();
  UIQuestNotificationManager& manager = engine::CreateObject("Notices").AddComponent<UIQuestNotificationManager>();
};

}  // namespace

TEST(UIQuestNotificationManager, TellsHowQuestsGoOn) {
  Notices notices;
  auto& quests = notices.hero.Quests();
  const auto after = [&](auto change) { return notices.After(change); };
  EXPECT_EQ(after([&] { notices.hero.AcceptQuest(notices.slimes.DataId()), notices.Kill(2); }), "") << "too early";
  notices.Seconds(1.1);
  EXPECT_EQ(after([&] { notices.Kill(1); }), "Kills Slime: 3/5; ");
  notices.manager.SetEnabled(false);
  notices.manager.SetEnabled(true);
  EXPECT_EQ(after([&] { notices.Kill(2); }), "Kills Slime: Complete; ");
  EXPECT_EQ(after([&] { notices.Kill(1); }), "") << "that is known";
  EXPECT_EQ(after([&] { quests.Insert(0, CharacterQuest::Create(notices.letters)); }), "Letters (Ongoing); ");
  EXPECT_EQ(after([&] {
              quests[1]->isComplete = true;
              quests.Dirty(1);
            }),
            "Slimes (Completed); ");
  auto& bag = notices.hero.NonEquipItems();
  EXPECT_EQ(after([&] { bag.Add(notices.Piece(notices.letter)); }), "Collects Letter: 2/3; ");
  EXPECT_EQ(after([&] { bag.RemoveAt(bag.Count() - 1); }), "");
  EXPECT_EQ(after([&] { bag.Add(notices.Piece(notices.letter)); }), "Collects Letter: 2/3; ");
  EXPECT_EQ(after([&] { bag.Add(notices.Piece(notices.letter)); }), "Collects Letter: Complete; ");
  EXPECT_EQ(after([&] { bag.Add(notices.Piece(notices.letter)); }), "");
  EXPECT_EQ(after([&] { quests.RemoveAt(0); }), "");
  EXPECT_EQ(after([&] {
              quests[0]->isComplete = false;  // accepted again
              quests.Dirty(0);
            }),
            "Slimes (Ongoing); ");
}
