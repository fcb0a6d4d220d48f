#include "engine/ui/Toggle.h"

#include <algorithm>

namespace engine {

static const Register<Toggle, ToggleGroup> registered;
static const ObjectKeys<Toggle> keys({"isOn", "group"}, KeysOf::Below);

void Toggle::Describe(ClassBuilder<Toggle>& toggle) {
  toggle.Fields<&Toggle::isOn, &Toggle::mark, &Toggle::group, &Toggle::onValueChanged>().Methods<&Toggle::SetOn>();
}
void ToggleGroup::Describe(ClassBuilder<ToggleGroup>& group) {
  group.Fields<&ToggleGroup::mayAllBeOff>().Methods<&ToggleGroup::SetAllOff>();
}

void Toggle::Awake() {
  if (mark) mark->SetActive(isOn);
}
void Toggle::OnEnable() {
  Control::OnEnable();
  if (!group) return;
  if (isOn)  // two of a group can't both be on, however they came to it
    for (Toggle* other : std::vector(group->toggles_))
      if (other != this) other->Change(false, true);
  if (std::ranges::find(group->toggles_, this) == group->toggles_.end()) group->toggles_.push_back(this);
}
void Toggle::OnDestroy() {
  if (group) std::erase(group->toggles_, this);
}

void Toggle::SetOn(bool on) { Change(on, true); }
void Toggle::SetOnSilently(bool on) { Change(on, false); }

void Toggle::Change(bool on, bool tell) {
  if (isOn == on) return;
  isOn = on;
  if (mark) mark->SetActive(on);
  if (on && group)
    for (Toggle* other : std::vector(group->toggles_))
      if (other != this) other->Change(false, tell);
  if (tell) onValueChanged.Raise(on);
}

void Toggle::Click() {
  if (!IsInteractable()) return;
  PlaySound();
  if (isOn && group && !group->mayAllBeOff) return;
  SetOn(!isOn);
}
void Toggle::OnPointerClick(const PointerEvent& event) {
  if (event.button == 0) Click();
}
bool Toggle::OnKey(const KeyPressed& key) {
  if (!Confirms(key)) return false;
  Click();
  return true;
}

void ToggleGroup::SetAllOff() {
  for (Toggle* toggle : std::vector(toggles_)) toggle->SetOn(false);
}

}  // namespace engine
