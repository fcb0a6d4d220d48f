// One part of a building: a wall panel, a floor tile, a sprite. It is what attacks touch; and while its building is
// only a preview, it tells what it reaches into, and shows by its looks whether the building may be placed.
#pragma once

#include "engine/view/SpriteRenderer.h"
#include "engine/view/Tilemap.h"
#include "entities/DamageableHitBox.h"

namespace Kalvora {

class BuildingMaterial : public Described<BuildingMaterial, DamageableHitBox> {
 public:
  enum class State : int32_t { Unknow, Default, CanBuild, CannotBuild };
  static void Describe(ClassBuilder<BuildingMaterial>& material);

  // ---- set by the designer
  std::vector<engine::Material*> canBuildMaterials, cannotBuildMaterials;
  Color canBuildColor{0, 1, 0, 1}, cannotBuildColor{1, 0, 0, 1};
  Ref<engine::Renderer> meshRenderer;  // not set, like the next two: the one on its object
  Ref<engine::SpriteRenderer> spriteRenderer;
  Ref<engine::Tilemap> tilemap;
  float boundsSizeRateWhilePlacing = 0.9f;  // parts whose faces only touch don't block one another

  class BuildingEntity* BuildingEntity() const { return building_; }  // none under any other entity
  State CurrentState() const { return currentState_; }
  void SetCurrentState(State state);
  void Setup(int32_t index) override;

  // For the preview: something touches it, in this physics step.
  void Touches(engine::Collider& other);

 private:
  bool ReachesInto(const engine::Collider& other) const;

  class BuildingEntity* building_ = nullptr;
  State currentState_ = State::Unknow;
  std::vector<engine::Material*> defaultMaterials_;
  Color defaultColor_;
};

}  // namespace Kalvora
