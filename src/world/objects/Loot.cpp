/*
 * Decides who may take loot and where it lies. LootPlace::Beside picks a spot near the dropper,
 * MakeLoot lowers it to the ground and instantiates the object on the server, and the caller still
 * has to fill and spawn it.
 */
#include "world/objects/Loot.h"

#include "combat/SpawnOrigin.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/PhysicUtils.h"
#include "entities/BaseCharacterEntity.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

static constexpr float GROUND_DETECTION_DISTANCE = 30;  // half of it up, half down; the nearest ground counts

static double Now() { return engine::App::Current().time.unscaledTime; }

LootLock::LootLock(std::set<std::string> looters) : looters(std::move(looters)), dropTime(Now()) {}

bool LootLock::IsOpenTo(const BaseCharacterEntity& character) const {
  // The comparison is strict: with a duration of 30, others get access only after more than 30
  // seconds. An empty set opens the loot at once, whatever dropTime is.
  return looters.empty() || looters.contains(character.Id()) ||
         Now() - dropTime > static_cast<double>(GameInstance::Singleton()->itemLootLockDuration);
}

LootPlace LootPlace::Beside(const BaseGameEntity& dropper, bool randomPosition, bool randomRotation) {
  LootPlace place{dropper.transform->Position(), dropper.transform->Rotation()};
  if (randomPosition) {
    engine::Random& random = engine::App::Current().random;
    const float distance = GameInstance::Singleton()->dropDistance;
    // The axes are drawn separately, so the area is a square: with a distance of 2, a corner lies
    // about 2.8 away.
    const float x = random.Range(-1.0f, 1.0f) * distance, y = random.Range(-1.0f, 1.0f) * distance;
    place.position += AlongGround(x, y);
  }
  if (randomRotation && !IsFlatWorld()) place.rotation = RandomYaw();
  return place;
}

engine::NetworkObject* MakeLoot(const BaseGameEntity& prefab, const LootPlace& place) {
  BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  // Callers must expect null here when there is no manager or it is not the server.
  if (!manager || !manager->IsServer()) return nullptr;
  Vector3 position = place.position;
  if (!IsFlatWorld()) {
    std::vector<engine::PhysicsHit> hits(1000);
    position = PhysicUtils::FindGroundedPosition(position, hits, GROUND_DETECTION_DISTANCE,
                                                 GameInstance::Singleton()->GetItemDropGroundDetectionLayerMask());
  }
  return manager->Instantiate(prefab.gameObject->TemplateHash(), position, place.rotation);
}

}  // namespace Kalvora
