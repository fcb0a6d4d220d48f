#include "combat/MonsterSpawnArea.h"

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/PickOne.h"
#include "entities/PhysicFunctions.h"

namespace Kalvora {

static const engine::Register<MonsterSpawnArea, TieredMonsterSpawnArea> registered;

using MonsterTemplate = Ref<BaseMonsterCharacterEntity>;

void MonsterSpawnArea::Describe(ClassBuilder<MonsterSpawnArea>& area) {
  area.Fields<&MonsterSpawnArea::monsterCharacterEntity>();
}

void MonsterSpawnArea::Awake() {
  GameSpawnArea::Awake();
  MigrateAsset();
}
void MonsterSpawnArea::MigrateAsset() {
  if (!entityTemplate) entityTemplate = monsterCharacterEntity;
}

void MonsterSpawnArea::RegisterTemplates() {
  GameInstance::AddCharacterEntities({entityTemplate});
  for (const auto& data : SpawningTemplates()) GameInstance::AddCharacterEntities({data.entityTemplate});
}

// A random position. When another character stands there, the next free one around it, on this side of walls and rocks:
// monsters stay near where they appear, and two would stand in each other.
static bool FindRoom(MonsterSpawnArea& area, Vector3& position) {
  constexpr float ROOM = 1.5f, MAX_DISTANCE = 6;  // metres
  constexpr int DIRECTIONS = 8;
  if (!area.GetRandomPosition(position)) return false;
  PhysicFunctions functions(1);
  const Vector3 drawn = position, axis = IsFlatWorld() ? Vector3::Forward() : Vector3::Up();
  const Vector3 chest = IsFlatWorld() ? Vector3() : Vector3::Up();
  const auto isFree = [&](const Vector3& place) {
    return functions.OverlapObjects(place, ROOM, GameInstance::Singleton()->characterLayer.Mask()).empty() &&
           !IsWallBetween(drawn + chest, place + chest);
  };
  for (float away = 0; away <= MAX_DISTANCE; away += 2 * ROOM)
    for (int i = 0; i < DIRECTIONS; ++i) {
      const Vector3 place =
          drawn + engine::Quaternion::AngleAxis(i * 360.0f / DIRECTIONS, axis) * Vector3::Right() * away;
      if (isFree(place)) return position = place, true;
      if (away == 0) break;
    }
  return true;
}

BaseMonsterCharacterEntity* MonsterSpawnArea::SpawnInternal(const MonsterTemplate& wanted, int16_t level) {
  Vector3 position;
  if (!FindRoom(*this, position)) return PostponeMonster(wanted, level);
  const Quaternion rotation = GetRandomRotation();
  BaseMonsterCharacterEntity* monster = Make(wanted, position, rotation);
  if (!monster) return nullptr;
  Vector3 grounded;
  if (!monster->FindGroundedPosition(position, GROUND_DETECTION_DISTANCE, grounded)) {
    engine::Destroy(*monster->gameObject);
    return PostponeMonster(wanted, level);
  }
  monster->SetLevel(level);
  monster->SetSpawnArea({this, wanted, level, grounded});
  monster->Teleport(grounded, rotation);
  return Show(*monster);
}

// ---------------------------------------------------------------- in ranks

void TieredMonsterSpawnArea::Describe(ClassBuilder<TieredMonsterSpawnArea>& area) {
  area.Fields<&TieredMonsterSpawnArea::Advanced, &TieredMonsterSpawnArea::MinimumSpawnY,
              &TieredMonsterSpawnArea::MaximumSpawnY, &TieredMonsterSpawnArea::SpawnAmount,
              &TieredMonsterSpawnArea::SpawnDelay, &TieredMonsterSpawnArea::MinSpawningLevel,
              &TieredMonsterSpawnArea::MaxSpawningLevel, &TieredMonsterSpawnArea::Common,
              &TieredMonsterSpawnArea::Elite, &TieredMonsterSpawnArea::EliteChance, &TieredMonsterSpawnArea::Champion,
              &TieredMonsterSpawnArea::ChampionChance, &TieredMonsterSpawnArea::Boss,
              &TieredMonsterSpawnArea::BossChance>();
}

void TieredMonsterSpawnArea::Awake() {
  if (Advanced) {
    amount = SpawnAmount;
    respawnPendingEntitiesDelay = SpawnDelay;
  }
  MigrateAsset();
  for (const Tier* tier : {&Common, &Elite, &Champion, &Boss})  // an area without a template has nothing to spawn
    if (Advanced && !entityTemplate && !tier->empty()) entityTemplate = tier->front();
}

void TieredMonsterSpawnArea::RegisterTemplates() {
  if (!Advanced) return MonsterSpawnArea::RegisterTemplates();
  for (const Tier* tier : {&Common, &Elite, &Champion, &Boss})
    for (const MonsterTemplate& monster : *tier) GameInstance::AddCharacterEntities({monster});
}

MonsterTemplate TieredMonsterSpawnArea::Draw() const {
  const int32_t roll = engine::App::Current().random.Range(1, 100);
  const Tier& tier = roll <= BossChance && !Boss.empty()           ? Boss
                     : roll <= ChampionChance && !Champion.empty() ? Champion
                     : roll <= EliteChance && !Elite.empty()       ? Elite
                                                                   : Common;
  return tier.empty() ? nullptr : PickOne(tier);
}

BaseMonsterCharacterEntity* TieredMonsterSpawnArea::SpawnInternal(const MonsterTemplate& wanted, int16_t level) {
  Vector3 position;
  if (!FindRoom(*this, position)) return PostponeMonster(wanted, level);
  MonsterTemplate drawn = Advanced ? Draw() : wanted;
  if (!drawn) drawn = wanted;  // without common monsters
  BaseMonsterCharacterEntity* monster = Make(drawn, position, GetRandomRotation());
  if (!monster) return nullptr;
  Vector3 grounded;
  const bool isGrounded = monster->FindGroundedPosition(position, GROUND_DETECTION_DISTANCE, grounded);
  const bool isTooLowOrHigh =
      Advanced && (grounded.y < static_cast<float>(MinimumSpawnY) || grounded.y > static_cast<float>(MaximumSpawnY));
  if (!isGrounded || isTooLowOrHigh) {
    engine::Destroy(*monster->gameObject);
    return PostponeMonster(drawn, level);
  }
  if (Advanced)
    monster->SetLevel(
        engine::SaturateTo<int16_t>(engine::App::Current().random.Range(MinSpawningLevel, MaxSpawningLevel)));
  monster->SetSpawnArea({this, drawn, level, grounded});
  return Show(*monster);
}

}  // namespace Kalvora
