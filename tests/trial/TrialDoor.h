// A door that closes by itself. While it is locked, only its key opens it.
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
  engine::Ref<engine::GameObject> handle;  // a part of the door, which moves with it
  TrialItem* key = nullptr;                // without a key it can't be locked
  float secondsOpen = 5;
  engine::Event<> opened;

  bool IsOpen() const { return isOpen_; }
  bool IsInReach(const engine::Vector3& hand) const;  // whether the handle is near enough

  bool Open(const TrialItem* with = nullptr);  // false: locked, and this isn't the key
  void Shut();
  bool Lock(const TrialItem* with);  // false: open, or the wrong key

 private:
  engine::Task<> ShutLater();
  void Swing(float degrees);

  engine::Task<> shutting_;
  bool isOpen_ = false, isLocked_ = false;
};
