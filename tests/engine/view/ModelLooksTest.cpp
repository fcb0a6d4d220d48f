#include <gtest/gtest.h>

#include "engine/base/Log.h"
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
    const std::string mesh = Str(R"({"primitives": [{"attributes": {"POSITION": )", corners, R"(}, "material": 0}]})");
    std::string error;
    glb.json = Json::Parse(Str(R"({
      "nodes": [{"mesh": 0}, {"mesh": 1}], "meshes": [)",
                               mesh, ", ", mesh, R"(],
      "materials": [{"alphaMode": "MASK", "pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}}],
      "textures": [{"source": 0}], "images": [{"name": "bark", "mimeType": "image/png", "bufferView": 0}]})"),
                           error);
    ASSERT_EQ(error, "");
    ReplaceFile(app.assets.Folder() / "tree.glb", glb.Bytes());
    const auto parts = app.assets.Load<GameObject>("tree")->GetComponentsInChildren<MeshRenderer>(true);
    ASSERT_EQ(parts.size(), 2u);
    const Material* bark = parts[0]->GetMesh()->Materials().at(0);
    EXPECT_EQ(parts[1]->GetMesh()->Materials().at(0), bark);
    EXPECT_EQ(bark->alphaCutoff, 0.5f);
    EXPECT_EQ(bark->texture->Width() > 0, bytes == png.size());
    EXPECT_EQ(log.Has("tree.glb: its picture bark"), bytes != png.size());
  }
}
