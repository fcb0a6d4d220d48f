// What things of one kind have in common: the pieces of their shape and the material. Everything that looks the same is
// drawn in one call, however many there are; figures that wear the same are one kind.
#pragma once

#include <memory>
#include <vector>

#include "engine/view/Material.h"
#include "engine/view/Mesh.h"

namespace engine {

struct Look : std::enable_shared_from_this<Look> {
  struct Piece {
    const Mesh* mesh;
    uint32_t slot;
    bool operator==(const Piece&) const = default;
  };
  Look(std::vector<Piece> pieces, const Material* material);

  const std::vector<Piece> pieces;
  const Material* const material;
  const uint32_t boneCount;    // 1 for what is stiff
  mutable int32_t group = -1;  // its place in the RenderQueue being made

  // The kind for these pieces, in any order. It lives as long as something looks like it.
  static std::shared_ptr<const Look> For(std::vector<Piece> pieces, const Material* material);
};

// Sorts pieces by their material: a look for each.
struct DressedPiece {
  Look::Piece piece;
  const Material* material;
};
std::vector<std::shared_ptr<const Look>> LooksOf(std::vector<DressedPiece> pieces);

// A look's corners, ready for a graphics card: all pieces in one list.
struct LookVertex {
  Vector3 position;
  Vector2 texCoord;
  int8_t normal[4];
  uint8_t color[4];  // the fourth says how much the light matters
  uint8_t bones[4];
  uint8_t weights[4];  // together 255
};
struct LookShape {
  std::vector<LookVertex> vertices;
  std::vector<uint32_t> indices;
  int bonesPerVertex = 1;  // the most that any corner follows
};
LookShape MakeShape(const Look& look);

}  // namespace engine
