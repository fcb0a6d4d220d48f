/*
 * Keeps the opened panels on a stack whose top is where the player is, with firstUI standing in
 * when it is empty; Next and Back hide one panel and show another.
 */
#include "ui/framework/UIHistory.h"

namespace Kalvora {

static const engine::Register<UIHistory> registered;

void UIHistory::Describe(ClassBuilder<UIHistory>& history) {
  history.Fields<&UIHistory::firstUI>().Methods<&UIHistory::Next, &UIHistory::Back, &UIHistory::ClearHistory>();
}

void UIHistory::SetShown(bool isShown) {
  std::erase(uiStack, nullptr);  // those destroyed meanwhile
  const Ref<UIBase> here = uiStack.empty() ? firstUI : uiStack.back();
  if (here) isShown ? here->Show() : here->Hide();
}

void UIHistory::Next(Ref<UIBase> ui) {
  if (!ui) return;
  SetShown(false);
  uiStack.push_back(ui);
  ui->Show();
}

void UIHistory::Leave() {
  // Copied first, because pop_back destroys the entry that back() refers to.
  const Ref<UIBase> left = uiStack.back();
  uiStack.pop_back();
  if (left) left->Hide();
}
void UIHistory::Back() {
  if (!uiStack.empty()) Leave();
  SetShown(true);
}
void UIHistory::ClearHistory() {
  while (!uiStack.empty()) Leave();
  SetShown(true);
}

}  // namespace Kalvora
