// Layouts of early versions name plain widgets where views hold wrappers today. The wrapper comes onto the widget's own
// object, and the old field is empty from then on.
#pragma once

#include "engine/object/GameObject.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora::OlderLayouts {

// Whether there was such a widget.
inline bool Migrate(Ref<engine::InputField>& plain, Ref<InputFieldWrapper>& wrapper) {
  if (!plain) return false;
  wrapper = &plain->gameObject->GetOrAddComponent<InputFieldWrapper>();
  wrapper->legacyInputField = plain;
  plain = nullptr;
  return true;
}
inline bool Migrate(Ref<engine::Text>& plain, Ref<TextWrapper>& wrapper) {
  if (!plain) return false;
  wrapper = &plain->gameObject->GetOrAddComponent<TextWrapper>();
  wrapper->legacyText = plain;
  plain = nullptr;
  return true;
}

}  // namespace Kalvora::OlderLayouts
