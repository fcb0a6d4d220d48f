// The quests of the player's character: the log, or a few of them at the side of the screen. One of them is always
// selected, and explained by uiDialog.
#pragma once

#include "ui/character/UIListForCharacter.h"
#include "ui/items/UICharacterQuest.h"

namespace Kalvora {

class UICharacterQuests
    : public Described<UICharacterQuests, UIListForCharacter<UICharacterQuest, UICharacterQuestSelectionManager>> {
 public:
  static void Describe(ClassBuilder<UICharacterQuests>& log);
  bool hideCompleteQuest = false;
  bool showOnlyTrackingQuests = false;  // all, as long as the player tracks none

  bool HideCompleteQuest() const { return hideCompleteQuest; }
  void SetHideCompleteQuest(bool value) { Change(hideCompleteQuest, value); }
  bool ShowOnlyTrackingQuests() const { return showOnlyTrackingQuests; }
  void SetShowOnlyTrackingQuests(bool value) { Change(showOnlyTrackingQuests, value); }

  virtual void UpdateData();

  void OnEnable() override;

 protected:
  void ShowPlayingCharacter(IPlayerCharacterData& /*character*/) override { UpdateData(); }
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;
  void ForgetSelection() override;

 private:
  void Change(bool& setting, bool value) {
    if (std::exchange(setting, value) != value) UpdateData();
  }
};

}  // namespace Kalvora
