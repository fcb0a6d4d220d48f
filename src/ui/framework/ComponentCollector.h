// All texts, input fields and dropdowns that carry a register component, by their class: for tools that go through
// every one of them. What has been destroyed is not among them.
#pragma once

#include "core/Names.h"
#include "engine/object/GameObject.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

class ComponentCollector {
 public:
  using List = std::vector<Ref<Component>>;

  static void Add(Component& comp);
  static bool Remove(Component& comp);  // once; false when it isn't there
  static List& Get(const engine::ClassInfo& type);
};

// Beside the components it registers when it wakes.
template <class T>
class BaseComponentRegister : public Described<BaseComponentRegister<T>, Component> {
 protected:
  void Awake() override {
    for (T* component : this->gameObject->template GetComponents<T>()) ComponentCollector::Add(*component);
  }
};
class TextWrapperRegister : public Described<TextWrapperRegister, BaseComponentRegister<TextWrapper>> {};
class InputFieldWrapperRegister
    : public Described<InputFieldWrapperRegister, BaseComponentRegister<InputFieldWrapper>> {};
class DropdownWrapperRegister : public Described<DropdownWrapperRegister, BaseComponentRegister<DropdownWrapper>> {};

}  // namespace Kalvora
