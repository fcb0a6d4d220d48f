#include "engine/ui/Rectangle.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Interface.h"
#include "engine/ui/LayoutGroup.h"

namespace engine {

static const Register<Rectangle> registered;
static const ObjectKeys<Rectangle> keys({"anchor", "margins", "pivot", "size", "grow", "outsideGroup"});

// ---------------------------------------------------------------- in files

std::optional<Anchor> Anchor::Named(std::string_view name) {
  static constexpr struct {
    std::string_view name;
    float x, y;  // 0, 0.5, 1; 2: from edge to edge
  } NAMES[] = {
      {"center", 0.5f, 0.5f},   {"left", 0, 0.5f},      {"right", 1, 0.5f},          {"top", 0.5f, 1},
      {"bottom", 0.5f, 0},      {"top-left", 0, 1},     {"top-right", 1, 1},         {"bottom-left", 0, 0},
      {"bottom-right", 1, 0},   {"stretch", 2, 2},      {"top-stretch", 2, 1},       {"middle-stretch", 2, 0.5f},
      {"bottom-stretch", 2, 0}, {"left-stretch", 0, 2}, {"center-stretch", 0.5f, 2}, {"right-stretch", 1, 2}};
  const auto low = [](float at) { return at == 2 ? 0 : at; };
  const auto high = [](float at) { return at == 2 ? 1 : at; };
  for (const auto& known : NAMES)
    if (known.name == name) return Anchor{{low(known.x), low(known.y)}, {high(known.x), high(known.y)}};
  return std::nullopt;
}

bool ValueTraits<Anchor>::Read(Anchor& value, const Json& json, ValueReader& reader) {
  if (const std::string* name = json.AsText())
    if (const auto named = Anchor::Named(*name)) return value = *named, true;
  if (!json.AsArray())
    return reader.Mismatch(json,
                           "an anchor (\"center\", \"top-left\", \"stretch\", \"top-stretch\" ... or four numbers)");
  float at[4];
  if (!ReadNumbers(json, at, 4, reader)) return false;
  return value = {{at[0], at[1]}, {at[2], at[3]}}, true;
}

bool ValueTraits<Margins>::Read(Margins& value, const Json& json, ValueReader& reader) {
  if (json.IsNumber()) {
    const auto all = static_cast<float>(json.Number());
    return value = {all, all, all, all}, true;
  }
  float at[4];
  if (json.AsArray() && json.AsArray()->size() == 2) {
    if (!ReadNumbers(json, at, 2, reader)) return false;
    return value = {at[0], at[1], at[0], at[1]}, true;
  }
  if (!ReadNumbers(json, at, 4, reader)) return false;
  return value = {at[0], at[1], at[2], at[3]}, true;
}

void Rectangle::Describe(ClassBuilder<Rectangle>& rectangle) {
  rectangle.Fields<&Rectangle::anchor, &Rectangle::margins, &Rectangle::pivot, &Rectangle::size, &Rectangle::grow,
                   &Rectangle::outsideGroup, &Rectangle::held>();
}

// ---------------------------------------------------------------- as it is now

static float At(Vector2 v, int axis) { return axis == 0 ? v.x : v.y; }

Vector2 Rectangle::Pivot() const {
  if (pivot) return *pivot;
  const auto heldAt = [](float low, float high) {
    return low != high ? 0.5f : low == 0 ? 0.0f : low == 1 ? 1.0f : 0.5f;
  };
  return {heldAt(anchor.min.x, anchor.max.x), heldAt(anchor.min.y, anchor.max.y)};
}

Rectangle* Rectangle::Parent() const {
  const GameObject* above = gameObject ? gameObject->Parent() : nullptr;
  return above ? above->GetComponent<Rectangle>() : nullptr;
}

// An object without a rectangle, one that only holds others together, covers its parent.
static Rectangle& RectangleOf(GameObject& child) {
  if (auto* rectangle = child.GetComponent<Rectangle>()) return *rectangle;
  auto made = std::make_unique<Rectangle>();
  made->anchor = {{0, 0}, {1, 1}};
  return static_cast<Rectangle&>(child.AddComponent(std::move(made)));
}

static LayoutGroup* GroupOf(const GameObject& object) {
  auto* group = object.GetComponent<LayoutGroup>();
  return group && group->IsEnabled() ? group : nullptr;
}

Vector2 Rectangle::AnchoredPosition() const { return transform->LocalPosition().XY() - held; }

bool Rectangle::Contains(Vector2 point) const {
  const Vector2 local = transform->InverseTransformPoint(point).XY();
  return Area().Contains(local);
}

void Rectangle::SetAnchoredPosition(Vector2 position) {
  transform->SetLocalPosition({held.x + position.x, held.y + position.y, transform->LocalPosition().z});
}
void Rectangle::SetSize(Vector2 value) {
  if (size == value) return;
  size = value;
  NeedsLayout();
}
void Rectangle::SetAnchor(const Anchor& value, const Margins& away) {
  if (anchor == value && margins == away) return;
  anchor = value;
  margins = away;
  NeedsLayout();
}
void Rectangle::SetPivot(Vector2 value) {
  if (pivot == value) return;
  pivot = value;
  NeedsLayout();
  Interface::Current().Changed(*gameObject);
}

// ---------------------------------------------------------------- when to lay out

void Rectangle::Awake() {
  WatchTransform();
  if (stale_) Place();
}
void Rectangle::OnEnable() {
  NeedsLayout();
  Interface::Current().Changed(*gameObject);
}
void Rectangle::OnDisable() {
  if (Rectangle* parent = Parent()) parent->NeedsLayout();
  Interface::Current().Changed(*gameObject);
}

void Rectangle::OnTransformMoved() { Interface::Current().Changed(*gameObject); }
void Rectangle::OnChildrenChanged() {
  NeedsLayout();
  Interface::Current().ChildrenChanged(*gameObject);
}

void Rectangle::NeedsLayout() {
  for (Rectangle* at = this; at; at = at->Parent()) {
    const bool known = at->stale_ && at->natural_[0] < 0 && at->natural_[1] < 0;
    at->stale_ = true;
    at->natural_[0] = at->natural_[1] = -1;
    if (known && at != this) break;
  }
  Interface::Current().LayoutChanged();
}

// ---------------------------------------------------------------- laying out

float Rectangle::Natural(int axis, float width) {
  const float own = At(size, axis);
  if (own > 0) return own;
  float& known = natural_[axis];
  if (known >= 0 && (axis == 0 || naturalWidth_ == width)) return known;
  if (axis == 1) naturalWidth_ = width;
  known = 0;
  if (LayoutGroup* group = GroupOf(*gameObject)) return known = group->Natural(axis, width);
  for (Graphic* graphic : gameObject->GetComponents<Graphic>())
    known = std::max(known, axis == 0 ? graphic->NaturalWidth() : graphic->NaturalHeight(width));
  return known;
}

void Rectangle::Place() {
  Rectangle* parent = Parent();
  if (parent && !outsideGroup && GroupOf(*gameObject->Parent())) return NeedsLayout();  // that is the group's work
  if (gameObject->GetComponent<Canvas>() && !parent) return SetActual(actual_);  // the canvas has its own measure

  const Vector2 room = parent ? parent->actual_ : Vector2{};
  Vector2 made, point;
  const Vector2 own = Pivot();
  for (int axis = 0; axis < 2; ++axis) {
    const auto i = static_cast<size_t>(axis);
    const float low = anchor.min[i] * room[i], high = anchor.max[i] * room[i];
    if (anchor.min[i] != anchor.max[i]) {
      made[i] = std::max(0.0f, high - low - margins.Sum(axis));
      point[i] = low + margins.Low(axis) + own[i] * made[i];
    } else {
      made[i] = Natural(axis, made.x);
      const float at = anchor.min[i];
      point[i] = low + (at <= 0.5f ? margins.Low(axis) : 0) - (at >= 0.5f ? margins.High(axis) : 0);
    }
  }
  Settle(parent ? point - Scale(parent->Pivot(), room) : point, made);
}

void Rectangle::PlaceInGroup(Vector2 corner, Vector2 given) {
  Rectangle* parent = Parent();
  const Vector2 point = corner + Scale(Pivot(), given) - Scale(parent->Pivot(), parent->actual_);
  held = transform->LocalPosition().XY();  // a group knows no moves,
  parent_ = parent;                        // nor places that were kept
  Settle(point, given);
}

void Rectangle::Settle(Vector2 point, Vector2 made) {
  Rectangle* parent = Parent();
  const Vector3 at = transform->LocalPosition();
  // Put below another parent and moved there on purpose, it keeps its place; else its distance from the anchor.
  const bool keepsPlace = parent_ && parent != parent_ && at != placedAt_;
  if (!keepsPlace) transform->SetLocalPosition({point.x + (at.x - held.x), point.y + (at.y - held.y), at.z});
  held = point;
  parent_ = parent;
  placedAt_ = transform->LocalPosition();
  SetActual(made);
}

void Rectangle::SetActual(Vector2 made) {
  const bool changed = made != actual_ || placedBy_ != Pivot();
  actual_ = made;
  placedBy_ = Pivot();
  if (!changed && !stale_) return;
  stale_ = false;
  if (changed) Interface::Current().Changed(*gameObject);

  LayoutGroup* group = GroupOf(*gameObject);
  if (group) group->Arrange(actual_);
  for (const auto& child : gameObject->Children()) {
    if (!child->IsActive()) continue;
    Rectangle& rectangle = RectangleOf(*child);
    if ((changed || rectangle.stale_ || rectangle.parent_ != this) && (!group || rectangle.outsideGroup))
      rectangle.Place();
  }
}

}  // namespace engine
