// A window, or a part of one, that lists things: items, skills, people, letters. A subclass fills it, and does so
// anew whenever something has changed; what was selected is selected again, wherever it is by then. What is selected
// can be shown in full by uiDialog, an entry of the same class.
//
//   class UIFactions : public Described<UIFactions, UIListWindow<UIFaction>> {
//    public:
//     void UpdateData(const std::vector<Faction*>& factions) {
//       GenerateList(factions, [](int index, Faction* faction, UIFaction& entry) { entry.SetData(faction); });
//     }
//   };
//
// A step that answers false leaves its record out. Records are known again by their ids (RecordKey.h). The things of a
// character have a base of their own, UIListForCharacter; ui/character/UICharacterCurrencies is the example to copy.
#pragma once

#include <algorithm>

#include "ui/framework/UIList.h"
#include "ui/framework/UISelectionManager.h"

namespace Kalvora {

template <class TUI, class TManager = UISelectionManagerOf<TUI>, class TDialog = TUI>
class UIListWindow : public Described<UIListWindow<TUI, TManager, TDialog>, UIBase> {
 public:
  static void Describe(ClassBuilder<UIListWindow>& window) {
    window.template Fields<&UIListWindow::uiDialog, &UIListWindow::uiPrefab, &UIListWindow::uiContainer,
                           &UIListWindow::listEmptyObject>();
  }
  Ref<TDialog> uiDialog;            // shows the selected entry; one of another class by an OnSelect of its own
  Ref<TUI> uiPrefab;                // what entries are made from
  Ref<GameObject> uiContainer;      // where they lie
  Ref<GameObject> listEmptyObject;  // shown while there are none

  UIList& CacheList() { return UIList::Cached(list_, *this, uiPrefab, uiContainer); }
  TManager& CacheSelectionManager() {
    if (!manager_) manager_ = &this->gameObject->template GetOrAddComponent<TManager>();
    return *manager_;
  }

  void OnEnable() override {
    CacheSelectionManager().eventOnSelected.Add(this, &UIListWindow::OnSelect);
    CacheSelectionManager().eventOnDeselected.Add(this, &UIListWindow::OnDeselect);
    if (uiDialog) uiDialog->onHide.Add(this, &UIListWindow::OnDialogHide);
  }
  void OnDisable() override {
    CacheSelectionManager().DeselectSelectedUI();
    if (uiDialog) uiDialog->onHide.Remove(this, &UIListWindow::OnDialogHide);
  }

 protected:
  // fill(index, record, entry) gives an entry what it shows.
  template <class Records, class Fill>
  void GenerateList(const Records& records, Fill&& fill) {
    TManager& manager = CacheSelectionManager();
    const bool areMany = manager.selectionMode == UISelectionMode::SelectMultiple;
    std::vector<uint64_t> selectedKeys;
    const auto remember = [&](const TUI* entry) {
      if (const uint64_t key = entry ? CacheList().KeyOf(*entry->gameObject) : 0) selectedKeys.push_back(key);
    };
    if (!areMany) remember(manager.SelectedUI());
    else std::ranges::for_each(manager.GetSelectedUIs(), remember);
    ForgetSelection();
    int shown = 0;
    TUI* selectedAgain = nullptr;
    CacheList().template Generate<TUI>(records, [&](int index, const auto& record, TUI& entry) {
      if constexpr (std::same_as<decltype(fill(index, record, entry)), bool>) {
        if (!fill(index, record, entry)) return entry.Hide();
      } else {
        fill(index, record, entry);
      }
      entry.Show();
      manager.Add(&entry);
      ++shown;
      if (std::ranges::find(selectedKeys, RecordKey(record)) == selectedKeys.end()) return;
      if (areMany) entry.Select();
      else selectedAgain = &entry;
    });
    if (listEmptyObject) listEmptyObject->SetActive(shown == 0);
    if (selectedAgain && !selectedAgain->IsSelected()) SelectAgain(*selectedAgain);
  }
  // Before the list is filled. A window whose dialog stays open meanwhile only clears the manager, and hides the
  // dialog afterwards when nothing is selected.
  virtual void ForgetSelection() {
    CacheSelectionManager().DeselectSelectedUI();
    CacheSelectionManager().Clear();
  }

  virtual void SelectAgain(TUI& entry) { entry.OnClickSelect(); }  // after the list was filled

  virtual void OnSelect([[maybe_unused]] TUI& entry) {
    if constexpr (std::same_as<TUI, TDialog>) {
      if (!uiDialog) return;
      uiDialog->selectionManager = &CacheSelectionManager();
      uiDialog->ShowSameAs(entry);
      uiDialog->Show();
    }
  }
  virtual void OnDeselect(TUI&) { HideDialog(); }
  void HideDialog() {
    if (!uiDialog) return;
    uiDialog->onHide.Remove(this, &UIListWindow::OnDialogHide);  // or it would let go once more
    uiDialog->Hide();
    uiDialog->onHide.Add(this, &UIListWindow::OnDialogHide);
  }
  virtual void OnDialogHide() { CacheSelectionManager().DeselectSelectedUI(); }  // the player has closed it

 private:
  Ref<UIList> list_;
  Ref<TManager> manager_;
};

}  // namespace Kalvora
