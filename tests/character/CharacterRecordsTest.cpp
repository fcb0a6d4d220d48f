#include "character/CharacterRecords.h"

#include "character/CharacterData.h"
#include "character/CharacterSummon.h"
#include "gamedata/GuildRecords.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/Quest.h"
#include "tests/kit/TestGame.h"
#include "world/objects/NpcEntity.h"

using namespace Kalvora;

namespace {

template <class Record>
std::string Hex(const Record& record) {
  ByteWriter writer;
  engine::WriteWire(writer, record);
  std::string text;
  for (const uint8_t byte : writer.Bytes())
    text += engine::Str("0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]);
  return text;
}
template <class Record>
Record SentOver(const Record& record, Record into = {}) {
  ByteWriter writer;
  engine::WriteWire(writer, record);
  ByteReader reader(writer.Bytes());
  engine::ReadWire(reader, into);
  EXPECT_FALSE(reader.Failed());
  EXPECT_EQ(reader.Left(), 0u);
  return into;
}

TEST(CharacterRecords, TravelInTheFormatOfTheirKind) {
  TestGame game;
  CharacterSkillUsage usage;
  usage.type = SkillUsageType::GuildSkill;
  usage.dataId = 300;
  usage.coolDownRemainsDuration = 2.5f;
  EXPECT_EQ(Hex(usage), "01F26800002040");

  CharacterQuest quest;
  EXPECT_EQ(Hex(quest), "0000000000");
  quest.killedMonsters[12] = 3;
  quest.completedTasks = {1};
  EXPECT_EQ(Hex(quest), "0000000118060102");
  EXPECT_EQ(SentOver(quest, SentOver(quest)).killedMonsters, quest.killedMonsters);

  EXPECT_EQ(Hex(CraftingQueueItem{.crafterId = 5}), "05000000000000");

  CharacterSummon summon;
  EXPECT_EQ(Hex(summon), "00");
  summon.type = SummonType::PetItem;
  summon.objectId = 5;
  EXPECT_EQ(Hex(summon), "02000500000000");
  summon.type = SummonType::Skill;
  EXPECT_EQ(Hex(summon), "0100000000000500000000");
}

TEST(CharacterRecords, ARowOfTheGuildListCarriesWhatWasAskedFor) {
  GuildListEntry row{.id = 1, .guildName = "A", .level = 2, .guildMessage = "hi", .score = 9, .rank = 4};
  EXPECT_EQ(Hex(row), "0201000000410400");
  row.fieldOptions = static_cast<GuildListFieldOptions>(5);
  const GuildListEntry got = SentOver(row);
  EXPECT_EQ(got.guildMessage, "hi");
  EXPECT_EQ(got.score, 9);
  EXPECT_EQ(got.rank, 0);

  EXPECT_EQ(GuildOptions{7}.Write(), R"({"iconDataId":7})");
  EXPECT_EQ(GuildOptions::Read(R"({"iconDataId":7})").iconDataId, 7);
  for (const char* damaged : {"", "{", "[]", R"({"iconDataId":99999999999})"})
    EXPECT_EQ(GuildOptions::Read(damaged).iconDataId, 0);
}

TEST(CharacterRecords, AQuestsNumbersAsTexts) {
  CharacterQuest quest;
  quest.ReadKilledMonsters("5:2;7:1;1:2:3;x:1;");
  EXPECT_EQ(quest.WriteKilledMonsters(), "5:2;7:1;");
  quest.ReadCompletedTasks("3;;1;");
  EXPECT_EQ(quest.WriteCompletedTasks(), "3;1;");
}

TEST(CharacterRecords, AQuestIsDoneWithTheNpcItNames) {
  TestGame game(
      {{"npcs/Smith", R"({ "NpcEntity": { "entityTitle": "Bram" } })"}, {"npcs/Cook", R"({ "NpcEntity": {} })"}});
  const auto template_ = [&](const char* path) { return game.assets.Load<GameObject>(path); };
  auto& rat = game.Make<MonsterCharacter>("Rat");
  auto& quest = game.Make<Quest>("Rats");
  quest.tasks.resize(2);
  quest.tasks[0].monsterCharacterAmount = {&rat, 2};
  quest.tasks[1].taskType = QuestTaskType::TalkToNpc;
  quest.tasks[1].npcEntity = template_("npcs/Smith")->GetComponent<NpcEntity>();
  quest.tasks[1].completeAfterTalked = true;
  GameInstance::AddQuests({&quest});
  const auto* smith = engine::Instantiate(*template_("npcs/Smith")).GetComponent<NpcEntity>();
  const auto* cook = engine::Instantiate(*template_("npcs/Cook")).GetComponent<NpcEntity>();

  PlayerCharacterData hero;
  const CharacterQuestPtr record = CharacterQuest::Create(quest);
  record->killedMonsters[rat.DataId()] = 3;
  EXPECT_FALSE(record->IsAllTasksDone(hero));
  record->completedTasks = {1};
  EXPECT_TRUE(record->IsAllTasksDone(hero));
  EXPECT_TRUE(record->IsAllTasksDoneAndIsCompletingTarget(hero, smith));
  EXPECT_FALSE(record->IsAllTasksDoneAndIsCompletingTarget(hero, cook));

  std::string title;
  int32_t target = 0;
  bool isComplete = false;
  EXPECT_EQ(record->GetProgress(hero, 0, title, target, isComplete), 3) << "kills beyond the target count on";
  EXPECT_EQ(target, 2);
  EXPECT_EQ(record->GetProgress(hero, 1, title, target, isComplete), 1);
  EXPECT_EQ(title, "Bram");
  for (const int32_t none : {-1, 2}) {
    EXPECT_EQ(record->GetProgress(hero, none, title, target, isComplete), 0);
    EXPECT_FALSE(isComplete);
  }
  EXPECT_FALSE(CharacterQuest().IsAllTasksDone(hero)) << "nobody knows this quest";
}

}  // namespace
