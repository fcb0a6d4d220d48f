// Which entries of a list are picked. It stands on the list's own object and tells its listeners, in a fixed order,
// what is selected and let go. Each kind of list has its own class, so that files can name it:
//
//   class UIFactionSelectionManager : public Described<UIFactionSelectionManager, UISelectionManagerOf<UIFaction>> {};
//
// How a list panel uses it, with a UIList that makes the entries:
//
//   manager.selectionMode = UISelectionMode::Toggle;
//   manager.eventOnSelected.Add(this, &UIFactions::OnSelected);     when it is enabled
//   ...
//   manager.DeselectSelectedUI();                                   when what it lists has changed
//   manager.Clear();
//   list.Generate<UIFaction>(factions, [&](int index, Faction* faction, UIFaction& entry) {
//     entry.SetData(faction);
//     manager.Add(&entry);
//     if (faction == selectedBefore) entry.OnClickSelect();
//   });
#pragma once

#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

enum class UISelectionMode : int32_t {
  SelectSingle,   // one or none: a click on the selected one lets it go
  Toggle,         // always one: the first added is selected at once
  SelectMultiple  // any number: a click changes just that one
};

class UISelectionManager : public Described<UISelectionManager, Component> {
 public:
  static void Describe(ClassBuilder<UISelectionManager>& manager);
  UISelectionMode selectionMode = UISelectionMode::SelectSingle;

  // ---- the entries, in the order added; destroyed ones are passed over
  void Add(BaseUISelectionEntry* ui);
  bool Remove(BaseUISelectionEntry* ui);  // and nothing else: it keeps its mark
  void Clear();                           // forgets them all; they keep their marks
  int Count() const { return static_cast<int>(uis_.size()); }
  int IndexOf(const BaseUISelectionEntry* ui) const;  // -1: it isn't here
  bool Contains(const BaseUISelectionEntry* ui) const { return IndexOf(ui) >= 0; }

  // ---- with all events
  void Select(BaseUISelectionEntry* ui);
  void Deselect(BaseUISelectionEntry* ui);
  void Select(int index) { Select(EntryAt(index)); }
  void Deselect(int index) { Deselect(EntryAt(index)); }
  void DeselectSelectedUI() { Deselect(GetSelectedUI()); }

  void DeselectAll();                                                // silently
  BaseUISelectionEntry* GetSelectedUI() const { return selected_; }  // the last selected; none after any was let go

 protected:
  enum class Moment : uint8_t { Select, Selected, Deselect, Deselected };
  virtual bool Accepts(const BaseUISelectionEntry& ui) const = 0;  // it is of the list's kind
  virtual void Tell(Moment moment, BaseUISelectionEntry& ui) = 0;
  BaseUISelectionEntry* EntryAt(int index) const;  // none beyond either end

 private:
  bool Takes(const BaseUISelectionEntry* ui) const;

  std::vector<Ref<BaseUISelectionEntry>> uis_;
  Ref<BaseUISelectionEntry> selected_;
};

// With the entry's class: its events carry the entry, and what it shows.
template <class TUI>
class UISelectionManagerOf : public Described<UISelectionManagerOf<TUI>, UISelectionManager> {
 public:
  using TData = typename TUI::DataType;
  static void Describe(ClassBuilder<UISelectionManagerOf>& manager) {
    manager.template Fields<&UISelectionManagerOf::eventOnSelect, &UISelectionManagerOf::eventOnSelected,
                            &UISelectionManagerOf::eventOnDeselect, &UISelectionManagerOf::eventOnDeselected,
                            &UISelectionManagerOf::eventOnDataSelect, &UISelectionManagerOf::eventOnDataSelected,
                            &UISelectionManagerOf::eventOnDataDeselect, &UISelectionManagerOf::eventOnDataDeselected>();
  }
  Event<TUI&> eventOnSelect;    // before the others lose their marks
  Event<TUI&> eventOnSelected;  // after
  Event<TUI&> eventOnDeselect, eventOnDeselected;
  Event<const TData&> eventOnDataSelect, eventOnDataSelected, eventOnDataDeselect, eventOnDataDeselected;

  TUI* SelectedUI() const { return static_cast<TUI*>(this->GetSelectedUI()); }
  TUI* Get(int index) const { return static_cast<TUI*>(this->EntryAt(index)); }
  std::vector<TUI*> GetSelectedUIs() const {
    std::vector<TUI*> selected;
    for (int i = 0; i < this->Count(); ++i)
      if (TUI* ui = Get(i); ui && ui->IsSelected()) selected.push_back(ui);
    return selected;
  }

 protected:
  using typename UISelectionManager::Moment;
  bool Accepts(const BaseUISelectionEntry& ui) const override { return dynamic_cast<const TUI*>(&ui) != nullptr; }
  void Tell(Moment moment, BaseUISelectionEntry& ui) override {
    const auto tell = [&entry = static_cast<TUI&>(ui)](const Event<TUI&>& event, const Event<const TData&>& dataEvent) {
      event.Raise(entry);
      dataEvent.Raise(TData(entry.Data()));  // a copy: a listener may give the entry other data
    };
    switch (moment) {
      case Moment::Select:
        return tell(eventOnSelect, eventOnDataSelect);
      case Moment::Selected:
        return tell(eventOnSelected, eventOnDataSelected);
      case Moment::Deselect:
        return tell(eventOnDeselect, eventOnDataDeselect);
      case Moment::Deselected:
        return tell(eventOnDeselected, eventOnDataDeselected);
    }
  }
};

}  // namespace Kalvora
