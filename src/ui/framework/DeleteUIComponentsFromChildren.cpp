/*
 * Strips an object tree of its UI logic on request: the one method, which Describe makes known to
 * the engine, removes the UIBase components and then the IMobileInputArea ones from the children.
 */
#include "ui/framework/DeleteUIComponentsFromChildren.h"

#include "core/GenericUtils.h"
#include "presentation/control/input/IMobileInputArea.h"
#include "ui/framework/UIBase.h"

namespace Kalvora {

static const engine::Register<DeleteUIComponentsFromChildren> registered;

void DeleteUIComponentsFromChildren::Describe(ClassBuilder<DeleteUIComponentsFromChildren>& tool) {
  tool.Methods<&DeleteUIComponentsFromChildren::DeleteUIComponents>();
}

void DeleteUIComponentsFromChildren::DeleteUIComponents() {
  GenericUtils::RemoveComponentsInChildren<UIBase>(*gameObject, true);
  GenericUtils::RemoveComponentsInChildren<IMobileInputArea>(*gameObject, true);
}

}  // namespace Kalvora
