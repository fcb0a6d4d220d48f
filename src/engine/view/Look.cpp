#include "engine/view/Look.h"

#include <algorithm>
#include <tuple>
#include <unordered_map>

#include "engine/object/App.h"

namespace engine {

static uint32_t CountBones(const std::vector<Look::Piece>& pieces) {
  const size_t bones = pieces.empty() ? 0 : pieces[0].mesh->InverseBind().size();
  return static_cast<uint32_t>(std::max<size_t>(1, bones));
}
Look::Look(std::vector<Piece> given, const Material* worn)
    : pieces(std::move(given)), material(worn), boneCount(CountBones(pieces)) {}

std::shared_ptr<const Look> Look::For(std::vector<Piece> pieces, const Material* material) {
  std::sort(pieces.begin(), pieces.end(),
            [](const Piece& a, const Piece& b) { return std::tuple(a.mesh, a.slot) < std::tuple(b.mesh, b.slot); });
  size_t hash = std::hash<const void*>{}(material);
  for (const Piece& piece : pieces)
    hash = (hash ^ (reinterpret_cast<uintptr_t>(piece.mesh) + piece.slot)) * 0x100000001B3ull;

  struct Known {
    std::unordered_multimap<size_t, std::weak_ptr<const Look>> looks;
  };
  auto& known = App::Current().Shared<Known>().looks;
  for (auto [at, end] = known.equal_range(hash); at != end;) {
    const auto look = at->second.lock();
    if (!look) {
      at = known.erase(at);
      continue;
    }
    if (look->pieces == pieces && look->material == material) return look;
    ++at;
  }
  const auto look = std::make_shared<const Look>(std::move(pieces), material);
  known.emplace(hash, look);
  return look;
}

std::vector<std::shared_ptr<const Look>> LooksOf(std::vector<DressedPiece> pieces) {
  std::vector<std::shared_ptr<const Look>> looks;
  while (!pieces.empty()) {
    const Material* material = pieces[0].material;
    std::vector<Look::Piece> alike;
    std::erase_if(pieces, [&](const DressedPiece& dressed) {
      if (dressed.material != material) return false;
      alike.push_back(dressed.piece);
      return true;
    });
    looks.push_back(Look::For(std::move(alike), material));
  }
  return looks;
}

// ---------------------------------------------------------------- its corners

static uint8_t ToByte(float value) { return static_cast<uint8_t>(Clamp01(value) * 255 + 0.5f); }
static int8_t ToSignedByte(float value) { return static_cast<int8_t>(std::clamp(value, -1.0f, 1.0f) * 127); }

// The heaviest first; rounding goes to the heaviest, so that they stay whole.
static int PackBones(const ModelMesh& mesh, size_t corner, LookVertex& vertex) {
  std::array<std::pair<float, uint16_t>, 4> bones;
  for (size_t i = 0; i < 4; ++i) bones[i] = {mesh.weights[corner][i], mesh.joints[corner][i]};
  std::sort(bones.begin(), bones.end(), [](const auto& a, const auto& b) { return a.first > b.first; });
  int count = 0, left = 255;
  for (size_t i = 3; i > 0; --i) {
    vertex.weights[i] = ToByte(bones[i].first);
    vertex.bones[i] = static_cast<uint8_t>(std::min<uint16_t>(bones[i].second, 255));
    left -= vertex.weights[i];
    if (vertex.weights[i] > 0) count = std::max(count, static_cast<int>(i));
  }
  vertex.weights[0] = static_cast<uint8_t>(std::clamp(left, 0, 255));
  vertex.bones[0] = static_cast<uint8_t>(std::min<uint16_t>(bones[0].second, 255));
  return count + 1;
}

LookShape MakeShape(const Look& look) {
  LookShape shape;
  std::vector<int64_t> places;  // of a mesh's corners in the common list
  for (const Look::Piece& piece : look.pieces) {
    const ModelMesh& mesh = piece.mesh->Shape();
    const ModelMesh::Slot& slot = mesh.slots[piece.slot];
    places.assign(mesh.positions.size(), -1);
    for (uint32_t i = 0; i < slot.indexCount; ++i) {
      const uint32_t corner = mesh.indices[slot.firstIndex + i];
      if (places[corner] < 0) {
        places[corner] = static_cast<int64_t>(shape.vertices.size());
        LookVertex vertex{.position = mesh.positions[corner], .color = {255, 255, 255, 255}, .weights = {255}};
        if (!mesh.texCoords.empty()) vertex.texCoord = mesh.texCoords[corner];
        const Vector3 normal = mesh.normals.empty() ? Vector3::Up() : mesh.normals[corner];
        for (size_t axis = 0; axis < 3; ++axis) vertex.normal[axis] = ToSignedByte(normal[axis]);
        if (!mesh.colors.empty()) {
          const Color& color = mesh.colors[corner];
          const float parts[] = {color.r, color.g, color.b, color.a};
          std::transform(parts, parts + 4, vertex.color, ToByte);
        }
        if (look.boneCount > 1 && !mesh.joints.empty())
          shape.bonesPerVertex = std::max(shape.bonesPerVertex, PackBones(mesh, corner, vertex));
        shape.vertices.push_back(vertex);
      }
      shape.indices.push_back(static_cast<uint32_t>(places[corner]));
    }
  }
  return shape;
}

}  // namespace engine
