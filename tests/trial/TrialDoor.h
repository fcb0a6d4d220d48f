// A door on its hinge. It shuts by itself, and while it is locked only its key opens it.
#pragma once

#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/GameObject.h"
#include "engine/task/Task.h"
#include "tests/trial/TrialItem.h"

class TrialDoor : public engine::Described<TrialDoor, engine::Component> {
 public:
  static void Describe(engine::ClassBuilder<TrialDoor>& door);

  // ---- what designers set
  engine::Ref<engine::GameObject> handle;  // a part of the door, which swings along
  TrialItem* key = nullptr;                // a door without one can't be locked
  float secondsOpen = 5;
  engine::Event<> opened;

  bool IsOpen() const { return isOpen_; }
  bool IsInReach(const engine::Vector3& hand) const;  // of its handle

  bool Open(const TrialItem* with = nullptr);  // false while it is locked and this isn't its key
  void Shut();
  bool Lock(const TrialItem* with);  // false for the wrong key, and while it is open

 private:
  engine::Task<> ShutLater();
  void Swing(float degrees);

  engine::Task<> shutting_;
  bool isOpen_ = false, isLocked_ = false;
};
