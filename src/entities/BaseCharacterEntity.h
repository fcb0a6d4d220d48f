// A character in the world, player or monster. The rules access it as ICharacterData, like a record in a file; their
// changes on the server are replicated.
//
// Changes of its lists are told once a frame, when its totals hold them already. It acts through four components
// (CharacterActions.h), behind gates that say whether it may.
#pragma once

#include "character/CharacterDataCache.h"
#include "character/SyncLists.h"
#include "entities/CharacterActions.h"
#include "entities/DamageableEntity.h"
#include "entities/PhysicFunctions.h"
#include "entities/Wishes.h"

namespace Kalvora {

class CharacterModelManager;
struct CrosshairSetting;

// With which hand, which weapon and which clips an action is done.
struct ActionData {
  AnimActionType animActionType = AnimActionType::None;
  int32_t animationDataId = 0;  // of the skill, or of the weapon's type
  CharacterItemPtr weapon;
};

// One trigger of an attack or a skill, as add-ons and effects are told.
struct AttackTrigger {
  bool isLeftHand = false;
  CharacterItemPtr weapon;
  int32_t hitIndex = 0;
  const DamageInfo* damageInfo = nullptr;  // of attacks
  const DamageMap* damageAmounts = nullptr;
  AimPosition aimPosition;
  BaseSkill* skill = nullptr;  // of skills, as are these two
  int16_t skillLevel = 0;
  uint32_t targetObjectId = 0;
};

class BaseCharacterEntity : public Described<BaseCharacterEntity, DamageableEntity>, public virtual ICharacterData {
 public:
  static constexpr uint8_t ACTION_TO_SERVER_DATA_CHANNEL = 1, ACTION_TO_CLIENT_DATA_CHANNEL = 1;
  static constexpr float ACTION_DELAY = 0.1f;          // seconds between two actions
  static constexpr float COMBATANT_MESSAGE_DELAY = 1;  // between two messages to the player
  static constexpr float RESPAWN_GROUNDED_CHECK_DURATION = 1;
  static constexpr float FIND_ENTITY_DISTANCE_BUFFER = 1;  // searches are that much more generous than asked
  BaseCharacterEntity();
  ~BaseCharacterEntity() override;
  static void Describe(ClassBuilder<BaseCharacterEntity>& entity);

  // ---- set by the designer. Places not set: where it stands, and shots begin where blows do.
  Ref<GameObject> meleeDamageTransform, missileDamageTransform, characterUiTransform, miniMapUiTransform;
  CharacterRace* race = nullptr;
  Event<> onDead, onRespawn, onLevelUp;

  // ---- ICharacterData
  const std::string& Id() const override { return id.Get(); }
  void SetId(std::string value) override { id.Set(std::move(value)); }
  int32_t EntityId() const override { return BaseGameEntity::EntityId(); }
  void SetEntityId(int32_t) override {}
  const std::string& CharacterName() const override { return syncTitle.Get(); }
  void SetCharacterName(std::string name) override { syncTitle.Set(std::move(name)); }
  const std::string& Title() const override { return BaseGameEntity::Title(); }
  void SetTitle(std::string title) override { BaseGameEntity::SetTitle(std::move(title)); }
  int16_t Level() const override { return level.Get(); }
  void SetLevel(int16_t value) override { level.Set(value); }
  int32_t Exp() const override { return exp.Get(); }
  void SetExp(int32_t value) override { exp.Set(value); }
  int32_t CurrentHp() const override { return DamageableEntity::CurrentHp(); }
  void SetCurrentHp(int32_t value) override {
    DamageableEntity::SetCurrentHp(value);
    if (value > 0) isKilled_ = false;
  }
  int32_t CurrentMp() const override { return currentMp.Get(); }
  void SetCurrentMp(int32_t value) override { currentMp.Set(value); }
  int32_t CurrentStamina() const override { return currentStamina.Get(); }
  void SetCurrentStamina(int32_t value) override { currentStamina.Set(value); }
  int32_t CurrentFood() const override { return currentFood.Get(); }
  void SetCurrentFood(int32_t value) override { currentFood.Set(value); }
  int32_t CurrentWater() const override { return currentWater.Get(); }
  void SetCurrentWater(int32_t value) override { currentWater.Set(value); }
  uint8_t EquipWeaponSet() const override { return equipWeaponSet.Get(); }
  void SetEquipWeaponSet(uint8_t index) override { equipWeaponSet.Set(index); }
  EquipWeaponsPtr EquipWeapons() const override;
  void SetEquipWeapons(EquipWeaponsPtr weapons) override;
  RecordList<EquipWeaponsPtr>& SelectableWeaponSets() override { return selectableWeaponSets; }
  const RecordList<EquipWeaponsPtr>& SelectableWeaponSets() const override { return selectableWeaponSets; }
  RecordList<CharacterAttributePtr>& Attributes() override { return attributes; }
  const RecordList<CharacterAttributePtr>& Attributes() const override { return attributes; }
  RecordList<CharacterSkillPtr>& Skills() override { return skills; }
  const RecordList<CharacterSkillPtr>& Skills() const override { return skills; }
  RecordList<CharacterSkillUsagePtr>& SkillUsages() override { return skillUsages; }
  const RecordList<CharacterSkillUsagePtr>& SkillUsages() const override { return skillUsages; }
  RecordList<CharacterBuffPtr>& Buffs() override { return buffs; }
  const RecordList<CharacterBuffPtr>& Buffs() const override { return buffs; }
  CharacterItemList& EquipItems() override { return equipItems; }
  const CharacterItemList& EquipItems() const override { return equipItems; }
  CharacterItemList& NonEquipItems() override { return nonEquipItems; }
  const CharacterItemList& NonEquipItems() const override { return nonEquipItems; }
  RecordList<CharacterSummonPtr>& Summons() override { return summons; }
  const RecordList<CharacterSummonPtr>& Summons() const override { return summons; }

  // ---- from its totals
  int32_t MaxHp() const override { return Caches().maxHp; }
  int32_t MaxMp() const { return Caches().maxMp; }
  int32_t MaxStamina() const { return Caches().maxStamina; }
  int32_t MaxFood() const { return Caches().maxFood; }
  int32_t MaxWater() const { return Caches().maxWater; }
  const CharacterDataCache& Caches() const { return CharacterDataCacheManager::GetCaches(*this); }

  // ---- how it is seen
  BaseCharacterModel* CharacterModel() const;  // in third person; the other one may be none
  BaseCharacterModel* FpsModel() const;
  CharacterModelManager& ModelManager() const { return *modelManager_; }
  // Where it looks up or down, 0..360 degrees.
  float Pitch() const { return static_cast<float>(pitch.Get()) * 0.01f * 360; }
  void SetPitch(float degrees);
  AimPosition aimPosition;                                           // where it aims; known to this program alone
  virtual void InstantiateUI(const Ref<UICharacterEntity>& prefab);  // the label over its head
  Ref<UICharacterEntity> uiCharacterEntity;

  // ---- changes: BaseCharacterEntity_Changes.cpp
  Event<const std::string&> onIdChange, onCharacterNameChange;
  Event<int16_t> onLevelChange;
  Event<int32_t> onExpChange, onCurrentHpChange, onCurrentMpChange, onCurrentFoodChange, onCurrentWaterChange;
  Event<bool> onIsImmuneChange;
  Event<uint8_t> onEquipWeaponSetChange, onPitchChange;
  Event<uint32_t> onTargetEntityIdChange;
  using ListEvent = Event<engine::ListOperation, int>;  // the last operation of the frame
  ListEvent onSelectableWeaponSetsOperation, onAttributesOperation, onSkillsOperation, onBuffsOperation,
      onEquipItemsOperation, onNonEquipItemsOperation, onSummonsOperation;
  ListEvent onSkillUsagesOperation;  // at once, each time
  bool IsRecaching() const;          // its totals are old: what must not act on them waits
  void ForceMakeCaches();            // after it was filled in one go

  // ---- recovery and loss over time, from its buffs, food and needs. Limits are kept by ValidateRecovery, which the
  // caller runs last.
  using RecoveryEvent = Event<const EntityInfo&, int32_t>;
  RecoveryEvent onBuffHpRecovery, onBuffHpDecrease, onBuffMpRecovery, onBuffMpDecrease, onBuffStaminaRecovery,
      onBuffStaminaDecrease, onBuffFoodRecovery, onBuffFoodDecrease, onBuffWaterRecovery, onBuffWaterDecrease;
  virtual void OnBuffHpRecovery(const EntityInfo& causer, int32_t amount);
  virtual void OnBuffHpDecrease(const EntityInfo& causer, int32_t amount);
  virtual void OnBuffMpRecovery(const EntityInfo& causer, int32_t amount);
  virtual void OnBuffMpDecrease(const EntityInfo& causer, int32_t amount);
  virtual void OnBuffStaminaRecovery(const EntityInfo& causer, int32_t amount);
  virtual void OnBuffStaminaDecrease(const EntityInfo& causer, int32_t amount);
  virtual void OnBuffFoodRecovery(const EntityInfo& causer, int32_t amount);
  virtual void OnBuffFoodDecrease(const EntityInfo& causer, int32_t amount);
  virtual void OnBuffWaterRecovery(const EntityInfo& causer, int32_t amount);
  virtual void OnBuffWaterDecrease(const EntityInfo& causer, int32_t amount);

  // ---- acting: BaseCharacterEntity_Actions.cpp. Where it is driven: by its owner's program, or by the server when it
  // has none.
  ICharacterAttackComponent* AttackComponent() const { return attackComponent_; }
  ICharacterUseSkillComponent* UseSkillComponent() const { return useSkillComponent_; }
  ICharacterReloadComponent* ReloadComponent() const { return reloadComponent_; }
  ICharacterChargeComponent* ChargeComponent() const { return chargeComponent_; }
  CharacterHands hands;
  enum AnimActionType animActionType = AnimActionType::None;  // what it is seen doing, written by these components
  int32_t animActionDataId = 0;
  bool Attack(bool isLeftHand);
  bool UseSkill(int32_t dataId, bool isLeftHand, uint32_t targetObjectId, const AimPosition& aimPosition);
  bool UseSkillItem(int16_t itemIndex, bool isLeftHand, uint32_t targetObjectId, const AimPosition& aimPosition);
  bool StartCharge(bool isLeftHand);
  bool StopCharge();
  bool Reload(bool isLeftHand);
  void InterruptCastingSkill();
  void ClearActionStates();

  virtual bool CanDoActions() const;
  bool CanAttack() const;
  bool CanUseSkill() const;
  bool CanUseItem() const;
  bool KnowsPlaces() const;  // of its items: requests name them by their place
  bool CanDoNextAction() const;
  bool UpdateLastActionTime();
  bool ValidateAttack(bool isLeftHand);
  bool ValidateUseSkill(int32_t dataId, bool isLeftHand, uint32_t targetObjectId);
  bool ValidateUseSkillItem(int16_t index, bool isLeftHand, uint32_t targetObjectId);
  bool ValidateReload(bool isLeftHand) const;
  bool ValidateAmmo(const CharacterItemPtr& weapon, int16_t amount, bool validIfNoRequireAmmoType = true) const;
  bool DecreaseAmmos(const CharacterItemPtr& weapon, bool isLeftHand, int16_t amount, DamageMap& increaseDamages,
                     bool validIfNoRequireAmmoType = true);
  void QueueGameMessage(UITextKeys error);  // shown to its player, one a second

  virtual ActionData GetAttackingData(bool& isLeftHand) const;
  virtual ActionData GetReloadingData(bool& isLeftHand) const;
  virtual ActionData GetUsingSkillData(BaseSkill* skill, bool& isLeftHand) const;
  DamageMap GetWeaponDamagesWithBuffs(const CharacterItemPtr& weapon) const;
  ActionAnimation GetRandomAnimationData(enum AnimActionType type, int32_t skillOrWeaponTypeDataId,
                                         int32_t randomSeed) const;
  ActionAnimation GetAnimationData(enum AnimActionType type, int32_t skillOrWeaponTypeDataId,
                                   int32_t animationIndex) const;
  float GetAnimSpeedRate(enum AnimActionType type) const;
  float GetAttackSpeed() const;
  virtual CrosshairSetting GetCrosshairSetting() const;
  virtual float GetAttackDistance(bool isLeftHand) const;
  virtual float GetAttackFov(bool isLeftHand) const;
  AimPosition GetAttackAimPosition(bool isLeftHand) const;
  AimPosition GetAttackAimPosition(const DamageInfo& damageInfo, bool isLeftHand) const;
  AimPosition GetAttackAimPosition(bool isLeftHand, const Vector3& targetPosition) const;
  AimPosition GetAttackAimPosition(const DamageInfo& damageInfo, bool isLeftHand, const Vector3& targetPosition) const;
  static AimPosition GetAttackAimPosition(const Vector3& position, const Vector3& targetPosition);
  virtual bool IsPlayingAttackOrUseSkillAnimation() const;
  virtual bool IsPlayingReloadAnimation() const;
  virtual bool IsPlayingActionAnimation() const {
    return IsPlayingAttackOrUseSkillAnimation() || IsPlayingReloadAnimation();
  }

  Event<const AttackTrigger&> onAttackRoutine, onUseSkillRoutine;  // each trigger, on every program that plays it
  Event<const DamageLaunch&, const DamageHitObjects&> onLaunchDamageEntity;
  Event<int32_t, BuffType, int16_t> onApplyBuff;

  // ---- moving
  float GetMoveSpeed() const override { return GetMoveSpeed(MovementState(), ExtraMovementState()); }
  float GetMoveSpeed(enum MovementState movementState, enum ExtraMovementState extraMovementState) const;
  float MoveAnimationSpeedMultiplier() const override;
  bool MuteFootstepSound() const override { return Caches().muteFootstepSound; }
  bool CanMove() const override { return !IsDead() && !Caches().disallowMove; }
  bool CanSprint() const override { return CanCrouch() && CurrentStamina() > 0; }
  bool CanCrouch() const override;
  bool CanCrawl() const override { return CanCrouch(); }
  bool IsHide() const override { return Caches().isHide; }
  virtual void Mount(const Ref<VehicleEntity>& prefab);  // server: calls a vehicle and sits on it

  // ---- being hurt, dying, coming back, being rewarded: BaseCharacterEntity_Death.cpp. On the server.
  bool CanReceiveDamageFrom(const EntityInfo& instigator) const override;
  void ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap* damageAmounts,
                      CombatAmountType combatAmountType, int32_t totalDamage, const HitWith& with) override;
  void ValidateRecovery(const EntityInfo& causer);  // keeps its vitals inside their limits; ends it without hit points
  virtual void Killed(const EntityInfo& lastAttacker);
  virtual void OnRespawn();  // it stands where it comes back
  virtual void ApplyBuff(int32_t dataId, BuffType type, int16_t level, const EntityInfo& buffApplier);
  void RewardExp(const Reward& reward, float multiplier, RewardGivenType rewardGivenType);
  void RewardCurrencies(const Reward& reward, float multiplier, RewardGivenType rewardGivenType);
  virtual void NotifyEnemySpottedToAllies(BaseCharacterEntity& enemy);
  virtual void NotifyEnemySpotted(BaseCharacterEntity& ally, BaseCharacterEntity& attacker) = 0;
  bool CallAllOnDead();
  bool CallAllOnRespawn();
  bool CallAllOnLevelUp();
  float respawnGroundedCheckCountDown = 0;

  // ---- taking and leaving things, asked for by its owner: BaseCharacterEntity_Items.cpp
  Wishes wishes{*this};
  // Server: whether it can act now, for a request of its client. An attack ends there a little earlier than here, so
  // the last moment of one is cut short. A player whose hands are busy for longer is told.
  bool TryFreeHands();
  bool CallServerPickupItem(uint32_t objectId);
  // An amount below 0: all of it.
  bool CallServerPickupItemFromContainer(uint32_t objectId, int32_t itemsContainerIndex, int16_t amount);
  bool CallServerPickupAllItemsFromContainer(uint32_t objectId);
  bool CallServerPickupNearbyItems();
  bool CallServerDropItem(int16_t nonEquipIndex, int16_t amount);
  bool CallServerUnSummon(uint32_t objectId);

  // ---- characters nearby: allies, enemies and neutrals: BaseCharacterEntity_Find.cpp
  struct LookingFor {
    bool alive = false, ally = false, enemy = false, neutral = false;
    std::optional<float> fov;  // only those it sees, within so many degrees
  };
  std::vector<BaseCharacterEntity*> FindCharacters(float distance, const LookingFor& wanted) const;
  std::vector<BaseCharacterEntity*> FindAliveCharacters(float distance, bool findForAlly, bool findForEnemy,
                                                        bool findForNeutral) const {
    return FindCharacters(distance,
                          {.alive = true, .ally = findForAlly, .enemy = findForEnemy, .neutral = findForNeutral});
  }
  BaseCharacterEntity* FindNearestCharacter(float distance, const LookingFor& wanted) const;
  std::vector<DamageableEntity*> FindDamageableEntities(float distance, int32_t layerMask, bool findForAlive,
                                                        std::optional<float> fov = {}) const;
  template <class T>
  std::vector<T*> FindGameEntitiesInDistance(float distance, int32_t layerMask) const {
    return FindPhysicFunctions().FindGameEntitiesInDistance<T>(transform->Position(),
                                                               distance + FIND_ENTITY_DISTANCE_BUFFER, layerMask);
  }
  bool IsGameEntityInDistance(const BaseGameEntity& target, float distance, bool includeUnHittable = false) const;
  bool IsCharacterWhichLookingFor(const BaseCharacterEntity* candidate, const LookingFor& wanted) const;
  bool IsPositionInFov(float fov, const Vector3& position) const;
  bool IsPositionInFov(float fov, const Vector3& position, const Vector3& forward) const;
  // Whether a wall, a shut door or a floor keeps its blows from the target. They go over fences, down from the edge of
  // a floor, and past what hides only half of the target. seenOffset: from where the target is to where it is seen.
  bool IsBlowBarred(const BaseGameEntity& target, const Vector3& seenOffset = {}) const;
  bool IsAlly(const EntityInfo& info) const;
  bool IsEnemy(const EntityInfo& info) const;
  bool IsNeutral(const EntityInfo& info) const { return !IsAlly(info) && !IsEnemy(info); }
  PhysicFunctions& AttackPhysicFunctions() const { return *attackPhysicFunctions_; }
  PhysicFunctions& FindPhysicFunctions() const { return *findPhysicFunctions_; }

  void SetTargetEntity(const BaseGameEntity* entity);
  BaseGameEntity* GetTargetEntity() const;  // none when it isn't here
  template <class T>
  T* TryGetTargetEntity() const {
    return dynamic_cast<T*>(GetTargetEntity());
  }

  // ---- what the server tells
  static constexpr engine::SyncOptions RELIABLE{.delivery = engine::Delivery::ReliableOrdered};
  static constexpr engine::SyncListOptions OWNER_ONLY_LIST{.ownerOnly = true};
  using Self = BaseCharacterEntity;
  engine::SyncField<std::string> id{*this, &Self::OnIdChange, RELIABLE};
  engine::SyncField<int16_t> level{*this, &Self::OnLevelChange, RELIABLE};
  engine::SyncField<int32_t> exp{*this, &Self::OnExpChange, RELIABLE};
  engine::SyncField<int32_t> currentMp{*this, &Self::OnCurrentMpChange, RELIABLE};
  engine::SyncField<int32_t> currentStamina{*this};
  engine::SyncField<int32_t> currentFood{*this, &Self::OnCurrentFoodChange, RELIABLE};
  engine::SyncField<int32_t> currentWater{*this, &Self::OnCurrentWaterChange, RELIABLE};
  engine::SyncField<uint8_t> equipWeaponSet{*this, &Self::OnEquipWeaponSetChange, RELIABLE};
  engine::SyncField<uint8_t> pitch{*this, &Self::OnPitchChange};
  engine::SyncField<uint32_t> targetEntityId{*this, &Self::OnTargetEntityIdChange, RELIABLE};
  SyncListEquipWeapons selectableWeaponSets{*this, &Self::OnSelectableWeaponSetsOperation};
  SyncListCharacterAttribute attributes{*this, &Self::OnAttributesOperation};
  SyncListCharacterSkill skills{*this, &Self::OnSkillsOperation};
  SyncListCharacterSkillUsage skillUsages{*this, &Self::OnSkillUsagesOperation, OWNER_ONLY_LIST};
  SyncListCharacterBuff buffs{*this, &Self::OnBuffsOperation};
  SyncListCharacterItem equipItems{*this, &Self::OnEquipItemsOperation};
  SyncListCharacterItem nonEquipItems{*this, &Self::OnNonEquipItemsOperation, OWNER_ONLY_LIST};
  SyncListCharacterSummon summons{*this, &Self::OnSummonsOperation, OWNER_ONLY_LIST};

 protected:
  void InitialRequiredComponents() override;
  void EntityAwake() override;
  void EntityUpdate() override;
  void Landed(const Vector3& from) override;
  bool CanMoveItself() const override { return !hasFallenOut_ && DamageableEntity::CanMoveItself(); }
  void ShowMovement() override;
  void EntityOnDestroy() override;
  void SetupNetElements() override;
  void OnTeleport(const Vector3& position, const Quaternion& rotation) override;
  void ApplyReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap& damageAmounts,
                          const HitWith& with, int32_t randomSeed, CombatAmountType& combatAmountType,
                          int32_t& totalDamage) override;

  // ---- how it hears of changes, on every program
  virtual void OnIdChange(bool, const std::string& value) { onIdChange.Raise(value); }
  void OnSyncTitleChange(bool, const std::string& value) override { onCharacterNameChange.Raise(value); }
  virtual void OnLevelChange(bool isInitial, const int16_t& level);
  virtual void OnExpChange(bool, const int32_t& value) { onExpChange.Raise(value); }
  void OnIsImmuneChange(bool, const bool& value) override { onIsImmuneChange.Raise(value); }
  void OnCurrentHpChange(bool, const int32_t& value) override { onCurrentHpChange.Raise(value); }
  virtual void OnCurrentMpChange(bool, const int32_t& value) { onCurrentMpChange.Raise(value); }
  virtual void OnCurrentFoodChange(bool, const int32_t& value) { onCurrentFoodChange.Raise(value); }
  virtual void OnCurrentWaterChange(bool, const int32_t& value) { onCurrentWaterChange.Raise(value); }
  virtual void OnEquipWeaponSetChange(bool isInitial, const uint8_t& set);
  virtual void OnPitchChange(bool, const uint8_t& value) { onPitchChange.Raise(value); }
  virtual void OnTargetEntityIdChange(bool, const uint32_t& value) { onTargetEntityIdChange.Raise(value); }
  virtual void OnSelectableWeaponSetsOperation(engine::ListOperation operation, int index);
  virtual void OnAttributesOperation(engine::ListOperation operation, int index);
  virtual void OnSkillsOperation(engine::ListOperation operation, int index);
  virtual void OnSkillUsagesOperation(engine::ListOperation operation, int index);
  virtual void OnBuffsOperation(engine::ListOperation operation, int index);
  virtual void OnEquipItemsOperation(engine::ListOperation operation, int index);
  virtual void OnNonEquipItemsOperation(engine::ListOperation operation, int index);
  virtual void OnSummonsOperation(engine::ListOperation operation, int index);

  virtual void ServerPickupItem(uint32_t objectId);
  virtual void ServerPickupItemFromContainer(uint32_t objectId, int32_t itemsContainerIndex, int16_t amount);
  virtual void ServerPickupAllItemsFromContainer(uint32_t objectId);
  virtual void ServerPickupNearbyItems();
  virtual void ServerDropItem(int16_t index, int16_t amount);
  virtual void ServerUnSummon(uint32_t objectId);
  virtual void AllOnDead();
  virtual void AllOnRespawn();
  virtual void AllOnLevelUp();

  void AwaitPlaces(int16_t used);  // the place of an item that is being used
  double lastUseItemTime = -1e9;   // on the unscaled clock

 private:
  double placesKnownAt_ = 0;  // on the unscaled clock
  // What a list has told since the last frame.
  struct RecachingState {
    bool isRecaching = false;
    engine::ListOperation operation{};
    int index = 0;
  };
  static constexpr int RECACHED_LISTS = 7;  // in the order they are told
  void MakeCaches();
  void Record(int list, engine::ListOperation operation, int index);
  void Recover(int32_t amount, CombatAmountType type, const EntityInfo& causer, const RecoveryEvent& event,
               int32_t (ICharacterData::*get)() const, void (ICharacterData::*set)(int32_t));
  void SetEquipWeaponsModels();
  void SetEquipItemsModels();
  bool HasFallenOut();  // below the map
  void PushGameMessages();

  bool hasFallenOut_ = false;
  bool isKilled_ = false;     // since it last had hit points
  bool isRecaching_ = false;  // apart from any list
  RecachingState recaching_[RECACHED_LISTS];
  std::string dirtyEquipWeapons_, dirtyEquipItems_;  // what the models show
  CharacterModelManager* modelManager_ = nullptr;
  ICharacterAttackComponent* attackComponent_ = nullptr;
  ICharacterUseSkillComponent* useSkillComponent_ = nullptr;
  ICharacterReloadComponent* reloadComponent_ = nullptr;
  ICharacterChargeComponent* chargeComponent_ = nullptr;
  std::unique_ptr<PhysicFunctions> attackPhysicFunctions_, findPhysicFunctions_;
  std::vector<UITextKeys> pushingGameMessages_;
  float pushGameMessageCountDown_ = 0;
  double lastActionTime_ = -1e9, lastMountTime_ = -1e9;  // on the unscaled clock
};

}  // namespace Kalvora
