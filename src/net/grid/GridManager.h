// Decides which players see an object by where it stands on the map, however high: a player sees an object from within
// that object's visible range. Stands beside the network manager. The map's bounds are cut into cells, so that each
// player's object looks at one cell only.
#pragma once

#include "engine/net/InterestManager.h"
#include "net/grid/UniformGrid2D.h"

namespace InterestGrid {

using engine::Vector2;
using engine::Vector3;

class GridManager : public engine::Described<GridManager, engine::DefaultInterestManager> {
 public:
  enum class EAxisMode : uint8_t { XZ, XY };  // the ground of 3D maps, 2D maps

  static void Describe(engine::ClassBuilder<GridManager>& grid);

  // ---- set by the designer: what the map reaches as far as
  bool generateGridByRenderers = true;
  bool generateGridByCollider3D = false;
  bool generateGridByCollider2D = false;
  bool generateGridByTerrain = true;
  bool includeInactiveComponents = true;
  float cellSize = 100;
  EAxisMode axisMode = EAxisMode::XZ;  // the game's network manager sets it

  void InitGrid();                                                       // for the open scene
  const Varnel::IGridDimensions2D* Grid() const { return grid_.get(); }  // null: everything is looked at by its range

  // ---- between the world and the grid's plane
  Vector2 GetPosition(const engine::NetworkObject& object) const;
  Vector3 GetTopLeft(const Varnel::IGridDimensions2D& grid) const { return ToWorld(grid.TopLeft()); }
  Vector3 GetCellSize(const Varnel::IGridDimensions2D& grid) const { return ToWorld(grid.CellSize()); }
  Vector3 GetOffsets(const Varnel::IGridDimensions2D& grid, int x, int y) const;

  void UpdateInterest() override;
  void Awake() override;

 private:
  // The circle from which an object is seen. Beyond the map it covers the cells at the map's edge as well, for players
  // out there.
  struct Sight : Varnel::Circle {
    using Circle::Circle;
    template <class Visit>
    void Supercover(const Varnel::IGridDimensions2D& grid, const Visit& visit) const;
  };

  Vector2 ToPlane(const Vector3& at) const {
    return axisMode == EAxisMode::XZ ? Vector2{at.x, at.z} : Vector2{at.x, at.y};
  }
  Vector3 ToWorld(const Vector2& at) const {
    return axisMode == EAxisMode::XZ ? Vector3{at.x, 0, at.y} : Vector3{at.x, at.y, 0};
  }
  engine::Bounds SceneBounds() const;
  void FillGrid();

  std::unique_ptr<Varnel::StaticGrid2D<uint32_t, Sight>> grid_;  // of object ids; none without bounds
};

// Marks objects whose visibility is decided by a grid.
class GridVisibleChecker : public engine::Described<GridVisibleChecker, engine::Component> {};

}  // namespace InterestGrid
