#include "engine/view/TerrainRenderer.h"

#include "engine/base/Random.h"
#include "engine/object/App.h"
#include "engine/view/Clearing.h"
#include "engine/view/ViewWorld.h"

namespace engine {

static const Register<TerrainRenderer> registered;

void TerrainPath::Describe(ClassBuilder<TerrainPath>& path) {
  path.Fields<&TerrainPath::color, &TerrainPath::width, &TerrainPath::softness, &TerrainPath::points,
              &TerrainPath::hasStones>();
}
void TerrainPlants::Describe(ClassBuilder<TerrainPlants>& plants) {
  plants.Fields<&TerrainPlants::mesh, &TerrainPlants::perSquareMetre, &TerrainPlants::clusters, &TerrainPlants::size,
                &TerrainPlants::seenWithin, &TerrainPlants::onPaths>();
}
void TerrainRenderer::Describe(ClassBuilder<TerrainRenderer>& renderer) {
  renderer.Fields<&TerrainRenderer::terrain, &TerrainRenderer::ground, &TerrainRenderer::steep, &TerrainRenderer::shore,
                  &TerrainRenderer::paths, &TerrainRenderer::plants, &TerrainRenderer::waterLevel,
                  &TerrainRenderer::water>();
}

// A part of the land that is drawn or left out as a whole. Its shape is made when it is first seen.
class TerrainRenderer::Piece final : public Drawable {
 public:
  Piece(const TerrainRenderer& owner, const Material* material, std::function<ModelMesh()> make) : owner_(owner) {
    mesh_.SetShape(std::move(make));
    looks.push_back(Look::For({{&mesh_, 0}}, material));
  }
  void SetCoarseShape(const Material* material, std::function<ModelMesh()> make) {
    coarseMesh_.SetShape(std::move(make));
    coarseLooks.push_back(Look::For({{&coarseMesh_, 0}}, material));
  }
  Piece(const TerrainRenderer& owner, const TerrainPlants& plants, std::vector<BoneMatrix> places)
      : owner_(owner), places_(std::move(places)) {
    looks.push_back(Look::For({{plants.mesh, 0}}, plants.mesh->Materials()[0]));
    copies = static_cast<uint32_t>(places_.size());
    seenWithin = plants.seenWithin;
  }
  ~Piece() override { ViewWorld::Current().Leave(*this); }

  void Prepare() override { layer = owner_.gameObject->layer; }
  void AddBones(std::vector<BoneMatrix>& bones) const override {
    if (places_.empty()) return bones.push_back(BoneMatrix::From(owner_.transform->LocalToWorld()));
    if (const uint32_t changes = Clearing::Changes(); std::exchange(seenChanges_, changes) != changes) {
      shown_ = places_;
      Clearing::HidePlants(shown_, bounds);
    }
    const std::vector<BoneMatrix>& plants = shown_.empty() ? places_ : shown_;
    bones.insert(bones.end(), plants.begin(), plants.end());
  }

 private:
  const TerrainRenderer& owner_;
  Mesh mesh_, coarseMesh_;
  std::vector<BoneMatrix> places_;  // of plants
  // The same without those in clearings, as these were when the plants were last seen; empty before there was any.
  mutable std::vector<BoneMatrix> shown_;
  mutable uint32_t seenChanges_ = 0;
};

TerrainRenderer::TerrainRenderer() { castsShadows = false; }
TerrainRenderer::~TerrainRenderer() = default;

void TerrainRenderer::SetTerrain(class Terrain* replacement) {
  terrain = replacement;
  LooksChanged();
}

void TerrainRenderer::LooksChanged() {
  pieces_.clear();
  if (IsShown()) OnEnable();
}
void TerrainRenderer::OnDisable() { pieces_.clear(); }

void TerrainRenderer::OnEnable() {
  if (!terrain || IsForcedOff()) return;
  constexpr int PIECE = 16;  // squares on each side
  const int squares = terrain->Points() - 1;
  for (int row = 0; row < squares; row += PIECE)
    for (int column = 0; column < squares; column += PIECE)
      AddPieces({column, row, std::min(PIECE, squares - column), std::min(PIECE, squares - row)});
}

Bounds TerrainRenderer::BoundsOf(Square square) const {
  float low = terrain->HeightOfPoint(square.column, square.row), high = low;
  for (int row = square.row; row <= square.row + square.rows; ++row)
    for (int column = square.column; column <= square.column + square.columns; ++column) {
      low = std::min(low, terrain->HeightOfPoint(column, row));
      high = std::max(high, terrain->HeightOfPoint(column, row));
    }
  const Vector2 cell = Vector2{terrain->Size().x, terrain->Size().z} / static_cast<float>(terrain->Points() - 1);
  const Vector3 corner{static_cast<float>(square.column) * cell.x, low, static_cast<float>(square.row) * cell.y};
  const Vector3 size{static_cast<float>(square.columns) * cell.x, high - low, static_cast<float>(square.rows) * cell.y};
  return Bounds::FromMinMax(corner, corner + size);
}

void TerrainRenderer::AddPieces(Square square) {
  const Bounds bounds = BoundsOf(square);
  const auto add = [&](std::unique_ptr<Piece> piece) {
    piece->bounds = Transformed(bounds, transform->LocalToWorld());
    piece->castsShadows = castsShadows;
    ViewWorld::Current().Join(*piece);
    pieces_.push_back(std::move(piece));
  };
  auto land = std::make_unique<Piece>(*this, MaterialOf(0), [this, square] { return MakeGround(square, 1); });
  land->SetCoarseShape(MaterialOf(0), [this, square] { return MakeGround(square, 2); });
  add(std::move(land));
  if (waterLevel && bounds.Min().y < *waterLevel)
    add(std::make_unique<Piece>(*this, water ? water : MaterialOf(0), [this, square] { return MakeWater(square); }));
  for (const TerrainPlants& kind : plants) {
    if (!kind.mesh || kind.mesh->Materials().empty()) continue;
    if (auto places = Plant(kind, square); !places.empty())
      add(std::make_unique<Piece>(*this, kind, std::move(places)));
  }
}

// ---------------------------------------------------------------- the ground

float TerrainRenderer::PathAt(Vector2 place, Color* color, float* stones) const {
  float most = 0;
  for (const TerrainPath& path : paths) {
    const float wobble = (SmoothNoise(place.x / 2, place.y / 2, 5) - 0.5f) * path.softness;
    const float beside = DistanceToWay(place, path.points) - path.width / 2 + wobble;
    const float share = path.softness > 0 ? Clamp01(1 - beside / path.softness) : beside <= 0 ? 1.0f : 0.0f;
    if (color) *color = Lerp(*color, path.color, share);
    if (stones) *stones = Lerp(*stones, path.hasStones ? 1.0f : 0.0f, share);
    most = std::max(most, share);
  }
  return most;
}

Color TerrainRenderer::ColorAt(const Vector3& place, const Vector3& normal) const {
  const float patch = SmoothNoise(place.x / 7, place.z / 7, 3) * 0.7f + SmoothNoise(place.x, place.z, 4) * 0.3f;
  Color color = ground.empty() ? Color::White() : Lerp(ground.front(), ground.back(), patch);
  PathAt({place.x, place.z}, &color);
  const float trodden = 0.9f + 0.2f * SmoothNoise(place.x / 3, place.z / 3, 6);
  color = {color.r * trodden, color.g * trodden, color.b * trodden, 1};
  if (waterLevel) color = Lerp(color, shore, Clamp01(1.5f - (place.y - *waterLevel) * 2.5f));
  color = Lerp(color, steep, Clamp01((0.86f - normal.y) * 8));
  return {color.r, color.g, color.b, 1};
}

// Soft under everything that is cut from paper; its colours run into each other, or paths and shores would have teeth.
ModelMesh TerrainRenderer::MakeGround(Square square, int step) const {
  const float sunk = step > 1 ? 0.1f : 0;  // under the edge of fine land before it, or one would see through
  const int last = terrain->Points() - 1;
  const Vector2 cell = Vector2{terrain->Size().x, terrain->Size().z} / static_cast<float>(last);
  const auto height = [&](int column, int row) {
    return terrain->HeightOfPoint(std::clamp(column, 0, last), std::clamp(row, 0, last));
  };
  const auto steps = [step](int squares) { return (squares + step - 1) / step; };
  const int columns = steps(square.columns), rows = steps(square.rows);

  ModelMesh mesh;
  for (int z = 0; z <= rows; ++z)
    for (int x = 0; x <= columns; ++x) {
      const int column = square.column + std::min(x * step, square.columns),
                row = square.row + std::min(z * step, square.rows);
      const Vector3 place{static_cast<float>(column) * cell.x, height(column, row), static_cast<float>(row) * cell.y};
      const Vector3 normal = Vector3{(height(column - 1, row) - height(column + 1, row)) / cell.x, 2,
                                     (height(column, row - 1) - height(column, row + 1)) / cell.y}
                                 .Normalized();
      mesh.positions.push_back(place - Vector3{0, sunk, 0});
      mesh.normals.push_back(normal);
      mesh.colors.push_back(ColorAt(place, normal));
      if (x == columns || z == rows) continue;
      const auto near = static_cast<uint32_t>(z * (columns + 1) + x), far = near + static_cast<uint32_t>(columns) + 1;
      for (const uint32_t corner : {near, far, near + 1, far + 1, near + 1, far}) mesh.indices.push_back(corner);
    }
  return mesh;
}

// A sheet over all squares that lie under water. The fourth part of its colour says how deep it is: 1 for two metres.
ModelMesh TerrainRenderer::MakeWater(Square square) const {
  ModelMesh mesh;
  const Vector2 cell = Vector2{terrain->Size().x, terrain->Size().z} / static_cast<float>(terrain->Points() - 1);
  for (int row = square.row; row < square.row + square.rows; ++row)
    for (int column = square.column; column < square.column + square.columns; ++column) {
      constexpr int CORNERS[4][2] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
      float lowest = *waterLevel;
      for (const auto& at : CORNERS) lowest = std::min(lowest, terrain->HeightOfPoint(column + at[0], row + at[1]));
      if (lowest >= *waterLevel) continue;
      const auto first = static_cast<uint32_t>(mesh.positions.size());
      for (const auto& at : CORNERS) {
        const int x = column + at[0], z = row + at[1];
        mesh.positions.push_back({static_cast<float>(x) * cell.x, *waterLevel, static_cast<float>(z) * cell.y});
        mesh.colors.push_back({1, 1, 1, Clamp01((*waterLevel - terrain->HeightOfPoint(x, z)) / 2)});
      }
      for (const uint32_t index : {0u, 1u, 2u, 0u, 2u, 3u}) mesh.indices.push_back(first + index);
    }
  return mesh;
}

// ---------------------------------------------------------------- what grows on it

std::vector<BoneMatrix> TerrainRenderer::Plant(const TerrainPlants& kind, Square square) const {
  const Vector2 cell = Vector2{terrain->Size().x, terrain->Size().z} / static_cast<float>(terrain->Points() - 1);
  const Vector2 corner{static_cast<float>(square.column) * cell.x, static_cast<float>(square.row) * cell.y};
  const Vector2 size{static_cast<float>(square.columns) * cell.x, static_cast<float>(square.rows) * cell.y};
  Random random(static_cast<uint64_t>(square.column) << 32 | static_cast<uint64_t>(square.row) << 8 |
                NameHash(kind.mesh->Name()) % 256);
  const Matrix4x4 place = transform->LocalToWorld();
  std::vector<BoneMatrix> places;
  for (int count = RoundToInt(static_cast<double>(size.x * size.y * kind.perSquareMetre)); count > 0; --count) {
    const Vector2 at = corner + Vector2{random.Value() * size.x, random.Value() * size.y};
    const float yaw = random.Range(0.0f, 360.0f), scale = random.Range(kind.size.x, kind.size.y), luck = random.Value();
    const float dense =
        kind.clusters > 0 ? Clamp01(SmoothNoise(at.x / kind.clusters, at.y / kind.clusters, 11) * 2.4f - 0.7f) : 1;
    const Vector3 ground{at.x, terrain->HeightAt(at.x, at.y), at.y};
    float stones = 0;
    const float path = PathAt(at, nullptr, &stones);
    if (luck > dense || (kind.onPaths ? stones < 0.6f : path > 0.25f) || terrain->NormalAt(at.x, at.y).y < 0.85f)
      continue;
    if (waterLevel && ground.y < *waterLevel + 0.25f) continue;
    places.push_back(
        BoneMatrix::From(place * Matrix4x4::TRS(ground, Quaternion::Euler(0, yaw, 0), {scale, scale, scale})));
  }
  return places;
}

}  // namespace engine
