#include "presentation/models/BaseRemakeCharacterModel.h"

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "engine/animation/BaseAnimator.h"
#include "engine/object/GameObject.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "presentation/models/CharacterAlignOnGround.h"

namespace Kalvora {

BaseRemakeCharacterModel::BaseRemakeCharacterModel() = default;
BaseRemakeCharacterModel::~BaseRemakeCharacterModel() = default;

void BaseRemakeCharacterModel::Describe(ClassBuilder<BaseRemakeCharacterModel>& model) {
  model.Fields<&BaseRemakeCharacterModel::skinnedMeshRenderer>();
}

void BaseRemakeCharacterModel::Awake() {
  defaultAnimations.CompleteDirections();
  BaseCharacterModel::Awake();
  SetupComponent();
  if (!IsSeen()) SetIsResting(true);
  if (IsMainModel()) SetDefaultAnimations();
}

void BaseRemakeCharacterModel::SetIsResting(bool isResting) {
  const bool moves = !isResting && IsSeen();
  if (engine::BaseAnimator* player = Player()) player->SetEnabled(moves);
  if (auto* leaning = gameObject->GetComponent<CharacterAlignOnGround>()) leaning->SetEnabled(moves);
}

// ---------------------------------------------------------------- what it plays besides actions

Remake::Clip BaseRemakeCharacterModel::GetWeaponChargeClip(int32_t dataId, bool isLeftHand) const {
  const auto field =
      isLeftHand ? &Remake::CharacterAnimations::leftHandChargeClip : &Remake::CharacterAnimations::rightHandChargeClip;
  const Remake::WeaponAnimations* animations = TryGetWeaponAnimations(dataId);
  return animations && animations->*field ? animations->*field : defaultAnimations.*field;
}
Remake::Clip BaseRemakeCharacterModel::GetSkillCastClip(int32_t dataId) const {
  const Remake::SkillAnimations* animations = TryGetSkillAnimations(dataId);
  return animations && animations->castClip ? animations->castClip : defaultAnimations.skillCastClip;
}
bool BaseRemakeCharacterModel::IsSkillCastClipPlayingAllLayers(int32_t dataId) const {
  const Remake::SkillAnimations* animations = TryGetSkillAnimations(dataId);
  return animations && animations->castClip ? animations->playCastClipAllLayers
                                            : defaultAnimations.playSkillCastClipAllLayers;
}

// ---------------------------------------------------------------- what it wears and holds

void BaseRemakeCharacterModel::SetEquipWeapons(const EquipWeaponsPtr& weapons) {
  BaseCharacterModel::SetEquipWeapons(weapons);
  const GameInstance* game = GameInstance::Singleton();
  if (!game) return;
  const IWeaponItem* item = GetRightHandWeaponItem(weapons);
  if (!item) item = GetLeftHandWeaponItem(weapons);
  if (!item) item = game->DefaultWeaponItem();
  const WeaponType* weaponType = item ? item->WeaponType() : nullptr;
  const Remake::WeaponAnimations* animations = weaponType ? TryGetWeaponAnimations(weaponType->DataId()) : nullptr;
  static const Remake::MovementAnimations NO_SET;
  SetupClips(animations ? static_cast<const Remake::MovementAnimations&>(*animations) : NO_SET);
}

void BaseRemakeCharacterModel::AddingNewModel(GameObject& model, const EquipmentContainer& container) {
  BaseCharacterModel::AddingNewModel(model, container);
  auto* worn = model.GetComponentInChildren<engine::SkinnedMeshRenderer>(true);
  if (!worn || !skinnedMeshRenderer) return;
  const engine::SkinnedMeshRenderer* body = nullptr;
  if (container.defaultModel) body = container.defaultModel->GetComponentInChildren<engine::SkinnedMeshRenderer>(true);
  if (!body) body = skinnedMeshRenderer;
  worn->SetBones(body->Bones(), body->RootBone());
}

}  // namespace Kalvora
