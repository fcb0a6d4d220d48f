// A monster in the world.
#pragma once

#include "combat/CharacterSummon.h"
#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

class BaseMonsterCharacterEntity : public Described<BaseMonsterCharacterEntity, BaseCharacterEntity> {
 public:
  static void Describe(ClassBuilder<BaseMonsterCharacterEntity>& monster);
  MonsterCharacter* characterDatabase = nullptr;  // its kind

  int32_t DataId() const override;
  void SetDataId(int32_t) override {}
  void NotifyEnemySpotted(BaseCharacterEntity& /*ally*/, BaseCharacterEntity& /*attacker*/) override {}
  EntityInfo GetInfo() const override;
  enum SummonType SummonType() const { return summonType_; }
  bool IsSummoned() const { return summonType_ != SummonType::None; }
  BaseCharacterEntity* Summoner() const { return summoner_; }  // none when it is gone

  // ---- on the server
  void Summon(BaseCharacterEntity& summoner, enum SummonType type, int16_t level);
  void UnSummon() { NetworkDestroy(); }
  void InitStats();  // a new life, with all it has

 private:
  enum SummonType summonType_ = SummonType::None;
  Ref<BaseCharacterEntity> summoner_;
};

}  // namespace Kalvora
