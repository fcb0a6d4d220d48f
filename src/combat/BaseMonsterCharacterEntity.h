// A monster in the world. Its stats, skills and bonuses come from its kind (MonsterCharacter). The server controls it,
// and lets it sleep at its home while no player sees it.
//
// It comes from a spawn area, which replaces it when it dies, or stands in the scene and comes back by itself, or a
// character has summoned it: then it follows that character, and there is nothing to be had from it.
#pragma once

#include <set>

#include "character/CharacterSummon.h"
#include "combat/SpawnOrigin.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/MonsterCharacter.h"

namespace Kalvora {

class BaseMonsterCharacterEntity : public Described<BaseMonsterCharacterEntity, BaseCharacterEntity> {
 public:
  BaseMonsterCharacterEntity();
  ~BaseMonsterCharacterEntity() override;
  static constexpr float TELEPORT_TO_SUMMONER_DELAY = 5;  // least seconds between two
  static void Describe(ClassBuilder<BaseMonsterCharacterEntity>& monster);

  // ---- set by the designer
  MonsterCharacter* characterDatabase = nullptr;  // its kind
  bool isOverrideCharacteristic = false;
  MonsterCharacteristic overrideCharacteristic = MonsterCharacteristic::Normal;
  float destroyDelay = 2;         // seconds it lies there
  float destroyRespawnDelay = 5;  // and until there is another

  // ---- identity
  int32_t DataId() const override { return characterDatabase ? characterDatabase->DataId() : 0; }
  void SetDataId(int32_t) override {}
  std::string EntityTitle() const override;
  EntityInfo GetInfo() const override;
  void PrepareRelatesData() override;
  MonsterCharacteristic Characteristic() const;

  // ---- summoned: on the server, once it is made
  void Summon(BaseCharacterEntity& summoner, enum SummonType type, int16_t level);
  void UnSummon() { NetworkDestroy(); }
  enum SummonType SummonType() const { return summonType.Get(); }
  bool IsSummoned() const { return SummonType() != SummonType::None; }
  BaseCharacterEntity* Summoner() const;  // none when it is gone
  void SetSummoner(BaseCharacterEntity* summoner);

  using Origin = SpawnOrigin<BaseMonsterCharacterEntity>;
  void SetSpawnArea(Origin origin) { life_.origin = std::move(origin); }
  int16_t SpawnLevel() const { return life_.origin.level; }
  const Vector3& SpawnPosition() const { return life_.origin.position; }
  bool IsFarFromHome() const;  // a player may have led it there, to be a danger to others

  // ---- fighting
  void SetAttackTarget(IDamageableEntity* target);  // keeps a living one that it has
  void NotifyEnemySpottedToAllies(BaseCharacterEntity& enemy) override;
  void NotifyEnemySpotted(BaseCharacterEntity& ally, BaseCharacterEntity& attacker) override;
  using BaseCharacterEntity::GetMoveSpeed;
  float GetMoveSpeed() const override;
  ActionData GetAttackingData(bool& isLeftHand) const override;
  ActionData GetUsingSkillData(BaseSkill* skill, bool& isLeftHand) const override;
  float GetAttackDistance(bool isLeftHand) const override;
  float GetAttackFov(bool isLeftHand) const override;
  void ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap* damageAmounts,
                      CombatAmountType combatAmountType, int32_t totalDamage, const HitWith& with) override;
  void OnBuffHpDecrease(const EntityInfo& causer, int32_t amount) override;

  // ---- dying: BaseMonsterCharacterEntity_Death.cpp. On the server.
  void Killed(const EntityInfo& lastAttacker) override;
  void InitStats();  // as good as new
  virtual void DestroyAndRespawn();

  // ---- what the server tells
  engine::SyncField<uint32_t> summonerObjectId{*this, RELIABLE};  // 0: none
  engine::SyncField<enum SummonType> summonType{*this, RELIABLE};

 protected:
  void EntityAwake() override;
  void EntityUpdate() override;
  void OnSetup() override;
  bool UpdateEntityComponents() const override;
  void ApplyReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap& damageAmounts,
                          const HitWith& with, int32_t randomSeed, CombatAmountType& combatAmountType,
                          int32_t& totalDamage) override;

 private:
  // The damage received in this life, by attacker, in the order of their first hit.
  struct ReceivedDamageRecord {
    Ref<BaseCharacterEntity> attacker;
    double lastReceivedDamageTime = 0;  // on the unscaled clock
    int32_t totalReceivedDamage = 0;
  };
  void RecordReceivedDamage(const EntityInfo& instigator, int32_t damage);
  std::set<std::string> RewardAttackers();  // returns the players that may take its loot
  void DropItems(const std::set<std::string>& looters);
  void StayNearSummoner();
  bool IsKeptFromHome();

  bool isResting_ = false;  // no player sees it
  double wasHomeAt_ = 0;    // on the unscaled clock
  std::vector<ReceivedDamageRecord> receivedDamageRecords_;
  Ref<BaseCharacterEntity> summoner_;  // on the server
  Respawning<BaseMonsterCharacterEntity> life_{*this};
  std::vector<Ref<GameObject>> miniMapObjects_;
  double lastTeleportToSummonerTime_ = 0;  // on the unscaled clock
};

}  // namespace Kalvora
