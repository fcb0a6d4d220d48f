#include "gamedata/GameArea.h"

#include <array>

#include "combat/SpawnOrigin.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/PhysicUtils.h"
#include "engine/object/App.h"
#include "engine/object/Layers.h"
#include "engine/physics/Collider.h"
#include "entities/DamageableEntity.h"

namespace Kalvora {

static const engine::Register<GameArea, SafeArea> registered;

void GameArea::Describe(ClassBuilder<GameArea>& area) {
  area.Fields<&GameArea::gizmosColor, &GameArea::type, &GameArea::randomRadius, &GameArea::squareSizeX,
              &GameArea::squareSizeZ, &GameArea::squareGizmosHeight>();
}

bool GameArea::GetRandomPosition(Vector3& position) {
  constexpr int TRIES = 8;      // then all of it may be built over
  constexpr float ROOM = 0.5f;  // metres around it
  for (int i = 0; i < TRIES; ++i) {
    if (!DrawPosition(position)) return false;
    if (!IsBuiltOver(position, ROOM)) break;
  }
  return true;
}

bool GameArea::DrawPosition(Vector3& position) {
  engine::Random& random = engine::App::Current().random;
  float x = 0, z = 0;
  if (type == GameAreaType::Radius) {  // a square all the same: its corners belong to it
    x = random.Range(-1.0f, 1.0f) * randomRadius;
    z = random.Range(-1.0f, 1.0f) * randomRadius;
  } else if (type == GameAreaType::Square) {
    x = random.Range(-0.5f, 0.5f) * squareSizeX;
    z = random.Range(-0.5f, 0.5f) * squareSizeZ;
  }
  position = transform->Position() + AlongGround(x, z);
  return IsFlatWorld() || FindGroundedPosition(position, GROUND_DETECTION_DISTANCE, position);
}

Quaternion GameArea::GetRandomRotation() { return RandomYaw(); }

bool GameArea::FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result) {
  std::array<engine::PhysicsHit, 10> hits;
  return PhysicUtils::FindGroundedPosition(fromPosition, hits, findDistance, GroundLayerMask(), result);
}

void SafeArea::Awake() { gameObject->layer = engine::Layers::IGNORE_RAYCAST; }

void SafeArea::OnTriggerStay(engine::Collider& other) {
  // Its body, or one of its hit boxes: some have no other.
  auto* touched = other.gameObject->GetComponent<IDamageableEntity>();
  if (touched && touched->Entity()) touched->StandInSafeArea();
}

}  // namespace Kalvora
