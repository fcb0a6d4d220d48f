// Buttons that are only there while they would do something, mostly for fingers: each shows its objects as long as its
// condition holds. They stand in the windows of a game, above what they show:
//
//   { "name": "Buttons", "PickUpButtonActivator": { "activateObjects": ["#PickUp"] },
//     "children": [ { "name": "PickUp", "template": "ui/mobile/Button", ... } ] }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace engine {
class Graphic;
}

namespace Kalvora {

class BaseButtonActivator : public Described<BaseButtonActivator, Component> {
 public:
  static void Describe(ClassBuilder<BaseButtonActivator>& activator);
  std::vector<Ref<GameObject>> activateObjects;

 protected:
  virtual bool CanUse() const = 0;  // right now
  void LateUpdate() override;       // when the controller has looked around
};

// The target of the button to talk and use.
class ActivateButtonActivator : public Described<ActivateButtonActivator, BaseButtonActivator> {
 protected:
  bool CanUse() const override;
};

class PickUpButtonActivator : public Described<PickUpButtonActivator, BaseButtonActivator> {
 protected:
  bool CanUse() const override;
};

// A weapon that takes ammunition.
class ReloadButtonActivator : public Described<ReloadButtonActivator, BaseButtonActivator> {
 protected:
  bool CanUse() const override;
};

// A weapon to look through.
class ZoomButtonActivator : public Described<ZoomButtonActivator, BaseButtonActivator> {
 protected:
  bool CanUse() const override;
};

// A building that is being placed, to be turned.
class RotateButtonActivator : public Described<RotateButtonActivator, BaseButtonActivator> {
 protected:
  bool CanUse() const override;
};

class ExitVehicleActivator : public Described<ExitVehicleActivator, BaseButtonActivator> {
 protected:
  bool CanUse() const override;
};

// The pointer turns the view and clicks on nothing: keys are worth a hint. Of several beside each other only the first
// has one, since they would name the same keys.
class LockedPointerActivator : public Described<LockedPointerActivator, BaseButtonActivator> {
 protected:
  bool CanUse() const override;
};

// The pointer clicks: what waits for a click is worth showing.
class FreePointerActivator : public Described<FreePointerActivator, BaseButtonActivator> {
 protected:
  bool CanUse() const override;
};

// The crosshair tells when it lies on something that can be hurt.
class SetCrosshairColorWhileHitDamageable : public Described<SetCrosshairColorWhileHitDamageable, Component> {
 public:
  static void Describe(ClassBuilder<SetCrosshairColorWhileHitDamageable>& crosshair);
  Color notHitColor{0, 1, 0, 1}, hitColor{1, 0, 0, 1};
  std::vector<Ref<engine::Graphic>> crosshairImages;

 protected:
  void LateUpdate() override;
};

}  // namespace Kalvora
