#include "gamedata/Quest.h"

#include <algorithm>

#include "character/PlayerCharacterDataExtension.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/PlayerCharacter.h"
#include "world/objects/NpcEntity.h"

namespace Kalvora {

static const engine::Register<Quest> registered;

void MonsterCharacterAmount::Describe(ClassBuilder<MonsterCharacterAmount>& amount) {
  amount.Fields<&MonsterCharacterAmount::monster, &MonsterCharacterAmount::amount>();
}
void QuestTask::Describe(ClassBuilder<QuestTask>& task) {
  task.Fields<&QuestTask::taskType, &QuestTask::monsterCharacterAmount, &QuestTask::itemAmount,
              &QuestTask::doNotDecreaseItemsOnQuestComplete, &QuestTask::npcEntity, &QuestTask::talkToNpcDialog,
              &QuestTask::completeAfterTalked, &QuestTask::customQuestTask>();
}
void QuestRequirement::Describe(ClassBuilder<QuestRequirement>& requirement) {
  requirement.Fields<&QuestRequirement::character, &QuestRequirement::level, &QuestRequirement::completedQuests>();
}
void Quest::Describe(ClassBuilder<Quest>& quest) {
  quest.Fields<&Quest::requirement, &Quest::tasks, &Quest::abandonQuests, &Quest::changeCharacterClass,
               &Quest::rewardExp, &Quest::rewardGold, &Quest::rewardCurrencies, &Quest::rewardItems,
               &Quest::selectableRewardItems, &Quest::randomRewardItems, &Quest::canRepeat>();
}

// A quest under way may still be received, whatever its requirements have become since: its dialog is also where it is
// given up and completed.
bool Quest::CanReceiveQuest(const IPlayerCharacterData& character) const {
  const auto isComplete = [&](const Quest& quest) {
    const int32_t index = PlayerCharacterDataExtension::IndexOfQuest(character, quest.DataId());
    return index >= 0 && character.Quests()[index]->isComplete;
  };
  if (PlayerCharacterDataExtension::IndexOfQuest(character, DataId()) >= 0) return !isComplete(*this);
  if (character.Level() < requirement.level) return false;
  if (requirement.character && requirement.character->DataId() != character.DataId()) return false;
  return std::ranges::all_of(requirement.completedQuests,
                             [&](const Quest* quest) { return !quest || isComplete(*quest); });
}

bool Quest::HaveToTalkToNpc(const IPlayerCharacterData& character, const NpcEntity& npc, int32_t& taskIndex,
                            BaseNpcDialog*& dialog, bool& completeAfterTalked) const {
  taskIndex = -1;
  dialog = nullptr;
  completeAfterTalked = false;
  const int32_t index = PlayerCharacterDataExtension::IndexOfQuest(character, DataId());
  if (index < 0 || character.Quests()[index]->isComplete) return false;
  // The first that isn't done; or else the last, by which the quest may end after something else was done.
  for (int32_t i = 0; const QuestTask& task : tasks) {
    const int32_t here = i++;
    if (task.taskType != QuestTaskType::TalkToNpc || !task.npcEntity || task.npcEntity->EntityId() != npc.EntityId())
      continue;
    taskIndex = here;
    dialog = task.talkToNpcDialog;
    completeAfterTalked = task.completeAfterTalked;
    if (std::ranges::count(character.Quests()[index]->completedTasks, here) == 0) break;
  }
  return taskIndex >= 0;
}

const std::set<int32_t>& Quest::CacheKillMonsterIds() const {
  if (killMonsterIds_) return *killMonsterIds_;
  killMonsterIds_.emplace();
  for (const QuestTask& task : tasks) {
    const auto& [monster, amount] = task.monsterCharacterAmount;
    if (task.taskType == QuestTaskType::KillMonster && monster && amount >= 1)
      killMonsterIds_->insert(monster->DataId());
  }
  return *killMonsterIds_;
}

const CurrencyMap& Quest::CacheRewardCurrencies() const {
  if (!rewardCurrencies_) GameDataHelpers::CombineCurrencies(rewardCurrencies_.emplace(), rewardCurrencies);
  return *rewardCurrencies_;
}

void Quest::PrepareRelatesData() {
  BaseGameData::PrepareRelatesData();
  for (const QuestTask& task : tasks) {
    GameInstance::AddCharacters({task.monsterCharacterAmount.monster});
    GameInstance::AddItems({task.itemAmount.item});
    GameInstance::AddNpcDialogs({task.talkToNpcDialog});
  }
  GameInstance::AddQuests(abandonQuests);
  GameInstance::AddCharacters({changeCharacterClass});
  GameInstance::AddCurrencies(rewardCurrencies);
  GameInstance::AddItems(rewardItems);
  GameInstance::AddItems(selectableRewardItems);
  GameInstance::AddItems(randomRewardItems);
  GameInstance::AddQuests(requirement.completedQuests);
}

}  // namespace Kalvora
