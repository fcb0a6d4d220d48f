// The interfaces of items. Code doesn't check an item's class: an item has a kind, and implements that kind's
// interface.
#pragma once

#include "core/Amounts.h"
#include "core/CharacterStats.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Equipment.h"

namespace Kalvora {

struct ItemRandomBonus;

enum class ItemType : uint8_t {
  Junk,
  Armor,
  Weapon,
  Shield,
  Potion,
  Ammo,
  Building,
  Pet,
  SocketEnhancer,
  Mount,
  Skill
};

class IItem {
 public:
  virtual ~IItem() = default;
  virtual int32_t DataId() const = 0;
  virtual enum ItemType ItemType() const = 0;
  virtual Ref<GameObject> DropModel() const = 0;  // how it looks on the ground
  virtual int32_t SellPrice() const = 0;
  virtual float Weight() const = 0;
  virtual int16_t MaxStack() const = 0;
  virtual class ItemRefine* ItemRefine() const = 0;  // none: it can be neither refined nor repaired
  virtual int32_t MaxLevel() const = 0;
  virtual float LockDuration() const = 0;
  virtual int32_t DismantleReturnGold() const = 0;
  virtual const std::vector<ItemAmount>& DismantleReturnItems() const = 0;
};

// ---------------------------------------------------------------- what is worn and held

// What items bring to a fight: status effects that they may give to either side.
class IStatusEffectSource {
 public:
  virtual ~IStatusEffectSource() = default;
  virtual const std::vector<StatusEffectApplying>& SelfStatusEffectsWhenAttacking() const = 0;
  virtual const std::vector<StatusEffectApplying>& EnemyStatusEffectsWhenAttacking() const = 0;
  virtual const std::vector<StatusEffectApplying>& SelfStatusEffectsWhenAttacked() const = 0;
  virtual const std::vector<StatusEffectApplying>& EnemyStatusEffectsWhenAttacked() const = 0;
};

class IEquipmentItem : public virtual IItem, public virtual IStatusEffectSource {
 public:
  virtual const EquipmentRequirement& Requirement() const = 0;
  virtual const AttributeMap& RequireAttributeAmounts() const = 0;
  virtual class EquipmentSet* EquipmentSet() const = 0;
  virtual float MaxDurability() const = 0;
  virtual bool DestroyIfBroken() const = 0;
  virtual uint8_t MaxSocket() const = 0;
  virtual const std::vector<EquipmentModel>& EquipmentModels() const = 0;
  virtual const CharacterStatsIncremental& IncreaseStats() const = 0;
  virtual const CharacterStatsIncremental& IncreaseStatsRate() const = 0;
  virtual const std::vector<AttributeIncremental>& IncreaseAttributes() const = 0;
  virtual const std::vector<AttributeIncremental>& IncreaseAttributesRate() const = 0;
  virtual const std::vector<ResistanceIncremental>& IncreaseResistances() const = 0;
  virtual const std::vector<ArmorIncremental>& IncreaseArmors() const = 0;
  virtual const std::vector<DamageIncremental>& IncreaseDamages() const = 0;
  virtual const std::vector<SkillLevel>& IncreaseSkillLevels() const = 0;
  virtual const ItemRandomBonus& RandomBonus() const = 0;
};

class IDefendEquipmentItem : public virtual IEquipmentItem {
 public:
  virtual const ArmorIncremental& ArmorAmount() const = 0;
};

class IArmorItem : public virtual IDefendEquipmentItem {
 public:
  virtual class ArmorType* ArmorType() const = 0;
};

class IShieldItem : public virtual IDefendEquipmentItem {};

class IWeaponItem : public virtual IEquipmentItem {
 public:
  virtual class WeaponType* WeaponType() const = 0;
  virtual const std::vector<EquipmentModel>& OffHandEquipmentModels() const = 0;
  virtual const DamageIncremental& DamageAmount() const = 0;
  virtual const IncrementalMinMaxFloat& HarvestDamageAmount() const = 0;
  virtual float MoveSpeedRateWhileReloading() const = 0;
  virtual float MoveSpeedRateWhileCharging() const = 0;
  virtual float MoveSpeedRateWhileAttacking() const = 0;
  virtual int16_t AmmoCapacity() const = 0;
  virtual BaseWeaponAbility* WeaponAbility() const = 0;
  virtual const struct CrosshairSetting& CrosshairSetting() const = 0;
  virtual engine::AudioClip* LaunchClip() const = 0;
  virtual engine::AudioClip* ReloadClip() const = 0;
  virtual engine::AudioClip* EmptyClip() const = 0;
  virtual enum FireType FireType() const = 0;
  virtual Vector2 FireStagger() const = 0;
  virtual uint8_t FireSpread() const = 0;
  virtual bool DestroyImmediatelyAfterFired() const = 0;
};

class IAmmoItem : public virtual IItem {
 public:
  virtual class AmmoType* AmmoType() const = 0;
  virtual const std::vector<DamageIncremental>& IncreaseDamages() const = 0;
};

class ISocketEnhancerItem : public virtual IItem, public virtual IStatusEffectSource {
 public:
  virtual const EquipmentBonus& SocketEnhanceEffect() const = 0;
};

// ---------------------------------------------------------------- what is used

// What the player may aim before it is used: skills and usable items.
class ICustomAimController {
 public:
  virtual ~ICustomAimController() = default;
  virtual bool HasCustomAimControls() const = 0;
  virtual AimPosition UpdateAimControls(const Vector2& aimAxes, int16_t level) = 0;  // each frame while it is aimed
  virtual void FinishAimControls(bool isCancel) = 0;
  virtual bool IsChanneledAbility() const = 0;
};

class IUsableItem : public virtual IItem, public virtual ICustomAimController {
 public:
  virtual float UseItemCooldown() const = 0;  // seconds
  virtual void UseItem(BaseCharacterEntity& character, int16_t itemIndex,
                       const CharacterItemPtr& item) = 0;  // on the server
};

class IPotionItem : public virtual IUsableItem {
 public:
  virtual const struct Buff& Buff() const = 0;
};

class IPetItem : public virtual IUsableItem {
 public:
  virtual Ref<BaseMonsterCharacterEntity> PetEntity() const = 0;
};

class IMountItem : public virtual IUsableItem {
 public:
  virtual Ref<VehicleEntity> MountEntity() const = 0;
};

class IBuildingItem : public virtual IUsableItem {
 public:
  virtual Ref<class BuildingEntity> BuildingEntity() const = 0;
};

class ISkillItem : public virtual IUsableItem {
 public:
  virtual BaseSkill* UsingSkill() const = 0;
  virtual int16_t UsingSkillLevel() const = 0;
};

}  // namespace Kalvora
