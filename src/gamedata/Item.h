// The older form of items: one class with the fields of every kind, which behaves as its itemType says. The game makes
// its default weapon from it.
#pragma once

#include "gamedata/BaseItem.h"
#include "gamedata/Buff.h"
#include "gamedata/EquipmentParts.h"

namespace Kalvora {

// The numbers follow the order here, Junk being 0 and Pet 7, so a kind inserted in the middle
// renumbers all those after it. This is a separate type from the ItemType that ItemExtension
// tests, and it splits attribute and skill items more finely.
enum class LegacyItemType : uint8_t {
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
  AttributeIncrease,
  AttributeReset,
  Skill,
  SkillLearn,
  SkillReset
};

// One class implements the interfaces of many kinds at once, so a cast to IArmorItem or IPetItem
// succeeds whatever the item is. The kind has to be asked through ItemType(). The interfaces are
// virtual bases, so each is held once even when several paths lead to it.
class Item : public Described<Item, BaseItem>,
             public EquipmentPart,
             public WeaponPart,
             public virtual IArmorItem,
             public virtual IShieldItem,
             public virtual IAmmoItem,
             public virtual IPotionItem,
             public virtual IBuildingItem,
             public virtual IPetItem,
             public virtual IMountItem,
             public virtual ISkillItem,
             public virtual ISocketEnhancerItem {
 public:
  static void Describe(ClassBuilder<Item>& item);
  Item();
  LegacyItemType itemType = LegacyItemType::Junk;
  float useItemCooldown = 0;
  std::vector<EquipmentModel> subEquipmentModels;  // in the off hand
  // The word class is needed here: the method ArmorType() below hides the type of the same name
  // inside this class.
  class ArmorType* armorType = nullptr;
  ArmorIncremental armorAmount;
  engine::AudioClip* launchClip = nullptr;
  engine::AudioClip* reloadClip = nullptr;
  engine::AudioClip* emptyClip = nullptr;
  struct Buff buff;
  class AmmoType* ammoType = nullptr;
  Ref<class BuildingEntity> buildingEntity;
  Ref<BaseMonsterCharacterEntity> petEntity;
  Ref<VehicleEntity> mountEntity;
  EquipmentBonus socketEnhanceEffect;
  AttributeAmount attributeAmount;  // AttributeIncrease
  SkillLevel skillLevel;            // Skill and SkillLearn

  Item& GenerateDefaultItem(class WeaponType& type);

  enum ItemType ItemType() const override;
  std::string TypeTitle() const override;
  void PrepareRelatesData() override;
  class ArmorType* ArmorType() const override;    // the game's default one when none is set
  class WeaponType* WeaponType() const override;  // likewise
  // The getters written in place return their field without a look at itemType. A potion with an
  // armorAmount would still report it, so callers test the kind first, as ItemExtension does.
  const ArmorIncremental& ArmorAmount() const override { return armorAmount; }
  const std::vector<EquipmentModel>& OffHandEquipmentModels() const override { return subEquipmentModels; }
  engine::AudioClip* LaunchClip() const override { return launchClip; }
  engine::AudioClip* ReloadClip() const override { return reloadClip; }
  engine::AudioClip* EmptyClip() const override { return emptyClip; }
  class AmmoType* AmmoType() const override { return ammoType; }
  // The list is an inherited field. ItemExtension asks for it both as the damage of ammunition and
  // as a bonus of equipment.
  const std::vector<DamageIncremental>& IncreaseDamages() const override { return increaseDamages; }
  const struct Buff& Buff() const override { return buff; }
  Ref<class BuildingEntity> BuildingEntity() const override { return buildingEntity; }
  Ref<BaseMonsterCharacterEntity> PetEntity() const override { return petEntity; }
  Ref<VehicleEntity> MountEntity() const override { return mountEntity; }
  // The skill and its level are read from the same skillLevel field, so the two getters answer for
  // one pair. With no skill set this gives null.
  BaseSkill* UsingSkill() const override { return skillLevel.skill; }
  int16_t UsingSkillLevel() const override { return skillLevel.level; }
  const EquipmentBonus& SocketEnhanceEffect() const override { return socketEnhanceEffect; }
  float UseItemCooldown() const override { return useItemCooldown; }
  void UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) override;
  bool HasCustomAimControls() const override;
  AimPosition UpdateAimControls(const Vector2& aimAxes, int16_t level) override;
  void FinishAimControls(bool isCancel) override;
  bool IsChanneledAbility() const override;
};

}  // namespace Kalvora
