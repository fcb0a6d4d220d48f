#include <algorithm>

#include "character/BaseGameplayRule.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/WeightedRandomizer.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/AimPosition.h"
#include "gamedata/BaseItem.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using PlayerCharacterDataExtension::IndexOfQuest;

void BasePlayerCharacterEntity::AcceptQuest(int32_t questDataId) {
  const Quest* quest = GameInstance::Quests().Get(questDataId);
  if (!quest || IndexOfQuest(*this, questDataId) >= 0) return;
  for (const Quest* other : quest->abandonQuests)
    if (other) AbandonQuest(other->DataId());
  Quests().Add(CharacterQuest::Create(*quest));
}

void BasePlayerCharacterEntity::AbandonQuest(int32_t questDataId) {
  const int32_t index = IndexOfQuest(*this, questDataId);
  if (index < 0 || !GameInstance::Quests().Has(questDataId) || Quests()[index]->isComplete) return;
  Quests().RemoveAt(index);
}

bool BasePlayerCharacterEntity::CallServerChangeQuestTracking(int32_t questDataId, bool isTracking) {
  return Call<&BasePlayerCharacterEntity::ServerChangeQuestTracking>(questDataId, isTracking);
}
void BasePlayerCharacterEntity::ChangeQuestTracking(int32_t questDataId, bool isTracking) {
  const int32_t index = IndexOfQuest(*this, questDataId);
  if (index < 0 || !GameInstance::Quests().Has(questDataId)) return;
  const CharacterQuestPtr record = Quests()[index];
  record->isTracking = isTracking;
  Quests().Set(index, record);
}

void BasePlayerCharacterEntity::OnKillMonster(const BaseMonsterCharacterEntity& monster) {
  if (!IsServer()) return;
  for (int i = 0; i < Quests().Count(); ++i) {
    const CharacterQuestPtr record = Quests()[i];
    if (record->AddKillMonster(monster, 1)) Quests().Set(i, record);
  }
}

// ---------------------------------------------------------------- completing one

// What luck may give; it takes one of them.
using Chances = OrderedMap<const ItemRandomByWeight*, int32_t>;
static Chances ChancesOf(const Quest& quest) {
  Chances chances;
  for (const ItemRandomByWeight& entry : quest.randomRewardItems)
    if (entry.item && entry.randomWeight > 0) chances[&entry] = entry.randomWeight;
  return chances;
}

// Whichever it will be. If only what has been drawn had to fit, a full bag would refuse until something good comes.
static bool HasRoom(const CharacterItemList& items, const CarryLimits& limits, std::vector<ItemAmount> rewards,
                    const Chances& chances) {
  rewards.emplace_back();
  const auto fitsWith = [&](const ItemAmount& drawn) {
    rewards.back() = drawn;
    return !CharacterDataExtension::IncreasingItemsWillOverwhelming(items, rewards, limits);
  };
  return fitsWith({}) && std::ranges::all_of(chances, [&](const auto& chance) {
           return fitsWith({chance.first->item, chance.first->amount});
         });
}

static std::vector<ItemAmount> ItemsToHandIn(const Quest& quest) {
  std::vector<ItemAmount> items;
  for (const QuestTask& task : quest.tasks)
    if (task.taskType == QuestTaskType::CollectItem && !task.doNotDecreaseItemsOnQuestComplete && task.itemAmount.item)
      items.push_back(task.itemAmount);
  return items;
}

// Two tasks that ask for the same item are both done by one stack; to hand them in takes both amounts.
static bool HandIn(CharacterItemList& items, const std::vector<ItemAmount>& handedIn, bool isLimitSlot) {
  return std::ranges::all_of(handedIn, [&](const ItemAmount& each) {
    return CharacterDataExtension::DecreaseItems(items, each.item->DataId(), each.amount, isLimitSlot);
  });
}

bool BasePlayerCharacterEntity::CompleteQuest(int32_t questDataId, uint8_t selectedRewardIndex) {
  const Quest* quest = GameInstance::Quests().Get(questDataId);
  const int32_t index = IndexOfQuest(*this, questDataId);
  if (!quest || index < 0 || Quests()[index]->isComplete || !Quests()[index]->IsAllTasksDone(*this)) return false;

  const auto refuse = [&](UITextKeys reason) { return SendGameMessage(reason), false; };
  const Reward reward = GameInstance::Singleton()->gameplayRule->MakeQuestReward(*quest);
  std::vector<ItemAmount> rewardItems = quest->rewardItems;
  if (!quest->selectableRewardItems.empty()) {
    if (selectedRewardIndex >= quest->selectableRewardItems.size())
      return refuse(UITextKeys::UI_ERROR_INVALID_ITEM_INDEX);
    rewardItems.insert(rewardItems.begin(), quest->selectableRewardItems[selectedRewardIndex]);
  }
  // What is handed in makes room for the reward.
  const std::vector<ItemAmount> itemsToHandIn = ItemsToHandIn(*quest);
  CarryLimits limits = CharacterDataExtension::CarryLimitsOf(*this);
  CharacterItemList left;
  for (const CharacterItemPtr& item : CharacterDataExtension::Clone(NonEquipItems())) left.Add(item);
  if (!HandIn(left, itemsToHandIn, limits.isLimitSlot)) return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
  for (const auto& [item, amount] : itemsToHandIn) limits.totalItemWeight -= item->Weight() * amount;
  const Chances chances = ChancesOf(*quest);
  if (!HasRoom(left, limits, rewardItems, chances)) return refuse(UITextKeys::UI_ERROR_WILL_OVERWHELMING);

  if (const auto drawn = WeightedRandomizer(chances).TakeOne())
    rewardItems.insert(rewardItems.end() - std::ssize(quest->rewardItems), {(*drawn)->item, (*drawn)->amount});
  for (const auto& [item, amount] : itemsToHandIn) CharacterDataExtension::DecreaseItems(*this, item->DataId(), amount);
  std::vector<CharacterItemPtr> given;
  for (const auto& [item, amount] : rewardItems)
    if (item && amount > 0) given.push_back(CharacterItem::Create(*item, 1, amount));
  ReceiveItems(given);
  if (quest->changeCharacterClass) SetDataId(quest->changeCharacterClass->DataId());
  RewardExp(reward, 1, RewardGivenType::Quest);
  RewardCurrencies(reward, 1, RewardGivenType::Quest);

  const CharacterQuestPtr record = Quests()[index];
  record->isComplete = true;
  if (quest->canRepeat) Quests().RemoveAt(index);
  else Quests().Set(index, record);
  return true;
}

}  // namespace Kalvora
