// Where monsters live.
#pragma once

#include "combat/BaseMonsterCharacterEntity.h"
#include "combat/GameSpawnArea.h"

namespace Kalvora {

class MonsterSpawnArea : public Described<MonsterSpawnArea, GameSpawnArea<BaseMonsterCharacterEntity>> {
 public:
  static void Describe(ClassBuilder<MonsterSpawnArea>& area);
  Ref<BaseMonsterCharacterEntity> monsterCharacterEntity;  // older files name the template so

  void MigrateAsset();
  void Awake() override;
  void RegisterTemplates() override;

 protected:
  BaseMonsterCharacterEntity* SpawnInternal(const Ref<BaseMonsterCharacterEntity>& wanted, int16_t level) override;
  BaseMonsterCharacterEntity* PostponeMonster(const Ref<BaseMonsterCharacterEntity>& wanted, int16_t level) {
    return Postpone(wanted, level, "Cannot spawn monster, it cannot find grounded position, pending monster amount ");
  }
};

// Monsters of four ranks, drawn anew each time: with the chances below, 5 of 99 are a boss, 5 a champion, 10 of the
// elite.
class TieredMonsterSpawnArea : public Described<TieredMonsterSpawnArea, MonsterSpawnArea> {
 public:
  using Tier = std::vector<Ref<BaseMonsterCharacterEntity>>;
  static void Describe(ClassBuilder<TieredMonsterSpawnArea>& area);

  bool Advanced = false;                         // or else it is an ordinary area
  int32_t MinimumSpawnY = 0, MaximumSpawnY = 0;  // only on ground of this height
  int16_t SpawnAmount = 1;
  float SpawnDelay = 5;                                // seconds until those without room are tried again
  int32_t MinSpawningLevel = 1, MaxSpawningLevel = 2;  // the upper one is left out
  Tier Common, Elite, Champion, Boss;
  int32_t EliteChance = 20, ChampionChance = 10, BossChance = 5;  // a roll of 1 to 99 up to here

  void Awake() override;
  void RegisterTemplates() override;

 protected:
  BaseMonsterCharacterEntity* SpawnInternal(const Ref<BaseMonsterCharacterEntity>& wanted, int16_t level) override;

 private:
  Ref<BaseMonsterCharacterEntity> Draw() const;
};

}  // namespace Kalvora
