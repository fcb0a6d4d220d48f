#include "engine/view/TerrainRenderer.h"

#include "engine/base/Random.h"
#include "engine/object/App.h"
#include "engine/view/ViewWorld.h"

namespace engine {

static const Register<TerrainRenderer> registered;

void TerrainPath::Describe(ClassBuilder<TerrainPath>& path) {
  path.Fields<&TerrainPath::color, &TerrainPath::width, &TerrainPath::softness, &TerrainPath::points>();
}
void TerrainPlants::Describe(ClassBuilder<TerrainPlants>& plants) {
  plants.Fields<&TerrainPlants::mesh, &TerrainPlants::perSquareMetre, &TerrainPlants::clusters, &TerrainPlants::size,
                &TerrainPlants::seenWithin>();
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
    if (places_.empty()) bones.push_back(BoneMatrix::From(owner_.transform->LocalToWorld()));
    else bones.insert(bones.end(), places_.begin(), places_.end());
  }

 private:
  const TerrainRenderer& owner_;
  Mesh mesh_, coarseMesh_;
  std::vector<BoneMatrix> places_;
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

float TerrainRenderer::PathAt(Vector2 place, Color* color) const {
  float most = 0;
  for (const TerrainPath& path : paths) {
    const float wobble = (SmoothNoise(place.x / 2, place.y / 2, 5) - 0.5f) * path.softness;
    const float beside = DistanceToWay(place, path.points) - path.width / 2 + wobble;
    const float share = path.softness > 0 ? Clamp01(1 - beside / path.softness) : beside <= 0 ? 1.0f : 0.0f;
    if (color) *color = Lerp(*color, path.color, share);
    most = std::max(most, share);
  }
  return most;
}

// Each triangle has one colour and looks one way: the land is cut from paper, as everything on it.
ModelMesh TerrainRenderer::MakeGround(Square square, int step) const {
  const float sunk = step > 1 ? 0.1f : 0;  // under the edge of fine land before it, or one would see through
  ModelMesh mesh;
  const Vector2 cell = Vector2{terrain->Size().x, terrain->Size().z} / static_cast<float>(terrain->Points() - 1);
  const auto corner = [&](int column, int row) {
    return Vector3{static_cast<float>(column) * cell.x, terrain->HeightOfPoint(column, row) - sunk,
                   static_cast<float>(row) * cell.y};
  };
  const auto add = [&](const Vector3& a, const Vector3& b, const Vector3& c) {
    const Vector3 normal = Cross(b - a, c - a).Normalized(), middle = (a + b + c) / 3;
    const float patch =
        SmoothNoise(middle.x / 7, middle.z / 7, 3) * 0.7f + SmoothNoise(middle.x * 3, middle.z * 3, 4) * 0.3f;
    Color color = ground.empty() ? Color::White() : Lerp(ground.front(), ground.back(), patch);
    PathAt({middle.x, middle.z}, &color);
    if (waterLevel) color = Lerp(color, shore, Clamp01(1.5f - (middle.y - *waterLevel) * 2.5f));
    color = Lerp(color, steep, Clamp01((0.86f - normal.y) * 8));
    for (const Vector3& point : {a, b, c}) {
      mesh.indices.push_back(static_cast<uint32_t>(mesh.positions.size()));
      mesh.positions.push_back(point);
      mesh.normals.push_back(normal);
      mesh.colors.push_back({color.r, color.g, color.b, 1});
    }
  };
  const int lastRow = square.row + square.rows, lastColumn = square.column + square.columns;
  for (int row = square.row; row < lastRow; row += step)
    for (int column = square.column; column < lastColumn; column += step) {
      const int nextRow = std::min(row + step, lastRow), nextColumn = std::min(column + step, lastColumn);
      const Vector3 near = corner(column, row), right = corner(nextColumn, row), far = corner(column, nextRow);
      add(near, far, right);
      add(corner(nextColumn, nextRow), right, far);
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
    if (luck > dense || PathAt(at) > 0.25f || terrain->NormalAt(at.x, at.y).y < 0.85f) continue;
    if (waterLevel && ground.y < *waterLevel + 0.25f) continue;
    places.push_back(
        BoneMatrix::From(place * Matrix4x4::TRS(ground, Quaternion::Euler(0, yaw, 0), {scale, scale, scale})));
  }
  return places;
}

}  // namespace engine
