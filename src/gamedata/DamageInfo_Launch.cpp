// Launches a hit. Melee and hitscan attacks find their targets as the attacker sees them; missiles are spawned. Every
// program that plays the attack does this for its effects; only the server applies damage.
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/PoolDescriptor.h"
#include "engine/object/App.h"
#include "entities/BaseCharacterEntity.h"
#include "entities/DamageInfoExtensions.h"
#include "entities/DamageableHitBox.h"
#include "entities/MissileDamageEntity.h"
#include "entities/ThrowableDamageEntity.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "presentation/models/GameEffect.h"
#include "presentation/models/ImpactEffects.h"
#include "presentation/models/ProjectileEffect.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/VehicleEntity.h"

namespace Kalvora {

namespace {

class Strike {
 public:
  Strike(const DamageInfo& info, const DamageLaunch& launch, const DamageMap& damageAmounts,
         DamageHitObjects& hitObjects)
      : info_(info),
        launch_(launch),
        damageAmounts_(damageAmounts),
        hitObjects_(hitObjects),
        attacker_(*launch.attacker),
        instigator_(attacker_.GetInfo()),
        pose_(DamageInfoExtensions::GetDamagePositionAndRotation(info, attacker_, launch.isLeftHand, launch.aimPosition,
                                                                 launch.stagger)) {
    const auto* monster = engine::Cast<BaseMonsterCharacterEntity>(&attacker_);
    hurtsOnlyTarget_ = monster && monster->IsServer() && monster->IsFarFromHome();
  }

  void Melee() {
    const DamageableEntity* target = info_.hitOnlySelectedTarget ? Target() : nullptr;
    const Met* chosen = nullptr;
    const std::vector<Met> around = LookAround();
    int wallsLeft = 10;  // hundreds may stand in one place, and each hit is sent to all players nearby
    for (const Met& met : around) {
      if (met.isWall && wallsLeft == 0) continue;
      DamageableHitBox* hitBox = met.collider ? Touch(StruckAt(*met.collider->gameObject)) : nullptr;
      if (!hitBox || Spares(*hitBox->Entity()) ||
          !attacker_.IsPositionInFov(info_.hitFov, hitBox->Entity()->transform->Position() + met.seenOffset) ||
          (!met.isWall && attacker_.IsBlowBarred(*hitBox->Entity(), met.seenOffset)))
        continue;
      if (!info_.hitOnlySelectedTarget) {
        Hit(*hitBox, met);
        if (met.isWall) --wallsLeft;
        continue;
      }
      chosen = &met;
      if (hitBox->Entity() == target) break;
    }
    if (chosen) Hit(*DamageableHitBox::Find(StruckAt(*chosen->collider->gameObject)), *chosen);
  }

  void Ray() {
    float way = info_.missileDistance;
    int left = info_.pierceThroughEntities;
    for (const engine::PhysicsHit& hit : LookAhead()) {
      const GameObject* object = hit.Object();
      if (!object || DamageInfoExtensions::IsPassable(*object) || IsOwn(*object)) continue;
      way = std::min(way, hit.distance);
      if (!DamageableHitBox::Find(*object)) {
        if (GameInstance::Singleton()->IsDamageableLayer(object->layer)) continue;
        break;  // a wall
      }
      DamageableHitBox* hitBox = Touch(*object);
      if (!hitBox) continue;
      Hurt(*hitBox);
      ShowImpact(*object, hit.point, Quaternion::LookRotation(Vector3::Up(), hit.normal));
      if (left-- == 0) break;
    }
    if (attacker_.IsClient() && info_.projectileEffect && info_.missileSpeed > 0)
      PoolSystem::GetInstance(*info_.projectileEffect, pose_.position, pose_.rotation).Setup(way, info_.missileSpeed);
  }

  void Missile() {
    if (!info_.missileDamageEntity) return;
    MissileDamageEntity& missile = PoolSystem::GetInstance(*info_.missileDamageEntity, pose_.position, pose_.rotation);
    missile.view = View();
    missile.Setup(instigator_, launch_.weapon, damageAmounts_, launch_.skill, launch_.skillLevel, info_.missileDistance,
                  info_.missileSpeed, info_.hitOnlySelectedTarget || hurtsOnlyTarget_ ? LockingTarget() : nullptr);
  }
  void Throw() {
    if (!info_.throwableDamageEntity) return;
    ThrowableDamageEntity& thrown =
        PoolSystem::GetInstance(*info_.throwableDamageEntity, pose_.position, pose_.rotation);
    thrown.lockingTarget = hurtsOnlyTarget_ ? LockingTarget()->ObjectId() : 0;
    thrown.Setup(instigator_, launch_.weapon, damageAmounts_, launch_.skill, launch_.skillLevel, info_.throwForce,
                 info_.throwableLifeTime);
  }

 private:
  struct Met {
    Ref<engine::Collider> collider;
    Vector3 seenOffset;  // the way from where it is to where the attacker sees it
    bool isWall;         // or another thing that never moves
  };

  Vector3 Hand() const { return info_.GetDamageTransform(attacker_, launch_.isLeftHand).Position(); }
  DamageableEntity* Target() const { return attacker_.TryGetTargetEntity<DamageableEntity>(); }
  // The only one that a missile may hurt. When a monster's target has just left, that is the monster itself, which
  // nothing of its own hurts.
  DamageableEntity* LockingTarget() const { return hurtsOnlyTarget_ && !Target() ? &attacker_ : Target(); }

  // Half a round trip older than the blow, and a little more: a client walks others to where it has heard of them, and
  // hears of them in each frame of the server's at most.
  AttackerView View() const {
    constexpr int64_t WALKED_MS = 100, MAX_WALKED_MS = 250;
    constexpr float FRAMES = 3;
    const auto* manager = attacker_.IsOwnerRemote() ? BaseGameNetworkManager::Singleton() : nullptr;
    const engine::NetworkPlayer* player = manager ? manager->FindPlayer(attacker_.ConnectionId()) : nullptr;
    if (!player) return {};
    const int64_t roundTrip = player->RoundTripMs();
    const auto walked = static_cast<int64_t>(FRAMES * 1000 * engine::App::Current().time.unscaledDeltaTime);
    return {player->connection,
            std::clamp(walked, WALKED_MS, MAX_WALKED_MS) +
                (launch_.time ? manager->ServerTimestamp() - *launch_.time + roundTrip / 2 : roundTrip)};
  }
  // Searches around the hand, whatever origin the client sends: the reach is the weapon's.
  std::vector<Met> LookAround() const {
    const Vector3 hand = Hand();
    std::vector<Met> met;
    View().Look({hand, hand, info_.hitDistance}, [&] {
      for (const auto& collider : attacker_.AttackPhysicFunctions().OverlapObjects(
               hand, info_.hitDistance, GameInstance::Singleton()->GetDamageableLayerMask(), true)) {
        const auto* hitBox = collider->gameObject->GetComponent<DamageableHitBox>();
        const class DamageableEntity* owner = hitBox ? hitBox->DamageableEntity() : nullptr;
        if (owner) met.push_back({collider, hitBox->RewoundBy(), owner->isStaticHitBoxes});
      }
    });
    return met;
  }
  std::vector<engine::PhysicsHit> LookAhead() const {
    std::vector<engine::PhysicsHit> met;
    constexpr float MAX_DISTANCE = 1e5f;  // that a ray goes
    const Vector3 end = pose_.position + pose_.direction.Normalized() * std::min(info_.missileDistance, MAX_DISTANCE);
    View().Look({pose_.position, end, 0}, [&] {
      const auto hits = attacker_.AttackPhysicFunctions().Raycast(
          pose_.position, pose_.direction, info_.missileDistance, ~(1 << engine::Layers::IGNORE_RAYCAST));
      met.assign(hits.begin(), hits.end());
    });
    return met;
  }

  bool Spares(const BaseGameEntity& entity) const {
    const auto* building = engine::Cast<BuildingEntity>(&entity);
    return building && building->IsSparedBy(instigator_);
  }
  bool IsOwn(const GameObject& object) const {
    return object.IsChildOf(*attacker_.gameObject) || DamageInfoExtensions::IsRiddenBy(object, attacker_);
  }
  // A blow at a horse is for its rider, who sits too high for what stands below them on a slope.
  static const GameObject& StruckAt(const GameObject& object) {
    const DamageableHitBox* hitBox = DamageableHitBox::Find(object);
    const auto* vehicle = hitBox ? engine::Cast<VehicleEntity>(hitBox->Entity()) : nullptr;
    const BaseGameEntity* driver = vehicle && !vehicle->canBeAttacked ? vehicle->GetPassenger(0) : nullptr;
    const auto* rider = engine::Cast<class DamageableEntity>(driver);
    return rider && !rider->HitBoxes().empty() ? *rider->HitBoxes()[0]->gameObject : object;
  }
  // What this object lets it hurt; null when nothing. Each hit box counts once, whether it was hurt or not.
  DamageableHitBox* Touch(const GameObject& object) {
    DamageableHitBox* hitBox = DamageableHitBox::Find(object);
    if (!hitBox || IsOwn(object) || (hurtsOnlyTarget_ && hitBox->Entity() != Target())) return nullptr;
    if (!hitObjects_.insert({hitBox->Identity().ObjectId(), hitBox->Index()}).second) return nullptr;
    return !hitBox->IsDead() && hitBox->CanReceiveDamageFrom(instigator_) ? hitBox : nullptr;
  }
  // By a seed of the server's own: the launch's comes from the attacker's program, which could choose its luck.
  void Hurt(DamageableHitBox& hitBox) const {
    if (attacker_.IsServer())
      hitBox.ReceiveDamage(attacker_.transform->Position(), instigator_, damageAmounts_,
                           {launch_.weapon, launch_.skill, launch_.skillLevel},
                           engine::App::Current().random.Range(0, 255));
  }
  void Hit(DamageableHitBox& hitBox, const Met& met) const {
    const Vector3 point = met.collider->ClosestPoint(pose_.position);
    Hurt(hitBox);
    ShowImpact(*hitBox.gameObject, point, Quaternion::LookRotation(point - pose_.position));
  }
  void ShowImpact(const GameObject& object, const Vector3& point, const Quaternion& rotation) const {
    if (!attacker_.IsClient() || !info_.impactEffects) return;
    if (const Ref<GameEffect> effect = info_.impactEffects->TryGetEffect(object.tag))
      PoolSystem::GetInstance(*effect, point, rotation);
  }

  const DamageInfo& info_;
  const DamageLaunch& launch_;
  const DamageMap& damageAmounts_;
  DamageHitObjects& hitObjects_;
  BaseCharacterEntity& attacker_;
  const EntityInfo instigator_;
  const DamagePose pose_;
  bool hurtsOnlyTarget_ = false;
};

}  // namespace

void DamageInfo::LaunchDamageEntity(const DamageLaunch& launch, DamageHitObjects& hitObjects) const {
  hitObjects.clear();
  if (!launch.attacker) return;
  if (damageType == DamageType::Custom) {
    if (customDamageInfo) customDamageInfo->LaunchDamageEntity(launch, hitObjects);
  } else {
    const DamageMap none;
    Strike strike(*this, launch, launch.damageAmounts ? *launch.damageAmounts : none, hitObjects);
    if (damageType == DamageType::Melee) strike.Melee();
    if (damageType == DamageType::Missile) strike.Missile();
    if (damageType == DamageType::Raycast) strike.Ray();
    if (damageType == DamageType::Throwable) strike.Throw();
  }
  launch.attacker->onLaunchDamageEntity.Raise(launch, hitObjects);
}

}  // namespace Kalvora
