/*
 * OnDrop passes a dragged object to the subclass's Take only if the pointer lies in the drop area,
 * the drag is neither taken, scrolling nor barred by CanDrag, and Accepts agrees.
 */
#include "ui/framework/UIDropTarget.h"

#include "engine/ui/Interface.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Theme.h"
#include "ui/framework/UIDragHandler.h"

namespace Kalvora {

void UIDropTarget::Describe(ClassBuilder<UIDropTarget>& target) { target.Fields<&UIDropTarget::dropRect>(); }

engine::Rectangle* UIDropTarget::DropRect() {
  if (!dropRect) dropRect = gameObject->GetComponent<engine::Rectangle>();
  return dropRect;
}

void UIDropTarget::OnDrop(const engine::PointerEvent& event) {
  const engine::Rectangle* area = DropRect();
  if (!area || !area->Contains(event.position) || !event.dragged) return;
  auto* drag = event.dragged->GetComponent<UIDragHandler>();
  // What it showed when it was lifted may have gone since.
  if (!drag || drag->isDropped || drag->IsScrolling() || !drag->CanDrag() || !Accepts(*drag)) return;
  // Set before Take, so that whatever Take sets off already finds the drag marked as taken.
  drag->isDropped = true;
  PlaySound("click");
  Take(*drag);
}

void UIDropTarget::PlaySound(std::string_view name) {
  if (const engine::NamedSound* sound = engine::Theme::Current().Sound(name))
    engine::Interface::Current().onSound.Raise(*sound);
}

}  // namespace Kalvora
