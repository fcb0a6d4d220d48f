#include "engine/view/Tilemap.h"

#include <algorithm>

namespace engine {

static const Register<Tilemap> registered;

void TilemapTile::Describe(ClassBuilder<TilemapTile>& tile) {
  tile.Fields<&TilemapTile::letter, &TilemapTile::sprite>();
}
void Tilemap::Describe(ClassBuilder<Tilemap>& map) {
  map.Fields<&Tilemap::color, &Tilemap::cellSize, &Tilemap::tiles, &Tilemap::rows>();
}

const std::vector<std::vector<Sprite*>>& Tilemap::Cells() const {
  if (!cells_.empty()) return cells_;
  for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
    auto& cells = cells_.emplace_back();
    for (const char letter : *row) {
      const auto tile = std::find_if(tiles.begin(), tiles.end(), [&](const TilemapTile& each) {
        return each.letter == std::string_view(&letter, 1);
      });
      cells.push_back(tile == tiles.end() ? nullptr : tile->sprite);
    }
  }
  return cells_;
}

Vector2Int Tilemap::Size() const {
  size_t width = 0;
  for (const auto& row : Cells()) width = std::max(width, row.size());
  return {static_cast<int32_t>(width), static_cast<int32_t>(Cells().size())};
}

Sprite* Tilemap::Tile(Vector2Int cell) const {
  const auto& cells = Cells();
  if (cell.x < 0 || cell.y < 0 || std::cmp_greater_equal(cell.y, cells.size())) return nullptr;
  const auto& row = cells[static_cast<size_t>(cell.y)];
  return std::cmp_less(cell.x, row.size()) ? row[static_cast<size_t>(cell.x)] : nullptr;
}

void Tilemap::SetTile(Vector2Int cell, Sprite* sprite) {
  if (cell.x < 0 || cell.y < 0) return;
  const auto column = static_cast<size_t>(cell.x), row = static_cast<size_t>(cell.y);
  Cells();
  if (cells_.size() <= row) cells_.resize(row + 1);
  if (cells_[row].size() <= column) cells_[row].resize(column + 1);
  cells_[row][column] = sprite;
}

Bounds Tilemap::LocalBounds() const {
  const Vector2Int size = Size();
  return Bounds::FromMinMax({}, {static_cast<float>(size.x) * cellSize.x, static_cast<float>(size.y) * cellSize.y, 0});
}

void Tilemap::AddQuads(QuadList& quads, const RenderView& view) const {
  constexpr size_t BLOCK = 16;  // cells on each side that are looked at together
  const auto& cells = Cells();
  const RenderView::Frustum edges = view.Edges();
  const Matrix4x4 place = transform->LocalToWorld();
  const auto width = static_cast<size_t>(Size().x);
  const auto corner = [&](size_t x, size_t y) {
    return Vector3{static_cast<float>(x) * cellSize.x, static_cast<float>(y) * cellSize.y};
  };
  for (size_t top = 0; top < cells.size(); top += BLOCK)
    for (size_t left = 0; left < width; left += BLOCK) {
      if (!edges.Touch(Transformed(Bounds::FromMinMax(corner(left, top), corner(left + BLOCK, top + BLOCK)), place)))
        continue;
      for (size_t y = top; y < std::min(top + BLOCK, cells.size()); ++y)
        for (size_t x = left; x < std::min(left + BLOCK, cells[y].size()); ++x) {
          const Sprite* sprite = cells[y][x];
          if (!sprite) continue;
          const auto at = [&](size_t column, size_t row) { return place.MultiplyPoint3x4(corner(column, row)); };
          quads.Begin(&sprite->Source());
          quads.Add({at(x, y), at(x, y + 1), at(x + 1, y + 1), at(x + 1, y)}, TexelsOf(*sprite), color);
        }
    }
}

}  // namespace engine
