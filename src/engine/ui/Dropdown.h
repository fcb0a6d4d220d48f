// One choice out of a list that opens when it is pressed. Options may have pictures.
//
// There are two kinds, the standard and the advanced one, as of texts; they do the same.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

namespace engine {

struct DropdownOption {
  std::string text;
  Sprite* image = nullptr;
  static void Describe(ClassBuilder<DropdownOption>& option);
};

// A line of the open list.
class DropdownItem : public Described<DropdownItem, Button> {
 public:
  static void Describe(ClassBuilder<DropdownItem>& item);
  Ref<BaseText> label;
  Ref<Image> icon;
  Ref<GameObject> mark;  // shown on the one that is chosen
};

// The list as the template has it; each opening makes a copy.
class DropdownList : public Described<DropdownList, Component> {
 public:
  static void Describe(ClassBuilder<DropdownList>& list);
  Ref<DropdownItem> item;
  Ref<ScrollView> view;
};

class BaseDropdown : public Described<BaseDropdown, Control>, public virtual IPointerClick, public virtual IKeys {
 public:
  static void Describe(ClassBuilder<BaseDropdown>& dropdown);

  std::optional<std::vector<DropdownOption>> options;
  int32_t value = 0;
  Ref<BaseText> label;  // shows the choice
  Ref<Image> icon;
  Ref<DropdownList> list;
  float longest = 260;  // units of the open list; more is scrolled
  Event<int32_t> onValueChanged;

  int32_t Value() const { return value; }
  void SetValue(int32_t wanted) { Change(wanted, true); }  // kept within the options
  void SetValueSilently(int32_t wanted) { Change(wanted, false); }
  void SetOptions(std::optional<std::vector<DropdownOption>> wanted);

  void Open();
  void Close();
  bool IsOpen() const { return blocker_.Get() != nullptr; }

  void OnPointerClick(const PointerEvent& event) override;
  bool OnKey(const KeyPressed& key) override;

 protected:
  void Awake() override;
  void OnDisable() override;

 private:
  void Change(int32_t wanted, bool tell);
  void Choose(int32_t index);
  void Show();
  void PlaceList(Rectangle& made, Rectangle& canvas, float height);
  Ref<GameObject> blocker_;  // there while the list is open, which lies on it
};

class Dropdown : public Described<Dropdown, BaseDropdown> {};
class AdvancedDropdown : public Described<AdvancedDropdown, BaseDropdown> {};

}  // namespace engine
