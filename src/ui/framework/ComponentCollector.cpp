/*
 * Keeps a list of registered components for each class, shared through the current App. Add and
 * Remove both reach their list through Get, which first drops the references that have become
 * null, so a destroyed component needs no Remove.
 */
#include "ui/framework/ComponentCollector.h"

#include <algorithm>
#include <unordered_map>

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<TextWrapperRegister, InputFieldWrapperRegister, DropdownWrapperRegister> registered;

struct CollectedComponents {
  std::unordered_map<const engine::ClassInfo*, ComponentCollector::List> cache;
};

ComponentCollector::List& ComponentCollector::Get(const engine::ClassInfo& type) {
  List& list = engine::App::Current().Shared<CollectedComponents>().cache[&type];
  std::erase(list, nullptr);
  return list;
}

// Duplicates aren't checked: a component added twice takes two calls of Remove.
void ComponentCollector::Add(Component& comp) { Get(comp.Class()).emplace_back(&comp); }

bool ComponentCollector::Remove(Component& comp) {
  List& list = Get(comp.Class());
  const auto found = std::ranges::find(list, Ref<Component>(&comp));
  if (found == list.end()) return false;
  list.erase(found);
  return true;
}

}  // namespace Kalvora
