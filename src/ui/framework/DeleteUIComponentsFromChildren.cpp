#include "ui/framework/DeleteUIComponentsFromChildren.h"

#include <ranges>

#include "presentation/control/input/IMobileInputArea.h"
#include "ui/framework/UIBase.h"

namespace Kalvora {

static const engine::Register<DeleteUIComponentsFromChildren> registered;

void DeleteUIComponentsFromChildren::Describe(ClassBuilder<DeleteUIComponentsFromChildren>& tool) {
  tool.Methods<&DeleteUIComponentsFromChildren::DeleteUIComponents>();
}

template <class T>
static void DeleteAll(const GameObject& object) {
  for (T* found : std::views::reverse(object.GetComponentsInChildren<T>(true)))
    engine::DestroyNow(dynamic_cast<Component&>(*found));
}

void DeleteUIComponentsFromChildren::DeleteUIComponents() {
  DeleteAll<UIBase>(*gameObject);
  DeleteAll<IMobileInputArea>(*gameObject);
}

}  // namespace Kalvora
