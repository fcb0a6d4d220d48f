#include "engine/animation/ModelFile.h"

#include <tiny_gltf.h>

#include <cstring>
#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"

namespace engine {
namespace {

struct Broken {  // thrown and caught in this file alone
  std::string reason;
};
[[noreturn]] void Fail(std::string reason) { throw Broken{std::move(reason)}; }

// The file's +x points left, ours right.
Vector3 ToOurs(const Vector3& v) { return {-v.x, v.y, v.z}; }
Quaternion TurnToOurs(const Quaternion& q) { return {q.x, -q.y, -q.z, q.w}; }

class Reader {
 public:
  explicit Reader(const tinygltf::Model& file) : file_(file) {}

  ModelFile Read() {
    ReadMaterials();
    for (const auto& mesh : file_.meshes) out_.meshes.push_back(ReadMesh(mesh));
    ReadNodes();
    for (const auto& skin : file_.skins) out_.skins.push_back(ReadSkin(skin));
    CheckSkinnedMeshes();
    for (const auto& clip : file_.animations) out_.clips.push_back(ReadClip(clip));
    return std::move(out_);
  }

 private:
  template <class T>
  static const T& At(const std::vector<T>& list, int index, const char* what) {
    if (index < 0 || static_cast<size_t>(index) >= list.size())
      Fail(Str("it refers to ", what, " ", index, ", which it lacks"));
    return list[static_cast<size_t>(index)];
  }

  // ---- numbers: each accessor names a part of a buffer, and how to read it

  struct View {
    const uint8_t* data;
    size_t count, stride;
    int components, kind, size;
    bool normalized;
  };
  View Open(int index, int components) const {
    const tinygltf::Accessor& accessor = At(file_.accessors, index, "accessor");
    if (accessor.sparse.isSparse) Fail("it has sparse accessors: export it without");
    if (accessor.bufferView < 0) Fail("it is compressed: export it without compression");
    const tinygltf::BufferView& view = At(file_.bufferViews, accessor.bufferView, "buffer view");
    const std::vector<uint8_t>& buffer = At(file_.buffers, view.buffer, "buffer").data;
    const int size = tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(accessor.componentType));
    const int found = tinygltf::GetNumComponentsInType(static_cast<uint32_t>(accessor.type));
    const int stride = accessor.ByteStride(view);
    if (size <= 0 || found != components || stride < size * components)
      Fail(Str("accessor ", index, " has the wrong type"));
    const size_t element = static_cast<size_t>(size * components), step = static_cast<size_t>(stride);
    if (view.byteOffset > buffer.size() || view.byteLength > buffer.size() - view.byteOffset ||
        accessor.byteOffset > view.byteLength ||
        (accessor.count > 0 && (view.byteLength - accessor.byteOffset < element ||
                                accessor.count - 1 > (view.byteLength - accessor.byteOffset - element) / step)))
      Fail(Str("accessor ", index, " reaches beyond its buffer"));
    return {buffer.data() + view.byteOffset + accessor.byteOffset,
            accessor.count,
            step,
            components,
            accessor.componentType,
            size,
            accessor.normalized};
  }
  template <class T>
  static T Load(const uint8_t* at) {
    T value;
    std::memcpy(&value, at, sizeof value);
    return value;
  }
  static double Number(const View& view, size_t element, int component) {
    const uint8_t* at = view.data + element * view.stride + static_cast<size_t>(component * view.size);
    const auto scaled = [&](auto value) {
      const auto most = static_cast<double>(std::numeric_limits<decltype(value)>::max());
      return view.normalized ? std::max(-1.0, static_cast<double>(value) / most) : static_cast<double>(value);
    };
    switch (view.kind) {
      case TINYGLTF_COMPONENT_TYPE_BYTE:
        return scaled(Load<int8_t>(at));
      case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
        return scaled(Load<uint8_t>(at));
      case TINYGLTF_COMPONENT_TYPE_SHORT:
        return scaled(Load<int16_t>(at));
      case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
        return scaled(Load<uint16_t>(at));
      case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT:
        return scaled(Load<uint32_t>(at));
      case TINYGLTF_COMPONENT_TYPE_FLOAT:
        return Load<float>(at);
      default:
        Fail("it has numbers of an unknown type");
    }
  }
  // Every number of an accessor, in a row.
  template <class T = float>
  std::vector<T> Numbers(int index, int components) const {
    const View view = Open(index, components);
    std::vector<T> numbers;
    numbers.reserve(view.count * static_cast<size_t>(components));
    for (size_t i = 0; i < view.count; ++i)
      for (int c = 0; c < components; ++c) {
        const double value = Number(view, i, c);
        if (!std::isfinite(value)) Fail(Str("accessor ", index, " has a number that is none"));
        numbers.push_back(TruncateIfWhole<T>(value));
      }
    return numbers;
  }
  template <class T>
  static T TruncateIfWhole(double value) {
    if constexpr (std::integral<T>) return TruncateTo<T>(value);
    else return static_cast<T>(value);
  }

  // What the artist wrote beside something.
  static Json ReadExtras(const std::string& text) {
    std::string ignored;
    return text.empty() ? Json() : Json::Parse(text, ignored);
  }

  // ---- materials

  void ReadMaterials() {
    for (const auto& image : file_.images) out_.textures.push_back({image.name, image.image});
    for (const auto& material : file_.materials) {
      ModelMaterial& made = out_.materials.emplace_back();
      made.name = material.name;
      const auto& surface = material.pbrMetallicRoughness;
      if (const auto& c = surface.baseColorFactor; c.size() == 4) made.color = ToColor(c[0], c[1], c[2], c[3]);
      if (const auto& c = material.emissiveFactor; c.size() == 3) made.emission = ToColor(c[0], c[1], c[2], 1);
      if (const int texture = surface.baseColorTexture.index; texture >= 0) {
        const int image = At(file_.textures, texture, "texture").source;
        if (image < 0) Fail("it has pictures that are neither PNG nor JPEG: export it with these");
        At(file_.images, image, "image");
        made.texture = image;
      }
      made.transparent = material.alphaMode == "BLEND";
      if (material.alphaMode == "MASK") made.alphaCutoff = static_cast<float>(material.alphaCutoff);
      made.doubleSided = material.doubleSided;
      const Json extras = ReadExtras(material.extras_json_string);
      if (const Json* sway = extras.Find("sway")) made.sway = static_cast<float>(std::clamp(sway->Number(), 0.0, 1.0));
    }
  }
  static Color ToColor(double r, double g, double b, double a) {
    return {static_cast<float>(r), static_cast<float>(g), static_cast<float>(b), static_cast<float>(a)};
  }

  // ---- meshes: each primitive of the file becomes a slot of one mesh

  ModelMesh ReadMesh(const tinygltf::Mesh& mesh) const {
    ModelMesh made;
    made.name = mesh.name;
    for (const auto& primitive : mesh.primitives) {
      if (primitive.mode != TINYGLTF_MODE_TRIANGLES && primitive.mode != -1)
        Fail(Str("mesh ", mesh.name, " isn't made of triangles"));
      if (primitive.material >= 0) At(file_.materials, primitive.material, "material");
      const auto first = static_cast<uint32_t>(made.positions.size());
      ReadVertices(made, primitive);
      ReadIndices(made, primitive, first);
    }
    if (!made.positions.empty()) {
      made.bounds = {made.positions[0], {}};
      for (const Vector3& position : made.positions) made.bounds.Encapsulate(position);
    }
    return made;
  }

  void ReadVertices(ModelMesh& made, const tinygltf::Primitive& primitive) const {
    const auto attribute = [&](const char* name) {
      const auto found = primitive.attributes.find(name);
      return found == primitive.attributes.end() ? -1 : found->second;
    };
    const size_t before = made.positions.size();
    if (attribute("POSITION") < 0) Fail(Str("mesh ", made.name, " has no positions"));
    const auto positions = Numbers(attribute("POSITION"), 3);
    for (size_t i = 0; i < positions.size(); i += 3)
      made.positions.push_back(ToOurs({positions[i], positions[i + 1], positions[i + 2]}));
    const size_t count = made.positions.size();

    // An attribute that only some slots have gets its default in the others.
    const auto fill = [&]<class T>(std::vector<T>& list, const char* name, int components, const T& otherwise,
                                   auto convert) {
      const int accessor = attribute(name);
      if (accessor < 0 && list.empty()) return;
      list.resize(before, otherwise);
      if (accessor >= 0) {
        const auto numbers = Numbers(accessor, components);
        for (size_t i = 0; i < numbers.size(); i += static_cast<size_t>(components))
          list.push_back(convert(&numbers[i]));
        if (list.size() != count) Fail(Str("mesh ", made.name, " has a wrong number of ", name));
      }
      list.resize(count, otherwise);
    };
    fill(made.normals, "NORMAL", 3, Vector3::Up(), [](const float* n) { return ToOurs(Vector3{n[0], n[1], n[2]}); });
    fill(made.texCoords, "TEXCOORD_0", 2, Vector2{}, [](const float* n) { return Vector2{n[0], n[1]}; });
    const int color = attribute("COLOR_0");
    const int colorParts =
        color >= 0
            ? tinygltf::GetNumComponentsInType(static_cast<uint32_t>(At(file_.accessors, color, "accessor").type))
            : 4;
    fill(made.colors, "COLOR_0", colorParts == 3 ? 3 : 4, Color::White(),
         [&](const float* n) { return Color{n[0], n[1], n[2], colorParts == 3 ? 1 : n[3]}; });
    fill(made.joints, "JOINTS_0", 4, std::array<uint16_t, 4>{}, [](const float* n) {
      return std::array{TruncateTo<uint16_t>(n[0]), TruncateTo<uint16_t>(n[1]), TruncateTo<uint16_t>(n[2]),
                        TruncateTo<uint16_t>(n[3])};
    });
    fill(made.weights, "WEIGHTS_0", 4, std::array<float, 4>{1, 0, 0, 0}, [](const float* n) {
      const float sum = n[0] + n[1] + n[2] + n[3];
      return sum > 0 ? std::array{n[0] / sum, n[1] / sum, n[2] / sum, n[3] / sum} : std::array<float, 4>{1, 0, 0, 0};
    });
    if (made.joints.size() != made.weights.size()) Fail(Str("mesh ", made.name, " has joints without weights"));
  }

  void ReadIndices(ModelMesh& made, const tinygltf::Primitive& primitive, uint32_t first) const {
    const auto count = static_cast<uint32_t>(made.positions.size()) - first;
    std::vector<uint32_t> indices;
    if (primitive.indices >= 0) indices = Numbers<uint32_t>(primitive.indices, 1);
    else
      for (uint32_t i = 0; i < count; ++i) indices.push_back(i);
    if (indices.size() % 3 != 0) Fail(Str("mesh ", made.name, " has a part of a triangle"));
    made.slots.push_back(
        {static_cast<uint32_t>(made.indices.size()), static_cast<uint32_t>(indices.size()), primitive.material});
    for (size_t i = 0; i < indices.size(); i += 3) {
      for (size_t k = 0; k < 3; ++k)
        if (indices[i + k] >= count) Fail(Str("mesh ", made.name, " has a triangle of vertices that it lacks"));
      for (const size_t k : {0, 2, 1}) made.indices.push_back(first + indices[i + k]);  // mirroring turned them over
    }
  }

  // ---- nodes and skins

  void ReadNodes() {
    const size_t count = file_.nodes.size();
    std::vector<int> parents(count, -1);
    for (size_t i = 0; i < count; ++i)
      for (const int child : file_.nodes[i].children) {
        At(file_.nodes, child, "node");
        int& parent = parents[static_cast<size_t>(child)];
        if (parent >= 0) Fail("one of its nodes has two parents");
        parent = static_cast<int>(i);
      }
    places_.assign(count, -1);
    std::vector<int> open;  // roots first, and each node's children after it
    for (size_t i = 0; i < count; ++i)
      if (parents[i] < 0) open.push_back(static_cast<int>(i));
    for (size_t next = 0; next < open.size(); ++next) {
      const auto at = static_cast<size_t>(open[next]);
      places_[at] = static_cast<int32_t>(out_.nodes.size());
      out_.nodes.push_back(ReadNode(file_.nodes[at], parents[at] < 0 ? -1 : places_[static_cast<size_t>(parents[at])]));
      open.insert(open.end(), file_.nodes[at].children.begin(), file_.nodes[at].children.end());
    }
    if (out_.nodes.size() != count) Fail("its nodes are their own parents");
  }

  ModelNode ReadNode(const tinygltf::Node& node, int32_t parent) const {
    ModelNode made;
    made.name = node.name;
    made.parent = parent;
    const auto number = [](const std::vector<double>& list, size_t i) { return static_cast<float>(list[i]); };
    if (node.matrix.size() == 16) SetMatrix(made, node.matrix);
    if (const auto& t = node.translation; t.size() == 3)
      made.position = ToOurs({number(t, 0), number(t, 1), number(t, 2)});
    if (const auto& r = node.rotation; r.size() == 4)
      made.rotation = TurnToOurs(Quaternion{number(r, 0), number(r, 1), number(r, 2), number(r, 3)}).Normalized();
    if (const auto& s = node.scale; s.size() == 3) made.scale = {number(s, 0), number(s, 1), number(s, 2)};
    if (!made.position.IsFinite() || !made.scale.IsFinite() || !std::isfinite(Dot(made.rotation, made.rotation)))
      Fail(Str("node ", made.name, " is nowhere"));
    if (node.mesh >= 0) {
      At(file_.meshes, node.mesh, "mesh");
      made.mesh = node.mesh;
      if (node.skin >= 0) At(file_.skins, node.skin, "skin");
      made.skin = node.skin >= 0 ? node.skin : -1;
    }
    return made;
  }

  // A matrix without shear, taken apart.
  static void SetMatrix(ModelNode& node, const std::vector<double>& m) {
    Vector3 axes[3];
    for (size_t i = 0; i < 3; ++i)
      axes[i] = {static_cast<float>(m[i * 4]), static_cast<float>(m[i * 4 + 1]), static_cast<float>(m[i * 4 + 2])};
    node.position = ToOurs({static_cast<float>(m[12]), static_cast<float>(m[13]), static_cast<float>(m[14])});
    node.scale = {axes[0].Magnitude(), axes[1].Magnitude(), axes[2].Magnitude()};
    if (Dot(Cross(axes[0], axes[1]), axes[2]) < 0) node.scale.x = -node.scale.x;
    node.rotation = Quaternion::LookRotation(ToOurs(axes[2]), ToOurs(axes[1]));
  }

  ModelSkin ReadSkin(const tinygltf::Skin& skin) const {
    ModelSkin made;
    made.name = skin.name;
    for (const int joint : skin.joints) {
      At(file_.nodes, joint, "node");
      made.joints.push_back(places_[static_cast<size_t>(joint)]);
    }
    made.inverseBind.resize(skin.joints.size());
    if (skin.inverseBindMatrices < 0) return made;
    const auto numbers = Numbers(skin.inverseBindMatrices, 16);
    if (numbers.size() < made.joints.size() * 16) Fail(Str("skin ", skin.name, " lacks matrices"));
    for (size_t i = 0; i < made.joints.size(); ++i)
      for (size_t k = 0; k < 16; ++k) {
        const bool mirrored = (k % 4 == 0) != (k / 4 == 0);  // the x row and the x column, but not where they meet
        made.inverseBind[i].m[k] = mirrored ? -numbers[i * 16 + k] : numbers[i * 16 + k];
      }
    return made;
  }

  void CheckSkinnedMeshes() const {
    for (const ModelNode& node : out_.nodes) {
      if (node.skin < 0) continue;
      const size_t joints = out_.skins[static_cast<size_t>(node.skin)].joints.size();
      const ModelMesh& mesh = out_.meshes[static_cast<size_t>(node.mesh)];
      if (mesh.joints.empty()) Fail(Str("mesh ", mesh.name, " has a skin but no joints"));
      for (const auto& four : mesh.joints)
        for (const uint16_t joint : four)
          if (joint >= joints) Fail(Str("mesh ", mesh.name, " hangs on a joint that its skin lacks"));
    }
  }

  // ---- clips

  ModelClip ReadClip(const tinygltf::Animation& clip) const {
    ModelClip made;
    made.name = clip.name;
    made.extras = ReadExtras(clip.extras_json_string);
    for (const auto& channel : clip.channels) {
      if (channel.target_node < 0 || channel.target_path == "weights") continue;
      made.tracks.push_back(ReadTrack(clip, channel));
      made.length = std::max(made.length, made.tracks.back().times.back());
    }
    return made;
  }

  ModelTrack ReadTrack(const tinygltf::Animation& clip, const tinygltf::AnimationChannel& channel) const {
    ModelTrack track;
    At(file_.nodes, channel.target_node, "node");
    track.node = places_[static_cast<size_t>(channel.target_node)];
    if (channel.target_path == "translation") track.target = ModelTrack::Target::Position;
    else if (channel.target_path == "rotation") track.target = ModelTrack::Target::Rotation;
    else if (channel.target_path == "scale") track.target = ModelTrack::Target::Scale;
    else Fail(Str("clip ", clip.name, " moves a node's ", channel.target_path));

    const auto& sampler = At(clip.samplers, channel.sampler, "sampler");
    track.stepped = sampler.interpolation == "STEP";
    track.times = Numbers(sampler.input, 1);
    const size_t parts = track.target == ModelTrack::Target::Rotation ? 4 : 3;
    // A spline's keys are in-tangent, value, out-tangent. Exporters write them so close that lines will do.
    const size_t each = sampler.interpolation == "CUBICSPLINE" ? 3 : 1;
    const auto numbers = Numbers(sampler.output, static_cast<int>(parts));
    if (track.times.empty() || numbers.size() != track.times.size() * parts * each || track.times[0] < 0 ||
        std::adjacent_find(track.times.begin(), track.times.end(), std::greater_equal<>()) != track.times.end())
      Fail(Str("clip ", clip.name, " has keys in disorder"));
    for (size_t i = each / 2; i < track.times.size() * each; i += each) {
      const float* value = &numbers[i * parts];
      if (track.target == ModelTrack::Target::Rotation) {
        const Quaternion turned = TurnToOurs(Quaternion{value[0], value[1], value[2], value[3]}).Normalized();
        track.values.push_back({turned.x, turned.y, turned.z, turned.w});
      } else {
        const Vector3 moved = track.target == ModelTrack::Target::Position ? ToOurs({value[0], value[1], value[2]})
                                                                           : Vector3{value[0], value[1], value[2]};
        track.values.push_back({moved.x, moved.y, moved.z, 0});
      }
    }
    return track;
  }

  const tinygltf::Model& file_;
  std::vector<int32_t> places_;  // by the file's node number: ours
  ModelFile out_;
};

}  // namespace

int32_t ModelFile::FindNode(std::string_view name) const {
  for (size_t i = 0; i < nodes.size(); ++i)
    if (nodes[i].name == name) return static_cast<int32_t>(i);
  return -1;
}

const ModelClip* ModelFile::FindClip(std::string_view name) const {
  for (const ModelClip& clip : clips)
    if (clip.name == name) return &clip;
  return nullptr;
}

// A model names no other files, so that it can't make us read them. When one of the functions is missing, the loader
// keeps its own, which read everything.
static tinygltf::FsCallbacks NoFiles() {
  tinygltf::FsCallbacks none{};
  none.FileExists = [](const std::string&, void*) { return false; };
  none.ExpandFilePath = [](const std::string& path, void*) { return path; };
  none.ReadWholeFile = [](std::vector<unsigned char>*, std::string*, const std::string&, void*) { return false; };
  none.WriteWholeFile = [](std::string*, const std::string&, const std::vector<unsigned char>&, void*) {
    return false;
  };
  const auto addSize = [](auto& functions) {  // only newer versions of the library ask for it
    if constexpr (requires { functions.GetFileSizeInBytes; })
      functions.GetFileSizeInBytes = [](size_t*, std::string*, const std::string&, void*) { return false; };
  };
  addSize(none);
  return none;
}

std::expected<ModelFile, std::string> ReadModelFile(std::span<const uint8_t> bytes) {
  tinygltf::TinyGLTF loader;
  loader.SetStoreOriginalJSONForExtrasAndExtensions(true);
  loader.SetImageLoader(  // the renderer decodes pictures
      [](tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* data, int size,
         void*) {
        if (size > 0) image->image.assign(data, data + size);
        return true;
      },
      nullptr);
  loader.SetFsCallbacks(NoFiles());
  try {
    tinygltf::Model file;
    std::string error, ignored;
    if (bytes.size() > INT32_MAX) return std::unexpected("it is too long");
    if (!loader.LoadBinaryFromMemory(&file, &error, &ignored, bytes.data(), static_cast<unsigned>(bytes.size())))
      return std::unexpected(error.empty() ? "it is no .glb file" : std::string(Trim(error)));
    return Reader(file).Read();
  } catch (const Broken& broken) {
    return std::unexpected(broken.reason);
  } catch (const std::exception& failure) {
    return std::unexpected(std::string(failure.what()));
  }
}

ModelFile* LoadModelFile(std::string_view path) {
  struct Files {
    std::unordered_map<std::string, std::unique_ptr<ModelFile>> byPath;  // null for broken ones: they are told once
  };
  auto& files = App::Current().Shared<Files>().byPath;
  const auto [entry, isNew] = files.try_emplace(std::string(path));
  if (!isNew) return entry->second.get();
  const auto text = App::Current().assets.ReadContent(path);
  if (!text) return LogError("ModelFile", Str("there is no ", path)), nullptr;
  auto model = ReadModelFile({reinterpret_cast<const uint8_t*>(text->data()), text->size()});
  if (!model) return LogError("ModelFile", Str(path, ": ", model.error())), nullptr;
  entry->second = std::make_unique<ModelFile>(std::move(*model));
  return entry->second.get();
}

}  // namespace engine
