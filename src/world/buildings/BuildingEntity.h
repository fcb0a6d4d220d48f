// What players build: stands where it was placed until it is destroyed or its time is over, and is saved with the
// world. Code that saves, sends or restores it sees it as its record.
//
// It is also its own preview: while a player aims, a local copy shows whether it may be placed there.
#pragma once

#include "core/Amounts.h"
#include "entities/DamageableEntity.h"
#include "inventory/BuildingSaveData.h"

namespace Kalvora {

class BuildingArea;
class BuildingMaterial;
class NoConstructionArea;

class BuildingEntity : public Described<BuildingEntity, DamageableEntity>, public virtual IBuildingSaveData {
 public:
  static constexpr float BUILD_DISTANCE_BUFFER = 0.1f;  // previews stay that much within buildDistance
  BuildingEntity();
  ~BuildingEntity() override;
  static void Describe(ClassBuilder<BuildingEntity>& building);

  // ---- set by the designer
  bool canBuildOnAnySurface = false;       // outside of building areas too
  std::vector<std::string> buildingTypes;  // of the areas it fits into
  std::string buildingType;                // one more of them
  float buildDistance = 5;                 // how far from its builder it may be placed
  bool destroyWhenParentDestroyed = false;
  bool destroyWhenParentBelowDestroyed = false;  // by one that carries it, not by one beside it
  int32_t maxHp = 100;
  float lifeTime = 0;                              // seconds; 0: for good
  std::vector<ItemAmount> droppingItems;           // what is left of it
  float destroyDelay = 2;                          // seconds from its end until it is gone
  Event<> onBuildingDestroy, onBuildingConstruct;  // on every program

  std::string builtFrom;  // at the server: its builder's address, until the game ends

  // ---- IBuildingSaveData
  const std::string& Id() const override { return id.Get(); }
  void SetId(std::string value) override { id.Set(std::move(value)); }
  const std::string& ParentId() const override { return parentId.Get(); }
  void SetParentId(std::string value) override { parentId.Set(std::move(value)); }
  int32_t EntityId() const override { return DamageableEntity::EntityId(); }
  void SetEntityId(int32_t) override {}
  int32_t CurrentHp() const override { return DamageableEntity::CurrentHp(); }
  void SetCurrentHp(int32_t hp) override { DamageableEntity::SetCurrentHp(hp); }
  float RemainsLifeTime() const override { return remainsLifeTime.Get(); }
  void SetRemainsLifeTime(float seconds) override;
  bool IsLocked() const override { return isLocked.Get(); }
  void SetIsLocked(bool locked) override { isLocked.Set(locked); }
  const std::string& LockPassword() const override { return lockPassword_; }
  void SetLockPassword(std::string password) override;
  Vector3 Position() const override { return transform->Position(); }
  void SetPosition(const Vector3& position) override;
  Quaternion Rotation() const override { return transform->Rotation(); }
  void SetRotation(const Quaternion& rotation) override;
  const std::string& CreatorId() const override { return creatorId.Get(); }
  void SetCreatorId(std::string value) override { creatorId.Set(std::move(value)); }
  const std::string& CreatorName() const override { return creatorName.Get(); }
  void SetCreatorName(std::string value) override { creatorName.Set(std::move(value)); }
  std::string ExtraData() const override { return {}; }
  void SetExtraData(std::string) override {}

  int32_t MaxHp() const override { return maxHp; }
  float LifeTime() const { return lifeTime; }
  virtual bool Activatable() const { return false; }  // players can use it: a door, a workbench
  virtual bool Lockable() const { return false; }
  bool IsCreator(const std::string& playerCharacterId) const { return CreatorId() == playerCharacterId; }
  bool IsCreator(const IPlayerCharacterData& playerCharacter) const;
  bool FallsWith(const BuildingEntity& parent) const;  // when that one is destroyed
  // Its builder can only destroy it, from as far as it could be built.
  bool IsPlainPartOf(const IPlayerCharacterData& player) const {
    return IsCreator(player) && !Activatable() && !Lockable();
  }
  bool IsInReachOf(const Vector3& builderPosition) const;
  // Whether only one of the two can be in a place: they are of one kind or fit into the same areas, as a roof and an
  // upper floor.
  bool SharesPlacesWith(const BuildingEntity& other) const;
  // Its builder and the builder's party, and what they have summoned, can't hurt it: each fight in the house would
  // smash it.
  bool BelongsToPartyOf(const EntityInfo& attacker) const;
  // Nor can a monster that is after somebody else.
  bool IsSparedBy(const EntityInfo& attacker) const;

  // ---- on the server
  // Whether its lock accepts a player's password. Only its creator may try any number of passwords. Locked without a
  // password it accepts no player, not even its creator, who can unlock it.
  bool OpensFor(const BasePlayerCharacterEntity& player, const std::string& password) const;
  virtual void Destroy();  // leaves its items, is gone after destroyDelay, and takes with it what hangs on it
  bool IsDestroyed() const { return isDestroyed_; }  // known to clients, too
  void AddChildren(BuildingEntity& building);
  bool CallAllOnBuildingConstruct();
  bool CallAllOnBuildingDestroy();

  // ---- as a preview: BuildingEntity_Preview.cpp
  // Makes a preview of a new copy, which never gets into the world. The builder's controller places it and sets in each
  // frame what it is aimed at.
  void SetupAsBuildMode(BasePlayerCharacterEntity& builder);
  bool IsBuildMode() const { return isBuildMode_; }
  BasePlayerCharacterEntity* Builder() const { return builder_; }
  Ref<class BuildingArea> buildingArea;
  bool hitSurface = false;   // somewhere where one may build
  float buildYRotation = 0;  // degrees, in areas that allow it

  // Why it may not be built there, as its builder is told; NONE: it may. Either now, or as soon as characters have gone
  // out of the way.
  UITextKeys PlacementError(bool awaitsPassersBy = false) const;
  bool CanBuild(bool awaitsPassersBy = false) const { return PlacementError(awaitsPassersBy) == UITextKeys{}; }
  std::string NameInTheWay() const;  // of what has taken the place; empty: nothing that has a name
  bool IsPositionInBuildDistance(const Vector3& builderPosition, const Vector3& placePosition) const;

  // Its parts say at every physics step what is in the way. Leaving would not do: what is destroyed or switched off
  // doesn't say that it has left.
  void RegisterMaterial(BuildingMaterial& material);
  void TriggerEnterEntity(BaseGameEntity* entity);
  void TriggerEnterBuildingMaterial(BuildingMaterial* material);
  void TriggerEnterTilemap(engine::Collider* collider);
  void TriggerEnterNoConstructionArea(NoConstructionArea* area);

  // ---- what the server tells
  static constexpr engine::SyncOptions EACH_SECOND{.sendInterval = 1};  // for what only counts time
  virtual void OnParentIdChange(bool isInitial, const std::string& id);
  engine::SyncField<std::string> id{*this};
  engine::SyncField<std::string> parentId{*this, &BuildingEntity::OnParentIdChange};
  engine::SyncField<float> remainsLifeTime{*this, EACH_SECOND};
  engine::SyncField<bool> isLocked{*this};
  engine::SyncField<std::string> creatorId{*this}, creatorName{*this};

 protected:
  bool NeedsFrames() const override;
  void EntityAwake() override;
  void EntityUpdate() override;
  void EntityLateUpdate() override;
  void EntityFixedUpdate() override;
  void EntityOnDestroy() override;
  void OnNetworkDestroy(uint8_t reasons) override;
  void ApplyReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap& damageAmounts,
                          const HitWith& with, int32_t randomSeed, CombatAmountType& combatAmountType,
                          int32_t& totalDamage) override;
  void ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap* damageAmounts,
                      CombatAmountType combatAmountType, int32_t totalDamage, const HitWith& with) override;
  virtual void AllOnBuildingConstruct() { onBuildingConstruct.Raise(); }
  virtual void AllOnBuildingDestroy();
  virtual void LeaveItems();                  // on the server, once, when it is destroyed
  Ref<BasePlayerCharacterEntity> smashedBy_;  // the player that has destroyed it

 private:
  void UpdatePreview();
  bool WaitsForParent() const { return !hasParent_ && !ParentId().empty(); }
  UITextKeys ObstacleError(bool awaitsPassersBy) const;
  const BuildingEntity* FindInPlace() const;

  std::string lockPassword_;  // known to the server alone
  std::vector<Ref<BuildingEntity>> children_;
  double remains_ = 0;      // seconds to stand: a float can't count down a week
  bool hasParent_ = false;  // and its parent knows
  bool isDestroyed_ = false;

  bool isBuildMode_ = false;
  Ref<BasePlayerCharacterEntity> builder_;
  std::vector<Ref<BuildingMaterial>> materials_;  // its own parts
  std::vector<Ref<engine::Object>> inTheWay_;     // since the last physics step
};

}  // namespace Kalvora
