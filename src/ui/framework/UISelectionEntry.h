// A panel that shows one piece of data: an item, a skill, a line of the chat, a character. The owner assigns the data;
// the entry redraws at once, and again every half second for values that change by themselves.
//
//   class UIFaction : public Described<UIFaction, UISelectionEntry<Faction*>> {
//    public:
//     static void Describe(ClassBuilder<UIFaction>& entry);
//     Ref<TextWrapper> uiTextTitle;
//    protected:
//     void UpdateData() override { if (uiTextTitle) uiTextTitle->SetText(Data() ? Data()->Title() : ""); }
//   };
//
// Both redraws also run before there is any data: none, a null pointer or an empty record must be harmless. After a
// change of language it draws everything anew.
#pragma once

#include <any>
#include <functional>

#include "ui/framework/UIBase.h"

namespace Kalvora {

class UISelectionManager;

// An entry, for code that doesn't know what it shows.
class IUISelectionEntry {
 public:
  virtual ~IUISelectionEntry() = default;
  virtual bool IsSelected() const = 0;
  virtual void ForceUpdate() = 0;
  virtual void SetData(const std::any& data) = 0;  // ignored when it isn't just what the entry shows
  virtual std::any GetData() const = 0;
};

class BaseUISelectionEntry : public Described<BaseUISelectionEntry, UIBase>, public virtual IUISelectionEntry {
 public:
  BaseUISelectionEntry();
  ~BaseUISelectionEntry() override;
  static void Describe(ClassBuilder<BaseUISelectionEntry>& entry);

  Ref<GameObject> objectSelected;   // shown exactly while it is marked
  float updateUIRepeatRate = 0.5f;  // seconds between redraws, on the game's clock
  Ref<UISelectionManager> selectionManager;
  std::function<void()> onUpdateUI;

  void SetData(const std::any& data) final { TakeData(data); }
  bool IsSelected() const final { return isSelected_; }
  void SetIsSelected(bool selected);  // the mark alone: the manager isn't told
  void Select() { SetIsSelected(true); }
  void Deselect() { SetIsSelected(false); }
  void OnClickSelect();  // asks its manager to select it, or, where the mode allows, to let it go

  void Awake() override;
  void OnEnable() override;
  void Update() override;
  void OnDisable() override { updateCountDown_ = updateUIRepeatRate; }

 protected:
  virtual void UpdateData() = 0;  // new data: fills the widgets
  virtual void UpdateUI() {}      // what changes by itself: times, states of others
  void DataShown();               // called once everything is drawn

 private:
  virtual void TakeData(const std::any& data) = 0;
  void Redraw();
  float updateCountDown_ = 0;
  bool isSelected_ = false;
  std::string shownLanguageKey_;  // of the last time; empty before that
};

// T is whatever keeps the data: a plain record, a pointer to designer data, a shared record of a character, a Ref.
template <class T>
class UISelectionEntry : public Described<UISelectionEntry<T>, BaseUISelectionEntry> {
 public:
  using DataType = T;
  std::function<void(const T&)> onUpdateData;

  const T& Data() const { return data_; }
  template <class = void>  // so that it may hide the one that takes anything: SetData(nullptr) means a T
  void SetData(T data) {   // draws it, also when it is the same
    data_ = std::move(data);
    ForceUpdate();
  }
  virtual void ShowSameAs(const UISelectionEntry& other) { SetData(other.data_); }
  std::any GetData() const final { return data_; }
  void ForceUpdate() final {
    this->UpdateData();
    this->UpdateUI();
    if (onUpdateData) onUpdateData(data_);
    this->DataShown();
  }

 private:
  void TakeData(const std::any& data) final {
    if (const T* fitting = std::any_cast<T>(&data)) SetData(*fitting);
  }
  T data_{};
};

}  // namespace Kalvora
