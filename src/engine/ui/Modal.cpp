#include "engine/ui/Modal.h"

#include <algorithm>

#include "engine/object/App.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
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

void Modal::GiveKeysTo(GameObject& control) {
  Modal* front = Front();
  if (front && !control.IsChildOf(*front->gameObject)) front->selectedBefore_ = &control;
  else Pointers::Current().Select(&control);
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

static int32_t OrderOf(const Modal* modal) {
  const auto* canvas = modal->gameObject->GetComponentInParent<Canvas>(true);
  return canvas ? canvas->order : 0;
}

void Modal::OnEnable() {
  std::vector<Modal*>& shown = Shown();
  const int32_t order = OrderOf(this);
  const auto above =
      std::ranges::find_if(shown, [&](const Modal* other) { return other->IsAlive() && OrderOf(other) > order; });
  const bool isFront = above == shown.end();
  selectedBefore_ = isFront ? Pointers::Current().Selected() : nullptr;
  if (isFront) Pointers::Current().Select(selectedHere_);
  shown.insert(above, this);  // what opens behind a question doesn't take its keys
}

void Modal::OnDisable() {
  if (std::erase(Shown(), this) == 0) return;
  // This dialog ends: one that it has opened gives the keys back to the control that had them before both.
  for (Modal* other : Shown())
    if (other->selectedBefore_ && other->selectedBefore_->IsChildOf(*gameObject))
      other->selectedBefore_ = selectedBefore_;
  GameObject* selected = Pointers::Current().Selected();
  const bool isHere = selected && selected->IsChildOf(*gameObject), isFree = !selected || isHere;
  selectedHere_ = isHere ? selected : nullptr;
  if (isFree && selectedBefore_ && selectedBefore_->IsActiveInHierarchy()) GiveKeysTo(*selectedBefore_);
}

}  // namespace engine
