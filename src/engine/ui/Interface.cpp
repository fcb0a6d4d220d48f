#include "engine/ui/Interface.h"

#include <algorithm>

#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ImmediatePass.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Pointers.h"

namespace engine {

Interface& Interface::Current() { return App::Current().Shared<Interface>(); }

Interface::Interface() {
  App& app = App::Current();
  atlas_.emplace(app.Shared<InterfaceFrame>().atlas);
  app.At(Stage::Layout).Add(nullptr, [this] { Refresh(true); });
  app.Shared<Pointers>();  // listens from the first canvas on
}

void Interface::Add(Canvas& canvas) {
  LayoutChanged();
  if (&canvas.RootCanvas() == &canvas) canvases_.push_back(&canvas);
}
void Interface::Remove(Canvas& canvas) {
  Changed();
  std::erase(canvases_, &canvas);
}

// Those in the world lie behind the screen's, among themselves only their order counts: there are many, and looking up
// where each stands in the scene is what would cost.
void Interface::SortCanvases() {
  const auto path = [](const GameObject* object) {
    std::vector<int> path;
    for (; object; object = object->Parent()) path.push_back(object->SiblingIndex());
    std::ranges::reverse(path);
    return path;
  };
  const auto isBehind = [&](const Canvas* a, const Canvas* b) {
    const bool isOnScreen = a->space == CanvasSpace::Screen;
    if (a->space != b->space) return !isOnScreen;
    if (a->order != b->order) return a->order < b->order;
    return isOnScreen && path(a->gameObject) < path(b->gameObject);
  };
  // One by one: nearly always they are in order already, and equal ones stay as they are.
  for (auto at = canvases_.begin(); at != canvases_.end(); ++at)
    std::rotate(std::upper_bound(canvases_.begin(), at, *at, isBehind), at, at + 1);
}

void Interface::Layout() {
  const Input& input = Input::Current();
  if (input.screenWidth != screenWidth_ || input.screenHeight != screenHeight_) {
    screenWidth_ = input.screenWidth;
    screenHeight_ = input.screenHeight;
    LayoutChanged();
  }
  // Laying out may ask for more of it: a text that has become wider, a list that hides its scroll bar.
  for (int round = 0; layoutChanged_ && round < 4; ++round) {
    layoutChanged_ = false;
    for (Canvas* canvas : canvases_)
      if (canvas->IsAlive()) canvas->FitScreen();  // one that was destroyed in this frame leaves at its end
  }
}

void Interface::ForceLayout() {
  layoutChanged_ = true;
  Layout();
  targetsOld_ = true;
}

// ---------------------------------------------------------------- what is shown

void Interface::Refresh(bool draw) {
  Layout();
  auto& frame = App::Current().Shared<InterfaceFrame>();
  const bool immediate = draw && onImmediate.HasHandlers();
  targetsOld_ = false;
  if (!changed_ && !immediate && !(draw && drawnImmediate_)) return;
  if (draw && atlas_->IsFull()) atlas_->StartAnew();

  targets_.clear();
  clips_.clear();
  SortCanvases();
  if (!draw) {
    for (Canvas* canvas : canvases_) ShowCanvas(*canvas, nullptr);
    return;
  }
  changed_ = false;
  drawnImmediate_ = immediate;
  ++frame.screen.version;
  ++frame.world.version;
  Painter screen(frame.screen, *atlas_), world(frame.world, *atlas_);
  for (Canvas* canvas : canvases_) ShowCanvas(*canvas, canvas->space == CanvasSpace::Screen ? &screen : &world);
  if (immediate) {
    screen.placement = {};
    screen.clip = nullptr;
    screen.alpha = screen.pixelsPerUnit = 1;
    ImmediatePass pass(screen, {static_cast<float>(screenWidth_), static_cast<float>(screenHeight_)}, scrolls_);
    onImmediate.Raise(pass);
  }
  screen.Finish();
  world.Finish();
  if (atlas_->IsFull()) changed_ = true;  // what found no room is drawn next time
}

void Interface::ShowCanvas(Canvas& canvas, Painter* painter) {
  if (painter) {
    painter->pixelsPerUnit = canvas.ScaleFactor();
    painter->wholePixels = canvas.space == CanvasSpace::Screen;
  }
  const size_t first = painter ? painter->VertexCount() : 0;
  if (painter && canvas.space == CanvasSpace::World)
    painter->BeginWorldCanvas(canvas.transform->Position(), canvas.gameObject->layer);
  ShowTree(*canvas.gameObject, {painter, &canvas});
  if (painter && canvas.space == CanvasSpace::World) painter->ToWorld(first, canvas.transform->LocalToWorld());
}

// Where a widget is on its canvas: for the screen that is its pose in the world.
static Placement PlacementOf(const Transform& transform, const Canvas& canvas) {
  const Quaternion& turn = transform.Rotation();
  const Vector3& scale = transform.LossyScale();
  Vector3 origin = transform.Position(), right{scale.x, 0, 0}, up{0, scale.y, 0};
  if (turn != Quaternion::Identity()) {
    right = turn * right;
    up = turn * up;
  }
  if (canvas.space == CanvasSpace::World) {
    const Transform& plane = *canvas.transform;
    const Vector3 end = plane.InverseTransformPoint(origin);
    right = plane.InverseTransformPoint(origin + right) - end;
    up = plane.InverseTransformPoint(origin + up) - end;
    origin = end;
  }
  return {right.XY(), up.XY(), origin.XY()};
}

void Interface::ShowTree(GameObject& object, Walk walk) {
  for (const auto& component : object.Components())
    if (!component->IsEnabled() && Cast<Canvas>(component.get())) return;  // one that lies on another
  const Rectangle* rectangle = object.GetComponent<Rectangle>();
  if (rectangle) {
    const Placement placement = PlacementOf(object.transform, *walk.canvas);
    const Rect area = rectangle->Area();
    const Clip* below = walk.clip;  // a mask holds for what is below it
    for (const auto& component : object.Components()) {
      if (component.get() == rectangle || !component->IsActiveAndEnabled() || !component->IsAlive()) continue;
      if (auto* graphic = Cast<Graphic>(component.get())) {
        targets_.push_back({graphic, walk.canvas, placement, area, walk.clip});
        if (!walk.painter || walk.alpha <= 0) continue;
        walk.painter->placement = placement;
        walk.painter->clip = walk.clip;
        walk.painter->alpha = walk.alpha;
        graphic->Paint(*walk.painter, area);
      } else if (const auto* group = Cast<GroupAlpha>(component.get())) {
        walk.alpha *= Clamp01(group->alpha);
      } else if (Cast<Mask>(component.get())) {
        Clip& clip = clips_.emplace_back(walk.clip ? *walk.clip : Clip{});
        clip.Add(placement, area);
        below = &clip;
      }
    }
    walk.clip = below;
  }
  const bool isList = walk.clip && object.GetComponent<LayoutGroup>();
  for (const auto& child : object.Children())
    if (child->IsActive() && child->IsAlive() && !(isList && IsFarOutside(*child, walk))) ShowTree(*child, walk);
}

// Most entries of a long list are beyond its mask, and nothing below them needs to be looked at. Whatever sticks out of
// one is taken to be no larger than the entry itself.
bool Interface::IsFarOutside(const GameObject& entry, const Walk& walk) {
  const auto* rectangle = entry.GetComponent<Rectangle>();
  if (!rectangle || rectangle->outsideGroup) return false;
  const Rect area = rectangle->Area();
  const Rect reach{area.x - area.width, area.y - area.height, area.width * 3, area.height * 3};
  return walk.clip->Hides(PlacementOf(entry.transform, *walk.canvas), reach);
}

// ---------------------------------------------------------------- what lies under a point

std::optional<Vector2> Interface::PointOn(const Canvas& canvas, Vector2 point) const {
  if (canvas.space == CanvasSpace::Screen) return point;
  const std::optional<Ray> ray = lookThrough ? lookThrough(point) : std::nullopt;
  if (!ray) return std::nullopt;
  const Vector3 normal = canvas.transform->Forward();
  const float towards = Dot(ray->direction, normal);
  if (std::abs(towards) < 1e-6f) return std::nullopt;
  const float distance = Dot(canvas.transform->Position() - ray->origin, normal) / towards;
  if (distance < 0) return std::nullopt;
  return canvas.transform->InverseTransformPoint(ray->GetPoint(distance)).XY();
}

void Interface::Hits(Vector2 point, std::vector<GameObject*>& found) {
  found.clear();
  FindHits(point, [&](GameObject& object) {
    if (found.empty() || found.back() != &object) found.push_back(&object);
    return true;
  });
}

GameObject* Interface::FrontHit(Vector2 point) {
  GameObject* front = nullptr;
  FindHits(point, [&](GameObject& object) {
    front = &object;
    return false;
  });
  return front;
}

void Interface::FindHits(Vector2 point, const std::function<bool(GameObject&)>& visit) {
  if (targetsOld_) Refresh(false);
  const Canvas* canvas = nullptr;
  std::optional<Vector2> onCanvas;
  for (size_t i = targets_.size(); i-- > 0;) {
    const Target& target = targets_[i];
    if (!target.graphic->takesPointer || !target.graphic->IsActiveAndEnabled() || !target.graphic->IsAlive()) continue;
    if (target.canvas != canvas) {
      canvas = target.canvas;
      onCanvas = PointOn(*canvas, point);
    }
    if (!onCanvas) continue;
    // The point in the widget's coordinates.
    const auto& [x, y, origin] = target.placement;
    const float size = x.x * y.y - x.y * y.x;
    if (size == 0) continue;
    const Vector2 d = *onCanvas - origin;
    const Vector2 local{(d.x * y.y - d.y * y.x) / size, (d.y * x.x - d.x * x.y) / size};
    if (!target.area.Contains(local) || (target.clip && !target.clip->Contains(*onCanvas))) continue;
    if (!visit(*target.graphic->gameObject)) return;
  }
}

}  // namespace engine
