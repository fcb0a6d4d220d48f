// Where a widget is and how large: the rectangle that every object of a window has.
//
//   { "name": "Close", "anchor": "top-right", "margins": 8, "size": [40, 40] }
//
// An anchor names a corner or edge of the parent, and the widget stands there, the margins away; "stretch",
// "top-stretch" and the like span the parent but for the margins. A size of 0 is as large as what is inside. In a Row,
// Column or Grid the group places the widget, and the anchor doesn't matter.
//
// The object's transform says the same in numbers: its position is the pivot's, on a screen canvas in pixels of the
// window from the lower left corner. Moving the transform moves the widget.
#pragma once

#include <optional>

#include "engine/object/Assets.h"

namespace engine {

// Between which points of the parent a rectangle is held, 0..1 from its lower left corner.
struct Anchor {
  Vector2 min{0.5f, 0.5f}, max{0.5f, 0.5f};
  bool operator==(const Anchor&) const = default;
  static std::optional<Anchor> Named(std::string_view name);  // "center", "top-left", "right", "stretch", "top-stretch"
};

struct Margins {
  float left = 0, top = 0, right = 0, bottom = 0;
  bool operator==(const Margins&) const = default;
  float Low(int axis) const { return axis == 0 ? left : bottom; }
  float High(int axis) const { return axis == 0 ? right : top; }
  float Sum(int axis) const { return Low(axis) + High(axis); }
};

template <>
struct ValueTraits<Anchor> {
  static constexpr std::string_view NAME = "an anchor";
  static bool Read(Anchor& value, const Json& json, ValueReader& reader);
};
template <>
struct ValueTraits<Margins> {
  static constexpr std::string_view NAME = "margins";
  static bool Read(Margins& value, const Json& json, ValueReader& reader);
};

class Rectangle final : public Described<Rectangle, Component> {
 public:
  static void Describe(ClassBuilder<Rectangle>& rectangle);

  // ---- designer's values; while the widget lives, the setters below
  Anchor anchor;
  Margins margins;               // in files one number for all, two for across and down, or left, top, right, bottom
  std::optional<Vector2> pivot;  // the point that its position names, 0..1; not set: the one the anchor holds
  Vector2 size;
  float grow = 0;             // in a row or column: its share of the room that is left
  bool outsideGroup = false;  // its parent's row, column or grid leaves it alone

  // ---- as it is now
  Vector2 Size() const { return actual_; }
  Vector2 Pivot() const;
  // From its position.
  Rect Area() const { return {-Pivot().x * actual_.x, -Pivot().y * actual_.y, actual_.x, actual_.y}; }
  Vector2 AnchoredPosition() const;          // how far it was moved from where anchor and margins hold it
  bool Contains(Vector2 screenPoint) const;  // of a screen canvas
  Rectangle* Parent() const;

  void SetAnchoredPosition(Vector2 position);
  void SetSize(Vector2 size);
  void SetAnchor(const Anchor& anchor, const Margins& margins = {});
  void SetPivot(Vector2 pivot);

  // Something that its size depends on has changed: it is laid out again before the next drawing.
  void NeedsLayout();

 private:
  friend class Canvas;
  friend class Interface;
  friend class LayoutGroup;

  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnTransformMoved() override;

  void OnChildrenChanged() override;

  void Place();                                     // by its anchor, and everything below it that needs it
  void PlaceInGroup(Vector2 corner, Vector2 size);  // lower left corner, from the parent's
  void Settle(Vector2 point, Vector2 size);
  void SetActual(Vector2 size);
  float Natural(int axis, float width);  // how large it wants to be; for the height, the width it will have

  Vector2 held;  // where anchor and margins hold it, in the parent's coordinates; described, since copies need it
  Vector2 actual_;
  Vector2 placedBy_;  // the pivot that its children were placed by
  Ref<Rectangle> parent_;
  Vector3 placedAt_;
  float natural_[2] = {-1, -1}, naturalWidth_ = -1;  // remembered; the height for that width
  bool stale_ = true;                                // it or something below it has to be laid out
};

}  // namespace engine
