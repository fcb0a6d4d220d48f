#include "gamedata/AreaSkills.h"

#include "character/BaseGameplayRule.h"
#include "character/CharacterDataExtension.h"
#include "combat/AreaBuffEntity.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/nav/NavMesh.h"
#include "engine/physics/Physics.h"
#include "entities/AreaDamageEntity.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentTypes.h"
#include "presentation/control/BasePlayerCharacterController.h"

namespace Kalvora {

static const engine::Register<SimpleAreaAttackSkill, SimpleAreaBuffSkill, SimpleWarpToTargetSkill> registered;

void BaseAreaSkill::Describe(ClassBuilder<BaseAreaSkill>& skill) {
  skill.Fields<&BaseAreaSkill::castDistance, &BaseAreaSkill::areaDuration, &BaseAreaSkill::applyDuration,
               &BaseAreaSkill::targetObjectPrefab>();
}
void SimpleAreaAttackSkill::Describe(ClassBuilder<SimpleAreaAttackSkill>& skill) {
  skill.Fields<&SimpleAreaAttackSkill::areaDamageEntity, &SimpleAreaAttackSkill::skillAttackType,
               &SimpleAreaAttackSkill::isWarpToAimPosition>();
  DescribeAttack(skill);
}
void SimpleAreaBuffSkill::Describe(ClassBuilder<SimpleAreaBuffSkill>& skill) {
  skill.Fields<&SimpleAreaBuffSkill::areaBuffEntity, &SimpleAreaBuffSkill::buff,
               &SimpleAreaBuffSkill::isWarpToAimPosition>();
}

// ---------------------------------------------------------------- aiming

AimPosition BaseAreaSkill::UpdateAimControls(const Vector2& aimAxes, int16_t level) {
  const auto* controller = BasePlayerCharacterController::Singleton();
  const auto update = controller && controller->IsShooter() ? &AreaSkillControls::UpdateAimControls_Shooter
                                                            : &AreaSkillControls::UpdateAimControls;
  return update(aimAxes, *this, level, TargetObject());
}
void BaseAreaSkill::FinishAimControls(bool) {
  if (targetObject_) targetObject_->SetActive(false);
}
GameObject* BaseAreaSkill::TargetObject() {
  if (!targetObject_ && targetObjectPrefab)
    targetObject_ = &engine::Instantiate(*targetObjectPrefab, {.active = false});
  return targetObject_;
}

// A request may say anything. An honest one lies no farther from its user than the skill reaches, but for the ground
// that was found above or below that point; one unit more forgives what the user has moved since.
Vector3 BaseAreaSkill::AllowedPosition(const SkillUse& use) const {
  const Vector3& user = use.user.transform->Position();
  const AimPosition& aim = use.aimPosition;
  if (aim.type == AimPositionType::None || !aim.position.IsFinite()) return user;
  const float toGround = IsFlatWorld() ? 0 : AreaSkillControls::GROUND_DETECTION_DISTANCE * 0.5f;
  const Vector3 height{0, std::clamp(aim.position.y - user.y, -toGround, toGround)};
  // It was aimed when the cast began, and some may walk while they cast.
  const float walked =
      use.user.Caches().stats.moveSpeed * moveSpeedRateWhileUsingSkill * std::max(0.0f, GetCastDuration(use.level));
  const float reach = std::max(0.0f, castDistance.GetAmount(use.level)) + std::max(0.0f, walked) + 1;
  return GameplayUtils::ClampPosition(user + height, aim.position, reach);
}

// ---------------------------------------------------------------- damage there

std::pair<DamageElement*, MinMaxFloat> SimpleAreaAttackSkill::GetBaseAttackDamageAmount(const ICharacterData& skillUser,
                                                                                        int16_t level,
                                                                                        bool isLeftHand) const {
  return skillAttackType == SkillAttackType::Normal ? OwnDamageAmount(skillUser, level)
                                                    : CharacterDataExtension::GetWeaponDamages(skillUser, isLeftHand);
}
ElementMap SimpleAreaAttackSkill::GetAttackWeaponDamageInflictions(const ICharacterData&, int16_t level) const {
  return WeaponDamageInflictions(level);
}
DamageMap SimpleAreaAttackSkill::GetAttackAdditionalDamageAmounts(const ICharacterData&, int16_t level) const {
  return AdditionalDamageAmounts(level);
}

static bool IsInWall(const Vector3& feet) {
  const bool isFlat = IsFlatWorld();
  const Vector3 body = isFlat ? Vector3(feet.XY()) : feet + Vector3::Up() * 0.5f;
  engine::PhysicsSpace& space = isFlat ? engine::Physics2D() : engine::Physics3D();
  engine::PhysicsHit hits[1];
  const int32_t walls = GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask();
  return space.LinecastAll(body, body, hits, {{walls}, engine::QueryTriggers::Ignore}) > 0;
}
// The edge of a map may be solid for characters alone, so that the pointer and the camera look past it. A flat map ends
// where its ways do, which keep clear of walls with all of the body.
static bool IsBeyondEdge(const BaseCharacterEntity& user, const Vector3& from, const Vector3& to) {
  if (IsFlatWorld()) {
    constexpr float ANYWHERE = 5, THERE = 0.2f;  // metres
    const auto hasWays = [body = user.MakeLocalBounds().center](const Vector3& feet, float distance) {
      Vector3 found;
      return engine::NavMesh::Current().FindNearest({feet.x + body.x, 0, feet.y + body.y}, distance, found);
    };
    return hasWays(from, ANYWHERE) && !hasWays(to, THERE);
  }
  engine::PhysicsHit edge[1];
  return engine::Physics3D().LinecastAll(from + Vector3::Up(), to + Vector3::Up(), edge,
                                         {{1 << engine::Layers::IGNORE_RAYCAST}, engine::QueryTriggers::Ignore}) > 0;
}
// Moves the user there, as far as there is room. A character inside a house could neither walk nor be hit.
static void Warp(BaseCharacterEntity& user, const Vector3& position) {
  constexpr int STEPS = 16;
  const Vector3 here = user.transform->Position();
  for (int left = STEPS; left > 0; --left) {
    const Vector3 wanted = Lerp(here, position, static_cast<float>(left) / STEPS);
    Vector3 ground;
    const bool isFound = user.FindGroundedPosition(wanted, BaseGameEntity::GROUND_DETECTION_DISTANCE, ground);
    const Vector3& place = isFound ? ground : wanted;
    if (IsInWall(place) || IsBeyondEdge(user, here, place)) continue;
    BaseGameEntity* enemy = user.GetTargetEntity();
    user.Teleport(place, user.transform->Rotation());
    if (engine::Cast<BaseMonsterCharacterEntity>(&user)) user.SetTargetEntity(enemy);  // it fights on
    return;
  }
}
static Quaternion AreaRotation(BaseCharacterEntity& user) {
  return GameInstance::Singleton()->gameplayRule->GetSummonRotation(user);
}

void SimpleAreaAttackSkill::ApplySkillImplement(const SkillUse& use) {
  const Vector3 position = AllowedPosition(use);
  if (areaDamageEntity)
    PoolSystem::GetInstance(*areaDamageEntity, position, AreaRotation(use.user))
        .Setup(use.user.GetInfo(), use.weapon, use.damageAmounts, this, use.level, areaDuration.GetAmount(use.level),
               applyDuration.GetAmount(use.level));
  if (isWarpToAimPosition) Warp(use.user, position);
}
void SimpleAreaAttackSkill::PrepareRelatesData() {
  BaseAreaSkill::PrepareRelatesData();
  GameInstance::AddPoolingObjects(std::vector{areaDamageEntity});
}

// ---------------------------------------------------------------- blessings, and a jump

void SimpleAreaBuffSkill::ApplySkillImplement(const SkillUse& use) {
  const Vector3 position = AllowedPosition(use);
  if (areaBuffEntity)
    PoolSystem::GetInstance(*areaBuffEntity, position, AreaRotation(use.user))
        .Setup(use.user, this, use.level, areaDuration.GetAmount(use.level), applyDuration.GetAmount(use.level));
  if (isWarpToAimPosition) Warp(use.user, position);
}
void SimpleAreaBuffSkill::PrepareRelatesData() {
  BaseAreaSkill::PrepareRelatesData();
  GameInstance::AddPoolingObjects(std::vector{areaBuffEntity});
}

void SimpleWarpToTargetSkill::ApplySkillImplement(const SkillUse& use) { Warp(use.user, AllowedPosition(use)); }

}  // namespace Kalvora
