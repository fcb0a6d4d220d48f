// Hills and valleys as a square grid of heights: what characters walk on, and what is drawn. It reaches from its corner
// along +x and +z. The heights come from a grey picture, from a list, or from a few numbers:
//
//   { "class": "Terrain", "size": [200, 30, 200], "picture": "art/terrain/valley.png" }
//   { "class": "Terrain", "size": [4, 2, 4], "heights": [0, 0, 0,  0, 1, 0,  0, 0, 0] }
//   { "class": "Terrain", "size": [200, 30, 200], "hills": { "seed": 7, "width": 40 } }
//
// The top of a picture is where z is largest. Heights are 0..1, rows along x with z growing. Places for villages,
// arenas and ponds are made level afterwards, and so are ways for roads and streams:
//
//   "levels": [ { "center": [80, 60], "radius": 12, "height": 4 },
//               { "way": [[0, 60], [30, 50], [80, 60]], "radius": 2, "height": 4 } ]
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/object/Assets.h"
#include "engine/physics/Shape.h"

namespace engine {

// Hills that every peer makes alike.
struct TerrainHills {
  static void Describe(ClassBuilder<TerrainHills>& hills);
  int32_t seed = 0;
  float width = 40;      // of a typical hill
  int32_t detail = 3;    // smaller hills laid over them, each time half as wide and high
  int32_t points = 129;  // on each side of the grid
};

struct TerrainLevel {
  static void Describe(ClassBuilder<TerrainLevel>& level);
  Vector2 center;            // x and z, from the terrain's corner
  std::vector<Vector2> way;  // instead of the centre: all along these points
  float radius = 5;
  float slope = 8;   // how wide the way is from there to the land around
  float height = 0;  // in metres
};

// How far a place is from a line through all these points.
float DistanceToWay(Vector2 place, const std::vector<Vector2>& points);

class Terrain : public Described<Terrain, Asset>, public TriangleSurface {
 public:
  static void Describe(ClassBuilder<Terrain>& terrain);

  const Vector3& Size() const { return size; }
  int Points() const { return Grid().points; }  // on each side of the grid
  float HeightOfPoint(int column, int row) const;
  float HeightAt(float x, float z) const;  // beyond an edge: the edge's
  Vector3 NormalAt(float x, float z) const;
  void SetHeights(const Vector3& size, std::vector<float> heights);

  Bounds LocalBounds() const override;
  void AddTriangles(const Bounds& within, std::vector<Vector3>& corners) const override;
  bool Raycast(const Vector3& origin, const Vector3& way, float& t, Vector3& normal) const override;

 private:
  struct HeightGrid {
    int points = 0, tiles = 0;    // on each side
    Vector2 cell;                 // how wide one is
    std::vector<float> heights;   // the space's, not 0..1
    std::vector<Vector2> ranges;  // lowest and highest of each tile
  };
  struct Place;

  const HeightGrid& Grid() const;  // made when first asked for
  std::vector<float> ReadPicture() const;
  Place Find(float x, float z) const;

  Vector3 size{100, 20, 100};
  std::string picture;
  std::vector<float> heights;
  std::optional<TerrainHills> hills;
  std::vector<TerrainLevel> levels;
  mutable HeightGrid grid_;
};

}  // namespace engine
