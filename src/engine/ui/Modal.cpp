#include "engine/ui/Modal.h"

#include <algorithm>

#include "engine/object/App.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Pointers.h"

namespace engine {

static const Register<Modal> registered;

namespace {
struct ShownModals {
  std::vector<Modal*> list;
};
std::vector<Modal*>& Shown() { return App::Current().Shared<ShownModals>().list; }
}  // namespace

Modal* Modal::Front() {
  const auto& shown = Shown();
  const auto front = std::ranges::find_if(shown.rbegin(), shown.rend(), &Modal::IsAlive);
  return front == shown.rend() ? nullptr : *front;
}

template <class Kind>
static bool SelectFirstOf(const GameObject& dialog) {
  for (Kind* control : dialog.GetComponentsInChildren<Kind>())
    if (control->IsInteractable()) return control->Select(), true;
  return false;
}
void Modal::SelectFirst() {
  if (!SelectFirstOf<BaseInputField>(*gameObject)) SelectFirstOf<Button>(*gameObject);
}

void Modal::OnEnable() {
  selectedBefore_ = Pointers::Current().Selected();
  Pointers::Current().Select(selectedHere_);
  Shown().push_back(this);
}

void Modal::OnDisable() {
  if (std::erase(Shown(), this) == 0) return;
  // A dialog that this one has opened gives the keys back to whom this one had them from.
  for (Modal* other : Shown())
    if (other->selectedBefore_ && other->selectedBefore_->IsChildOf(*gameObject))
      other->selectedBefore_ = selectedBefore_;
  GameObject* selected = Pointers::Current().Selected();
  const bool isHere = selected && selected->IsChildOf(*gameObject), isFree = !selected || isHere;
  selectedHere_ = isHere ? selected : nullptr;
  if (isFree && selectedBefore_ && selectedBefore_->IsActiveInHierarchy()) Pointers::Current().Select(selectedBefore_);
}

}  // namespace engine
