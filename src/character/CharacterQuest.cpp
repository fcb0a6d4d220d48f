/*
 * Keeps a character's progress in one quest and measures it against the quest's task list. Kills
 * and finished talks are stored in the record, while collected items are counted from the
 * character at each query. GetProgress judges a single task, and both completion checks run it
 * over the whole list through AllTasks. The record holds just the quest's id, so each of these
 * looks the quest up again and reports no progress when it is unknown. The same state can be
 * written as bytes or as two texts, and each reader replaces what was there before.
 */
#include "character/CharacterQuest.h"

#include "character/IPlayerCharacterData.h"

#include "character/WireLists.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "world/objects/NpcEntity.h"

namespace Kalvora {

const CharacterQuestPtr CharacterQuest::Empty = std::make_shared<CharacterQuest>();

// Only the id is taken from the quest; the new record starts incomplete, untracked and without
// kills or talks.
CharacterQuestPtr CharacterQuest::Create(const Quest& quest) {
  auto made = std::make_shared<CharacterQuest>();
  made->dataId = quest.DataId();
  return made;
}

CharacterQuestPtr CharacterQuest::Clone() const { return std::make_shared<CharacterQuest>(*this); }

Quest* CharacterQuest::GetQuest() const { return GameInstance::Quests().Get(dataId); }

// ---------------------------------------------------------------- how far it is

bool CharacterQuest::AddKillMonster(const BaseMonsterCharacterEntity& monster, int32_t killCount) {
  return AddKillMonster(monster.DataId(), killCount);
}
bool CharacterQuest::AddKillMonster(int32_t monsterDataId, int32_t killCount) {
  const Quest* quest = GetQuest();
  // A kill counts only if the quest lists that monster, so killedMonsters gains no entries here
  // that no task asks for.
  if (!quest || !quest->CacheKillMonsterIds().contains(monsterDataId)) return false;
  killedMonsters[monsterDataId] += killCount;
  return true;
}

// The parameter isComplete hides the field of the same name: the record's own flag is neither read
// nor changed here. All three outputs are reset first, so an unknown quest or an index out of
// range leaves them empty, 0 and false.
int32_t CharacterQuest::GetProgress(const IPlayerCharacterData& character, int32_t taskIndex, std::string& targetTitle,
                                    int32_t& targetProgress, bool& isComplete) const {
  targetTitle.clear();
  targetProgress = 0;
  isComplete = false;
  const Quest* quest = GetQuest();
  if (!quest || taskIndex < 0 || static_cast<size_t>(taskIndex) >= quest->tasks.size()) return 0;
  const QuestTask& task = quest->tasks[static_cast<size_t>(taskIndex)];
  int32_t progress = 0;
  switch (task.taskType) {
    case QuestTaskType::KillMonster:
      if (const MonsterCharacter* monster = task.monsterCharacterAmount.monster) {
        targetTitle = monster->Title();
        progress = CountKillMonster(monster->DataId());
      }
      targetProgress = task.monsterCharacterAmount.amount;
      break;
    case QuestTaskType::CollectItem:
      if (const BaseItem* item = task.itemAmount.item) {
        targetTitle = item->Title();
        progress = CharacterDataExtension::CountNonEquipItems(character, item->DataId());
      }
      targetProgress = task.itemAmount.amount;
      break;
    case QuestTaskType::TalkToNpc:
      if (task.npcEntity) targetTitle = task.npcEntity->Title();
      // completedTasks holds indexes into the quest's task list, so reordering that list changes
      // what stored records mean. The comparison turns the count into 0 or 1, and an index listed
      // twice still gives 1.
      progress = std::ranges::count(completedTasks, taskIndex) > 0;
      targetProgress = 1;
      break;
    case QuestTaskType::Custom:
      // A custom task fills the outputs itself and returns at once, so the comparison at the end
      // doesn't override its isComplete.
      return task.customQuestTask
                 ? task.customQuestTask->GetTaskProgress(character, targetTitle, targetProgress, isComplete)
                 : 0;
    default:
      return 0;
  }
  // With a target of 10, 7 kills are not enough, while 10 or 12 are. Progress is not capped, so 12
  // is returned as 12. A target of 0 is met from the start.
  isComplete = progress >= targetProgress;
  return progress;
}

// Stops at the first task that is unfinished or that the predicate refuses; the predicate sees
// finished tasks only. A known quest without tasks passes, an unknown one fails.
template <class Predicate>
static bool AllTasks(const CharacterQuest& record, const IPlayerCharacterData& character, const Predicate& accepts) {
  const Quest* quest = record.GetQuest();
  if (!quest) return false;
  for (size_t i = 0; i < quest->tasks.size(); ++i) {
    std::string title;
    int32_t target = 0;
    bool isComplete = false;
    record.GetProgress(character, static_cast<int32_t>(i), title, target, isComplete);
    if (!isComplete || !accepts(quest->tasks[i])) return false;
  }
  return true;
}

bool CharacterQuest::IsAllTasksDone(const IPlayerCharacterData& character) const {
  return AllTasks(*this, character, [](const QuestTask&) { return true; });
}

// The npc matters only for talk tasks with completeAfterTalked. Those fail when npc is null, even
// if the talk is already recorded; other tasks need only be done.
bool CharacterQuest::IsAllTasksDoneAndIsCompletingTarget(const IPlayerCharacterData& character,
                                                         const NpcEntity* npc) const {
  return AllTasks(*this, character, [&](const QuestTask& task) {
    if (task.taskType != QuestTaskType::TalkToNpc || !task.completeAfterTalked) return true;
    // The task names a template; the person in the world was made from it.
    return npc && task.npcEntity && task.npcEntity->EntityId() == npc->EntityId();
  });
}

// ---------------------------------------------------------------- on the wire

void CharacterQuest::Serialize(ByteWriter& writer) const {
  writer.WritePackedInt(dataId);
  writer.Write(isComplete);
  writer.Write(isTracking);
  int left = WriteCount<uint8_t>(writer, killedMonsters.Count(), "kinds of killed monsters");
  for (const auto& [monster, count] : killedMonsters) {
    // Writes no more pairs than WriteCount returned, since the reader takes exactly as many as the
    // count tells it.
    if (left-- <= 0) break;
    writer.WritePackedInt(monster);
    writer.WritePackedInt(count);
  }
  const int tasks = WriteCount<uint8_t>(writer, completedTasks.size(), "completed tasks");
  for (int i = 0; i < tasks; ++i) writer.WritePackedInt(completedTasks[static_cast<size_t>(i)]);
}

void CharacterQuest::Deserialize(ByteReader& reader) {
  dataId = reader.ReadPackedInt();
  isComplete = reader.Read<bool>();
  isTracking = reader.Read<bool>();
  killedMonsters.Clear();
  for (int left = ReadCount<uint8_t>(reader); left > 0; --left) {
    // The key needs its own statement. In a single assignment the right side is evaluated first,
    // so the count would be read as the monster.
    const int32_t monster = reader.ReadPackedInt();
    killedMonsters[monster] = reader.ReadPackedInt();
  }
  completedTasks.clear();
  for (int left = ReadCount<uint8_t>(reader); left > 0; --left) completedTasks.push_back(reader.ReadPackedInt());
}

// ---------------------------------------------------------------- as texts

std::string CharacterQuest::WriteKilledMonsters() const {
  std::string text;
  // Three kills of monster 5 and one of monster 9 become "5:3;9:1;".
  for (const auto& [monster, count] : killedMonsters) text += engine::Str(monster, ":", count, ";");
  return text;
}

void CharacterQuest::ReadKilledMonsters(std::string_view text) {
  killedMonsters.Clear();
  for (const std::string& pair : engine::Split(text, ';')) {
    const auto parts = engine::Split(pair, ':');
    // Pieces that aren't a pair, such as "7" or "7:1:2", are skipped and the rest is still read.
    // If a monster appears twice, its last count stays.
    if (parts.size() != 2) continue;
    const auto monster = engine::ParseNumber<int32_t>(parts[0]), count = engine::ParseNumber<int32_t>(parts[1]);
    if (monster && count) killedMonsters[*monster] = *count;
  }
}

std::string CharacterQuest::WriteCompletedTasks() const {
  std::string text;
  for (const int32_t task : completedTasks) text += engine::Str(task, ";");
  return text;
}

// Pieces that aren't numbers are dropped. Order and duplicates are kept as they stand in the text.
void CharacterQuest::ReadCompletedTasks(std::string_view text) {
  completedTasks.clear();
  for (const std::string& piece : engine::Split(text, ';'))
    if (const auto task = engine::ParseNumber<int32_t>(piece)) completedTasks.push_back(*task);
}

}  // namespace Kalvora
