// A character model that plays plain clips. How it plays them is up to AnimatorCharacterModel and
// AnimationCharacterModel.
#pragma once

#include "presentation/models/CharacterModelWithSets.h"
#include "presentation/models/RemakeAnimations.h"

namespace engine {
class BaseAnimator;
class SkinnedMeshRenderer;
}  // namespace engine

namespace Kalvora {

class BaseRemakeCharacterModel
    : public Described<
          BaseRemakeCharacterModel,
          CharacterModelWithSets<Remake::DefaultAnimations, Remake::WeaponAnimations, Remake::SkillAnimations>> {
 public:
  BaseRemakeCharacterModel();
  ~BaseRemakeCharacterModel() override;
  static void Describe(ClassBuilder<BaseRemakeCharacterModel>& model);

  // ---- set by the designer
  Ref<engine::SkinnedMeshRenderer> skinnedMeshRenderer;  // of the body; clothes follow its bones

  // ---- what it plays besides actions
  Remake::Clip GetWeaponChargeClip(int32_t dataId, bool isLeftHand) const;
  Remake::Clip GetSkillCastClip(int32_t dataId) const;
  bool IsSkillCastClipPlayingAllLayers(int32_t dataId) const;

  void SetIsResting(bool isResting) override;
  void SetEquipWeapons(const EquipWeaponsPtr& weapons) override;

 protected:
  void Awake() override;
  void AddingNewModel(GameObject& model, const EquipmentContainer& container) override;

  // The clip player, or none. It is disabled on servers without a screen.
  virtual engine::BaseAnimator* Player() const = 0;
  // Gets it ready for the clips below, once.
  virtual void SetupComponent() {}
  // Plays these from now on; what a set lacks is that of the defaults.
  virtual void SetupClips(const Remake::MovementAnimations& animations) = 0;
};

}  // namespace Kalvora
