#include "engine/ui/Interface.h"

#include <algorithm>
#include <ranges>

#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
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
  Changed(*canvas.gameObject);
  if (&canvas.RootCanvas() == &canvas) canvases_.push_back(&canvas);
}
void Interface::Remove(Canvas& canvas) {
  Changed(*canvas.gameObject);
  std::erase(canvases_, &canvas);
}

// Canvases in the world lie behind the screen's, and among themselves only their `order` counts: there are many, and
// looking up where each stands in the scene is what would cost.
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
    drawnGeneration_ = 0;  // everything is drawn anew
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

// Marks the pieces that show an object as old. What is new on a canvas has no piece yet, and leaves the others as they
// are.
void Interface::MarkPiece(const GameObject& object, bool itself) {
  changed_ = true;
  for (const GameObject* at = &object; at; at = at->Parent()) {
    const auto known = pieces_.find(at);
    if (known == pieces_.end()) continue;
    if (!known->second.isGround || (at == &object && itself)) known->second.isOld = true;
    return;
  }
}

void Interface::Refresh(bool draw) {
  Layout();
  targetsOld_ = false;
  const bool immediate = draw && (onImmediate.HasHandlers() || !immediate_.drawn.vertices.empty());
  if (!changed_ && !immediate) return;
  if (draw && atlas_->IsFull()) atlas_->StartAnew();
  if (draw) atlas_->BeginFrame();
  if (std::exchange(changed_, changed_ && !draw)) {
    if (std::exchange(drawnGeneration_, atlas_->Generation()) != atlas_->Generation())
      for (auto& [top, piece] : pieces_) piece.isOld = true;
    SortCanvases();
    ListPieces(draw);
  }
  if (!draw) return;
  if (immediate) DrawImmediate();
  auto& frame = App::Current().Shared<InterfaceFrame>();
  screen_.push_back(&immediate_);
  Join(frame.screen, screen_);
  screen_.pop_back();
  Join(frame.world, world_);
  isAnotherOrder_ = false;
  if (atlas_->IsFull() || atlas_->IsLate()) changed_ = true;  // what found no room, or time, is drawn next time
}

void Interface::ListPieces(bool draw) {
  inWorld_ = 0;
  screenClip_ = {
      .left = 0, .bottom = 0, .right = static_cast<float>(screenWidth_), .top = static_cast<float>(screenHeight_)};
  const std::vector<Piece*> screenBefore = std::exchange(screen_, {}), worldBefore = std::exchange(world_, {});
  for (const Canvas* canvas : canvases_) {
    GameObject& top = *canvas->gameObject;
    Piece& whole = ShowPiece(top, *canvas, nullptr, draw);
    if (!whole.isGround) {
      world_.push_back(&whole);
      inWorld_ += whole.drawn.vertices.size();
      continue;
    }
    screen_.push_back(&whole);
    for (const auto& child : top.Children())
      if (child->IsActive() && child->IsAlive()) screen_.push_back(&ShowPiece(*child, *canvas, &whole, draw));
  }
  for (auto at = pieces_.begin(); at != pieces_.end();)
    at = std::exchange(at->second.isListed, false) ? std::next(at) : pieces_.erase(at);
  isAnotherOrder_ = isAnotherOrder_ || screen_ != screenBefore || world_ != worldBefore;
}

// Anew, if it has changed or the ground that it stands on.
Interface::Piece& Interface::ShowPiece(GameObject& top, const Canvas& canvas, const Piece* ground, bool draw) {
  Piece& piece = pieces_[&top];
  piece.isListed = true;
  const bool isOnScreen = canvas.space == CanvasSpace::Screen, isGround = isOnScreen && !ground;
  if (std::exchange(piece.isGround, isGround) != isGround || (ground && ground->isShownAnew)) piece.isOld = true;
  piece.isShownAnew = piece.isOld;
  if (!piece.isOld) return piece;
  if (draw) piece.isOld = false;

  piece.targets.clear();
  piece.clips.clear();
  Walk walk{&piece, nullptr, &canvas};
  if (ground) {
    walk.clip = ground->clipBelow;
    walk.alpha = ground->alphaBelow;
  }
  const auto show = [&] {
    if (!isGround) return ShowTree(top, walk);
    ShowObject(top, walk);
    piece.clipBelow = walk.clip;
    piece.alphaBelow = walk.alpha;
  };
  if (!draw) return show(), piece;

  Painter painter(piece.drawn, *atlas_);
  painter.pixelsPerUnit = canvas.ScaleFactor();
  painter.wholePixels = isOnScreen;
  if (!isOnScreen) {
    // Names over heads, mostly. A host can show thousands of people with names of a thousand letters each.
    constexpr size_t MAX_IN_WORLD = 1'000'000;
    painter.room = MAX_IN_WORLD - std::min(MAX_IN_WORLD, inWorld_);
    painter.BeginWorldCanvas(canvas.transform->Position(), top.layer);
  }
  walk.painter = &painter;
  show();
  if (!isOnScreen) painter.ToWorld(0, canvas.transform->LocalToWorld());
  painter.Finish();
  piece.isOld = atlas_->IsLate();
  ++piece.drawn.version;
  return piece;
}

void Interface::DrawImmediate() {
  Painter painter(immediate_.drawn, *atlas_);
  ImmediatePass pass(painter, {static_cast<float>(screenWidth_), static_cast<float>(screenHeight_)}, scrolls_);
  onImmediate.Raise(pass);
  painter.Finish();
  ++immediate_.drawn.version;
}

// Puts the pieces into one list, one behind the other. Pieces that haven't changed, and keep their place, are not
// copied again.
void Interface::Join(DrawList& list, const std::vector<Piece*>& pieces) {
  const auto isNew = [](const Piece* piece) { return piece->joined != piece->drawn.version; };
  if (!isAnotherOrder_ && std::ranges::none_of(pieces, isNew)) return;
  ++list.version;
  list.commands.clear();
  size_t used = 0;
  for (Piece* piece : pieces) {
    const std::vector<InterfaceVertex>& vertices = piece->drawn.vertices;
    if (list.vertices.size() < used + vertices.size()) list.vertices.resize(used + vertices.size());
    if (isNew(piece) || piece->place != used)
      std::ranges::copy(vertices, list.vertices.begin() + static_cast<ptrdiff_t>(used));
    for (DrawCommand command : piece->drawn.commands) {
      command.firstQuad += static_cast<uint32_t>(used / 4);
      // Canvases in the world are drawn by their distance, each for itself.
      const bool continues =
          &pieces == &screen_ && !list.commands.empty() && list.commands.back().texture == command.texture;
      if (continues) list.commands.back().quadCount += command.quadCount;
      else list.commands.push_back(command);
    }
    piece->joined = piece->drawn.version;
    piece->place = used;
    used += vertices.size();
  }
  list.vertices.resize(used);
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

// What stands on one object, and what that means for everything below it. False: none of it is shown.
bool Interface::ShowObject(GameObject& object, Walk& walk) {
  for (const auto& component : object.Components()) {
    if (!component->IsEnabled() && Cast<Canvas>(component.get())) return false;  // one that lies on another
    if (const auto* group = Cast<GroupAlpha>(component.get()); group && group->IsActiveAndEnabled())
      walk.alpha *= Clamp01(group->alpha);
  }
  const Rectangle* rectangle = object.GetComponent<Rectangle>();
  if (rectangle) {
    const Placement placement = PlacementOf(object.transform, *walk.canvas);
    const Rect area = rectangle->Area();
    const Clip* below = walk.clip;  // a mask holds for what is below it
    for (const auto& component : object.Components()) {
      if (component.get() == rectangle || !component->IsActiveAndEnabled() || !component->IsAlive()) continue;
      if (auto* graphic = Cast<Graphic>(component.get())) {
        walk.piece->targets.push_back({graphic, walk.canvas, placement, area, walk.clip, walk.alpha});
        if (!walk.painter || walk.alpha <= 0) continue;
        walk.painter->placement = placement;
        const bool isOnScreen = walk.canvas->space == CanvasSpace::Screen;
        walk.painter->clip = walk.clip || !isOnScreen ? walk.clip : &screenClip_;
        walk.painter->alpha = walk.alpha;
        graphic->Paint(*walk.painter, area);
      } else if (Cast<Mask>(component.get())) {
        Clip& clip = walk.piece->clips.emplace_back(walk.clip ? *walk.clip : Clip{});
        clip.Add(placement, area);
        below = &clip;
      }
    }
    walk.clip = below;
  }
  return true;
}

void Interface::ShowTree(GameObject& object, Walk walk) {
  if (!ShowObject(object, walk)) return;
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

bool Interface::Target::Contains(Vector2 onCanvas) const {
  // The point in the widget's coordinates.
  const auto& [x, y, origin] = placement;
  const float size = x.x * y.y - x.y * y.x;
  if (size == 0) return false;
  const Vector2 d = onCanvas - origin;
  const Vector2 local{(d.x * y.y - d.y * y.x) / size, (d.y * x.x - d.x * x.y) / size};
  return area.Contains(local) && (!clip || clip->Contains(onCanvas));
}

bool Interface::IsCovered(const Rect& onScreen) {
  constexpr float VEIL = 0.2f;  // what is paler than this is no ground
  constexpr float SPECK = 10;   // units: nor is what is smaller, as the lines of a crosshair
  if (targetsOld_) Refresh(false);
  Clip place;
  place.Add({}, onScreen);
  for (const Piece* piece : screen_)
    for (const Target& target : piece->targets)
      if (const Image* image = Cast<Image>(target.graphic);
          image && image->IsActiveAndEnabled() && image->GetColor().a * target.alpha > VEIL &&
          std::max(target.area.width, target.area.height) >= SPECK && !place.Hides(target.placement, target.area) &&
          !(target.clip && target.clip->Hides({}, onScreen)))
        return true;
  return false;
}

void Interface::FindHits(Vector2 point, const std::function<bool(GameObject&)>& visit) {
  if (targetsOld_) Refresh(false);
  const Canvas* canvas = nullptr;
  std::optional<Vector2> onCanvas;
  const auto isMet = [&](const Target& target) {
    if (!target.graphic->takesPointer || !target.graphic->IsActiveAndEnabled() || !target.graphic->IsAlive())
      return false;
    if (target.canvas != canvas) {
      canvas = target.canvas;
      onCanvas = PointOn(*canvas, point);
    }
    return onCanvas && target.Contains(*onCanvas);
  };
  for (const auto* pieces : {&screen_, &world_})
    for (const Piece* piece : *pieces | std::views::reverse)
      for (const Target& target : piece->targets | std::views::reverse)
        if (isMet(target) && !visit(*target.graphic->gameObject)) return;
}

}  // namespace engine
