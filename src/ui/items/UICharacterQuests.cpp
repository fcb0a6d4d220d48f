/*
 * Builds the quest list from the playing character's records, and again whenever onQuestsOperation
 * is raised or a setting really changes. The two settings only decide which records get an entry
 * and in which order; the records themselves stay as they are.
 */
#include "ui/items/UICharacterQuests.h"

#include <algorithm>

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterQuests> registered;

void UICharacterQuests::Describe(ClassBuilder<UICharacterQuests>& log) {
  log.Fields<&UICharacterQuests::hideCompleteQuest, &UICharacterQuests::showOnlyTrackingQuests>()
      .Methods<&UICharacterQuests::SetHideCompleteQuest, &UICharacterQuests::SetShowOnlyTrackingQuests>();
}

void UICharacterQuests::OnEnable() {
  // Update of a list may treat modes differently, so this one is set before the base class starts.
  CacheSelectionManager().selectionMode = UISelectionMode::Toggle;
  UIListForCharacter::OnEnable();
}

void UICharacterQuests::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onQuestsOperation);
}

// The dialog stays for the same quest.
void UICharacterQuests::ForgetSelection() { CacheSelectionManager().Clear(); }

void UICharacterQuests::UpdateData() {
  IPlayerCharacterData* player = PlayingCharacter();
  SetCharacter(player);
  static const std::vector<CharacterQuestPtr> NONE;
  const std::vector<CharacterQuestPtr>& quests = player ? player->Quests().Items() : NONE;
  const auto isListed = [&](const CharacterQuestPtr& record) {
    return record->GetQuest() && !(hideCompleteQuest && record->isComplete);
  };
  // Only listed quests count. A tracked quest that is complete and hidden would otherwise empty
  // the list.
  const bool hasTrackingQuest = std::ranges::any_of(
      quests, [&](const CharacterQuestPtr& record) { return record->isTracking && isListed(record); });
  // At the side of the screen is room for a few: what has begun last comes first.
  std::vector<CharacterQuestPtr> inOrder = quests;
  if (showOnlyTrackingQuests) std::ranges::reverse(inOrder);
  const int last = static_cast<int>(quests.size()) - 1;
  GenerateList(inOrder, [&](int index, const CharacterQuestPtr& record, UICharacterQuest& entry) {
    if (!isListed(record) || (showOnlyTrackingQuests && hasTrackingQuest && !record->isTracking)) return false;
    // Turns the reversed position back into the one in the player's records: of 3 quests, the
    // first shown has index 0 and gets 2 - 0 = 2.
    entry.Setup(record, player, showOnlyTrackingQuests ? last - index : index);
    return true;
  });
  if (!CacheSelectionManager().SelectedUI()) HideDialog();
}

}  // namespace Kalvora
