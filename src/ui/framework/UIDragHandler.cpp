#include "ui/framework/UIDragHandler.h"

#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointers.h"

namespace Kalvora {

static const engine::Register<UIDragHandler> registered;

void UIDragHandler::Describe(ClassBuilder<UIDragHandler>& handler) {
  handler.Fields<&UIDragHandler::rootTransform, &UIDragHandler::scrollRectAllowing, &UIDragHandler::scrollRect,
                 &UIDragHandler::onStart, &UIDragHandler::onBeginDrag, &UIDragHandler::onEndDrag>();
}

struct Dragging {
  std::vector<Ref<GameObject>> objects;
};
static std::vector<Ref<GameObject>>& Objects() {
  auto& objects = engine::App::Current().Shared<Dragging>().objects;
  std::erase(objects, nullptr);  // those that are gone
  return objects;
}
const std::vector<Ref<GameObject>>& UIDragHandler::DraggingObjects() { return Objects(); }

UIDragHandler* UIDragHandler::DraggingFrom(const GameObject& object) {
  for (const auto& dragging : Objects())
    for (UIDragHandler* handler : dragging->GetComponents<UIDragHandler>()) {
      const auto& lifted = handler->lifted_;
      if (lifted && (handler->rootTransform == &object || (lifted->parent && lifted->parent->IsChildOf(object))))
        return handler;
    }
  return nullptr;
}

bool UIDragHandler::SetReturnPlace(const GameObject& object, int siblingIndex) {
  UIDragHandler* handler = DraggingFrom(object);
  if (!handler || handler->rootTransform != &object) return false;
  handler->lifted_->siblingIndex = siblingIndex;
  return true;
}

// Stands on the object that something was lifted from, which may be hidden without it.
class UIDragOrigin : public Described<UIDragOrigin, Component> {
 public:
  Ref<UIDragHandler> handler;
  void OnDisable() override {
    if (handler) handler->Cancel();
  }
};

void UIDragHandler::Start() {
  if (!rootTransform) rootTransform = gameObject;
  if (!scrollRect) scrollRect = gameObject->GetComponentInParent<engine::ScrollView>();
  onStart.Raise();
}

// ---------------------------------------------------------------- what the pointer does

void UIDragHandler::OnBeginDrag(const engine::PointerEvent& event) {
  if (isDragging_ || event.button != 0) return;  // a second finger; another button means something else
  pointer_ = event.pointer;
  const float across = std::abs(event.movement.x), up = std::abs(event.movement.y);
  isScrolling_ = scrollRect && ((scrollRectAllowing == ScrollRectAllowing::AllowVerticalScrolling && across < up) ||
                                (scrollRectAllowing == ScrollRectAllowing::AllowHorizontalScrolling && up < across));
  isDragging_ = true;
  if (isScrolling_) {
    SwitchOffButton();
    return scrollRect->OnBeginDrag(event);
  }
  if (!CanDrag()) return;
  SwitchOffButton();
  isDropped = false;
  Objects().emplace_back(gameObject);
  Lift();
  onBeginDrag.Raise();
}

void UIDragHandler::OnDrag(const engine::PointerEvent& event) {
  if (event.pointer != pointer_) return;
  if (isScrolling_) {
    if (scrollRect) scrollRect->OnDrag(event);
  } else if (lifted_ && rootTransform && CanDrag()) {
    rootTransform->transform.SetPosition(event.position);
  }
}

void UIDragHandler::OnEndDrag(const engine::PointerEvent& event) {
  if (event.pointer != pointer_ || !std::exchange(isDragging_, false)) return;
  if (attachedButton_) attachedButton_->SetEnabled(true);
  attachedButton_ = nullptr;
  if (std::exchange(isScrolling_, false)) {
    if (scrollRect) scrollRect->OnEndDrag(event);
    return;
  }
  std::erase(Objects(), gameObject);
  PutBack();
  onEndDrag.Raise();
}

void UIDragHandler::OnDisable() { Cancel(); }

void UIDragHandler::Cancel() {
  if (!isDragging_) return;
  isDropped = true;
  engine::Pointers::Current().LetGo(*gameObject);
  UIDragHandler::OnEndDrag(
      {.pointer = pointer_});  // what derived classes do with a drag that has ended is not for this one
}

// ---------------------------------------------------------------- up and back

// Neither a drag nor a swipe is a click.
void UIDragHandler::SwitchOffButton() {
  auto* button = rootTransform ? rootTransform->GetComponent<engine::Button>() : nullptr;
  if (!button || !button->IsEnabled()) return;
  attachedButton_ = button;
  button->SetEnabled(false);
}

void UIDragHandler::Lift() {
  auto* canvas = rootTransform ? rootTransform->GetComponentInParent<engine::Canvas>() : nullptr;
  auto* rectangle = rootTransform ? rootTransform->GetComponent<engine::Rectangle>() : nullptr;
  if (!canvas || !rectangle || !rootTransform->Parent()) return;
  GameObject& root = *rootTransform;
  lifted_ = {.parent = root.Parent(),
             .siblingIndex = root.SiblingIndex(),
             .localPosition = root.transform.LocalPosition(),
             .localScale = root.transform.LocalScale(),
             .anchor = rectangle->anchor,
             .margins = rectangle->margins,
             .pivot = rectangle->pivot,
             .size = rectangle->size,
             .outsideGroup = rectangle->outsideGroup};

  auto& origin = root.Parent()->AddComponent<UIDragOrigin>();
  origin.handler = this;
  origin_ = &origin;

  // As large as it is, whatever it was fitted into, and held by its middle.
  rectangle->SetSize(rectangle->Size());
  rectangle->SetAnchor({});
  rectangle->pivot.reset();
  rectangle->outsideGroup = true;
  root.SetParent(canvas->RootCanvas().gameObject);
  root.SetSiblingIndex(INT32_MAX);

  // It is not in the way of what lies below the pointer.
  for (engine::Graphic* graphic : root.GetComponentsInChildren<engine::Graphic>(true))
    if (std::exchange(graphic->takesPointer, false)) lifted_->graphics.emplace_back(graphic);
}

void UIDragHandler::PutBack() {
  if (!lifted_) return;
  const Lifted before = *std::exchange(lifted_, std::nullopt);
  if (origin_) engine::Destroy(*origin_);
  if (!rootTransform) return;
  GameObject& root = *rootTransform;
  if (!before.parent) return engine::Destroy(root);  // what it was a part of is gone

  for (const auto& graphic : before.graphics)
    if (graphic) graphic->takesPointer = true;
  root.SetParent(before.parent);
  root.SetSiblingIndex(before.siblingIndex);
  auto& rectangle = *root.GetComponent<engine::Rectangle>();
  rectangle.outsideGroup = before.outsideGroup;
  rectangle.pivot = before.pivot;
  rectangle.SetSize(before.size);
  rectangle.SetAnchor(before.anchor, before.margins);
  root.transform.SetLocalPosition(before.localPosition);
  root.transform.SetLocalScale(before.localScale);
}

}  // namespace Kalvora
