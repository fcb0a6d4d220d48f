// A switch that is on or off, and groups of them of which one is on.
#pragma once

#include "engine/ui/Control.h"

namespace engine {

class ToggleGroup;

class Toggle : public Described<Toggle, Control>, public virtual IPointerClick, public virtual IKeys {
 public:
  static void Describe(ClassBuilder<Toggle>& toggle);
  bool isOn = false;
  Ref<GameObject> mark;  // shown while it is on
  Ref<ToggleGroup> group;
  Event<bool> onValueChanged;

  bool IsOn() const { return isOn; }
  void SetOn(bool on);
  void SetOnSilently(bool on);

  void OnPointerClick(const PointerEvent& event) override;
  bool OnKey(const KeyPressed& key) override;

 protected:
  void Awake() override;
  void OnEnable() override;
  void OnDestroy() override;

 private:
  friend class ToggleGroup;
  void Change(bool on, bool tell);
  void Click();
};

// Toggles of which one is on. Those going off report before the one going on.
class ToggleGroup : public Described<ToggleGroup, Component> {
 public:
  static void Describe(ClassBuilder<ToggleGroup>& group);
  bool mayAllBeOff = false;  // a click on the one that is on turns it off

  const std::vector<Toggle*>& Toggles() const { return toggles_; }
  void SetAllOff();

 private:
  friend class Toggle;
  std::vector<Toggle*> toggles_;  // hidden ones too, once they were shown
};

}  // namespace engine
