// The art that the game relies on by name: bones, clips, sockets; and how heavy it may be to draw.
#include <gtest/gtest.h>
#include <tiny_gltf.h>

#include <filesystem>
#include <set>

namespace {
namespace fs = std::filesystem;
const fs::path ART = fs::path(KALVORA_SOURCE_DIR) / "assets/art";

tinygltf::Model Load(const fs::path& file) {
  tinygltf::Model model;
  std::string error, warning;
  EXPECT_TRUE(tinygltf::TinyGLTF().LoadBinaryFromFile(&model, &error, &warning, file.string()))
      << file << ": " << error;
  EXPECT_EQ(error + warning, "") << file;
  return model;
}
size_t Triangles(const tinygltf::Model& model) {
  size_t count = 0;
  for (const auto& mesh : model.meshes)
    for (const auto& part : mesh.primitives) count += model.accessors[part.indices].count / 3;
  return count;
}
std::set<std::string> NodeNames(const tinygltf::Model& model) {
  std::set<std::string> names;
  for (const auto& node : model.nodes) names.insert(node.name);
  return names;
}
}  // namespace

TEST(Art, EveryModelLoadsAndIsLight) {
  int count = 0;
  for (const auto& entry : fs::directory_iterator(ART / "models")) {
    const auto model = Load(entry.path());
    EXPECT_LE(Triangles(model), 700) << entry.path();
    for (const auto& mesh : model.meshes)
      for (const auto& part : mesh.primitives)
        for (const char* name : {"POSITION", "NORMAL", "COLOR_0"})
          EXPECT_TRUE(part.attributes.contains(name)) << entry.path() << " " << name;
    count++;
  }
  EXPECT_GT(count, 10);
}

TEST(Art, PeopleShareOneSkeletonWithItsSockets) {
  const auto bones = NodeNames(Load(ART / "models/humanoid_animations.glb"));
  for (const char* name : {"hand_r_socket", "hand_l_socket", "shield_socket", "back_socket", "head_socket"})
    EXPECT_TRUE(bones.contains(name)) << name;
  for (const char* figure : {"human_male", "human_female"}) {
    const auto model = Load(ART / "models" / (std::string(figure) + ".glb"));
    const auto names = NodeNames(model);
    for (const auto& bone : bones) EXPECT_TRUE(names.contains(bone)) << figure << " lacks " << bone;
    for (const char* part : {"head", "hair", "torso", "legs", "hands", "feet"})
      EXPECT_TRUE(names.contains(part)) << figure << " lacks " << part;
    EXPECT_LE(Triangles(model), 600) << figure;
  }
}
