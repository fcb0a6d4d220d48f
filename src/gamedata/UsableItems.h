// What a player uses from the inventory: drink, call a pet, mount, build, cast, travel. UseItem runs on the server; the
// aiming on the player's own machine.
#pragma once

#include "core/Placements.h"
#include "gamedata/BaseItem.h"
#include "gamedata/Buff.h"

namespace Kalvora {

// An item that is used where the character stands, without aiming.
template <class Self>
class UnaimedItem : public Described<Self, BaseItem>, public virtual IUsableItem {
 public:
  float useItemCooldown = 0;

  float UseItemCooldown() const override { return useItemCooldown; }
  bool HasCustomAimControls() const override { return false; }
  AimPosition UpdateAimControls(const Vector2&, int16_t) override { return {}; }
  void FinishAimControls(bool) override {}
  bool IsChanneledAbility() const override { return false; }
};

class PotionItem : public UnaimedItem<PotionItem>, public virtual IPotionItem {
 public:
  static void Describe(ClassBuilder<PotionItem>& item);
  struct Buff buff;

  const struct Buff& Buff() const override { return buff; }
  void UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) override;
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Potion; }
  void PrepareRelatesData() override;
};

class PetItem : public UnaimedItem<PetItem>, public virtual IPetItem {
 public:
  static void Describe(ClassBuilder<PetItem>& item);
  Ref<BaseMonsterCharacterEntity> petEntity;

  Ref<BaseMonsterCharacterEntity> PetEntity() const override { return petEntity; }
  void UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) override;
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Pet; }
  void PrepareRelatesData() override;
};

class MountItem : public UnaimedItem<MountItem>, public virtual IMountItem {
 public:
  static void Describe(ClassBuilder<MountItem>& item);
  Ref<VehicleEntity> mountEntity;

  Ref<VehicleEntity> MountEntity() const override { return mountEntity; }
  void UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) override;
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Mount; }
  void PrepareRelatesData() override;
};

class BuildingItem : public Described<BuildingItem, BaseItem>, public virtual IBuildingItem {
 public:
  static void Describe(ClassBuilder<BuildingItem>& item);
  Ref<class BuildingEntity> buildingEntity;
  float useItemCooldown = 0;

  Ref<class BuildingEntity> BuildingEntity() const override { return buildingEntity; }
  float UseItemCooldown() const override { return useItemCooldown; }
  void UseItem(BaseCharacterEntity&, int16_t, const CharacterItemPtr&) override {}  // the building component places it
  bool HasCustomAimControls() const override { return true; }
  AimPosition UpdateAimControls(const Vector2& aimAxes, int16_t level) override;
  void FinishAimControls(bool isCancel) override;
  bool IsChanneledAbility() const override { return false; }
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Building; }
  void PrepareRelatesData() override;
};

class SkillItem : public Described<SkillItem, BaseItem>, public virtual ISkillItem {
 public:
  static void Describe(ClassBuilder<SkillItem>& item);
  BaseSkill* usingSkill = nullptr;
  int16_t usingSkillLevel = 0;
  float useItemCooldown = 0;

  BaseSkill* UsingSkill() const override { return usingSkill; }
  int16_t UsingSkillLevel() const override { return usingSkillLevel; }
  float UseItemCooldown() const override { return useItemCooldown; }
  void UseItem(BaseCharacterEntity&, int16_t, const CharacterItemPtr&) override {}  // the skill component casts it
  bool HasCustomAimControls() const override;
  AimPosition UpdateAimControls(const Vector2& aimAxes, int16_t level) override;
  void FinishAimControls(bool isCancel) override;
  bool IsChanneledAbility() const override;
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Skill; }
  void PrepareRelatesData() override;
};

class WarpToMapItem : public UnaimedItem<WarpToMapItem> {
 public:
  static void Describe(ClassBuilder<WarpToMapItem>& item);
  WarpPortalType warpPortalType = WarpPortalType::Default;
  BaseMapInfo* warpToMapInfo = nullptr;
  Vector3 warpToPosition;
  bool warpOverrideRotation = false;
  Vector3 warpToRotation;

  void UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) override;
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Potion; }
};

class WarpToRespawnPointItem : public UnaimedItem<WarpToRespawnPointItem> {
 public:
  static void Describe(ClassBuilder<WarpToRespawnPointItem>& item);
  void UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) override;
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Potion; }
};

}  // namespace Kalvora
