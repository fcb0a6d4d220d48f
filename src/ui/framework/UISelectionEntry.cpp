/*
 * Keeps the widgets of an entry up to date and passes clicks on to its manager. A countdown spaces
 * the cheap redraws of changing values, while a change of language forces a full one that also
 * fills in the data again.
 */
#include "ui/framework/UISelectionEntry.h"

#include "core/localisation/LanguageManager.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"
#include "ui/framework/UISelectionManager.h"

namespace Kalvora {

BaseUISelectionEntry::BaseUISelectionEntry() = default;
BaseUISelectionEntry::~BaseUISelectionEntry() = default;

void BaseUISelectionEntry::Describe(ClassBuilder<BaseUISelectionEntry>& entry) {
  entry.Fields<&BaseUISelectionEntry::objectSelected, &BaseUISelectionEntry::updateUIRepeatRate>()
      .Methods<&BaseUISelectionEntry::OnClickSelect>();
}

void BaseUISelectionEntry::Awake() {
  UIBase::Awake();
  SetIsSelected(false);
  updateCountDown_ = 0;
}

void BaseUISelectionEntry::OnEnable() { Redraw(); }

static bool IsOtherLanguage(const std::string& shownLanguageKey) {
  // The key is empty until data was first drawn, so until then only UpdateUI runs.
  return !shownLanguageKey.empty() && shownLanguageKey != LanguageManager::CurrentLanguageKey();
}
void BaseUISelectionEntry::Redraw() {
  if (IsOtherLanguage(shownLanguageKey_)) ForceUpdate();
  else UpdateUI();
}

void BaseUISelectionEntry::Update() {
  updateCountDown_ -= engine::App::Current().time.deltaTime;
  if (updateCountDown_ > 0 && !IsOtherLanguage(shownLanguageKey_)) return;
  // It starts again from the full rate, without carrying over the overshoot: at 0.5 s and frames
  // of 0.2 s, a redraw comes every third frame.
  updateCountDown_ = updateUIRepeatRate;
  Redraw();
  if (onUpdateUI) onUpdateUI();
  engine::RunHooks(*this, "UpdateUI");
}

void BaseUISelectionEntry::DataShown() {
  // Without this, Update would see another language and redraw everything on each frame.
  shownLanguageKey_ = LanguageManager::CurrentLanguageKey();
  engine::RunHooks(*this, "UpdateData");
}

void BaseUISelectionEntry::SetIsSelected(bool selected) {
  isSelected_ = selected;
  if (objectSelected) objectSelected->SetActive(selected);
}

void BaseUISelectionEntry::OnClickSelect() {
  if (!selectionManager) return;
  if (!isSelected_) selectionManager->Select(this);
  else if (selectionManager->selectionMode != UISelectionMode::Toggle) selectionManager->Deselect(this);
}

}  // namespace Kalvora
