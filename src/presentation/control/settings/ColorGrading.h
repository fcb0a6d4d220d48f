// Gives a camera's pictures their mood: colours, contrast, dark corners, a blurred edge. Stands beside the camera:
//
//   { "Camera": {}, "ColorGrading": { "material": "materials/ColorGrading", "Saturation": -0.3, "Vignette": 0.4 } }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/view/Camera.h"

namespace Kalvora {

class ColorGrading : public Described<ColorGrading, Component>, public virtual engine::IImageEffect {
 public:
  static void Describe(ClassBuilder<ColorGrading>& grading);

  engine::Color Color = engine::Color::White();
  int32_t Hue = 0;                                                // turned by so many degrees, -180..180
  float Contrast = 0;                                             // 0..1
  float Brightness = 0, Saturation = 0, Exposure = 0, Gamma = 0;  // -1..1
  float Sharpness = 0, Blur = 0, Vignette = 0;                    // 0..1
  engine::Texture* BlurMask = nullptr;                            // where it blurs; none: everywhere
  engine::Material* material = nullptr;                           // none: the picture stays as it is

  void OnRenderImage(const engine::Texture& source, const engine::Texture& target,
                     engine::IImageCopier& copier) override;

 protected:
  void Start() override;
};

// On some phones a camera's depth can only be read when it is asked for from the start.
class FixDepthForAndroid : public Described<FixDepthForAndroid, Component> {
 protected:
  void Awake() override;
};

}  // namespace Kalvora
