// A quest: its requirements, its tasks, and its rewards. How far a character has come is its CharacterQuest.
#pragma once

#include <optional>
#include <set>

#include "core/Amounts.h"
#include "core/BaseGameData.h"

namespace Kalvora {

enum class QuestTaskType : uint8_t { KillMonster, CollectItem, TalkToNpc, Custom = 254 };

// A task of a designer's own making.
class BaseCustomQuestTask : public Described<BaseCustomQuestTask, Asset> {
 public:
  virtual std::string GetTaskDescription(const IPlayerCharacterData& character, int32_t progress) const = 0;
  virtual int32_t GetTaskProgress(const IPlayerCharacterData& character, std::string& targetTitle, int32_t& maxProgress,
                                  bool& isComplete) const = 0;
};

struct MonsterCharacterAmount {
  MonsterCharacter* monster = nullptr;
  int16_t amount = 0;
  static void Describe(ClassBuilder<MonsterCharacterAmount>& amount);
};

struct QuestTask {
  QuestTaskType taskType = QuestTaskType::KillMonster;
  MonsterCharacterAmount monsterCharacterAmount;
  ItemAmount itemAmount;
  bool doNotDecreaseItemsOnQuestComplete = false;
  Ref<NpcEntity> npcEntity;
  BaseNpcDialog* talkToNpcDialog = nullptr;
  bool completeAfterTalked = false;
  BaseCustomQuestTask* customQuestTask = nullptr;
  static void Describe(ClassBuilder<QuestTask>& task);
};

struct QuestRequirement {
  PlayerCharacter* character = nullptr;  // only this class
  int16_t level = 0;
  std::vector<Quest*> completedQuests;
  static void Describe(ClassBuilder<QuestRequirement>& requirement);
};

class Quest : public Described<Quest, BaseGameData> {
 public:
  static void Describe(ClassBuilder<Quest>& quest);
  QuestRequirement requirement;
  std::vector<QuestTask> tasks;
  std::vector<Quest*> abandonQuests;                // given up when this one is taken
  PlayerCharacter* changeCharacterClass = nullptr;  // when it is complete
  int32_t rewardExp = 0;
  int32_t rewardGold = 0;
  std::vector<CurrencyAmount> rewardCurrencies;
  std::vector<ItemAmount> rewardItems;
  std::vector<ItemAmount> selectableRewardItems;      // the player takes one
  std::vector<ItemRandomByWeight> randomRewardItems;  // luck takes one
  bool canRepeat = false;

  bool CanReceiveQuest(const IPlayerCharacterData& character) const;
  bool HaveToTalkToNpc(const IPlayerCharacterData& character, const NpcEntity& npc, int32_t& taskIndex,
                       BaseNpcDialog*& dialog, bool& completeAfterTalked) const;
  const std::set<int32_t>& CacheKillMonsterIds() const;
  const CurrencyMap& CacheRewardCurrencies() const;
  void PrepareRelatesData() override;

 private:
  mutable std::optional<std::set<int32_t>> killMonsterIds_;
  mutable std::optional<CurrencyMap> rewardCurrencies_;
};

}  // namespace Kalvora
