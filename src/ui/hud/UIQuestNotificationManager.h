// Notifications for accepted quests, progress of their tasks, and completed ones. The server sends none: the manager
// remembers the quests' state, and compares it whenever they or the inventory have changed.
#pragma once

#include "core/localisation/LanguageManager.h"
#include "ui/framework/Wrappers.h"

namespace engine {
enum class ListOperation : uint8_t;
}

namespace Kalvora {

class UIGameMessageHandler;

class UIQuestNotificationManager : public Described<UIQuestNotificationManager, Component> {
 public:
  static void Describe(ClassBuilder<UIQuestNotificationManager>& manager);

  // ---- the lines. {0} is the quest's title; of a task that of its target, {1} how many there are, {2} of how many
  UILocaleKeySetting formatKeyQuestAccept = UIFormatKeys::UI_FORMAT_QUEST_TITLE_ON_GOING;
  UILocaleKeySetting formatKeyQuestTaskUpdateKillMonster = UIFormatKeys::UI_FORMAT_QUEST_TASK_KILL_MONSTER;
  UILocaleKeySetting formatKeyQuestTaskUpdateKillMonsterComplete =
      UIFormatKeys::UI_FORMAT_QUEST_TASK_KILL_MONSTER_COMPLETE;
  UILocaleKeySetting formatKeyQuestTaskUpdateCollectItem = UIFormatKeys::UI_FORMAT_QUEST_TASK_COLLECT_ITEM;
  UILocaleKeySetting formatKeyQuestTaskUpdateCollectItemComplete =
      UIFormatKeys::UI_FORMAT_QUEST_TASK_COLLECT_ITEM_COMPLETE;
  UILocaleKeySetting formatKeyQuestTaskUpdateTalkToNpc = UIFormatKeys::UI_FORMAT_QUEST_TASK_TALK_TO_NPC;
  UILocaleKeySetting formatKeyQuestTaskUpdateTalkToNpcComplete =
      UIFormatKeys::UI_FORMAT_QUEST_TASK_TALK_TO_NPC_COMPLETE;
  UILocaleKeySetting formatKeyQuestComplete = UIFormatKeys::UI_FORMAT_QUEST_TITLE_COMPLETE;
  Ref<TextWrapper> questAcceptMessagePrefab, questTaskUpdateMessagePrefab;
  Ref<TextWrapper> questCompleteMessagePrefab;  // for things collected too
  Ref<UIGameMessageHandler> messageHandler;
  float delayBeforeShowingMessages = 1;  // seconds at first: the quests that come then aren't new

  void Awake() override;
  void OnEnable() override { Setup(); }
  void OnDisable() override { Desetup(); }

 private:
  struct QuestTaskRecord {
    int32_t progress = 0;
    bool isComplete = false;
    bool operator==(const QuestTaskRecord&) const = default;
  };
  struct QuestRecord {
    int32_t dataId = 0;
    bool isComplete = false;
    std::vector<QuestTaskRecord> tasks;
  };

  void Setup();
  void Desetup();
  void MakeComparingQuests();
  QuestRecord MakeRecord(const CharacterQuest& quest) const;
  void OnQuestsOperation(engine::ListOperation operation, int index);
  void OnNonEquipItemsOperation(engine::ListOperation operation, int index);

  void CompareQuest(const CharacterQuest& quest, QuestRecord& record);
  void CompareTask(const CharacterQuest& quest, size_t task, QuestRecord& record, bool tells,
                   const Ref<TextWrapper>& prefab);
  template <class... Args>
  void Tell(const Ref<TextWrapper>& prefab, const UILocaleKeySetting& format, const Args&... args);

  Ref<BasePlayerCharacterEntity> followed_;
  std::vector<QuestRecord> comparingQuests_;  // in the order of the character's own
  double awakenTime_ = 0;
};

}  // namespace Kalvora
