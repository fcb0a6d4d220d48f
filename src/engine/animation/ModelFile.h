// A model as plain data: meshes, skeleton, materials and animation clips of a .glb file, read without a renderer,
// because servers need its bones and hit times too.
//
//   if (const ModelFile* model = LoadModelFile("art/models/sword.glb")) ...      path below assets/
//
// As an asset, "art/models/sword" is a template: an object for each node of the file, and whatever the hooks of
// ModelFile at "MakeTemplate" (given the objects, in the order of the nodes, and the AssetFormat::Content) hang on
// them. "art/models/human#run" is a clip in it.
//
// Everything is in the game's space (+x right, +y up, +z forward; the file's +x is left), and every index in it has
// been checked. Triangles are wound so that Cross(b - a, c - a) points out of the surface: clockwise on the screen.
#pragma once

#include <array>
#include <cstdint>
#include <expected>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/data/Json.h"

namespace engine {

struct ModelTexture {
  std::string name;
  std::vector<uint8_t> image;  // the PNG or JPEG as it stands in the file
};

struct ModelMaterial {
  std::string name;
  Color color = Color::White();  // multiplies the texture and the vertex colours
  Color emission = Color::Black();
  int32_t texture = -1;      // -1 for none, as everywhere here
  bool transparent = false;  // blended by alpha
  float alphaCutoff = 0;     // above 0: what is less opaque isn't drawn at all
  bool doubleSided = false;
  float sway = 0;  // how far the wind bends it, for each metre of height: "extras": { "sway": 0.1 }
};

// The vertex lists are either empty or as long as positions.
struct ModelMesh {
  struct Slot {  // what is drawn with one material
    uint32_t firstIndex = 0, indexCount = 0;
    int32_t material = -1;
  };

  std::string name;
  std::vector<Vector3> positions, normals;
  std::vector<Vector2> texCoords;  // (0, 0) is the image's upper left corner
  std::vector<Color> colors;
  std::vector<std::array<uint16_t, 4>> joints;  // places in the skin's list
  std::vector<std::array<float, 4>> weights;    // of these; their sum is 1
  std::vector<uint32_t> indices;                // three for each triangle
  std::vector<Slot> slots;
  Bounds bounds;  // of the positions
};

// A bone, a socket or whatever else has a place. Parents stand before their children.
struct ModelNode {
  std::string name;
  int32_t parent = -1;
  Vector3 position;
  Quaternion rotation;
  Vector3 scale{1, 1, 1};
  int32_t mesh = -1, skin = -1;
};

// Binds a mesh to nodes: a vertex follows world(joints[i]) * inverseBind[i].
struct ModelSkin {
  std::string name;
  std::vector<int32_t> joints;
  std::vector<Matrix4x4> inverseBind;
};

struct ModelTrack {
  enum class Target : uint8_t { Position, Rotation, Scale };
  int32_t node = 0;
  Target target = Target::Position;
  bool stepped = false;         // holds each value until the next key
  std::vector<float> times;     // rising, in seconds
  std::vector<Vector4> values;  // a rotation's x, y, z, w; else x, y, z
};

struct ModelClip {
  std::string name;
  float length = 0;
  std::vector<ModelTrack> tracks;
  Json extras;  // what the artist wrote beside the clip: events, hit time, speed (AnimationClip.h reads them)
};

struct ModelFile {
  std::vector<ModelNode> nodes;
  std::vector<ModelMesh> meshes;
  std::vector<ModelSkin> skins;
  std::vector<ModelMaterial> materials;
  std::vector<ModelTexture> textures;
  std::vector<ModelClip> clips;

  int32_t FindNode(std::string_view name) const;  // -1 when there is none
  const ModelClip* FindClip(std::string_view name) const;
};

// Reads the bytes of a .glb file; a broken one gives the reason.
std::expected<ModelFile, std::string> ReadModelFile(std::span<const uint8_t> bytes);

// The file below the current App's assets, read when first asked for and kept while the App runs. Null, with a line in
// the log the first time, when it is missing or broken.
ModelFile* LoadModelFile(std::string_view path);

}  // namespace engine
