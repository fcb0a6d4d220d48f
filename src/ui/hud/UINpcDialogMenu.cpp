#include "ui/hud/UINpcDialogMenu.h"

#include "engine/ui/Pointers.h"
#include "presentation/control/input/InputManager.h"
#include "ui/framework/FillWidgets.h"
#include "ui/hud/UINpcDialog.h"
#include "ui/hud/social/Asking.h"

namespace Kalvora {

static const engine::Register<UINpcDialogMenu> registered;

void UINpcDialogMenu::Describe(ClassBuilder<UINpcDialogMenu>& button) {
  button
      .Fields<&UINpcDialogMenu::uiTextTitle, &UINpcDialogMenu::uiTextKey, &UINpcDialogMenu::beginsQuest,
              &UINpcDialogMenu::endsQuest, &UINpcDialogMenu::uiNpcDialog>()
      .Methods<&UINpcDialogMenu::OnClickMenu>();
}

void UINpcDialogMenu::UpdateData() {
  engine::Pointers::Current().Renew(*gameObject);
  WriteText(uiTextTitle, Data().title);
  WriteTextOrHide(uiTextKey, key_ == 0 || InputManager::IsMobileInput() ? "" : engine::Str(key_));
  ShowWhen(Data().beginsQuest, beginsQuest);
  ShowWhen(Data().endsQuest, endsQuest);
}

void UINpcDialogMenu::OnClickMenu() {
  if (!uiNpcDialog) return;
  const auto answer = [this, index = Data().menuIndex] {
    if (uiNpcDialog->IsVisible() && Data().menuIndex == index) uiNpcDialog->Answer(index);
  };
  if (!Data().isWithoutKey) return answer();
  AskFirst(this, Data().title,
           LanguageManager::GetText("UI_LABEL_GIVE_UP_QUEST",
                                    "What you have done for this quest will be forgotten. Give up?"),
           answer);
}

}  // namespace Kalvora
