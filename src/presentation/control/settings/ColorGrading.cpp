#include "presentation/control/settings/ColorGrading.h"

#include <cmath>

#include "engine/view/Material.h"
#include "engine/view/Texture.h"

namespace Kalvora {

static const engine::Register<ColorGrading, FixDepthForAndroid> registered;

void ColorGrading::Describe(ClassBuilder<ColorGrading>& grading) {
  grading.Fields<&ColorGrading::Color, &ColorGrading::Hue, &ColorGrading::Contrast, &ColorGrading::Brightness,
                 &ColorGrading::Saturation, &ColorGrading::Exposure, &ColorGrading::Gamma, &ColorGrading::Sharpness,
                 &ColorGrading::Blur, &ColorGrading::Vignette, &ColorGrading::BlurMask, &ColorGrading::material>();
}

void ColorGrading::Start() { engine::Material::SetGlobalTexture("_MaskTex", BlurMask); }

void ColorGrading::OnRenderImage(const engine::Texture& source, const engine::Texture& target,
                                 engine::IImageCopier& copier) {
  if (!material) return copier.Copy(source, target);
  constexpr float RADIANS = 0.017453292f, DIAGONAL = 0.57735f;
  const auto turnOn = [&](std::string_view keyword, bool wanted) {
    if (wanted) material->EnableKeyword(keyword);
    else material->DisableKeyword(keyword);
  };
  const float angle = static_cast<float>(Hue) * RADIANS;
  material->SetColor("_Color", Color);
  material->SetFloat("_HueCos", std::cos(angle));
  material->SetFloat("_HueSin", std::sin(angle));
  material->SetVector("_HueVector", {DIAGONAL, DIAGONAL, DIAGONAL, 0});
  material->SetFloat("_Contrast", Contrast + 1);
  material->SetFloat("_Brightness", Brightness * 0.5f + 0.5f);
  material->SetFloat("_Saturation", Saturation + 1);
  material->SetFloat("_Exposure", Exposure);
  material->SetFloat("_Gamma", Gamma);
  material->SetFloat("_Vignette", Vignette * 2.5f);
  turnOn("BLUR", Blur > 0);
  if (Blur > 0) material->SetFloat("_Blur", Blur);
  turnOn("SHARPEN", Sharpness > 0);
  if (Sharpness > 0) {
    material->SetFloat("_CentralFactor", Sharpness * 3.2f + 1);
    material->SetFloat("_SideFactor", Sharpness * 0.8f);
  }
  copier.Copy(source, target, material);
}

void FixDepthForAndroid::Awake() {
  if (auto* camera = gameObject->GetComponent<engine::Camera>()) camera->needsDepthTexture = true;
}

}  // namespace Kalvora
