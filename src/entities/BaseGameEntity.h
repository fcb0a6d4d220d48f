// The root of everything that stands in the world and is known to more than one program. Entities keep themselves what
// players see of them; what they refer to is registered with the game's data.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "entities/EntityInfo.h"
#include "entities/MovementState.h"

namespace Kalvora {

class IGameEntity {
 public:
  virtual ~IGameEntity() = default;
  virtual BaseGameEntity* Entity() = 0;
  virtual void PrepareRelatesData() = 0;
  virtual EntityInfo GetInfo() const = 0;
};

class BaseGameEntity : public Described<BaseGameEntity, Component>, public virtual IGameEntity {
 public:
  static void Describe(ClassBuilder<BaseGameEntity>& entity);
  std::vector<Ref<GameObject>> ownerObjects;     // below it, shown to its owner alone
  std::vector<Ref<GameObject>> nonOwnerObjects;  // and to everybody else

  BaseGameEntity* Entity() override { return this; }
  void PrepareRelatesData() override {}
  EntityInfo GetInfo() const override { return {}; }

  uint32_t ObjectId() const { return objectId_; }            // 0 until it is known to others
  static BaseGameEntity* FindByObjectId(uint32_t objectId);  // none when it is gone
  int32_t EntityId() const;                                  // the hash of its template, known to every peer
  virtual const std::string& Title() const { return title_; }
  BaseMapInfo* CurrentMapInfo() const { return currentMapInfo_; }  // none where the map has no data
  MovementState CurrentMovementState() const { return MovementState::None; }
  ExtraMovementState CurrentExtraMovementState() const { return ExtraMovementState::None; }
  virtual bool IsServer() const { return true; }
  virtual void Teleport(const Vector3& position, const Quaternion& rotation);
  virtual void StopMove() {}

 protected:
  std::string title_;
  uint32_t objectId_ = 0;
  BaseMapInfo* currentMapInfo_ = nullptr;
};

}  // namespace Kalvora
