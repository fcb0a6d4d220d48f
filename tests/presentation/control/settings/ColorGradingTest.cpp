#include "presentation/control/settings/ColorGrading.h"

#include <gtest/gtest.h>

#include "engine/view/Material.h"
#include "engine/view/Texture.h"
#include "tests/kit/TestApp.h"

using namespace Kalvora;

namespace {
struct Copier : engine::IImageCopier {
  void Copy(const engine::Texture&, const engine::Texture&, const engine::Material* with) override { material = with; }
  const engine::Material* material = nullptr;
};
}  // namespace

TEST(ColorGrading, LeavesAPictureAloneUntilItIsAskedToChangeIt) {
  TestApp app;
  auto& grading = engine::CreateObject("Camera").AddComponent<ColorGrading>();
  const auto& picture = app.assets.Create<engine::Texture>("Picture");
  Copier copier;
  grading.OnRenderImage(picture, picture, copier);
  EXPECT_EQ(copier.material, nullptr);

  grading.material = &app.assets.Create<engine::Material>("Grading");
  grading.OnRenderImage(picture, picture, copier);
  const engine::Material& material = *grading.material;
  EXPECT_EQ(copier.material, &material);
  EXPECT_EQ(material.Float("_Contrast"), 1);
  EXPECT_EQ(material.Float("_Brightness"), 0.5f);
  EXPECT_EQ(material.Float("_Saturation"), 1);
  EXPECT_TRUE(material.Keywords().empty());

  grading.Hue = 90;
  grading.Sharpness = 0.5f;
  grading.Blur = 0.25f;
  grading.OnRenderImage(picture, picture, copier);
  EXPECT_NEAR(material.Float("_HueSin"), 1, 1e-6f);
  EXPECT_FLOAT_EQ(material.Float("_CentralFactor"), 2.6f);
  EXPECT_TRUE(material.HasKeyword("BLUR") && material.HasKeyword("SHARPEN"));
  grading.Sharpness = grading.Blur = 0;
  grading.OnRenderImage(picture, picture, copier);
  EXPECT_TRUE(material.Keywords().empty());
}
