#include "core/Unbuilt.h"
#include "engine/input/Input.h"
#include "gamedata/AreaSkills.h"

namespace Kalvora {

bool AreaSkillControls::IsMobile() { return engine::Input::Current().IsMobile(); }
AimPosition AreaSkillControls::UpdateAimControls(const Vector2& aimAxes, const BaseAreaSkill& skill, int16_t level,
                                                 GameObject* targetObject) {
  return Unbuilt();
}
AimPosition AreaSkillControls::UpdateAimControls_Mobile(const Vector2& aimAxes, const BaseAreaSkill& skill,
                                                        int16_t level, GameObject* targetObject) {
  return Unbuilt();
}
AimPosition AreaSkillControls::UpdateAimControls_PC(const Vector3& cursorPosition, const BaseAreaSkill& skill,
                                                    int16_t level, GameObject* targetObject) {
  return Unbuilt();
}
AimPosition AreaSkillControls::UpdateAimControls_Shooter(const Vector2& aimAxes, const BaseAreaSkill& skill,
                                                         int16_t level, GameObject* targetObject) {
  return Unbuilt();
}

}  // namespace Kalvora
