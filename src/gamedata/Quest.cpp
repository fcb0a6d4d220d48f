#include "gamedata/Quest.h"

#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/PlayerCharacter.h"
#include "world/NpcEntity.h"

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

bool Quest::CanReceiveQuest(const IPlayerCharacterData& character) const { return Unbuilt(); }
bool Quest::HaveToTalkToNpc(const IPlayerCharacterData& character, const NpcEntity& npc, int32_t& taskIndex,
                            BaseNpcDialog*& dialog, bool& completeAfterTalked) const {
  return Unbuilt();
}
const std::set<int32_t>& Quest::CacheKillMonsterIds() const { return Neutral<const std::set<int32_t>>(); }
const CurrencyMap& Quest::CacheRewardCurrencies() const { return Neutral<const CurrencyMap>(); }
void Quest::PrepareRelatesData() { Unbuilt(); }

}  // namespace Kalvora
