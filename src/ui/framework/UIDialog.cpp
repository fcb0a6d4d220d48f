#include "ui/framework/UIDialog.h"

#include "engine/ui/Modal.h"
#include "engine/ui/ScrollView.h"

namespace Kalvora {

void UIDialog::Describe(ClassBuilder<UIDialog>& dialog) {
  dialog.Fields<&UIDialog::uiTextTitle, &UIDialog::uiTextDescription>();
}

void UIDialog::SetTitle(std::string_view title) {
  if (uiTextTitle) uiTextTitle->SetText(title);
}
void UIDialog::SetDescription(std::string_view description) {
  if (uiTextDescription) uiTextDescription->SetText(description);
}

void UIDialog::Begin(std::string_view title, std::string_view description) {
  ++requestCount_;
  SetTitle(title);
  SetDescription(description);
  if (auto* words = CacheRoot().GetComponentInChildren<engine::ScrollView>(true)) words->SetVerticalPosition(1);
}
void UIDialog::Open() {
  Show();
  if (auto* modal = CacheRoot().GetComponent<engine::Modal>()) modal->SelectFirst();
}

}  // namespace Kalvora
