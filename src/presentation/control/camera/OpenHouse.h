// Lets the player see into the house that his hero is in: while the camera would be above the ceiling, the roof and the
// upper storeys aren't shown, nor are the walls between the camera and the hero. Stands beside a FollowCamera, before
// it. What it hides is in nobody's way: neither the camera's nor that of a click.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace engine {
class Renderer;
}

namespace Kalvora {

class BuildingEntity;

class OpenHouse : public Described<OpenHouse, Component> {
 public:
  static void Describe(ClassBuilder<OpenHouse>&) {}
  static bool IsHidden(const GameObject& part);

 protected:
  void LateUpdate() override;
  void OnDisable() override { Hide({}); }

 private:
  std::vector<BuildingEntity*> FindInTheWay() const;
  void Hide(std::vector<Ref<engine::Renderer>> parts);

  std::vector<Ref<engine::Renderer>> hidden_;
  double looksAgainAt_ = 0;
};

}  // namespace Kalvora
