#include "entities/AttackReach.h"

#include "core/GameplayUtils.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/DamageInfo.h"

namespace Kalvora {

float StrikeDistance(const BaseGameEntity& target, float reach) {
  constexpr float BLOW = 0.6f;  // seconds
  const bool strolls =
      HasDirection(target.MovementState()) && target.ExtraMovementState() == ExtraMovementState::IsWalking;
  return strolls ? std::max(reach - target.GetMoveSpeed() * BLOW, reach / 2) : reach;  // no nearer than bodies let it
}

bool IsAttackBarred(const BaseCharacterEntity& attacker, const Vector3& from, const DamageableEntity& target,
                    DamageType type, float radius) {
  constexpr float NEARBY = 3;  // metres
  const bool isCharacter = engine::Cast<BaseCharacterEntity>(&target);
  if (type == DamageType::Melee) return isCharacter && attacker.IsBlowBarred(target);
  const Vector3 aimed = target.OpponentAimTransform().transform.Position();
  if (!isCharacter && Distance(from, aimed) < NEARBY) return false;  // a wall touches the next one
  return IsWallBetween(
      from, aimed, {attacker.gameObject, attacker.Carrier().gameObject, target.gameObject, target.Carrier().gameObject},
      radius);
}

}  // namespace Kalvora
