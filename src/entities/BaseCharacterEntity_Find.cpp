#include <algorithm>

#include "character/CharacterDataCache.h"
#include "combat/CharacterAction.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/net/WorldNetworkManager.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/MapInfo.h"

namespace Kalvora {

// Every damageable entity that a ball around the character touches, once.
template <class Accepts>
static std::vector<DamageableEntity*> FindTouched(const BaseCharacterEntity& character, float distance,
                                                  int32_t layerMask, Accepts accepts) {
  std::vector<DamageableEntity*> found;
  for (const auto& collider :
       character.FindPhysicFunctions().OverlapObjects(character.transform->Position(), distance, layerMask)) {
    const auto* part = collider->gameObject->GetComponent<IDamageableEntity>();
    auto* entity = part ? dynamic_cast<DamageableEntity*>(part->Entity()) : nullptr;
    if (entity && !std::ranges::count(found, entity) && accepts(*entity)) found.push_back(entity);
  }
  return found;
}

std::vector<BaseCharacterEntity*> BaseCharacterEntity::FindCharacters(float distance, const LookingFor& wanted) const {
  std::vector<BaseCharacterEntity*> characters;
  for (DamageableEntity* entity :
       FindTouched(*this, distance, GameInstance::Singleton()->characterLayer.Mask(), [&](DamageableEntity& candidate) {
         return IsCharacterWhichLookingFor(engine::Cast<BaseCharacterEntity>(&candidate), wanted);
       }))
    characters.push_back(static_cast<BaseCharacterEntity*>(entity));
  return characters;
}

BaseCharacterEntity* BaseCharacterEntity::FindNearestCharacter(float distance, const LookingFor& wanted) const {
  const std::vector<BaseCharacterEntity*> found = FindCharacters(distance, wanted);
  const auto nearest = std::ranges::min_element(found, {}, [&](const BaseCharacterEntity* other) {
    return (other->transform->Position() - transform->Position()).SqrMagnitude();
  });
  return nearest == found.end() ? nullptr : *nearest;
}

std::vector<DamageableEntity*> BaseCharacterEntity::FindDamageableEntities(float distance, int32_t layerMask,
                                                                           bool findForAlive,
                                                                           std::optional<float> fov) const {
  return FindTouched(*this, distance, layerMask, [&](const DamageableEntity& candidate) {
    return !(findForAlive && candidate.IsDead()) && (!fov || IsPositionInFov(*fov, candidate.transform->Position()));
  });
}

// A client's own character is ahead of the server by the latency, and by this frame if the server has just stood still:
// at the client it is near already.
static float MetresAhead(const BaseCharacterEntity& character) {
  if (!character.IsOwnerRemote()) return 0;
  const IVehicleEntity* ridden = character.PassengingVehicleEntity();
  const float speed = ridden ? ridden->Entity()->GetMoveSpeed() : character.Caches().stats.moveSpeed;
  return speed * (static_cast<float>(CharacterAction::LongestDelayMs(character)) / 1000 +
                  engine::App::Current().time.unscaledDeltaTime);
}

bool BaseCharacterEntity::IsGameEntityInDistance(const BaseGameEntity& target, float distance,
                                                 bool includeUnHittable) const {
  return FindPhysicFunctions().IsGameEntityInDistance(
      target, transform->Position(), distance + FIND_ENTITY_DISTANCE_BUFFER + MetresAhead(*this), includeUnHittable);
}

// ---------------------------------------------------------------- allies, enemies and neutrals

bool BaseCharacterEntity::IsCharacterWhichLookingFor(const BaseCharacterEntity* candidate,
                                                     const LookingFor& wanted) const {
  if (!candidate || candidate == this || (wanted.alive && candidate->IsDead())) return false;
  if (wanted.fov && !IsPositionInFov(*wanted.fov, candidate->transform->Position())) return false;
  const EntityInfo self = GetInfo();
  return (wanted.ally && candidate->IsAlly(self)) || (wanted.enemy && candidate->IsEnemy(self)) ||
         (wanted.neutral && candidate->IsNeutral(self));
}
bool BaseCharacterEntity::IsAlly(const EntityInfo& info) const {
  BaseMapInfo* map = CurrentMapInfo();
  return map && map->IsAlly(*this, info);
}
bool BaseCharacterEntity::IsEnemy(const EntityInfo& info) const {
  BaseMapInfo* map = CurrentMapInfo();
  return map && map->IsEnemy(*this, info);
}

// ---------------------------------------------------------------- what it sees

bool BaseCharacterEntity::IsPositionInFov(float fov, const Vector3& position) const {
  return IsPositionInFov(fov, position, transform->Forward());
}
bool BaseCharacterEntity::IsPositionInFov(float fov, const Vector3& position, const Vector3& forward) const {
  const Vector3 way = position - transform->Position();
  if (IsFlatWorld()) {
    const Vector2 facing = Direction2D();
    return Angle(Vector3{way.x, way.y, 0}, Vector3{facing.x, facing.y, 0}) < fov / 2;
  }
  return Angle(way.Horizontal(), forward.Horizontal()) < fov / 2;
}

// Measured from the feet, and from side to side as well as from middle to middle: whoever is struck can strike back.
bool BaseCharacterEntity::IsBlowBarred(const BaseGameEntity& target, const Vector3& seenOffset) const {
  constexpr float KNEE = 0.5f, ABOVE_FENCES = 1.5f, SIDE = 0.3f;  // metres
  constexpr float CRACK = 0.1f;                                   // too narrow for a blow, as beside a shut door
  if (IsFlatWorld()) return false;                                // a fence and a wall look alike there
  Vector3 here = MovementTransform().Position(), there = target.MovementTransform().Position() + seenOffset;
  if (IsFloorBetween(here + Vector3::Up() * KNEE, there + Vector3::Up() * KNEE)) return true;
  here.y = there.y = std::max(here.y, there.y) + ABOVE_FENCES;
  const Vector3 right = Cross(there - here, Vector3::Up()).Normalized();
  const auto isFree = [&](float aside) { return !IsWallBetween(here + right * aside, there + right * aside); };
  return std::ranges::none_of(std::initializer_list<float>{0, SIDE, -SIDE}, [&](float aside) {
    return isFree(aside) && (isFree(aside + CRACK) || isFree(aside - CRACK));
  });
}

// ---------------------------------------------------------------- its target

void BaseCharacterEntity::SetTargetEntity(const BaseGameEntity* entity) {
  targetEntityId.Set(entity ? entity->ObjectId() : 0);
  if (entity) targetEntityId.SendNow();
}
BaseGameEntity* BaseCharacterEntity::GetTargetEntity() const { return FindByObjectId(targetEntityId.Get()); }

}  // namespace Kalvora
