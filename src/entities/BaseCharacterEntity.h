// A character in the world, player or monster. All rules see it as ICharacterData.
#pragma once

#include "character/CharacterData.h"
#include "combat/Buff.h"
#include "entities/DamageableEntity.h"

namespace Kalvora {

class BaseCharacterEntity : public Described<BaseCharacterEntity, DamageableEntity>, public CharacterData {
 public:
  static void Describe(ClassBuilder<BaseCharacterEntity>& entity);
  CharacterRace* race = nullptr;
  Ref<GameObject> meleeDamageTransform;  // where its blows start; none: where it stands

  // A character's answers go before the entity's.
  const std::string& Title() const override { return CharacterData::Title(); }
  int32_t EntityId() const override { return BaseGameEntity::EntityId(); }
  int32_t CurrentHp() const override { return CharacterData::CurrentHp(); }
  void SetCurrentHp(int32_t hp) override { CharacterData::SetCurrentHp(hp); }
  int32_t MaxHp() const override;
  int32_t MaxMp() const;
  int32_t MaxStamina() const;
  int32_t MaxFood() const;
  int32_t MaxWater() const;

  void ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap* damageAmounts,
                      CombatAmountType combatAmountType, int32_t totalDamage, const HitWith& with) override;

  // Server only, on the living.
  virtual void ApplyBuff(int32_t dataId, BuffType type, int16_t level, const EntityInfo& buffApplier);
  virtual void Mount(Ref<VehicleEntity> vehicle);
  void ValidateRecovery(const EntityInfo& causer);  // keeps its vitals inside their limits; ends it without hit points

  virtual bool CanDoActions() const;
  bool CanUseItem() const;
  bool CanUseSkill() const;
  virtual float GetAttackDistance(bool isLeftHand) const;
  virtual float GetAttackFov(bool isLeftHand) const;
  VehicleType* PassengingVehicleType() const;  // none on foot
  uint8_t PassengingVehicleSeatIndex() const { return 0; }  // who sits in the first one drives
  bool ValidateAmmo(const CharacterItemPtr& weapon, int16_t amount, bool validIfNoRequireAmmoType = true) const;
  bool DecreaseAmmos(const CharacterItemPtr& weapon, bool isLeftHand, int16_t amount, DamageMap& increaseDamages, bool validIfNoRequireAmmoType = true);

  // ---- who is near: BaseCharacterEntity_Find.cpp
  static constexpr float FIND_ENTITY_DISTANCE_BUFFER = 1;  // IsGameEntityInDistance is that much more generous than asked
  std::vector<BaseCharacterEntity*> FindAliveCharacters(float distance, bool findForAlly, bool findForEnemy, bool findForNeutral) const;
  bool IsGameEntityInDistance(const BaseGameEntity& target, float distance, bool includeUnHittable = false) const;
  bool IsAlly(const EntityInfo& info) const;
  bool IsEnemy(const EntityInfo& info) const;
  void CallAllOnRespawn();
};

}  // namespace Kalvora
