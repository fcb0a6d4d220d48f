// Small rules for a scene: how cameras, layers and flat pictures go together.
#pragma once

#include "core/References.h"
#include "engine/object/Component.h"
#include "engine/view/QuadRenderer.h"

namespace Kalvora {

// Has one camera see as another does.
class CopyCamera : public Described<CopyCamera, Component> {
 public:
  static void Describe(ClassBuilder<CopyCamera>& component);
  Ref<engine::Camera> copyFromCamera, copyToCamera;
  void Update() override;
};

// Says once which layers go through each other, in 3D and 2D.
class CollisionIgnore : public Described<CollisionIgnore, Component> {
 public:
  static void Describe(ClassBuilder<CollisionIgnore>& component);
  struct CollisionIgnoreOption {
    LayerReference layer1, layer2;
    bool ignore = false;  // false: they collide again
    static void Describe(ClassBuilder<CollisionIgnoreOption>& option);
  };
  std::vector<CollisionIgnoreOption> ignoreOptions;
  void Awake() override;
};

// Flat pictures that stand further down are drawn over those behind them.
class SortSpriteOrderY : public Described<SortSpriteOrderY, Component> {
 public:
  void Awake() override { cacheRenderer_ = gameObject->GetComponent<engine::QuadRenderer>(); }
  void Update() override;

 private:
  Ref<engine::QuadRenderer> cacheRenderer_;
};

}  // namespace Kalvora
