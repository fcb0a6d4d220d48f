#include "ui/items/UIQuestTask.h"

#include "gamedata/BaseItem.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/Quest.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/framework/FillWidgets.h"
#include "world/objects/NpcEntity.h"

namespace Kalvora {

static const engine::Register<UIQuestTask> registered;

void UIQuestTask::Describe(ClassBuilder<UIQuestTask>& entry) {
  entry.Fields<&UIQuestTask::formatKeyTaskKillMonster, &UIQuestTask::formatKeyTaskKillMonsterComplete,
               &UIQuestTask::formatKeyTaskCollectItem, &UIQuestTask::formatKeyTaskCollectItemComplete,
               &UIQuestTask::formatKeyTaskTalkToNpc, &UIQuestTask::formatKeyTaskTalkToNpcComplete,
               &UIQuestTask::uiTextTaskDescription>();
}

void UIQuestTask::UpdateData() {
  const struct QuestTask* task = QuestTask();
  if (!task) return;
  const auto write = [&](const UILocaleKeySetting& onGoing, const UILocaleKeySetting& complete, const Marked& target,
                         int32_t amount) {
    WriteText(uiTextTaskDescription, Progress() < amount ? onGoing : complete, target, FormatNumber(Progress(), "N0"),
              FormatNumber(amount, "N0"));
  };
  switch (task->taskType) {
    case QuestTaskType::KillMonster:
      return write(formatKeyTaskKillMonster, formatKeyTaskKillMonsterComplete,
                   TitleOf(task->monsterCharacterAmount.monster), task->monsterCharacterAmount.amount);
    case QuestTaskType::CollectItem:
      return write(formatKeyTaskCollectItem, formatKeyTaskCollectItemComplete, TitleOf(task->itemAmount.item),
                   task->itemAmount.amount);
    case QuestTaskType::TalkToNpc:
      return write(formatKeyTaskTalkToNpc, formatKeyTaskTalkToNpcComplete,
                   Marked{task->npcEntity ? task->npcEntity->Title() : LanguageManager::GetUnknowTitle()}, 1);
    case QuestTaskType::Custom:
      if (const IPlayerCharacterData* player = PlayingCharacter(); player && task->customQuestTask)
        WriteText(uiTextTaskDescription, task->customQuestTask->GetTaskDescription(*player, Progress()));
      return;
  }
}

}  // namespace Kalvora
