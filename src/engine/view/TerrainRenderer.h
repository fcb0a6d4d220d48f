// Shows a Terrain: grass, bare slopes, paths, shallow water and what grows there.
//
//   "TerrainRenderer": { "terrain": "terrains/Camp", "ground": ["#7fa650", "#93b45c"],
//     "paths": [ { "color": "#b89b6a", "width": 2.5, "points": [[10, 4], [18, 9], [30, 11]] } ],
//     "waterLevel": 1.4, "plants": [ { "mesh": "art/models/grass#grass", "perSquareMetre": 0.8 } ] }
//
// Places are x and z from the terrain's corner, as in the terrain's file.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/physics/Terrain.h"
#include "engine/view/Drawable.h"
#include "engine/view/Renderer.h"

namespace engine {

// Another colour along a way, or around a single point. Nothing grows there.
struct TerrainPath {
  Color color{0.72f, 0.61f, 0.42f, 1};
  float width = 2;
  float softness = 1;  // how wide the way is from its colour to the ground's
  std::vector<Vector2> points;
  bool hasStones = true;  // and whatever else lies on paths; snow has none
  static void Describe(ClassBuilder<TerrainPath>& path);
};

struct TerrainPlants {
  Mesh* mesh = nullptr;
  float perSquareMetre = 0.5f;  // where they stand densest
  float clusters = 9;           // metres from one dense place to the next; 0: everywhere alike
  Vector2 size{0.8f, 1.3f};
  float seenWithin = 28;  // metres: small things cost much and are lost in the distance
  bool onPaths = false;   // stones of a path, say; everything else keeps off them
  static void Describe(ClassBuilder<TerrainPlants>& plants);
};

class TerrainRenderer : public Described<TerrainRenderer, Renderer> {
 public:
  TerrainRenderer();
  ~TerrainRenderer() override;
  static void Describe(ClassBuilder<TerrainRenderer>& renderer);

  class Terrain* Terrain() const { return terrain; }
  void SetTerrain(class Terrain* replacement);

  Bounds LocalBounds() const override { return terrain ? terrain->LocalBounds() : Bounds{}; }

 protected:
  void OnEnable() override;
  void OnDisable() override;
  void LooksChanged() override;

 private:
  class Piece;
  struct Square {  // of the grid
    int column, row, columns, rows;
  };
  Bounds BoundsOf(Square square) const;                                                // seen from the terrain
  void AddPieces(Square square);                                                       // its land, water and plants
  float PathAt(Vector2 place, Color* color = nullptr, float* stones = nullptr) const;  // 0..1
  Color ColorAt(const Vector3& place, const Vector3& normal) const;
  ModelMesh MakeGround(Square square, int step) const;  // so many of its squares on each side become one
  ModelMesh MakeWater(Square square) const;
  std::vector<BoneMatrix> Plant(const TerrainPlants& plants, Square square) const;

  class Terrain* terrain = nullptr;
  std::vector<Color> ground{{0.5f, 0.66f, 0.32f, 1}, {0.58f, 0.71f, 0.36f, 1}};  // blended in patches
  Color steep{0.56f, 0.53f, 0.47f, 1};
  Color shore{0.8f, 0.73f, 0.53f, 1};  // near the water
  std::vector<TerrainPath> paths;
  std::vector<TerrainPlants> plants;
  std::optional<float> waterLevel;
  Material* water = nullptr;

  std::vector<std::unique_ptr<Piece>> pieces_;
};

}  // namespace engine
