#include "engine/animation/ModelFile.h"

#include "engine/animation/AnimationClip.h"
#include "engine/base/Log.h"
#include "tests/kit/GlbWriter.h"
#include "tests/kit/TestApp.h"

using namespace engine;
using testing::ElementsAre;

namespace {

std::expected<ModelFile, std::string> Read(const std::string& bytes) {
  return ReadModelFile({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

// A body with an arm, a triangle that hangs on both, and a clip that lifts the arm. The file lists the arm before the
// body.
std::string FigureGlb() {
  GlbWriter glb;
  std::string error;
  const int positions = glb.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3");
  const int joints = glb.AddWhole({0, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0}, "VEC4");
  const int weights = glb.Add({1, 0, 0, 0, 1, 1, 0, 0, 1, 0, 0, 0}, "VEC4");
  const int indices = glb.AddWhole({0, 1, 2}, "SCALAR");
  const int times = glb.Add({0, 0.5f}, "SCALAR");
  const int turns = glb.Add({0, 0, 0, 1, 0, 0.70710678f, 0, 0.70710678f}, "VEC4");
  const int ways = glb.Add({9, 9, 9, 1, 0, 0, 9, 9, 9, 9, 9, 9, 2, 0, 0, 9, 9, 9}, "VEC3");  // between tangents
  glb.json = Json::Parse(Str(R"({
    "nodes": [{"name": "Arm", "translation": [1, 2, 3]}, {"name": "Body", "children": [0], "mesh": 0, "skin": 0}],
    "meshes": [{"name": "Skin", "primitives": [{"attributes": {"POSITION": )",
                             positions, R"(, "JOINTS_0": )", joints, R"(, "WEIGHTS_0": )", weights, R"(}, "indices": )",
                             indices, R"(, "material": 0}]}],
    "skins": [{"joints": [1, 0]}],
    "materials": [{"name": "Red", "pbrMetallicRoughness": {"baseColorFactor": [1, 0, 0, 1]}, "extras": {"sway": 0.2}}],
    "animations": [{"name": "lift", "extras": {"hitTime": 0.25, "events": [{"at": 0.5, "call": "Puff"}]},
      "samplers": [{"input": )",
                             times, R"(, "output": )", turns, R"(, "interpolation": "STEP"}, {"input": )", times,
                             R"(, "output": )", ways, R"(, "interpolation": "CUBICSPLINE"}],
      "channels": [{"sampler": 0, "target": {"node": 0, "path": "rotation"}},
                   {"sampler": 1, "target": {"node": 1, "path": "translation"}}]}]})"),
                         error);
  EXPECT_EQ(error, "");
  return glb.Bytes();
}

TEST(ModelFile, GivesTheFigureInTheGamesSpace) {
  const auto model = Read(FigureGlb());
  ASSERT_TRUE(model) << model.error();
  ASSERT_EQ(model->nodes.size(), 2u);
  EXPECT_EQ(model->nodes[0].name, "Body");  // parents come first
  EXPECT_EQ(model->nodes[1].parent, 0);
  EXPECT_EQ(model->nodes[1].position, Vector3(-1, 2, 3));
  EXPECT_THAT(model->skins.at(0).joints, ElementsAre(0, 1));

  const ModelMesh& mesh = model->meshes.at(0);
  const Vector3 a = mesh.positions[mesh.indices[0]], b = mesh.positions[mesh.indices[1]],
                c = mesh.positions[mesh.indices[2]];
  EXPECT_EQ(Cross(b - a, c - a), Vector3(0, 0, 1));  // its front is still the front
  EXPECT_THAT(mesh.weights[1], ElementsAre(0.5f, 0.5f, 0, 0));
  const ModelMaterial& red = model->materials.at(static_cast<size_t>(mesh.slots.at(0).material));
  EXPECT_EQ(red.color, (Color{1, 0, 0, 1}));
  EXPECT_EQ(red.sway, 0.2f);

  const ModelClip* lift = model->FindClip("lift");
  ASSERT_TRUE(lift);
  EXPECT_EQ(lift->length, 0.5f);
  EXPECT_EQ(lift->extras.Find("hitTime")->Number(), 0.25);
  EXPECT_EQ(lift->tracks.at(0).node, 1);
  const Vector4 last = lift->tracks[0].values.at(1);
  // The file turns forward to its +x, which is left in the game.
  EXPECT_NEAR((Quaternion{last.x, last.y, last.z, last.w} * Vector3::Forward()).x, -1, 1e-5);
  EXPECT_TRUE(lift->tracks[0].stepped);
  EXPECT_EQ(lift->tracks.at(1).values.at(1), Vector4(-2, 0, 0, 0));
}

// A damaged file is reported, and nothing beyond its end is read.
TEST(ModelFile, ABrokenFileIsAnError) {
  const std::string good = FigureGlb();
  for (size_t length = 0; length < good.size(); length += 7) EXPECT_FALSE(Read(good.substr(0, length)));
  Random random(1);
  for (int i = 0; i < 3000; ++i) {
    std::string bad = good;
    for (int n = random.Range(1, 4); n > 0; --n)
      bad[static_cast<size_t>(random.Range(0, static_cast<int>(bad.size())))] = static_cast<char>(random.Range(0, 256));
    (void)Read(bad);  // the sanitizers watch
  }

  const std::pair<const char*, const char*> cases[] = {
      {"\"nodes\":[{\"name\":\"Arm\"", "\"nodes\":[{\"mesh\":77777"},  // no such mesh
      {"\"children\":[0]", "\"children\":[1]"},                        // a node is its own parent
      {"\"joints\":[1,0]", "\"joints\":[1  ]"},                        // fewer joints than the vertices use
      {"\"indices\":3", "\"indices\":2"},                              // no indices
      {"\"byteLength\":36", "\"byteLength\":35"},
      {"\"count\":3", "\"count\":9"}};
  for (const auto& [from, to] : cases) {
    ASSERT_NE(good.find(from), std::string::npos) << from;
    std::string bad = good, changed = to;
    bad.replace(bad.find(from), changed.size(), changed);
    EXPECT_FALSE(Read(bad)) << to;
  }
}

// It could otherwise make a player's program read any file.
TEST(ModelFile, GetsNoOtherFiles) {
  const TestFolder folder;
  const std::string path = folder.path / "secret.png";
  ReplaceFile(path, "secret");
  GlbWriter glb;
  glb.Add({0}, "SCALAR");
  std::string error;
  glb.json = Json::Parse(Str(R"({"images": [{"uri": ")", path, R"("}]})"), error);
  const auto model = Read(glb.Bytes());
  ASSERT_TRUE(model) << model.error();
  EXPECT_TRUE(model->textures.at(0).image.empty());
}

TEST(ModelFile, IsReadOncePerAppAndAMissingOneIsToldOnce) {
  TestApp app({{"anything", "{}"}});
  ReplaceFile(app.assets.Folder() / "art/figure.glb", FigureGlb());
  const ModelFile* model = LoadModelFile("art/figure.glb");
  ASSERT_TRUE(model);
  EXPECT_EQ(LoadModelFile("art/figure.glb"), model);

  LogCapture log;
  EXPECT_FALSE(LoadModelFile("art/none.glb"));
  EXPECT_FALSE(LoadModelFile("../outside.glb"));
  EXPECT_FALSE(LoadModelFile("art/none.glb"));
  EXPECT_EQ(log.Lines().size(), 2u);
}

// A template can begin with a model and change its named bones. The model's clips are assets, too.
TEST(ModelFile, IsATemplateAndHoldsClips) {
  TestApp app(
      {{"heroes/Hero", R"({ "template": "art/figure", "#Arm": { "tag": "strong" }, "children": [{ "name": "Hat" }] })"},
       {"clips/Lift", R"({ "class": "AnimationClip", "motion": "art/figure#lift" })"},
       {"clips/Heave", R"({ "class": "AnimationClip", "motion": "clips/Lift" })"}});
  ReplaceFile(app.assets.Folder() / "art/figure.glb", FigureGlb());
  GameObject& hero = Instantiate(*app.assets.Load<GameObject>("heroes/Hero"), {.position = Vector3(0, 0, 5)});
  GameObject* arm = hero.FindChild("Body/Arm");
  ASSERT_TRUE(arm);
  EXPECT_EQ(arm->tag, "strong");
  EXPECT_EQ(arm->transform.Position(), Vector3(-1, 2, 8));

  const AnimationClip* clip = app.assets.Load<AnimationClip>("clips/Lift");
  EXPECT_EQ(clip->Length(), 0.5f);
  EXPECT_EQ(clip->HitTime(), clip->motion->hitTime);
  EXPECT_EQ(clip->motion, app.assets.Load<AnimationClip>("art/figure#lift"));
  EXPECT_EQ(clip->motion->Path(), "art/figure#lift");
  EXPECT_EQ(app.assets.Load<AnimationClip>("clips/Heave")->Events().at(0).call, "Puff") << "as the artist wrote it";
  EXPECT_EQ(app.assets.ProblemCount(), 0);
  LogCapture log;
  EXPECT_FALSE(app.assets.Load<AnimationClip>("art/figure#none"));
  EXPECT_TRUE(log.Has("there is no asset art/figure#none"));
}

}  // namespace
