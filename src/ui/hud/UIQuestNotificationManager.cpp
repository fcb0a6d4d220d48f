#include "ui/hud/UIQuestNotificationManager.h"

#include <algorithm>

#include "character/CharacterQuest.h"
#include "engine/object/App.h"
#include "gamedata/Quest.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/framework/FillWidgets.h"
#include "ui/hud/UIGameMessageHandler.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::ListOperation;
using Manager = UIQuestNotificationManager;

static const engine::Register<UIQuestNotificationManager> registered;

void UIQuestNotificationManager::Describe(ClassBuilder<UIQuestNotificationManager>& manager) {
  manager
      .Fields<&Manager::formatKeyQuestAccept, &Manager::formatKeyQuestTaskUpdateKillMonster,
              &Manager::formatKeyQuestTaskUpdateKillMonsterComplete, &Manager::formatKeyQuestTaskUpdateCollectItem,
              &Manager::formatKeyQuestTaskUpdateCollectItemComplete, &Manager::formatKeyQuestTaskUpdateTalkToNpc,
              &Manager::formatKeyQuestTaskUpdateTalkToNpcComplete, &Manager::formatKeyQuestComplete>()
      .Fields<&Manager::questAcceptMessagePrefab, &Manager::questTaskUpdateMessagePrefab,
              &Manager::questCompleteMessagePrefab, &Manager::messageHandler, &Manager::delayBeforeShowingMessages>();
}

void UIQuestNotificationManager::Awake() { awakenTime_ = engine::App::Current().time.unscaledTime; }

void UIQuestNotificationManager::Setup() {
  Desetup();
  followed_ = PlayingCharacterEntity();
  if (!followed_) return;
  MakeComparingQuests();
  followed_->onQuestsOperation.Add(this, &Manager::OnQuestsOperation);
  followed_->onNonEquipItemsOperation.Add(this, &Manager::OnNonEquipItemsOperation);
}
void UIQuestNotificationManager::Desetup() {
  if (!followed_) return;
  followed_->onQuestsOperation.Remove(this, &Manager::OnQuestsOperation);
  followed_->onNonEquipItemsOperation.Remove(this, &Manager::OnNonEquipItemsOperation);
}

// ---------------------------------------------------------------- what the quests were like

namespace {
struct Progress {
  int32_t progress = 0, amount = 0;
  std::string target;
  bool isComplete = false;
};
}  // namespace
static Progress ProgressOf(const CharacterQuest& quest, size_t task, const BasePlayerCharacterEntity& character) {
  Progress now;
  now.progress = quest.GetProgress(character, static_cast<int32_t>(task), now.target, now.amount, now.isComplete);
  return now;
}

void UIQuestNotificationManager::MakeComparingQuests() {
  comparingQuests_.clear();
  for (const CharacterQuestPtr& quest : followed_->Quests()) comparingQuests_.push_back(MakeRecord(*quest));
}
UIQuestNotificationManager::QuestRecord UIQuestNotificationManager::MakeRecord(const CharacterQuest& quest) const {
  QuestRecord record{.dataId = quest.dataId, .isComplete = quest.isComplete};
  const Quest* data = quest.GetQuest();
  for (size_t i = 0; data && i < data->tasks.size(); ++i) {
    const Progress now = ProgressOf(quest, i, *followed_);
    record.tasks.push_back({now.progress, now.isComplete});
  }
  return record;
}

template <class... Args>
void UIQuestNotificationManager::Tell(const Ref<TextWrapper>& prefab, const UILocaleKeySetting& format,
                                      const Args&... args) {
  if (!messageHandler || !prefab) return;
  if (engine::App::Current().time.unscaledTime - awakenTime_ < delayBeforeShowingMessages) return;
  messageHandler->AddMessage(*prefab).SetText(FormatText(format, args...));
}

// ---------------------------------------------------------------- quests have changed

void UIQuestNotificationManager::OnQuestsOperation(ListOperation operation, int index) {
  const auto& quests = followed_->Quests();
  const auto place = static_cast<size_t>(std::max(index, 0));
  switch (operation) {
    case ListOperation::Add:
    case ListOperation::Insert:
      if (!quests.HasIndex(index)) return;
      Tell(questAcceptMessagePrefab, formatKeyQuestAccept, TitleOf(quests[index]->GetQuest()));
      comparingQuests_.insert(comparingQuests_.begin() + static_cast<long>(std::min(place, comparingQuests_.size())),
                              MakeRecord(*quests[index]));
      return;
    case ListOperation::Clear:
      return comparingQuests_.clear();
    case ListOperation::RemoveAt:
    case ListOperation::RemoveFirst:
    case ListOperation::RemoveLast:
      if (place < comparingQuests_.size()) comparingQuests_.erase(comparingQuests_.begin() + static_cast<long>(place));
      return;
    case ListOperation::Set:
    case ListOperation::Dirty:
      if (quests.HasIndex(index) && place < comparingQuests_.size())
        CompareQuest(*quests[index], comparingQuests_[place]);
      return;
    case ListOperation::AddInitial:  // the quests that the character came with
      return MakeComparingQuests();
  }
}

void UIQuestNotificationManager::CompareQuest(const CharacterQuest& quest, QuestRecord& record) {
  if (record.isComplete != quest.isComplete) {
    if (quest.isComplete) Tell(questCompleteMessagePrefab, formatKeyQuestComplete, TitleOf(quest.GetQuest()));
    else Tell(questAcceptMessagePrefab, formatKeyQuestAccept, TitleOf(quest.GetQuest()));
    record = MakeRecord(quest);
    return;
  }
  const Quest* data = quest.GetQuest();
  if (quest.isComplete || !data) return;
  for (size_t i = 0; i < std::min(data->tasks.size(), record.tasks.size()); ++i) {
    const QuestTaskType type = data->tasks[i].taskType;
    CompareTask(quest, i, record, type == QuestTaskType::KillMonster || type == QuestTaskType::TalkToNpc,
                questTaskUpdateMessagePrefab);
  }
}

void UIQuestNotificationManager::CompareTask(const CharacterQuest& quest, size_t task, QuestRecord& record, bool tells,
                                             const Ref<TextWrapper>& prefab) {
  const Progress now = ProgressOf(quest, task, *followed_);
  const QuestTaskRecord next{now.progress, now.isComplete};
  const QuestTaskRecord before = std::exchange(record.tasks[task], next);
  const bool isDoneAlready = before.isComplete && next.isComplete;  // every further herb and wolf is just one more
  if (before == next || isDoneAlready || !tells) return;
  const auto tell = [&](const UILocaleKeySetting& onGoing, const UILocaleKeySetting& complete) {
    Tell(prefab, now.progress < now.amount ? onGoing : complete, Marked{now.target}, now.progress, now.amount);
  };
  switch (quest.GetQuest()->tasks[task].taskType) {
    case QuestTaskType::KillMonster:
      return tell(formatKeyQuestTaskUpdateKillMonster, formatKeyQuestTaskUpdateKillMonsterComplete);
    case QuestTaskType::TalkToNpc:
      return tell(formatKeyQuestTaskUpdateTalkToNpc, formatKeyQuestTaskUpdateTalkToNpcComplete);
    default:
      return tell(formatKeyQuestTaskUpdateCollectItem, formatKeyQuestTaskUpdateCollectItemComplete);
  }
}

// ---------------------------------------------------------------- what the character carries has changed

// The quests in progress with their tasks of collecting: action(quest, task, record) answers whether to go on with the
// same quest.
template <class Records, class Action>
static void ForEachCollecting(const BasePlayerCharacterEntity& character, Records& records, Action action) {
  for (size_t i = 0; i < std::min(static_cast<size_t>(character.Quests().Count()), records.size()); ++i) {
    const CharacterQuest& quest = *character.Quests()[static_cast<int>(i)];
    const Quest* data = quest.isComplete ? nullptr : quest.GetQuest();
    for (size_t task = 0; data && task < std::min(data->tasks.size(), records[i].tasks.size()); ++task)
      if (data->tasks[task].taskType == QuestTaskType::CollectItem && data->tasks[task].itemAmount.item &&
          !action(quest, task, records[i]))
        break;
  }
}

void UIQuestNotificationManager::OnNonEquipItemsOperation(ListOperation operation, int /*index*/) {
  switch (operation) {
    case ListOperation::Add:
    case ListOperation::Insert:
    case ListOperation::Set:
    case ListOperation::Dirty:
      return ForEachCollecting(*followed_, comparingQuests_, [&](const auto& quest, size_t task, QuestRecord& record) {
        CompareTask(quest, task, record, true, questCompleteMessagePrefab);
        return true;
      });
    case ListOperation::Clear:
    case ListOperation::RemoveAt:
    case ListOperation::RemoveFirst:
    case ListOperation::RemoveLast:  // silently, and only the first such task of each quest
      return ForEachCollecting(*followed_, comparingQuests_, [&](const auto& quest, size_t task, QuestRecord& record) {
        CompareTask(quest, task, record, false, {});
        return false;
      });
    case ListOperation::AddInitial:
      return;
  }
}

}  // namespace Kalvora
