// Places in a map's scene: spawn areas, and safe areas without fights.
#pragma once

#include "core/IUnHittable.h"
#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

enum class GameAreaType : uint8_t { Radius, Square };

class GameArea : public Described<GameArea, Component> {
 public:
  static constexpr float GROUND_DETECTION_DISTANCE = 100;

  static void Describe(ClassBuilder<GameArea>& area);
  Color gizmosColor{1, 0, 1, 1};  // in the editor
  GameAreaType type = GameAreaType::Radius;
  float randomRadius = 5;
  float squareSizeX = 0;
  float squareSizeZ = 0;
  float squareGizmosHeight = 5;

  bool GetRandomPosition(Vector3& position);  // on the ground, beside houses; false where there is none
  Quaternion GetRandomRotation();
  bool FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result);

 protected:
  virtual int32_t GroundLayerMask() const { return -1; }

 private:
  bool DrawPosition(Vector3& position);
};

// Characters in its trigger can neither attack nor be attacked.
class SafeArea : public Described<SafeArea, Component>, public virtual IUnHittable {
 public:
  void Awake() override;
  void OnTriggerStay(engine::Collider& other) override;
};

}  // namespace Kalvora
