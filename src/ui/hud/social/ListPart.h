// One of the lists of a window that has several; where there is just one, the window is a UIListWindow. One entry can
// be selected, and a dialog shows that one in full. When the list has changed, the entry in the same place is selected
// again, and the dialog stays open meanwhile: lists of people change every second.
//
//   Ref<UIGuildRole> uiRoleDialog, uiRolePrefab;
//   Ref<GameObject> uiRoleContainer;
//   ListPart<UIGuildRole, UIGuildRoleSelectionManager> roles_{*this, uiRoleDialog, uiRolePrefab, uiRoleContainer};
#pragma once

#include "ui/framework/UIList.h"
#include "ui/framework/UISelectionManager.h"

namespace Kalvora {

template <class TUI, class TManager>
class ListPart {
 public:
  ListPart(const UIBase& window, const Ref<TUI>& dialog, const Ref<TUI>& prefab, const Ref<GameObject>& container)
      : window_(window), dialog_(dialog), prefab_(prefab), container_(container) {}
  ListPart(const ListPart&) = delete;

  UIList& List() { return UIList::Cached(list_, window_, prefab_, container_); }
  TManager& Selection() {
    if (!manager_) {
      manager_ = &window_.gameObject->template GetOrAddComponent<TManager>();
      manager_->eventOnSelected.Add(&window_, [this](TUI& entry) { ShowDialog(entry); });
      manager_->eventOnDeselected.Add(&window_, [this](TUI&) { HideDialog(); });
      if (dialog_) dialog_->onHide.Add(&window_, [this] { Deselect(); });  // the player has closed it
    }
    manager_->selectionMode = UISelectionMode::SelectSingle;
    return *manager_;
  }
  TUI* Selected() { return Selection().SelectedUI(); }
  void Deselect() {
    if (manager_) manager_->DeselectSelectedUI();
  }
  void HideAll() {
    Deselect();
    List().HideAll();
  }

  // fill(record, entry) gives an entry what it shows.
  template <class Records, class Fill>
  void Generate(const Records& records, Fill&& fill) {
    TManager& manager = Selection();
    const int place = manager.IndexOf(manager.SelectedUI());
    manager.Clear();
    List().template Generate<TUI>(records, [&](int, const auto& record, TUI& entry) {
      fill(record, entry);
      entry.Show();
      manager.Add(&entry);
    });
    if (TUI* entry = manager.Get(place)) manager.Select(entry);
    else HideDialog();
  }

 private:
  void ShowDialog(TUI& entry) {
    if (!dialog_) return;
    dialog_->selectionManager = manager_;
    dialog_->ShowSameAs(entry);
    dialog_->Show();
  }
  void HideDialog() {
    if (dialog_) dialog_->Hide();
  }

  const UIBase& window_;
  const Ref<TUI>&dialog_, &prefab_;
  const Ref<GameObject>& container_;
  Ref<UIList> list_;
  Ref<TManager> manager_;
};

}  // namespace Kalvora
