/*
 * UIGroup passes Show and Hide on to its members before acting itself, while UIToggleGroup listens
 * to its panels when enabled and hides the others as one is shown.
 */
#include "ui/framework/UIGroup.h"

namespace Kalvora {

static const engine::Register<UIGroup, UIToggleGroup> registered;

void UIGroup::Describe(ClassBuilder<UIGroup>& group) { group.Fields<&UIGroup::subSet>(); }
void UIToggleGroup::Describe(ClassBuilder<UIToggleGroup>& group) { group.Fields<&UIToggleGroup::uis>(); }

void UIGroup::Show() {
  for (const auto& ui : subSet)
    if (ui) ui->Show();
  UIBase::Show();
}
void UIGroup::Hide() {
  for (const auto& ui : subSet)
    if (ui) ui->Hide();
  UIBase::Hide();
}

void UIToggleGroup::OnEnable() {
  for (const auto& ui : uis)
    if (ui) ui->onShowWithObject.Add(this, &UIToggleGroup::OnShow);
}
void UIToggleGroup::OnDisable() {
  for (const auto& ui : uis)
    if (ui) ui->onShowWithObject.Remove(this, &UIToggleGroup::OnShow);
}
void UIToggleGroup::OnShow(UIBase& showUI) {
  // The shown panel is left out, or it would be closed by its own opening.
  for (const auto& ui : uis)
    if (ui && ui != &showUI) ui->Hide();
}

}  // namespace Kalvora
