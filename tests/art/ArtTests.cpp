// The art files contain the bones, clips and sockets that the game finds by name, and models are light enough to draw.
#include <gtest/gtest.h>
#include <stb_image.h>
#define STB_VORBIS_HEADER_ONLY
#include <stb_vorbis.h>
#include <tiny_gltf.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>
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
  const std::set<std::string> standOnce{"castle_hall", "castle_keep", "gatehouse", "moon_front"};
  for (const auto& entry : fs::directory_iterator(ART / "models")) {
    const auto model = Load(entry.path());
    EXPECT_LE(Triangles(model), standOnce.contains(entry.path().stem()) ? 3500u : 700u) << entry.path();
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
  for (const char* figure : {"human_male", "human_female", "hillfolk_male", "hillfolk_female", "merchant", "villager",
                             "goblin", "skeleton", "armor_cloth", "armor_leather", "armor_plate"}) {
    const auto names = NodeNames(Load(ART / "models" / (std::string(figure) + ".glb")));
    for (const auto& bone : bones) EXPECT_TRUE(names.contains(bone)) << figure << " lacks " << bone;
    for (const char* part : {"head", "torso", "legs", "hands", "feet"})
      EXPECT_TRUE(names.contains(part)) << figure << " lacks " << part;
  }
}

TEST(Art, EveryClipTheGamePlaysIsThere) {
  const auto clips = [](const char* file) {
    std::map<std::string, const tinygltf::Value*> found;
    static std::map<std::string, tinygltf::Model> kept;
    for (const auto& clip : (kept[file] = Load(ART / "models" / file)).animations) found[clip.name] = &clip.extras;
    return found;
  };
  const auto people = clips("humanoid_animations.glb");
  for (const char* name :
       {"idle",        "walk",        "run",        "walk_back",  "walk_left", "walk_right", "sprint",
        "crouch_idle", "crouch_walk", "crawl_idle", "crawl_move", "swim_idle", "swim_move",  "jump",
        "fall",        "land",        "hurt",       "dead",       "pickup",    "gather",     "sit",
        "ride",        "reload",      "charge",     "block"})
    EXPECT_TRUE(people.contains(name)) << name;
  for (const char* name : {"attack_sword_1", "attack_sword_2", "attack_two_hand", "attack_bow", "attack_staff",
                           "attack_fist", "attack_dual", "cast_1", "cast_2", "shoot"}) {
    ASSERT_TRUE(people.contains(name)) << name;
    const double hit = people.at(name)->Get("hitTime").GetNumberAsDouble();
    EXPECT_TRUE(hit > 0.1 && hit < 0.95) << name << " hits at " << hit;
  }
  for (const char* beast : {"wolf.glb", "boar.glb", "slime.glb", "spider.glb", "bat.glb", "golem.glb", "horse.glb"}) {
    const auto all = clips(beast);
    for (const char* name : {"idle", "walk", "run", "attack", "hurt", "dead"})
      EXPECT_TRUE(all.contains(name)) << beast << " " << name;
    EXPECT_GT(all.at("walk")->Get("speed").GetNumberAsDouble(), 0) << beast;
  }
  EXPECT_TRUE(NodeNames(Load(ART / "models/horse.glb")).contains("saddle"));
}

TEST(Art, SoundsCanBeHeardAndNoneIsCutOff) {
  int count = 0;
  for (const char* folder : {"sounds", "music"})
    for (const auto& entry : fs::directory_iterator(ART / folder)) {
      int channels = 0, rate = 0;
      short* samples = nullptr;
      const int length = stb_vorbis_decode_filename(entry.path().c_str(), &channels, &rate, &samples);
      ASSERT_GT(length, 0) << entry.path();
      int loudest = 0;
      for (int i = 0; i < length * channels; i++) loudest = std::max(loudest, std::abs(int(samples[i])));
      free(samples);
      EXPECT_EQ(rate, 44100) << entry.path();
      EXPECT_EQ(channels, folder == std::string("music") ? 2 : 1) << entry.path();
      EXPECT_TRUE(loudest > 2500 && loudest < 32000) << entry.path() << " " << loudest;
      count++;
    }
  EXPECT_GT(count, 30);
}

TEST(Art, IconsAreOfOneSizeAndSeeThrough) {
  for (const auto& entry : fs::directory_iterator(ART / "icons")) {
    int width = 0, height = 0, parts = 0;
    unsigned char* pixels = stbi_load(entry.path().c_str(), &width, &height, &parts, 4);
    ASSERT_TRUE(pixels) << entry.path();
    const int size = entry.path().stem() == "cursor" ? 32 : 64;
    EXPECT_TRUE(width == size && height == size && parts == 4 && pixels[3] < 255) << entry.path();
    stbi_image_free(pixels);
  }
}
