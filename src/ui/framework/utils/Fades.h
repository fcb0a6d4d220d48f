// Things that appear and vanish slowly: the whole screen into black and back, an object of the world, and signs.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/view/Material.h"
#include "engine/view/Renderer.h"

namespace engine {
class Camera;
class ImmediatePass;
class Rectangle;
}  // namespace engine

namespace Kalvora {

class SimpleFade : public Described<SimpleFade, Component> {
 public:
  enum class FadeState : uint8_t { None, FadeIn, FadeOut };
  static void Describe(ClassBuilder<SimpleFade>& fade);
  float awakeAlpha = 1;    // how black the screen is at first
  float fadeSpeed = 0.2f;  // of it, each second
  FadeState currentFadeState = FadeState::None;

  float Alpha() const { return alpha_; }
  void FadeIn() { Set(0, FadeState::FadeIn); }    // the black comes
  void FadeOut() { Set(1, FadeState::FadeOut); }  // and goes
  void PrepareToFadeIn() { Set(0, FadeState::None); }
  void PrepareToFadeOut() { Set(1, FadeState::None); }

  void Awake() override;
  void OnEnable() override { Show(); }
  void Update() override;
  void OnDisable() override { Show(); }

 private:
  void Set(float alpha, FadeState state);
  void Show();
  void Draw(engine::ImmediatePass& pass);
  float alpha_ = 0;
};

// An object of the world, with all that is below it. They get materials of their own for that.
class SimpleFadeStandardMaterial : public Described<SimpleFadeStandardMaterial, Component> {
 public:
  enum class FadeState : uint8_t { None, FadeIn, FadeOut };
  static void Describe(ClassBuilder<SimpleFadeStandardMaterial>& fade);
  FadeState currentFadeState = FadeState::None;
  float fadeSpeed = 0.2f;

  float Alpha() const { return alpha_; }
  void FadeIn() { currentFadeState = FadeState::FadeIn; }
  void FadeOut() { currentFadeState = FadeState::FadeOut; }

  void Awake() override;
  void Update() override;
  void OnDestroy() override;

 private:
  struct Surface {
    std::unique_ptr<engine::Material> material;
    float alphaCutoff;  // while it is opaque
  };
  struct Faded {
    Ref<engine::Renderer> renderer;
    std::vector<engine::Material*> before;
    std::vector<Surface> surfaces;
  };
  void UpdateMaterials();
  std::vector<Faded> cacheRenderers_;
  float alpha_ = 1;
};

// A sign that stands in the world is seen as a whole or not at all. It fades while a window covers any of its words,
// the screen's edge cuts them, or trees and houses hide a part of them.
class SignFade : public Described<SignFade, Component> {
 public:
  static void Describe(ClassBuilder<SignFade>& fade);
  Ref<engine::Rectangle> words;

 protected:
  void LateUpdate() override;

 private:
  bool IsWhole(const engine::Camera& camera) const;
  bool isWhole_ = false;
  double looksAgainAt_ = 0;
};

}  // namespace Kalvora
