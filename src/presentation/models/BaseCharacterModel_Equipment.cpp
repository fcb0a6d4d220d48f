// What a character wears and holds, as it is seen, and the effects of its buffs. Things stay as long as the item is the
// same; refining it only sets them up anew.
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/physics/Collider.h"
#include "gamedata/Buff.h"
#include "gamedata/IItem.h"
#include "gamedata/ItemExtension.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/EquipmentEntity.h"
#include "presentation/models/GameEffect.h"

namespace Kalvora {

static const std::string RIGHT_HAND(GameDataConst::EQUIP_POSITION_RIGHT_HAND);
static const std::string LEFT_HAND(GameDataConst::EQUIP_POSITION_LEFT_HAND);

// ---------------------------------------------------------------- what is where

const EquipmentContainer* BaseCharacterModel::FindEquipmentContainer(const std::string& equipSocket) {
  BaseCharacterModel& main = MainModel();
  if (!std::exchange(main.hasFoundEquipSockets_, true))
    for (auto* setter : main.gameObject->GetComponentsInChildren<EquipmentContainerSetter>(true))
      setter->ApplyToCharacterModel(&main);
  return FindSocket(main.equipmentContainers, &EquipmentContainer::equipSocket, equipSocket, *main.gameObject);
}

std::vector<BaseEquipmentEntity*> BaseCharacterModel::GetEquipmentEntities(const std::string& equipPosition) const {
  std::vector<BaseEquipmentEntity*> entities;
  if (const Worn* worn = worn_.Find(equipPosition))
    for (const Ref<BaseEquipmentEntity>& entity : worn->entities)
      if (entity) entities.push_back(entity);
  return entities;
}
static BaseEquipmentEntity* First(const std::vector<BaseEquipmentEntity*>& entities) {
  return entities.empty() ? nullptr : entities.front();
}
BaseEquipmentEntity* BaseCharacterModel::GetRightHandEquipmentEntity() const {
  return First(GetEquipmentEntities(RIGHT_HAND));
}
BaseEquipmentEntity* BaseCharacterModel::GetLeftHandEquipmentEntity() const {
  return First(GetEquipmentEntities(LEFT_HAND));
}
static GameObject* Muzzle(const BaseEquipmentEntity* entity) {
  return entity ? entity->missileDamageTransform : nullptr;
}
GameObject* BaseCharacterModel::GetRightHandMissileDamageTransform() const {
  return Muzzle(GetRightHandEquipmentEntity());
}
GameObject* BaseCharacterModel::GetLeftHandMissileDamageTransform() const {
  return Muzzle(GetLeftHandEquipmentEntity());
}

void BaseCharacterModel::PlayEquippedWeaponLaunch(bool isLeftHand) {
  if (auto* weapon = isLeftHand ? GetLeftHandEquipmentEntity() : GetRightHandEquipmentEntity()) weapon->PlayLaunch();
}
void BaseCharacterModel::PlayEquippedWeaponReload(bool isLeftHand) {
  if (auto* weapon = isLeftHand ? GetLeftHandEquipmentEntity() : GetRightHandEquipmentEntity()) weapon->PlayReload();
}
void BaseCharacterModel::PlayEquippedWeaponCharge(bool isLeftHand) {
  if (auto* weapon = isLeftHand ? GetLeftHandEquipmentEntity() : GetRightHandEquipmentEntity()) weapon->PlayCharge();
}

// ---------------------------------------------------------------- on and off

void BaseCharacterModel::SetEquipWeapons(const EquipWeaponsPtr& weapons) {
  equipWeapons_ = weapons;
  if (!IsSeen()) return;
  if (const IWeaponItem* weapon = GetRightHandWeaponItem(weapons))
    InstantiateEquipModel(RIGHT_HAND, *weapons->rightHand, weapon->EquipmentModels());
  else DestroyCacheModel(RIGHT_HAND);
  if (const IWeaponItem* weapon = GetLeftHandWeaponItem(weapons))
    InstantiateEquipModel(LEFT_HAND, *weapons->leftHand, weapon->OffHandEquipmentModels());
  else if (const IShieldItem* shield = GetLeftHandShieldItem(weapons))
    InstantiateEquipModel(LEFT_HAND, *weapons->leftHand, shield->EquipmentModels());
  else DestroyCacheModel(LEFT_HAND);
}

void BaseCharacterModel::SetEquipItems(const CharacterItemList& items) {
  equipItems_ = items;
  if (!IsSeen()) return;
  OrderedMap<std::string, const CharacterItem*> wanted;  // of two at one position the later one is seen
  for (const CharacterItemPtr& item : equipItems_)
    if (const IArmorItem* armor = item ? item->GetArmorItem() : nullptr)
      wanted[ItemExtension::GetEquipPosition(armor)] = item.get();
  std::vector<std::string> ended;
  for (const auto& [position, worn] : worn_)
    if (position != RIGHT_HAND && position != LEFT_HAND && !wanted.Find(position)) ended.push_back(position);
  for (const std::string& position : ended) DestroyCacheModel(position);
  for (const auto& [position, item] : wanted)
    InstantiateEquipModel(position, *item, item->GetArmorItem()->EquipmentModels());
}

void BaseCharacterModel::InstantiateEquipModel(const std::string& equipPosition, const CharacterItem& item,
                                               const std::vector<EquipmentModel>& equipmentModels) {
  if (equipPosition.empty()) return;
  Worn* worn = worn_.Find(equipPosition);
  const bool isNew = !worn || worn->itemDataId != item.dataId;
  if (isNew) {
    DestroyCacheModel(equipPosition);
    worn = &worn_[equipPosition];
    worn->itemDataId = item.dataId;
    for (const EquipmentModel& equipmentModel : equipmentModels) PutOn(*worn, equipmentModel);
  }
  for (const Ref<BaseEquipmentEntity>& entity : worn->entities)
    if (entity) entity->Setup(this, equipPosition, item.level);
  if (isNew && !worn->models.empty()) onEquipmentModelsInstantiated.Raise(equipPosition);
}

void BaseCharacterModel::PutOn(Worn& worn, const EquipmentModel& equipmentModel) {
  const EquipmentContainer* found = FindEquipmentContainer(equipmentModel.equipSocket);
  if (!found) return;
  const EquipmentContainer container = *found;  // a copy: a new model may look for others, and the list grows
  GameObject* shown = nullptr;
  if (equipmentModel.useInstantiatedObject) {
    if (!container.ActivateInstantiatedObject(equipmentModel.instantiatedObjectIndex)) return;
    shown = container.instantiatedObjects[static_cast<size_t>(equipmentModel.instantiatedObjectIndex)];
    worn.models.push_back({container.equipSocket, nullptr});
  } else {
    if (!equipmentModel.model) return;
    container.DeactivateInstantiatedObjects();
    shown = &engine::Instantiate(*equipmentModel.model, {.position = equipmentModel.localPosition,
                                                         .rotation = Quaternion::Euler(equipmentModel.localEulerAngles),
                                                         .parent = container.transform,
                                                         .worldPose = false,
                                                         .active = false});
    const Vector3& scale = equipmentModel.localScale;
    shown->transform.SetLocalScale(scale == Vector3{} ? Vector3{1, 1, 1} : scale);
    const int32_t layer = IsFpsModel() ? gameObject->layer : int32_t{GameInstance::Singleton()->characterLayer};
    GenericUtils::SetLayerRecursively(*shown, layer, true);
    GenericUtils::RemoveComponentsInChildren<engine::Collider>(*shown, true);
    shown->SetActive(true);
    worn.models.push_back({container.equipSocket, shown});
    AddingNewModel(*shown, container);
  }
  container.SetActiveDefaultModel(false);
  if (auto* entity = shown->GetComponent<BaseEquipmentEntity>()) worn.entities.emplace_back(entity);
}

void BaseCharacterModel::DestroyCacheModel(const std::string& equipPosition) {
  const Worn* found = worn_.Find(equipPosition);
  if (!found) return;
  const Worn worn = *found;
  worn_.Remove(equipPosition);
  for (const WornModel& model : worn.models) {
    if (model.object) engine::DestroyNow(*model.object);  // what takes its place may cover the same parts
    if (const EquipmentContainer* container = FindEquipmentContainer(model.equipSocket)) {
      container->DeactivateInstantiatedObjects();
      container->SetActiveDefaultModel(!MainModel().IsLeftOut(container->defaultModel));
    }
  }
  CoverDefaultModels();  // something else may be worn there
  onEquipmentModelsDestroyed.Raise(equipPosition);
}

void BaseCharacterModel::CoverDefaultModels() {
  for (const auto& [position, worn] : worn_)
    for (const WornModel& model : worn.models)
      if (const EquipmentContainer* container = FindEquipmentContainer(model.equipSocket))
        container->SetActiveDefaultModel(false);
}

// ---------------------------------------------------------------- buffs

void BaseCharacterModel::SetBuffs(const RecordList<CharacterBuffPtr>& buffs) {
  buffs_ = buffs;
  if (!IsSeen() || (buffs_.Empty() && buffEffects_.Empty())) return;
  if (IsFpsModel()) return;  // they are on the body already, and would hide what its player wants to see
  const GameInstance& game = *GameInstance::Singleton();
  std::vector<std::string> wanted;
  const auto show = [&](const std::string& key, const std::vector<Ref<GameEffect>>& effects) {
    InstantiateBuffEffect(key, effects);
    wanted.push_back(key);
  };
  for (const CharacterBuffPtr& each : buffs_) {
    const Buff& buff = each->GetBuff();
    show(each->GetKey(), buff.effects);
    switch (buff.ailment) {  // however many buffs bring it, it is shown once
      case AilmentPresets::Stun:
        show("Stun", game.stunEffects);
        break;
      case AilmentPresets::Mute:
        show("Mute", game.muteEffects);
        break;
      case AilmentPresets::Freeze:
        show("Freeze", game.freezeEffects);
        break;
      case AilmentPresets::None:
        break;
    }
  }
  std::vector<std::string> ended;
  for (const auto& [key, effects] : buffEffects_)
    if (std::ranges::find(wanted, key) == wanted.end()) ended.push_back(key);
  for (const std::string& key : ended) {
    for (const PlacedEffect& placed : buffEffects_[key])
      if (placed.effect && !placed.effect->isIdle && placed.effect->handOut == placed.handOut)
        placed.effect->DestroyEffect();
    buffEffects_.Remove(key);
  }
}

void BaseCharacterModel::InstantiateBuffEffect(const std::string& key, const std::vector<Ref<GameEffect>>& effects) {
  if (effects.empty() || buffEffects_.Find(key)) return;
  std::vector<PlacedEffect>& placed = buffEffects_[key];
  for (GameEffect* effect : InstantiateEffect(effects)) placed.push_back({effect, effect->handOut});
}

}  // namespace Kalvora
