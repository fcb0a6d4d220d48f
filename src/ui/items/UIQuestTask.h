// One thing to do for a quest, and how far it is.
#pragma once

#include "core/localisation/LanguageManager.h"
#include "ui/framework/UISelectionEntry.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

struct QuestTask;

struct UIQuestTaskData {
  const struct QuestTask* questTask = nullptr;
  int32_t progress = 0;
};

class UIQuestTask : public Described<UIQuestTask, UISelectionEntry<UIQuestTaskData>> {
 public:
  static void Describe(ClassBuilder<UIQuestTask>& entry);
  UILocaleKeySetting formatKeyTaskKillMonster = UIFormatKeys::UI_FORMAT_QUEST_TASK_KILL_MONSTER;
  UILocaleKeySetting formatKeyTaskKillMonsterComplete = UIFormatKeys::UI_FORMAT_QUEST_TASK_KILL_MONSTER_COMPLETE;
  UILocaleKeySetting formatKeyTaskCollectItem = UIFormatKeys::UI_FORMAT_QUEST_TASK_COLLECT_ITEM;
  UILocaleKeySetting formatKeyTaskCollectItemComplete = UIFormatKeys::UI_FORMAT_QUEST_TASK_COLLECT_ITEM_COMPLETE;
  UILocaleKeySetting formatKeyTaskTalkToNpc = UIFormatKeys::UI_FORMAT_QUEST_TASK_TALK_TO_NPC;
  UILocaleKeySetting formatKeyTaskTalkToNpcComplete = UIFormatKeys::UI_FORMAT_QUEST_TASK_TALK_TO_NPC_COMPLETE;
  Ref<TextWrapper> uiTextTaskDescription;

  const struct QuestTask* QuestTask() const { return Data().questTask; }
  int32_t Progress() const { return Data().progress; }

 protected:
  void UpdateData() override;
};

}  // namespace Kalvora
