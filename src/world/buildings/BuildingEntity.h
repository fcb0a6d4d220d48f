// What players build: stands where it was placed until it is destroyed or its time is over, and is saved with the
// world. To whoever saves, sends or restores it, it is the same as its record.
#pragma once

#include "core/Amounts.h"
#include "entities/DamageableEntity.h"
#include "inventory/BuildingSaveData.h"

namespace Kalvora {

class BuildingEntity : public Described<BuildingEntity, DamageableEntity>, public virtual IBuildingSaveData {
 public:
  static void Describe(ClassBuilder<BuildingEntity>& building);

  // ---- set by the designer
  float buildDistance = 5;  // how far from its builder it may be placed
  int32_t maxHp = 100;
  float lifeTime = 0;  // seconds; 0: for good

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
  void SetRemainsLifeTime(float seconds) override { remainsLifeTime.Set(seconds); }
  bool IsLocked() const override { return isLocked.Get(); }
  void SetIsLocked(bool locked) override { isLocked.Set(locked); }
  const std::string& LockPassword() const override { return lockPassword_; }
  void SetLockPassword(std::string password) override { lockPassword_ = std::move(password); }
  Vector3 Position() const override { return transform->Position(); }
  void SetPosition(const Vector3& position) override { transform->SetPosition(position); }
  Quaternion Rotation() const override { return transform->Rotation(); }
  void SetRotation(const Quaternion& rotation) override { transform->SetRotation(rotation); }
  const std::string& CreatorId() const override { return creatorId.Get(); }
  void SetCreatorId(std::string value) override { creatorId.Set(std::move(value)); }
  const std::string& CreatorName() const override { return creatorName.Get(); }
  void SetCreatorName(std::string value) override { creatorName.Set(std::move(value)); }
  std::string ExtraData() const override { return {}; }
  void SetExtraData(std::string) override {}

  int32_t MaxHp() const override { return maxHp; }
  virtual bool Activatable() const { return false; }  // a door, a workbench

  // ---- what the server tells
  engine::SyncField<std::string> id{*this}, parentId{*this}, creatorId{*this}, creatorName{*this};
  engine::SyncField<float> remainsLifeTime{*this};
  engine::SyncField<bool> isLocked{*this};

 private:
  std::string lockPassword_;  // known to the server alone
};

}  // namespace Kalvora
