#include "engine/nav/NavMesh.h"

#include "engine/nav/NavMeshTiles.h"
#include "engine/object/App.h"

namespace engine {

void NavMeshSettings::Describe(ClassBuilder<NavMeshSettings>& settings) {
  settings.Fields<&NavMeshSettings::radius, &NavMeshSettings::height, &NavMeshSettings::climb, &NavMeshSettings::jump,
                  &NavMeshSettings::drop, &NavMeshSettings::slope, &NavMeshSettings::cellSize>();
}

NavMesh::NavMesh() {
  App::Current().At(Stage::Animation).Add(nullptr, [this] {
    if (tiles_ && !build_) Ready();
  });
}
NavMesh::~NavMesh() = default;
NavMesh& NavMesh::Current() { return App::Current().Shared<NavMesh>(); }

void NavMesh::Build(const NavGeometry& geometry, const NavMeshSettings& settings) {
  build_ = nullptr;
  TakeChanges();
  tiles_ = std::make_unique<Tiles>(geometry, settings, blocks_);
  if (!tiles_->mesh) tiles_.reset();
}
void NavMesh::Clear() {
  build_ = nullptr;
  tiles_.reset();
}

NavMesh::Tiles* NavMesh::Ready() {
  TakeChanges();
  if (const auto build = std::exchange(build_, nullptr)) build();
  if (tiles_) tiles_->Refresh();
  return tiles_.get();
}
void NavMesh::TakeChanges() {
  for (const auto& [owner, box] : std::exchange(changedBlocks_, {})) {
    NavBlock block = box();
    if (const auto known = blocks_.find(owner); known != blocks_.end() && known->second == block) continue;
    RemoveBlock(owner);
    const auto& added = *blocks_.emplace(owner, std::move(block)).first;
    if (tiles_) tiles_->Add(added);
  }
}

void NavMesh::SetBlock(const void* owner, std::function<NavBlock()> block) {
  changedBlocks_.try_emplace(owner, std::move(block));
}
void NavMesh::RemoveBlock(const void* owner) {
  changedBlocks_.erase(owner);
  const auto known = blocks_.find(owner);
  if (known == blocks_.end()) return;
  if (tiles_) tiles_->Remove(*known);
  blocks_.erase(known);
}

bool NavMesh::FindNearest(const Vector3& point, float distance, Vector3& found) {
  const Tiles* tiles = Ready();
  if (!tiles || !point.IsFinite()) return false;
  const Tiles::Place place = tiles->FindNearest(point, distance);
  if (place.polygon) found = place.point;
  return place.polygon != 0;
}

bool NavMesh::FindPath(const Vector3& from, const Vector3& to, std::vector<Vector3>& corners) {
  return FindWay(from, to, false, corners);
}
bool NavMesh::FindPathTowards(const Vector3& from, const Vector3& to, std::vector<Vector3>& corners) {
  return FindWay(from, to, true, corners);
}
// Whether a walker has begun to go straight from one to the other, seen from above.
static bool IsBetween(const Vector3& here, const Vector3& from, const Vector3& to) {
  constexpr float ASIDE = 0.25f;  // metres
  const Vector3 way = (to - from).Horizontal(), gone = (here - from).Horizontal();
  const float share = Dot(gone, way) / way.SqrMagnitude();
  return share > 0 && share < 1 && (gone - way * share).Magnitude() < ASIDE;
}

bool NavMesh::FindWay(const Vector3& from, const Vector3& to, bool mayEndBefore, std::vector<Vector3>& corners) {
  Tiles* tiles = Ready();
  if (!tiles || !from.IsFinite() || !to.IsFinite()) return false;
  // Walkers stand on the ground, or a step above it.
  const float near = tiles->settings.height;
  const Tiles::Place start = tiles->FindNearest(from, near);
  Tiles::Place end = tiles->FindNearest(to, near);
  if (!start.polygon || !end.polygon) return false;
  std::vector<dtPolyRef> polygons = tiles->FindPolygons(start, end);
  if (polygons.empty() || (polygons.back() != end.polygon && !mayEndBefore)) return false;
  if (polygons.back() != end.polygon) {
    // The search compares the middles of edges, so the last polygon may have a better neighbour.
    end = tiles->NearestAround(polygons.back(), end.point);
    polygons = tiles->FindPolygons(start, end);
  }
  corners = tiles->FindCorners(start.point, end.point, polygons);
  // A walker who has begun to leap goes on, wherever the way began that was known before, and not back to the edge.
  constexpr float NEAR = 1.5f;  // metres back to there
  float back = 0;
  for (size_t i = 1; i + 1 < corners.size(); ++i) {
    if ((back += Distance(corners[i - 1], corners[i])) > NEAR) break;
    if (!IsBetween(from, corners[i], corners[i + 1]) || !IsLeap(corners[i], corners[i + 1])) continue;
    corners.erase(corners.begin() + 1, corners.begin() + static_cast<ptrdiff_t>(i) + 1);
    break;
  }
  return true;
}

bool NavMesh::IsLeap(const Vector3& from, const Vector3& to) {
  const Tiles* tiles = Ready();
  return tiles && (tiles->HasLink(from, to) || tiles->HasLink(to, from));
}

int64_t NavMesh::Searched() const { return tiles_ ? tiles_->searched : 0; }

}  // namespace engine
