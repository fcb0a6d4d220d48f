// One answer that the player can give.
#pragma once

#include "ui/framework/UISelectionEntry.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

struct UINpcDialogMenuAction {
  static constexpr int32_t BACK = -1;  // to the first words of the talk
  std::string title;
  int32_t menuIndex = 0;      // as the server knows it, or BACK
  bool isWithoutKey = false;  // not to be given by mistake: asks first, too
  bool beginsQuest = false, endsQuest = false;
};

class UINpcDialogMenu : public Described<UINpcDialogMenu, UISelectionEntry<UINpcDialogMenuAction>> {
 public:
  static void Describe(ClassBuilder<UINpcDialogMenu>& button);
  Ref<TextWrapper> uiTextTitle;
  Ref<TextWrapper> uiTextKey;              // which number key gives it
  Ref<GameObject> beginsQuest, endsQuest;  // marks of answers that lead to such a quest
  Ref<UINpcDialog> uiNpcDialog;            // its dialog

  int Key() const { return key_; }  // 0: none
  void SetKey(int key) { key_ = key; }
  void OnClickMenu();

 protected:
  void UpdateData() override;

 private:
  int key_ = 0;
};

}  // namespace Kalvora
