// A map of square pictures in the x-y plane of its object: floors, walls, water of a flat world.
//
//   "Tilemap": { "tiles": [ { "letter": "#", "sprite": "art/tiles/wall" }, { "letter": ".", "sprite": "art/tiles/grass"
//   } ],
//                "rows": [ "#####",
//                          "#...#",
//                          "#####" ] }
//
// Cell (0, 0) is the lower left one; its corner is at the object. Other letters stand for nothing.
#pragma once

#include <string>
#include <vector>

#include "engine/view/QuadRenderer.h"

namespace engine {

struct TilemapTile {
  std::string letter;
  Sprite* sprite = nullptr;
  static void Describe(ClassBuilder<TilemapTile>& tile);
};

class Tilemap : public Described<Tilemap, QuadRenderer> {
 public:
  static void Describe(ClassBuilder<Tilemap>& map);

  Color color = Color::White();
  Vector2 cellSize{1, 1};

  Vector2Int Size() const;                        // in cells
  Sprite* Tile(Vector2Int cell) const;            // none for an empty one, and beyond the edges
  void SetTile(Vector2Int cell, Sprite* sprite);  // the map grows to the right and upwards

  Bounds LocalBounds() const override;
  void AddQuads(QuadList& quads, const RenderView& view) const override;

 private:
  const std::vector<std::vector<Sprite*>>& Cells() const;  // rows from below; made when first asked for

  std::vector<TilemapTile> tiles;
  std::vector<std::string> rows;
  mutable std::vector<std::vector<Sprite*>> cells_;
};

}  // namespace engine
