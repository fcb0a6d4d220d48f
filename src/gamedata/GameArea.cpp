#include "gamedata/GameArea.h"

#include "core/Unbuilt.h"

namespace Kalvora {

static const engine::Register<GameArea, SafeArea> registered;

void GameArea::Describe(ClassBuilder<GameArea>& area) {
  area.Fields<&GameArea::gizmosColor, &GameArea::type, &GameArea::randomRadius, &GameArea::squareSizeX,
              &GameArea::squareSizeZ, &GameArea::squareGizmosHeight>();
}

bool GameArea::GetRandomPosition(Vector3& position) { return Unbuilt(); }
Quaternion GameArea::GetRandomRotation() { return Unbuilt(); }
bool GameArea::FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result) {
  return Unbuilt();
}
void SafeArea::OnTriggerEnter(engine::Collider& other) { Unbuilt(); }
void SafeArea::OnTriggerExit(engine::Collider& other) { Unbuilt(); }

}  // namespace Kalvora
