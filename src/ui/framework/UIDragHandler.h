// Drag and drop of a widget, with the left button or a finger: an item, a skill. It rises above all windows, follows
// the pointer, and returns to its place in the end; the drop target is called before that (IDrop, UIDropTarget) and
// sets isDropped. Its place stays free meanwhile; put back there, it is as if it had never been lifted. A swipe that
// means the list around it scrolls that list, and so does one over what can't be dragged.
//
// When the widget, its place or its window is hidden or destroyed meanwhile, that ends the drag; it counts as dropped
// then, so that its source does nothing with it. A list that is filled anew keeps what is dragged on its record
// (UIList).
#pragma once

#include "core/Names.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"

namespace Kalvora {

class UIDragHandler : public Described<UIDragHandler, Component>,
                      public virtual engine::IBeginDrag,
                      public virtual engine::IDrag,
                      public virtual engine::IEndDrag {
 public:
  enum class ScrollRectAllowing : uint8_t { None, AllowVerticalScrolling, AllowHorizontalScrolling };
  static void Describe(ClassBuilder<UIDragHandler>& handler);

  Ref<GameObject> rootTransform;  // what moves; not set: its own object
  ScrollRectAllowing scrollRectAllowing = ScrollRectAllowing::None;
  Ref<engine::ScrollView> scrollRect;  // not set: the nearest one around it
  Event<> onStart, onBeginDrag, onEndDrag;

  bool isDropped = false;
  bool IsScrolling() const { return isScrolling_; }
  virtual bool CanDrag() { return true; }

  // The objects being dragged: while there are any, the pointer belongs to the windows.
  static const std::vector<Ref<GameObject>>& DraggingObjects();
  // The one that drags this object, or something that lay in it.
  static UIDragHandler* DraggingFrom(const GameObject& object);

  // What stands among its siblings for an object that is above all windows now; else the object itself.
  static GameObject& PlaceOf(GameObject& object);
  // With each drag that begins, and with none when it has ended.
  static Event<UIDragHandler*>& OnDragging();

  void Start() override;
  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnEndDrag(const engine::PointerEvent& event) override;

 protected:
  virtual void OnNotDropped(const engine::PointerEvent&) {}  // it is back in its place: no target took it
  void OnDisable() override;

 private:
  friend class UIDragOrigin;
  // Where the root was, and which of its pictures the pointer met.
  struct Lifted {
    Ref<GameObject> parent, place;
    Vector3 localPosition, localScale;
    engine::Anchor anchor;
    engine::Margins margins;
    std::optional<Vector2> pivot;
    Vector2 size;
    bool outsideGroup;
    std::vector<Ref<engine::Graphic>> graphics;
  };
  void Cancel();
  void SwitchOffButton();
  void Lift(Vector2 grip);
  void PutBack();

  bool isScrolling_ = false, isDragging_ = false;
  int32_t pointer_ = 0;                 // that drags it
  Ref<engine::Button> attachedButton_;  // while it is switched off
  std::optional<Lifted> lifted_;
  Ref<Component> origin_;  // on the lifted one's parent
};

}  // namespace Kalvora
