// A box that plants don't grow into, as under a floor: what a TerrainRenderer has sown there isn't drawn while it is
// enabled. They stand where their roots are.
//
//   "Clearing": { "center": [0, -0.3, 0], "size": [3, 0.8, 3] }
#pragma once

#include "engine/object/GameObject.h"
#include "engine/view/Drawable.h"

namespace engine {

class Clearing : public Described<Clearing, Component> {
 public:
  static void Describe(ClassBuilder<Clearing>& clearing) { clearing.Fields<&Clearing::center, &Clearing::size>(); }

  Vector3 center, size{1, 1, 1};

  static uint32_t Changes();  // rises whenever one comes, moves or goes
  static void HidePlants(std::vector<BoneMatrix>& plants, const Bounds& around);

 protected:
  void Awake() override { WatchTransform(); }
  void OnEnable() override;
  void OnDisable() override;
  void OnTransformMoved() override;

 private:
  void HidePlants(std::vector<BoneMatrix>& plants, const Vector3& at, float reach) const;

  size_t place_ = 0;  // among all that are enabled: a town has thousands, and all go at once
};

}  // namespace engine
