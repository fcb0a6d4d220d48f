// A worn or held piece of equipment that has a life of its own: it shows its shots, says where they begin, and looks
// better the more it is refined.
#pragma once

#include "presentation/models/GameEntityModel.h"
#include "presentation/models/PoolingGameEffectsPlayer.h"

namespace Kalvora {

class BaseEquipmentEntity : public Described<BaseEquipmentEntity, Component>, public virtual IPoolDescriptorCollection {
 public:
  static void Describe(ClassBuilder<BaseEquipmentEntity>& entity);

  // ---- set by the designer
  std::vector<Ref<GameEffect>> weaponLaunchEffects;                 // below it; one of them is played with each shot
  std::vector<GameEffectPoolContainer> poolingWeaponLaunchEffects;  // and one of these
  Ref<GameObject> missileDamageTransform;                           // where shots begin; none: where its character says
  Event<> onSetup, onEnable, onDisable, onPlayLaunch, onPlayReload, onPlayCharge;

  // ---- its owner
  BaseCharacterModel* CharacterModel() const { return characterModel_; }
  const std::string& EquipPosition() const { return equipPosition_; }
  int32_t Level() const { return level_; }
  void SetLevel(int32_t level);
  virtual void Setup(BaseCharacterModel* characterModel, const std::string& equipPosition, int32_t level);

  virtual void PlayLaunch();
  virtual void PlayReload() { onPlayReload.Raise(); }
  virtual void PlayCharge() { onPlayCharge.Raise(); }
  std::vector<Ref<IPoolDescriptor>> PoolDescriptors() const override {
    return GameEffectPoolContainer::PoolDescriptors(poolingWeaponLaunchEffects);
  }
  void SetMissileDamageTransformAsPoolingEffectsContainer();  // where its shots begin, their effects are seen

 protected:
  virtual void OnLevelChanged(int32_t level) = 0;
  void OnEnable() override;
  void OnDisable() override { onDisable.Raise(); }

 private:
  Ref<BaseCharacterModel> characterModel_;
  std::string equipPosition_;
  int32_t level_ = 0;
};

// What it looks like from a level on, until another one applies.
struct EquipmentEntityEffect {
  int32_t level = 0;
  std::vector<engine::Material*> materials;            // of its own shape
  std::vector<MaterialCollection> equipmentMaterials;  // or of several
  std::vector<Ref<GameObject>> effectObjects;
  static void Describe(ClassBuilder<EquipmentEntityEffect>& effect);
};

class EquipmentEntity : public Described<EquipmentEntity, BaseEquipmentEntity> {
 public:
  static void Describe(ClassBuilder<EquipmentEntity>& entity);
  std::vector<MaterialCollection> defaultMaterials;  // below the first of these levels
  std::vector<EquipmentEntityEffect> effects;

  // On a template, when its item is registered: finds its own shape, and remembers the materials that it comes with.
  // True when that said anything new.
  bool MigrateMaterials();

 protected:
  void Awake() override;
  void OnLevelChanged(int32_t level) override;
};

}  // namespace Kalvora
