#include "engine/nav/NavMeshSurface.h"

#include <algorithm>
#include <optional>

#include "engine/nav/NavMeshObstacle.h"
#include "engine/object/App.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"

namespace engine {

static const Register<NavMeshSurface, NavMeshObstacle, NavMeshGround> registered;

void NavMeshSurface::Describe(ClassBuilder<NavMeshSurface>& surface) { surface.Fields<&NavMeshSurface::settings>(); }

// Builds the mesh when it is first needed: by then the whole scene stands.
void NavMeshSurface::OnEnable() {
  NavMesh::Current().BuildLater([self = Ref(this)] {
    if (self) self->Build();
  });
}
void NavMeshSurface::OnDisable() { NavMesh::Current().Clear(); }

// What belongs to the ground, or stands on it for good.
bool NavMeshSurface::IsPartOfIt(const Collider& collider) const {
  // Metres. What a server shows at the end of the world would make the grid reach there, which no memory has room for.
  constexpr float MAX_DISTANCE = 10'000;
  return collider.IsEnabled() && !collider.IsTrigger() && collider.IsStatic() &&
         !collider.gameObject->GetComponentInParent<NavMeshObstacle>(true) &&
         Distance(collider.WorldBounds().center, transform->Position()) < MAX_DISTANCE;
}

// Without a sea floor that lies far below all land: no way leads there, and covering it would take minutes.
static void LeaveOutSeaFloors(std::vector<Collider3D*>& parts) {
  constexpr float WIDTH = 5000, DEPTH = 10;  // metres
  const auto isWide = [](const Collider3D* part) {
    const Vector3 size = part->WorldBounds().size;
    return std::max(size.x, size.z) > WIDTH;
  };
  std::optional<float> lowest;  // of the land
  for (const Collider3D* part : parts)
    if (const float low = part->WorldBounds().Min().y; !isWide(part)) lowest = std::min(low, lowest.value_or(low));
  std::erase_if(parts, [&](const Collider3D* part) {
    return lowest && isWide(part) && part->WorldBounds().Max().y < *lowest - DEPTH;
  });
}

void NavMeshSurface::Build() {
  NavGeometry geometry;
  std::vector<Collider3D*> parts = App::Current().scenes.FindAll<Collider3D>();
  std::erase_if(parts, [&](const Collider3D* part) { return !IsPartOfIt(*part); });
  LeaveOutSeaFloors(parts);
  for (const Collider3D* collider : parts) {
    const bool isSurface = Cast<MeshCollider>(collider) || Cast<TerrainCollider>(collider);
    collider->AddTriangles(isSurface ? geometry.surfaces : geometry.solids.emplace_back());
  }
  if (geometry.surfaces.empty() && geometry.solids.empty()) AddFlatWorld(geometry);
  NavMesh::Current().Build(geometry, settings);
}

// Its ground reaches from wall to wall.
void NavMeshSurface::AddFlatWorld(NavGeometry& geometry) const {
  constexpr float HEIGHT = 4;  // of what stands there
  Bounds ground;
  for (const Collider2D* collider : App::Current().scenes.FindAll<Collider2D>()) {
    if (!IsPartOfIt(*collider)) continue;
    if (geometry.solids.empty()) ground = collider->WorldBounds();
    ground.Encapsulate(collider->WorldBounds());
    for (const std::vector<Vector2>& outline : collider->Outlines()) {
      std::vector<Vector3>& solid = geometry.solids.emplace_back();
      for (const float height : {0.0f, HEIGHT})
        for (size_t i = 2; i < outline.size(); ++i)
          for (const Vector2& corner : {outline[0], outline[i - 1], outline[i]})
            solid.push_back({corner.x, height, corner.y});
    }
  }
  if (geometry.solids.empty()) return;
  const Vector3 low = ground.Min(), high = ground.Max();
  const Vector3 a{low.x, 0, low.y}, b{low.x, 0, high.y}, c{high.x, 0, high.y}, d{high.x, 0, low.y};
  geometry.surfaces = {a, b, c, a, c, d};
}

// ---------------------------------------------------------------- obstacles

void NavMeshObstacle::Describe(ClassBuilder<NavMeshObstacle>& obstacle) {
  obstacle.Fields<&NavMeshObstacle::center, &NavMeshObstacle::size>();
}

void NavMeshObstacle::OnEnable() {
  NavMesh::Current().SetBlock(this, [this] { return Box(); });
}
void NavMeshObstacle::OnDisable() { NavMesh::Current().RemoveBlock(this); }
// Each time the ground around it is made anew: not in every frame in which a door swings.
void NavMeshObstacle::OnTransformMoved() {
  hasMoved_ = true;
  if (!IsActiveAndEnabled() || !moving_.IsDone()) return;
  OnEnable();
  moving_ = ComeToRest();
}
Task<> NavMeshObstacle::ComeToRest() {
  do {
    hasMoved_ = false;
    co_await NextFrame();  // what moves it may have its turn later in the frame
    co_await NextFrame();
  } while (hasMoved_);
  if (IsActiveAndEnabled()) OnEnable();
}

NavBlock NavMeshObstacle::Box() const {
  const Vector3 at = transform->TransformPoint(center), scale = transform->LossyScale();
  const Vector3 scaled{std::abs(size.x * scale.x), std::abs(size.y * scale.y), std::abs(size.z * scale.z)};
  const Bounds given = Shape::Box(at, scaled * 0.5f, transform->Rotation()).bounds;
  if (const auto* flat = gameObject->GetComponent<Collider2D>()) {
    const Bounds around = size == Vector3{} ? flat->WorldBounds() : given;  // (x, y) there is (x, 0, y) on the mesh
    return {{around.center.x, 0, around.center.y}, {around.size.x, 2, around.size.y}, 0};
  }
  const float yaw = transform->EulerAngles().y;
  const Quaternion turn = Quaternion::Euler(0, yaw, 0);
  // One that lies, or stands on its head, takes up all that is around it.
  const bool isUpright = transform->Up().y > 0.99f;
  const auto whole = [](const Bounds& around) { return NavBlock{around.center, around.size, 0}; };
  if (size != Vector3{}) return isUpright ? NavBlock{at, scaled, yaw} : whole(given);
  if (const auto* collider = gameObject->GetComponent<Collider3D>()) {
    if (!isUpright) return whole(collider->WorldBounds());
    const Bounds bounds = collider->UnrotatedBounds();
    return {transform->Position() + turn * (bounds.center - transform->Position()), bounds.size, yaw};
  }
  Bounds all{transform->Position(), {}};
  bool first = true;
  for (const Collider3D* collider : gameObject->GetComponentsInChildren<Collider3D>()) {
    if (std::exchange(first, false)) all = collider->WorldBounds();
    all.Encapsulate(collider->WorldBounds());
  }
  return {all.center, all.size, 0};
}

// What looks up is enough: beams and the edge of a ceiling would lower the room below them by up to two layers.
NavBlock NavMeshGround::Box() const {
  NavBlock all;
  for (const Collider3D* collider : gameObject->GetComponents<Collider3D>()) collider->AddTriangles(all.ground);
  size_t count = 0;
  Bounds around{transform->Position(), {}};
  for (size_t i = 0; i < all.ground.size(); i += 3) {
    const Vector3 *corners = &all.ground[i], normal = Cross(corners[1] - corners[0], corners[2] - corners[0]);
    if (normal.y < normal.Magnitude() * 0.5f) continue;
    for (size_t k = 0; k < 3; ++k) {
      if (count == 0) around = {corners[k], {}};
      around.Encapsulate(corners[k]);
      all.ground[count++] = corners[k];
    }
  }
  all.ground.resize(count);
  all.center = around.center, all.size = around.size;
  return all;
}

}  // namespace engine
