// Fills a slot of the hotkey bar: lists the skills and the carried items that may be put there, and takes the one that
// the player picks. A slot opens it for itself.
#pragma once

#include "ui/framework/UIList.h"
#include "ui/items/UICharacterHotkey.h"
#include "ui/items/UICharacterItem.h"
#include "ui/items/UICharacterSkill.h"

namespace Kalvora {

class UICharacterHotkeyAssigner : public Described<UICharacterHotkeyAssigner, UIBase> {
 public:
  static void Describe(ClassBuilder<UICharacterHotkeyAssigner>& window);
  Ref<UICharacterHotkey> uiCharacterHotkey;  // the slot to fill
  Ref<UICharacterSkill> uiCharacterSkillPrefab;
  Ref<UICharacterItem> uiCharacterItemPrefab;
  Ref<GameObject> uiCharacterSkillContainer, uiCharacterItemContainer;
  bool autoHideIfNothingToAssign = false;

  void Setup(const Ref<UICharacterHotkey>& hotkey) { uiCharacterHotkey = hotkey; }
  void Show() override;    // only while the player has a character in the game
  void OnClickUnAssign();  // empties the slot

 protected:
  void OnShow() override;
  void OnHide() override;

 private:
  void Generate();
  UIList& MakeList(Ref<UIList>& list, const Ref<GameObject>& prefab, const Ref<GameObject>& container);
  void OnSelectCharacterSkill(UICharacterSkill& ui);
  void OnSelectCharacterItem(UICharacterItem& ui);

  Ref<UIList> skillList_, itemList_;
  Ref<UICharacterSkillSelectionManager> skillSelectionManager_;
  Ref<UICharacterItemSelectionManager> itemSelectionManager_;
};

}  // namespace Kalvora
