#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/view/Look.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/Texture.h"
#include "tests/kit/GlbWriter.h"
#include "tests/kit/TestApp.h"

using namespace engine;

TEST(ModelLooks, PartsShareTheFilesPictureAndADamagedOneIsTold) {
  const std::string png = *ReadFile(KALVORA_SOURCE_DIR "/assets/art/textures/panel.png");
  for (const size_t bytes : {png.size(), size_t{40}}) {
    const LogCapture log;
    TestApp app;
    GlbWriter glb;
    std::vector<float> picture((png.size() + 3) / 4);
    std::memcpy(picture.data(), png.data(), bytes);
    glb.Add(picture, "SCALAR");
    const int corners = glb.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3");
    const auto mesh = [&](int material) {
      return Str(R"({"primitives": [{"attributes": {"POSITION": )", corners, R"(}, "material": )", material, "}]}");
    };
    std::string error;
    glb.json = Json::Parse(Str(R"({
      "nodes": [{"mesh": 0}, {"mesh": 1}, {"mesh": 2}], "meshes": [)",
                               mesh(0), ", ", mesh(0), ", ", mesh(1), R"(],
      "materials": [{"alphaMode": "MASK", "pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}},
                    {"alphaMode": "MASK", "pbrMetallicRoughness": {"baseColorTexture": {"index": 1}}}],
      "textures": [{"source": 0}, {"source": 1}],
      "images": [{"name": "bark", "mimeType": "image/png", "bufferView": 0},
                 {"name": "leaf", "mimeType": "image/png", "bufferView": 0}]})"),
                           error);
    ASSERT_EQ(error, "");
    ReplaceFile(app.assets.Folder() / "tree.glb", glb.Bytes());
    const auto parts = app.assets.Load<GameObject>("tree")->GetComponentsInChildren<MeshRenderer>(true);
    ASSERT_EQ(parts.size(), 3u);
    const Material* bark = parts[0]->GetMesh()->Materials().at(0);
    EXPECT_EQ(parts[1]->GetMesh()->Materials().at(0), bark);
    EXPECT_EQ(parts[2]->GetMesh()->Materials().at(0)->texture->Name(), "leaf");
    EXPECT_EQ(bark->alphaCutoff, 0.5f);
    EXPECT_EQ(bark->texture->Width() > 0, bytes == png.size());
    EXPECT_EQ(log.Has("tree.glb: its picture bark"), bytes != png.size());
  }
}

// Not every program writes indices, a fourth part of colours, or a place in three parts.
TEST(ModelLooks, AModelOfAnotherProgramLooksAsItDoesThere) {
  TestApp app;
  GlbWriter glb;
  const int corners = glb.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3"),
            normals = glb.Add({0, 0, 1, 0, 0, 1, 1, 0, 0}, "VEC3");
  const int colors = glb.Add({1, 0, 0, 0, 1, 0, 0, 0, 1}, "VEC3"), texCoords = glb.Add({0, 1, 1, 1, 0, 0.5f}, "VEC2");
  const std::string attributes = Str(R"({"attributes": {"POSITION": )", corners, R"(, "NORMAL": )", normals,
                                     R"(, "COLOR_0": )", colors, R"(, "TEXCOORD_0": )", texCoords, "}");
  std::string error;
  glb.json = Json::Parse(Str(R"({
    "nodes": [{"mesh": 0, "translation": [1, 2, 3], "rotation": [0, 0.70710678, 0, 0.70710678], "scale": [2, 2, 2]},
              {"mesh": 0, "matrix": [0, 0, -2, 0, 0, 2, 0, 0, 2, 0, 0, 0, 1, 2, 3, 1]},
              {"mesh": 0, "matrix": [0, 0, 2, 0, 0, 2, 0, 0, 2, 0, 0, 0, 1, 2, 3, 1]}],
    "meshes": [{"primitives": [)",
                             attributes, R"(, "material": 0}, )", attributes, R"(, "material": 1}]}],
    "materials": [{"alphaMode": "BLEND", "doubleSided": true, "emissiveFactor": [0, 0.5, 0],
                   "pbrMetallicRoughness": {"baseColorFactor": [1, 0, 0, 0.5]}},
                  {"pbrMetallicRoughness": {"baseColorFactor": [0, 0, 1, 1]}}]})"),
                         error);
  ASSERT_EQ(error, "");
  ReplaceFile(app.assets.Folder() / "pane.glb", glb.Bytes());
  const auto parts = app.assets.Load<GameObject>("pane")->GetComponentsInChildren<MeshRenderer>(true);
  ASSERT_EQ(parts.size(), 3u);
  for (size_t i = 0; i < parts.size(); ++i)  // the last one is mirrored
    EXPECT_NEAR(Distance(parts[i]->transform->TransformPoint({1, 2, 3}), {-7, 6, i < 2 ? 5.0f : 1.0f}), 0, 1e-4) << i;

  const Mesh& mesh = *parts[0]->GetMesh();
  ASSERT_EQ(mesh.Materials().size(), 2u);
  const Material &glass = *mesh.Materials()[0], &blue = *mesh.Materials()[1];
  EXPECT_EQ(glass.color, Color(1, 0, 0, 0.5f));
  EXPECT_EQ(glass.emission, Color(0, 0.5f, 0, 1));
  EXPECT_EQ(glass.blend, MaterialBlend::Alpha);
  EXPECT_TRUE(glass.doubleSided);
  EXPECT_EQ(blue.color, Color(0, 0, 1, 1));

  const LookShape shape = MakeShape(*Look::For({{&mesh, 1}}, &blue));
  EXPECT_EQ(shape.indices.size(), 3u);
  const auto top = std::ranges::find(shape.vertices, Vector3(0, 1, 0), &LookVertex::position);
  ASSERT_NE(top, shape.vertices.end());
  EXPECT_EQ(top->texCoord, Vector2(0, 0.5f));
  EXPECT_EQ(top->normal[0], -127) << "the file's +x is left";
  EXPECT_THAT(top->color, testing::ElementsAre(0, 0, 255, 255));
}
