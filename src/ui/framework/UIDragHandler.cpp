#include "ui/framework/UIDragHandler.h"

#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Pointers.h"

namespace Kalvora {

static const engine::Register<UIDragHandler> registered;

void UIDragHandler::Describe(ClassBuilder<UIDragHandler>& handler) {
  handler.Fields<&UIDragHandler::rootTransform, &UIDragHandler::scrollRectAllowing, &UIDragHandler::scrollRect,
                 &UIDragHandler::onStart, &UIDragHandler::onBeginDrag, &UIDragHandler::onEndDrag>();
}

struct Dragging {
  std::vector<Ref<GameObject>> objects;
  Event<UIDragHandler*> onDragging;
};
static std::vector<Ref<GameObject>>& Objects() {
  auto& objects = engine::App::Current().Shared<Dragging>().objects;
  std::erase(objects, nullptr);  // those that are gone
  return objects;
}
const std::vector<Ref<GameObject>>& UIDragHandler::DraggingObjects() { return Objects(); }
Event<UIDragHandler*>& UIDragHandler::OnDragging() { return engine::App::Current().Shared<Dragging>().onDragging; }

UIDragHandler* UIDragHandler::DraggingFrom(const GameObject& object) {
  for (const auto& dragging : Objects())
    for (UIDragHandler* handler : dragging->GetComponents<UIDragHandler>()) {
      const auto& lifted = handler->lifted_;
      if (lifted && (handler->rootTransform == &object || (lifted->parent && lifted->parent->IsChildOf(object))))
        return handler;
    }
  return nullptr;
}

GameObject& UIDragHandler::PlaceOf(GameObject& object) {
  const UIDragHandler* handler = DraggingFrom(object);
  return handler && handler->rootTransform == &object && handler->lifted_->place ? *handler->lifted_->place : object;
}

// Stands on the object that something was lifted from, which may be hidden without it.
class UIDragOrigin : public Described<UIDragOrigin, Component> {
 public:
  Ref<UIDragHandler> handler;
  void OnDisable() override {
    if (handler) handler->Cancel();
  }
};

// Keeps the place of what was lifted: as large as that, with its frame and nothing in it.
class UIDragPlace : public Described<UIDragPlace, Component>, public virtual engine::IDrop {
 public:
  Ref<UIDragHandler> handler;
  void OnDrop(const engine::PointerEvent& event) override {
    if (handler && event.dragged == handler->gameObject) handler->isDropped = true;
  }
};

static GameObject& KeepPlace(const GameObject& root, const engine::Rectangle& rectangle, UIDragHandler& handler) {
  GameObject& place = engine::CreateObject("Place of " + root.name, root.Parent());
  place.AddComponent<UIDragPlace>().handler = &handler;
  auto& area = place.GetOrAddComponent<engine::Rectangle>();
  area.grow = rectangle.grow;
  area.outsideGroup = rectangle.outsideGroup;
  area.pivot = rectangle.pivot;
  area.SetSize(rectangle.size);
  area.SetAnchor(rectangle.anchor, rectangle.margins);
  if (const auto* frame = root.GetComponent<engine::Image>()) {
    auto& image = place.AddComponent<engine::Image>();
    image.keepAspect = frame->keepAspect;
    image.SetSprite(frame->sprite);
    image.SetColor(frame->GetColor());
  }
  place.SetSiblingIndex(root.SiblingIndex());
  return place;
}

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
  isScrolling_ =
      scrollRect && (!CanDrag() || (scrollRectAllowing == ScrollRectAllowing::AllowVerticalScrolling && across < up) ||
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
  Lift(event.pressPosition);
  onBeginDrag.Raise();
  OnDragging().Raise(this);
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
  const bool wasDragged = std::erase(Objects(), gameObject) > 0;
  const bool isLetGo = wasDragged && !isDropped && !event.canceled && CanDrag();
  PutBack();
  onEndDrag.Raise();
  if (wasDragged) OnDragging().Raise(nullptr);
  if (isLetGo) OnNotDropped(event);
}

void UIDragHandler::OnDisable() { Cancel(); }

void UIDragHandler::Cancel() {
  if (!isDragging_) return;
  isDropped = true;
  engine::Pointers::Current().LetGo(*gameObject);
  OnEndDrag({.pointer = pointer_, .canceled = true});
}

// ---------------------------------------------------------------- up and back

// Neither a drag nor a swipe is a click.
void UIDragHandler::SwitchOffButton() {
  auto* button = rootTransform ? rootTransform->GetComponent<engine::Button>() : nullptr;
  if (!button || !button->IsEnabled()) return;
  attachedButton_ = button;
  button->SetEnabled(false);
}

void UIDragHandler::Lift(Vector2 grip) {
  auto* canvas = rootTransform ? rootTransform->GetComponentInParent<engine::Canvas>() : nullptr;
  auto* rectangle = rootTransform ? rootTransform->GetComponent<engine::Rectangle>() : nullptr;
  if (!canvas || !rectangle || !rootTransform->Parent()) return;
  GameObject& root = *rootTransform;
  lifted_ = {.parent = root.Parent(),
             .place = &KeepPlace(root, *rectangle, *this),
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

  // As large as it is, whatever it was fitted into, and held where it was pressed.
  const engine::Rect area = rectangle->Area();
  const Vector2 held = root.transform.InverseTransformPoint(grip).XY();
  rectangle->SetSize(rectangle->Size());
  rectangle->SetAnchor({});
  rectangle->SetPivot({std::clamp((held.x - area.x) / std::max(area.width, 1.0f), 0.0f, 1.0f),
                       std::clamp((held.y - area.y) / std::max(area.height, 1.0f), 0.0f, 1.0f)});
  rectangle->outsideGroup = true;
  GameObject& top = *canvas->RootCanvas().gameObject;
  if (root.Parent() == &top) engine::Interface::Current().ForceLayout();  // a new anchor moves what stays there
  root.SetParent(&top);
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
  const bool hasStayed = root.Parent() == before.parent;
  root.SetParent(before.parent);
  if (before.place) {
    root.SetSiblingIndex(before.place->SiblingIndex());
    before.place->SetActive(false);
    engine::Destroy(*before.place);
  }
  auto& rectangle = *root.GetComponent<engine::Rectangle>();
  rectangle.outsideGroup = before.outsideGroup;
  rectangle.pivot = before.pivot;
  rectangle.SetSize(before.size);
  rectangle.SetAnchor(before.anchor, before.margins);
  if (hasStayed) engine::Interface::Current().ForceLayout();
  root.transform.SetLocalPosition(before.localPosition);
  root.transform.SetLocalScale(before.localScale);
}

}  // namespace Kalvora
