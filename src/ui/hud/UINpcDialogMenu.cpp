#include "ui/hud/UINpcDialogMenu.h"

#include "ui/framework/FillWidgets.h"
#include "ui/hud/UINpcDialog.h"

namespace Kalvora {

static const engine::Register<UINpcDialogMenu> registered;

void UINpcDialogMenu::Describe(ClassBuilder<UINpcDialogMenu>& button) {
  button.Fields<&UINpcDialogMenu::uiTextTitle, &UINpcDialogMenu::uiTextKey, &UINpcDialogMenu::uiNpcDialog>()
      .Methods<&UINpcDialogMenu::OnClickMenu>();
}

void UINpcDialogMenu::UpdateData() {
  WriteText(uiTextTitle, Data().title);
  WriteTextOrHide(uiTextKey, key_ == 0 ? "" : engine::Str(key_));
}

void UINpcDialogMenu::OnClickMenu() {
  if (uiNpcDialog) uiNpcDialog->Answer(Data().menuIndex);
}

}  // namespace Kalvora
