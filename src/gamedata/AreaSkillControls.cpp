#include <array>

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/PhysicUtils.h"
#include "engine/input/Input.h"
#include "engine/ui/Interface.h"
#include "gamedata/AreaSkills.h"
#include "presentation/control/input/InputManager.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// The ground under a point, with the marker on it.
static AimPosition AimAtGround(const Vector3& candidate, GameObject* targetObject) {
  std::array<engine::PhysicsHit, 1000> hits;
  const int32_t layers = GameInstance::Singleton()->GetAreaSkillGroundDetectionLayerMask();
  const Vector3 ground =
      PhysicUtils::FindGroundedPosition(candidate, hits, AreaSkillControls::GROUND_DETECTION_DISTANCE, layers);
  if (targetObject) {
    targetObject->SetActive(true);
    targetObject->transform.SetPosition(ground);
  }
  return AimPosition::CreatePosition(ground);
}

bool AreaSkillControls::IsMobile() { return InputManager::IsMobileInput(); }

AimPosition AreaSkillControls::UpdateAimControls(const Vector2& aimAxes, const BaseAreaSkill& skill, int16_t level,
                                                 GameObject* targetObject) {
  if (IsMobile()) return UpdateAimControls_Mobile(aimAxes, skill, level, targetObject);
  return UpdateAimControls_PC(engine::Input::Current().PointerPosition(), skill, level, targetObject);
}
AimPosition AreaSkillControls::UpdateAimControls_Shooter(const Vector2& aimAxes, const BaseAreaSkill& skill,
                                                         int16_t level, GameObject* targetObject) {
  if (IsMobile()) return UpdateAimControls_Mobile(aimAxes, skill, level, targetObject);
  const engine::Input& input = engine::Input::Current();
  const Vector2 middle{static_cast<float>(input.screenWidth) * 0.5f, static_cast<float>(input.screenHeight) * 0.5f};
  return UpdateAimControls_PC(middle, skill, level, targetObject);
}

AimPosition AreaSkillControls::UpdateAimControls_Mobile(const Vector2& aimAxes, const BaseAreaSkill& skill,
                                                        int16_t level, GameObject* targetObject) {
  const BasePlayerCharacterEntity* player = GameInstance::PlayingCharacterEntity();
  const GameObject* camera = engine::App::Current().scenes.FindByTag("MainCamera");
  if (!player || !camera) return {};
  const Vector3 way = GameplayUtils::GetDirectionByAxes(camera->transform, aimAxes.x, aimAxes.y);
  return AimAtGround(player->transform->Position() + way * skill.castDistance.GetAmount(level), targetObject);
}

AimPosition AreaSkillControls::UpdateAimControls_PC(const Vector3& cursorPosition, const BaseAreaSkill& skill,
                                                    int16_t level, GameObject* targetObject) {
  constexpr float CURSOR_REACH = 100;  // how far from the camera it finds something
  const BasePlayerCharacterEntity* player = GameInstance::PlayingCharacterEntity();
  const auto& lookThrough = engine::Interface::Current().lookThrough;
  const std::optional<engine::Ray> ray = lookThrough ? lookThrough(cursorPosition.XY()) : std::nullopt;
  if (!player || !ray) return {};
  const Vector3 cursor = GameplayUtils::CursorWorldPosition(*ray, CURSOR_REACH);
  const float distance = skill.castDistance.GetAmount(level);
  return AimAtGround(GameplayUtils::ClampPosition(player->transform->Position(), cursor, distance), targetObject);
}

}  // namespace Kalvora
