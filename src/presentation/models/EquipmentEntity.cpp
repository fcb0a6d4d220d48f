#include "presentation/models/EquipmentEntity.h"

#include "core/PickOne.h"
#include "engine/view/Renderer.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/GameEffect.h"

namespace Kalvora {

static const engine::Register<EquipmentEntity> registered;

void BaseEquipmentEntity::Describe(ClassBuilder<BaseEquipmentEntity>& entity) {
  entity.Fields<&BaseEquipmentEntity::weaponLaunchEffects, &BaseEquipmentEntity::poolingWeaponLaunchEffects,
                &BaseEquipmentEntity::missileDamageTransform, &BaseEquipmentEntity::onSetup,
                &BaseEquipmentEntity::onEnable, &BaseEquipmentEntity::onDisable, &BaseEquipmentEntity::onPlayLaunch,
                &BaseEquipmentEntity::onPlayReload, &BaseEquipmentEntity::onPlayCharge>();
}
void EquipmentEntityEffect::Describe(ClassBuilder<EquipmentEntityEffect>& effect) {
  effect.Fields<&EquipmentEntityEffect::level, &EquipmentEntityEffect::materials,
                &EquipmentEntityEffect::equipmentMaterials, &EquipmentEntityEffect::effectObjects>();
}
void EquipmentEntity::Describe(ClassBuilder<EquipmentEntity>& entity) {
  entity.Fields<&EquipmentEntity::defaultMaterials, &EquipmentEntity::effects>();
}

// ---------------------------------------------------------------- its owner and its shots

void BaseEquipmentEntity::Setup(BaseCharacterModel* characterModel, const std::string& equipPosition, int32_t level) {
  characterModel_ = characterModel;
  equipPosition_ = equipPosition;
  SetLevel(level);
  onSetup.Raise();
}
void BaseEquipmentEntity::SetLevel(int32_t level) {
  if (level_ == level) return;
  level_ = level;
  OnLevelChanged(level);
}

void BaseEquipmentEntity::OnEnable() {
  for (const Ref<GameEffect>& effect : weaponLaunchEffects)
    if (effect) effect->gameObject->SetActive(false);
  onEnable.Raise();
}

void BaseEquipmentEntity::PlayLaunch() {
  if (!gameObject->IsActiveInHierarchy()) return;
  if (!weaponLaunchEffects.empty())
    if (const Ref<GameEffect>& effect = PickOne(weaponLaunchEffects)) effect->Play();
  GameEffectPoolContainer::PlayRandomEffect(poolingWeaponLaunchEffects);
  onPlayLaunch.Raise();
}
void BaseEquipmentEntity::SetMissileDamageTransformAsPoolingEffectsContainer() {
  for (GameEffectPoolContainer& effect : poolingWeaponLaunchEffects) effect.container = missileDamageTransform;
}

// ---------------------------------------------------------------- how refined it looks

bool EquipmentEntity::MigrateMaterials() {
  bool hasChanged = false;
  engine::Renderer* own = nullptr;  // the first that has a shape: effects may stand before it
  for (auto* renderer : gameObject->GetComponentsInChildren<engine::Renderer>(true))
    if (!own && !renderer->Materials().empty()) own = renderer;
  if (defaultMaterials.empty() && own) {
    defaultMaterials.push_back({own, own->Materials()});
    hasChanged = true;
  }
  for (EquipmentEntityEffect& effect : effects) {
    if (effect.materials.empty() || !effect.equipmentMaterials.empty()) continue;
    effect.equipmentMaterials.push_back({own, effect.materials});
    hasChanged = true;
  }
  return hasChanged;
}

void EquipmentEntity::Awake() { OnLevelChanged(Level()); }  // which it may have had while it was hidden

void EquipmentEntity::OnLevelChanged(int32_t level) {
  const EquipmentEntityEffect* reached = nullptr;  // the highest
  for (const EquipmentEntityEffect& effect : effects) {
    if (effect.level <= level && (!reached || effect.level >= reached->level)) reached = &effect;
    for (const Ref<GameObject>& object : effect.effectObjects)
      if (object) object->SetActive(false);
  }
  ApplyMaterials(reached ? reached->equipmentMaterials : defaultMaterials);
  if (!reached) return;
  for (const Ref<GameObject>& object : reached->effectObjects)
    if (object) object->SetActive(true);
}

}  // namespace Kalvora
