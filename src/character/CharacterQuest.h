// How far a character has come with a quest.
//
//   dataId packed int, isComplete, isTracking bools, count byte, each monster and its kills packed ints, count byte, each completed
//   task packed int
#pragma once

#include "core/Names.h"

namespace Kalvora {

class CharacterQuest {
 public:
  int32_t dataId = 0;
  bool isComplete = false;
  bool isTracking = false;
  OrderedMap<int32_t, int32_t> killedMonsters;  // by monster
  std::vector<int32_t> completedTasks;          // those done by talking

  static const CharacterQuestPtr Empty;  // for comparing, never for storing
  static CharacterQuestPtr Create(const Quest& quest);
  CharacterQuestPtr Clone() const;
  Quest* GetQuest() const;

  int32_t CountKillMonster(int32_t monsterDataId) const { return killedMonsters.Get(monsterDataId); }
  bool AddKillMonster(const BaseMonsterCharacterEntity& monster, int32_t killCount);
  bool AddKillMonster(int32_t monsterDataId, int32_t killCount);  // false when the quest doesn't ask for it

  int32_t GetProgress(const IPlayerCharacterData& character, int32_t taskIndex, std::string& targetTitle,
                      int32_t& targetProgress, bool& isComplete) const;
  bool IsAllTasksDone(const IPlayerCharacterData& character) const;
  bool IsAllTasksDoneAndIsCompletingTarget(const IPlayerCharacterData& character, const NpcEntity* npc) const;

  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);

  // ---- as texts: "monster:count;" and "task;"
  std::string WriteKilledMonsters() const;
  void ReadKilledMonsters(std::string_view text);
  std::string WriteCompletedTasks() const;
  void ReadCompletedTasks(std::string_view text);
};

}  // namespace Kalvora
