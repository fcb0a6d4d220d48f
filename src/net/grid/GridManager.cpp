#include "net/grid/GridManager.h"

#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"
#include "engine/physics/Colliders3D.h"
#include "engine/view/Renderer.h"

namespace InterestGrid {

using engine::Bounds;
using Varnel::Cell;
using Varnel::IGridDimensions2D;

static const engine::Register<GridManager, GridVisibleChecker> registered;

static constexpr float MAX_CELLS = 256;  // beside each other; on larger maps they are larger

void GridManager::Describe(engine::ClassBuilder<GridManager>& grid) {
  grid.Fields<&GridManager::generateGridByRenderers, &GridManager::generateGridByCollider3D,
              &GridManager::generateGridByCollider2D, &GridManager::generateGridByTerrain,
              &GridManager::includeInactiveComponents, &GridManager::cellSize>();
}

void GridManager::Awake() {
  if (auto* world = gameObject->GetComponent<engine::WorldNetworkManager>())
    world->onInitialize.Add(this, &GridManager::InitGrid);
}

// ---------------------------------------------------------------- the map

static bool IsFinite(const Bounds& bounds) {
  const Vector3 sum = bounds.Min() + bounds.Max() + bounds.size;
  return std::isfinite(sum.x) && std::isfinite(sum.y) && std::isfinite(sum.z);
}

Bounds GridManager::SceneBounds() const {
  std::optional<Bounds> all;
  const auto add = [&](const Bounds& bounds) {
    if (!IsFinite(bounds)) return;
    if (all) all->Encapsulate(bounds);
    else all = bounds;
  };
  for (const auto& root : engine::App::Current().scenes.Active().Roots()) {
    if (generateGridByRenderers)
      for (const auto* renderer : root->GetComponentsInChildren<engine::Renderer>(includeInactiveComponents))
        add(renderer->WorldBounds());
    for (const auto* collider : root->GetComponentsInChildren<engine::Collider>(includeInactiveComponents)) {
      const bool isTerrain = engine::Cast<engine::TerrainCollider>(collider) != nullptr;
      const bool counts = collider->Is2D() ? generateGridByCollider2D : generateGridByCollider3D;
      if (counts || (isTerrain && generateGridByTerrain)) add(collider->WorldBounds());
    }
  }
  return all.value_or(Bounds{});
}

void GridManager::InitGrid() {
  const Bounds bounds = SceneBounds();
  const Vector2 topLeft = ToPlane(bounds.Min()), size = ToPlane(bounds.size);
  grid_.reset();
  if (size.x <= 0 || size.y <= 0 || cellSize <= 0) return;
  const float side = std::max(cellSize, std::max(size.x, size.y) / MAX_CELLS);
  grid_ = std::make_unique<Varnel::StaticGrid2D<uint32_t, Sight>>(topLeft, size.x, size.y, side);
}

Vector2 GridManager::GetPosition(const engine::NetworkObject& object) const {
  return ToPlane(object.transform->Position());
}
Vector3 GridManager::GetOffsets(const IGridDimensions2D& grid, int x, int y) const {
  return ToWorld(engine::Scale(grid.CellSize(), {static_cast<float>(x), static_cast<float>(y)}));
}

// ---------------------------------------------------------------- which player sees what

template <class Visit>
void GridManager::Sight::Supercover(const IGridDimensions2D& grid, const Visit& visit) const {
  const Vector2 corner{radius, radius};
  const auto cellAt = [&](const Vector2& position) {
    Cell found;
    Varnel::Point(position).Supercover(grid, [&](const Cell& cell) { found = cell; });
    return found;
  };
  const Cell first = cellAt(center - corner), last = cellAt(center + corner);
  for (int column = first.column; column <= last.column; ++column)
    for (int row = first.row; row <= last.row; ++row) visit(Cell{column, row});
}

// Only its owner sees what is hidden, and sees it anyway.
void GridManager::FillGrid() {
  // First what is needed of each: in so short a loop the processor fetches several of them from the memory at once.
  struct Seen {
    uint32_t id;
    Vector2 position;
    float range;
  };
  std::vector<Seen> objects;
  objects.reserve(manager->SpawnedObjects().size());
  for (const engine::NetworkObject* object : manager->SpawnedObjects())
    if (!object->IsHide()) objects.push_back({object->ObjectId(), GetPosition(*object), GetVisibleRange(*object)});
  // By their ids: what each player sees is sorted so, and a thousand sorted lists are sorted ten times as quickly.
  std::ranges::sort(objects, {}, &Seen::id);
  grid_->Clear();
  for (const Seen& each : objects) grid_->Add(each.id, Sight(each.position, each.range));
}

void GridManager::UpdateInterest() {
  if (!grid_) return DefaultInterestManager::UpdateInterest();
  FillGrid();
  size_t most = 0;
  for (const engine::NetworkPlayer* player : manager->Players()) {
    if (!player->isReady) continue;
    for (engine::NetworkObject* subscriber : player->ownedObjects) {
      std::vector<uint32_t> seen;
      seen.reserve(most);
      grid_->ForContacts(Varnel::Point(GetPosition(*subscriber)), [&](uint32_t id) { seen.push_back(id); });
      most = std::max(most, seen.size());
      subscriber->SetSubscriptions(std::move(seen));
    }
  }
}

}  // namespace InterestGrid
