/*
 * Keeps the list of entries and the one selected last, and raises events around each change of a
 * mark. Null entries and those of the wrong kind are turned away before anything changes; the
 * wrong kind is also logged.
 */
#include "ui/framework/UISelectionManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace Kalvora {

void UISelectionManager::Describe(ClassBuilder<UISelectionManager>& manager) {
  manager.Fields<&UISelectionManager::selectionMode>();
}

bool UISelectionManager::Takes(const BaseUISelectionEntry* ui) const {
  if (!ui) return false;
  if (Accepts(*ui)) return true;
  engine::LogError("UISelectionManager",
                   engine::Str(Class().name, " can't take ", ui->Name(), ", a ", ui->Class().name));
  return false;
}

void UISelectionManager::Add(BaseUISelectionEntry* ui) {
  if (!Takes(ui)) return;
  ui->selectionManager = this;
  // Runs before the entry joins the list, so listeners to this first selection still find Count()
  // at 0.
  if (uis_.empty() && selectionMode == UISelectionMode::Toggle) Select(ui);
  else ui->Deselect();
  uis_.emplace_back(ui);
}

bool UISelectionManager::Remove(BaseUISelectionEntry* ui) {
  const int index = IndexOf(ui);
  if (index < 0) return false;
  uis_.erase(uis_.begin() + index);
  return true;
}

void UISelectionManager::Clear() {
  uis_.clear();
  selected_ = nullptr;
}

int UISelectionManager::IndexOf(const BaseUISelectionEntry* ui) const {
  if (!ui) return -1;
  const auto found = std::ranges::find(uis_, ui, &Ref<BaseUISelectionEntry>::Get);
  return found == uis_.end() ? -1 : static_cast<int>(found - uis_.begin());
}

BaseUISelectionEntry* UISelectionManager::EntryAt(int index) const {
  // A null from here makes Select and Deselect by index do nothing.
  return index < 0 || index >= Count() ? nullptr : uis_[static_cast<size_t>(index)].Get();
}

void UISelectionManager::Select(BaseUISelectionEntry* ui) {
  if (!Takes(ui)) return;
  ui->Select();
  Tell(Moment::Select, *ui);
  // Set between the two events: listeners to the first can still read the previous selection from
  // GetSelectedUI(), those to the second get the new one.
  selected_ = ui;
  if (selectionMode != UISelectionMode::SelectMultiple)
    for (size_t i = 0; i < uis_.size(); ++i)  // by index: code that watches a mark may change the list
      if (uis_[i] && uis_[i] != ui) uis_[i]->Deselect();
  Tell(Moment::Selected, *ui);
}

void UISelectionManager::Deselect(BaseUISelectionEntry* ui) {
  if (!Takes(ui)) return;
  // Raised while the entry still has its mark; the second event follows once mark and selection
  // are gone.
  Tell(Moment::Deselect, *ui);
  selected_ = nullptr;
  ui->Deselect();
  Tell(Moment::Deselected, *ui);
}

void UISelectionManager::DeselectAll() {
  selected_ = nullptr;
  for (size_t i = 0; i < uis_.size(); ++i)
    if (uis_[i]) uis_[i]->Deselect();
}

}  // namespace Kalvora
