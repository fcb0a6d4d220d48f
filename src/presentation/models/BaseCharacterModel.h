// How a character looks and moves: what it plays for each action, wears, and holds. The kinds of animation behind it
// differ; a model that has no clips at all answers with actions that take no time.
//
// A character may have several: for each seat of a vehicle, and one for its player's own eyes. CharacterModelManager
// says which is shown; what is worn and what shines on it goes from one to the next. The main model has the sockets and
// what the designer says of hiding; the others use them too.
#pragma once

#include "character/CharacterRecords.h"
#include "entities/CharacterActions.h"
#include "entities/EntityModels.h"
#include "presentation/models/EquipmentContainer.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

class BaseEquipmentEntity;
class CharacterModelManager;

enum class SkillActivateAnimationType : int32_t { UseActivateAnimation, UseAttackAnimation };

// The character's models on vehicles of a type, one for each seat. None: the main one.
struct VehicleCharacterModel {
  class VehicleType* vehicleType = nullptr;
  std::vector<Ref<BaseCharacterModel>> modelsForEachSeats;
  static void Describe(ClassBuilder<VehicleCharacterModel>& model);
};

class BaseCharacterModel : public Described<BaseCharacterModel, GameEntityModel>,
                           public virtual IMoveableModel,
                           public virtual IJumppableModel,
                           public virtual IPickupableModel,
                           public virtual IDeadlyModel,
                           public virtual IHittableModel {
 public:
  static void Describe(ClassBuilder<BaseCharacterModel>& model);

  // ---- set by the designer
  std::vector<Ref<GameObject>> activateObjectsWhenSwitchModel;  // there while it is the one shown
  std::vector<Ref<GameObject>> deactivateObjectsWhenSwitchModel;
  std::vector<VehicleCharacterModel> vehicleModels;
  std::vector<EquipmentContainer> equipmentContainers;

  // ---- how long an action is, and when in it something happens: the same on every program
  virtual ActionAnimation GetRandomRightHandAttackAnimation(int32_t /*weaponType*/, int32_t /*randomSeed*/) const {
    return {};
  }
  virtual ActionAnimation GetRandomLeftHandAttackAnimation(int32_t /*weaponType*/, int32_t /*randomSeed*/) const {
    return {};
  }
  virtual ActionAnimation GetRightHandAttackAnimation(int32_t /*weaponType*/, int32_t /*index*/) const { return {}; }
  virtual ActionAnimation GetLeftHandAttackAnimation(int32_t /*weaponType*/, int32_t /*index*/) const { return {}; }
  virtual ActionAnimation GetSkillActivateAnimation(int32_t /*skill*/) const { return {}; }
  virtual ActionAnimation GetRightHandReloadAnimation(int32_t /*weaponType*/) const { return {}; }
  virtual ActionAnimation GetLeftHandReloadAnimation(int32_t /*weaponType*/) const { return {}; }
  virtual SkillActivateAnimationType UseSkillActivateAnimationType(const BaseSkill& /*skill*/) const { return {}; }

  // ---- playing it
  virtual void PlayMoveAnimation() {}  // what fits the state below; each frame
  virtual void PlayActionAnimation(AnimActionType /*type*/, int32_t /*dataId*/, int32_t /*index*/, float /*speed*/) {}
  virtual void StopActionAnimation() {}
  virtual void PlaySkillCastClip(int32_t /*skill*/, float /*duration*/) {}
  virtual void StopSkillCastAnimation() {}
  virtual void PlayWeaponChargeClip(int32_t /*weaponType*/, bool /*isLeftHand*/) {}
  virtual void StopWeaponChargeAnimation() {}
  virtual void PlayEquippedWeaponLaunch(bool isLeftHand);  // what the weapon itself shows
  virtual void PlayEquippedWeaponReload(bool isLeftHand);
  virtual void PlayEquippedWeaponCharge(bool isLeftHand);
  void PlayJumpAnimation() override {}
  float GetJumpAnimationDuration() const override { return 0; }
  void PlayPickupAnimation() override {}
  void PlayHitAnimation() override {}
  virtual void SetIsResting(bool /*isResting*/) {}  // no player sees it: it needn't move
  virtual void SetDefaultAnimations();              // alive, standing on the ground, looking down the screen

  // ---- what it shows. Overrides call their base first.
  virtual void SetEquipWeapons(const EquipWeaponsPtr& weapons);
  virtual void SetEquipItems(const CharacterItemList& items);  // of all that is worn, the armour
  virtual void SetBuffs(const RecordList<CharacterBuffPtr>& buffs);
  void SetIsDead(bool isDead) override { isDead_ = isDead; }
  void SetMoveAnimationSpeedMultiplier(float multiplier) override { moveAnimationSpeedMultiplier_ = multiplier; }
  void SetMovementState(MovementState movementState, ExtraMovementState extraMovementState, const Vector2& direction2D,
                        bool isFreezeAnimation) override;

  // What is worn or held at a position, where that has a life of its own.
  std::vector<BaseEquipmentEntity*> GetEquipmentEntities(const std::string& equipPosition) const;
  BaseEquipmentEntity* GetRightHandEquipmentEntity() const;
  BaseEquipmentEntity* GetLeftHandEquipmentEntity() const;
  virtual GameObject* GetRightHandMissileDamageTransform() const;  // where shots of that weapon begin, or none
  virtual GameObject* GetLeftHandMissileDamageTransform() const;
  Event<const std::string&> onEquipmentModelsInstantiated, onEquipmentModelsDestroyed;  // with the position

  // ---- one of several
  bool IsMainModel() const { return &MainModel() == this; }
  BaseCharacterModel& MainModel() const;
  bool IsTpsModel() const { return isTpsModel_; }  // it belongs to those seen in third person
  bool IsFpsModel() const { return isFpsModel_; }
  BaseCharacterModel* FindSeatModel(const VehicleType& vehicleType, uint8_t seatIndex) const;

 protected:
  // For the kinds of animation.
  virtual void OnSwitchingToAnotherModel() {}
  virtual void OnSwitchedToThisModel() {}
  // Worn or held from now on, at that place.
  virtual void AddingNewModel(GameObject& /*model*/, const EquipmentContainer& /*container*/) {}

  // As given last. Every kind of animation plays what fits these.
  bool isDead_ = false, isFreezeAnimation_ = false;
  float moveAnimationSpeedMultiplier_ = 1;
  MovementState movementState_ = MovementState::None;
  ExtraMovementState extraMovementState_ = ExtraMovementState::None;
  Vector2 direction2D_;
  EquipWeaponsPtr equipWeapons_;
  CharacterItemList equipItems_;
  RecordList<CharacterBuffPtr> buffs_;

 private:
  friend class CharacterModelManager;
  friend class EquipmentContainerSetter;
  struct WornModel {
    std::string equipSocket;
    Ref<GameObject> object;  // none: one that stood there before
  };
  // What is shown at one position.
  struct Worn {
    int32_t itemDataId = 0;
    std::vector<WornModel> models;
    std::vector<Ref<BaseEquipmentEntity>> entities;
  };
  struct PlacedEffect {
    Ref<GameEffect> effect;
    uint32_t handOut;  // the pool may have reused it by now
  };

  GameEntityModel& SocketOwner() override { return MainModel(); }
  const EquipmentContainer* FindEquipmentContainer(const std::string& equipSocket);

  void BecomeMain(bool isFps);
  void SwitchModel(BaseCharacterModel* previousModel);  // is shown from now on, in place of that one
  void ApplySwitchObjects(bool isShown) const;

  void InstantiateEquipModel(const std::string& equipPosition, const CharacterItem& item,
                             const std::vector<EquipmentModel>& equipmentModels);
  void PutOn(Worn& worn, const EquipmentModel& equipmentModel);
  void DestroyCacheModel(const std::string& equipPosition);
  void CoverDefaultModels();  // wherever it wears something, again after the figure was hidden

  void InstantiateBuffEffect(const std::string& key, const std::vector<Ref<GameEffect>>& effects);

  Ref<BaseCharacterModel> mainModel_;  // none: itself
  bool isTpsModel_ = false, isFpsModel_ = false;
  bool hasFoundEquipSockets_ = false;
  OrderedMap<std::string, Worn> worn_;                              // by equip position
  OrderedMap<std::string, std::vector<PlacedEffect>> buffEffects_;  // by buff, or name of an ailment
};

}  // namespace Kalvora
