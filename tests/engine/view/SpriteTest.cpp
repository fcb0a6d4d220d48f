#include "engine/view/Sprite.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "tests/kit/TestApp.h"

using namespace engine;

TEST(SpriteTest, PictureFilesAreAssetsWithTheBordersNamedBesideThem) {
  TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  const auto* panel = app.assets.Load<Sprite>("art/textures/panel");
  ASSERT_TRUE(panel);
  EXPECT_EQ(panel->Size(), Vector2(64, 64));
  EXPECT_EQ(panel->Border(), Vector4(20, 20, 20, 20));
  EXPECT_EQ(panel->Pixels().size(), 64u * 64 * 4);
  EXPECT_EQ(app.assets.Load<Texture>("art/textures/panel"), panel) << "a sprite is a texture too";
}

TEST(SpriteTest, APartOfASheetAndAFileThatIsNoPicture) {
  const LogCapture log;
  TestApp app({{"Wolf", R"({ "class": "Sprite", "sheet": "wolves", "area": [32, 0, 16, 24] })"}});
  ReplaceFile(app.assets.Folder() / "wolves.png", "no picture at all");
  const auto* wolf = app.assets.Load<Sprite>("Wolf");
  ASSERT_TRUE(wolf);
  EXPECT_EQ(wolf->Size(), Vector2(16, 24));
  EXPECT_EQ(wolf->Source().Width(), 0);
  EXPECT_TRUE(wolf->Source().Pixels().empty());
  EXPECT_TRUE(log.Has("wolves.png is no picture"));
}
