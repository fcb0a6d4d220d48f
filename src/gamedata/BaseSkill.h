// The base of every skill: what it costs, what it asks for, and what each kind of skill tells about itself. The
// use-skill component asks CanUse, pays, computes the damage and lets the skill take effect.
#pragma once

#include <optional>
#include <set>

#include "core/BaseGameData.h"
#include "core/Names.h"
#include "gamedata/Buff.h"
#include "gamedata/IItem.h"
#include "gamedata/ItemCraft.h"
#include "gamedata/SkillSummon.h"

namespace Kalvora {

enum class SkillType : uint8_t { Active, Passive, CraftItem };
enum class HarvestType : uint8_t { None, BasedOnWeapon, BasedOnSkill };
enum class RequireAmmoType : uint8_t { None, BasedOnWeapon, BasedOnSkill };

struct SkillRequirement {
  IncrementalShort characterLevel;  // by the skill level to be reached
  std::vector<AttributeAmount> attributeAmounts;
  std::vector<SkillLevel> skillLevels;
  static void Describe(ClassBuilder<SkillRequirement>& requirement);
};

struct SkillMount {
  Ref<VehicleEntity> mountEntity;
  static void Describe(ClassBuilder<SkillMount>& mount);
  static const SkillMount Empty;
};

// The moment a skill takes effect.
struct SkillUse {
  BaseCharacterEntity& user;
  int16_t level = 0;
  bool isLeftHand = false;
  CharacterItemPtr weapon;
  int32_t hitIndex = 0;
  DamageMap damageAmounts;
  uint32_t targetObjectId = 0;
  AimPosition aimPosition;
  int32_t randomSeed = 0;
  std::optional<int64_t> time;  // the server's milliseconds
};

class BaseSkill : public Described<BaseSkill, BaseGameData>, public virtual ICustomAimController {
 public:
  static void Describe(ClassBuilder<BaseSkill>& skill);
  // How many levels can be learned; those that class and equipment give come on top. 0 or less: no limit.
  int16_t maxLevel = 1;
  float moveSpeedRateWhileUsingSkill = 0;
  IncrementalInt consumeHp;
  IncrementalInt consumeMp;
  IncrementalInt consumeStamina;
  IncrementalFloat consumeHpRate;  // shares of the user's maximum
  IncrementalFloat consumeMpRate;
  IncrementalFloat consumeStaminaRate;
  IncrementalFloat coolDownDuration;
  std::vector<Ref<GameEffect>> skillCastEffects;
  IncrementalFloat castDuration;
  bool canBeInterruptedWhileCasting = false;
  std::vector<Ref<GameEffect>> damageHitEffects;
  SkillRequirement requirement;
  bool requireShield = false;
  // Empty lists ask for nothing.
  std::vector<WeaponType*> availableWeapons;
  std::vector<ArmorType*> availableArmors;
  std::vector<VehicleType*> availableVehicles;
  std::vector<ItemAmount> requireItems;  // the first that the user can pay is taken
  enum RequireAmmoType requireAmmoType = RequireAmmoType::None;
  int16_t requireAmmoAmount = 0;
  std::vector<AmmoTypeAmount> requireAmmos;  // the first that the user can pay is taken

  // ---- what each kind of skill answers
  virtual enum SkillType SkillType() const = 0;
  virtual std::string TypeTitle() const;
  virtual bool IsAttack() const { return false; }
  virtual bool IsBuff() const { return false; }
  virtual bool IsDebuff() const { return false; }
  virtual bool RequiredTarget() const { return false; }
  virtual float GetCastDistance(const BaseCharacterEntity& skillUser, int16_t level, bool isLeftHand) const = 0;
  virtual float GetCastFov(const BaseCharacterEntity& skillUser, int16_t level, bool isLeftHand) const = 0;  // degrees
  virtual std::pair<DamageElement*, MinMaxFloat> GetBaseAttackDamageAmount(const ICharacterData& skillUser,
                                                                           int16_t level, bool isLeftHand) const;
  virtual ElementMap GetAttackWeaponDamageInflictions(const ICharacterData& skillUser, int16_t level) const;
  virtual DamageMap GetAttackAdditionalDamageAmounts(const ICharacterData& skillUser, int16_t level) const;
  virtual bool IsIncreaseAttackDamageAmountsWithBuffs(const ICharacterData&, int16_t /*level*/) const { return false; }
  virtual HarvestType GetHarvestType() const { return HarvestType::None; }
  virtual IncrementalMinMaxFloat GetHarvestDamageAmount() const { return {}; }
  virtual const struct Buff& Buff() const { return Buff::Empty; }
  virtual const struct Buff& Debuff() const { return Buff::Empty; }
  virtual const SkillSummon& Summon() const { return SkillSummon::Empty; }
  virtual const SkillMount& Mount() const { return SkillMount::Empty; }
  virtual const struct ItemCraft& ItemCraft() const { return ItemCraft::Empty; }
  virtual void ApplySkillImplement(const SkillUse& use) = 0;
  // A weapon attack of a character with this skill hits.
  virtual bool OnAttack(const SkillUse& /*attack*/) { return false; }
  virtual engine::Transform& GetApplyTransform(const BaseCharacterEntity& skillUser, bool isLeftHand) const;
  bool HasCustomAimControls() const override { return false; }
  AimPosition UpdateAimControls(const Vector2&, int16_t) override { return {}; }
  void FinishAimControls(bool) override {}
  bool IsChanneledAbility() const override { return false; }
  void PrepareRelatesData() override;

  // ---- may it be learned, may it be used: BaseSkill_Checks.cpp
  virtual bool CanLevelUp(const IPlayerCharacterData& character, int16_t level, UITextKeys& gameMessage,
                          bool checkSkillPoint = true) const;
  virtual bool CanUse(BaseCharacterEntity& character, int16_t level, bool isLeftHand, uint32_t targetObjectId,
                      UITextKeys& gameMessage, bool isItem = false) const;
  bool IsAvailable(const ICharacterData& character) const;  // learned, or lent by equipment
  bool HasEnoughItems(const ICharacterData& character, int32_t& itemDataId, int16_t& amount) const;
  bool HasEnoughAmmos(const BaseCharacterEntity& character, bool isLeftHand, class AmmoType*& ammoType,
                      int16_t& amount) const;
  bool DecreaseItems(BaseCharacterEntity& character) const;
  bool DecreaseAmmos(BaseCharacterEntity& character, bool isLeftHand, DamageMap& increaseDamages) const;

  // ---- costs and effect: BaseSkill.cpp
  int32_t GetTotalConsumeHp(int16_t level, const ICharacterData& character) const;
  int32_t GetTotalConsumeMp(int16_t level, const ICharacterData& character) const;
  int32_t GetTotalConsumeStamina(int16_t level, const ICharacterData& character) const;
  float GetCastDuration(int16_t level) const { return castDuration.GetAmount(level); }
  float GetCoolDownDuration(int16_t level) const { return std::max(0.0f, coolDownDuration.GetAmount(level)); }
  int16_t GetRequireCharacterLevel(int16_t level) const;  // to learn the level after this one
  bool IsActive() const { return SkillType() == SkillType::Active; }
  bool IsPassive() const { return SkillType() == SkillType::Passive; }
  bool IsCraftItem() const { return SkillType() == SkillType::CraftItem; }
  DamageMap GetAttackDamages(const ICharacterData& skillUser, int16_t level, bool isLeftHand) const;
  void ApplySkill(SkillUse& use);  // takes items and ammunition on the server, then takes effect

  // ---- designer lists, made ready once: BaseSkill.cpp
  const AttributeMap& CacheRequireAttributeAmounts() const { return GetCaches().requireAttributeAmounts; }
  const SkillMap& CacheRequireSkillLevels() const { return GetCaches().requireSkillLevels; }
  const std::set<WeaponType*>& CacheAvailableWeapons() const { return GetCaches().availableWeapons; }
  const std::set<ArmorType*>& CacheAvailableArmors() const { return GetCaches().availableArmors; }
  const std::set<VehicleType*>& CacheAvailableVehicles() const { return GetCaches().availableVehicles; }
  std::string AvailableWeaponsText() const;  // titles joined by "/"
  std::string AvailableArmorsText() const;
  std::string AvailableVehiclesText() const;

 private:
  bool CanPlayerUse(const BasePlayerCharacterEntity& player, bool isLeftHand, UITextKeys& gameMessage,
                    bool isItem) const;
  struct Caches {
    AttributeMap requireAttributeAmounts;
    SkillMap requireSkillLevels;
    std::set<WeaponType*> availableWeapons;
    std::set<ArmorType*> availableArmors;
    std::set<VehicleType*> availableVehicles;
  };
  const Caches& GetCaches() const;
  mutable std::optional<Caches> caches_;
};

}  // namespace Kalvora
