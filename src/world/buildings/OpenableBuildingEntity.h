// A building with a replicated open state, and perhaps a lock.
#pragma once

#include "world/buildings/BuildingEntity.h"

namespace Kalvora {

class OpenableBuildingEntity : public Described<OpenableBuildingEntity, BuildingEntity> {
 public:
  static void Describe(ClassBuilder<OpenableBuildingEntity>& building);

  // ---- set by the designer
  bool lockable = false;
  Event<> onInitialOpen, onInitialClose;  // it has been so before this program saw it
  Event<> onOpen, onClose;

  bool Activatable() const override { return true; }
  bool Lockable() const override { return lockable; }
  bool IsOpen() const { return isOpen.Get(); }
  void SetIsOpen(bool open) { isOpen.Set(open); }  // on the server

  virtual void OnIsOpenChange(bool isInitial, const bool& open);
  engine::SyncField<bool> isOpen{
      *this, &OpenableBuildingEntity::OnIsOpenChange, {.delivery = engine::Delivery::ReliableOrdered}};
};

}  // namespace Kalvora
