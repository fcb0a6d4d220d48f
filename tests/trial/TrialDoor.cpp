#include "tests/trial/TrialDoor.h"

static const engine::Register<TrialDoor> registered;

constexpr float ARM_LENGTH = 1.5f;  // metres
constexpr float OPEN_DEGREES = 90;

void TrialDoor::Describe(engine::ClassBuilder<TrialDoor>& door) {
  door.Fields<&TrialDoor::handle, &TrialDoor::key, &TrialDoor::secondsOpen, &TrialDoor::opened>();
}

bool TrialDoor::IsInReach(const engine::Vector3& hand) const {
  return handle && Distance(handle->transform.Position(), hand) <= ARM_LENGTH;
}

bool TrialDoor::Open(const TrialItem* with) {
  if (isLocked_ && with != key) return false;
  isLocked_ = false;
  if (isOpen_) return true;
  isOpen_ = true;
  Swing(OPEN_DEGREES);
  shutting_ = ShutLater();
  opened.Raise();
  return true;
}

void TrialDoor::Shut() {
  if (!isOpen_) return;
  isOpen_ = false;
  shutting_.Stop();  // it would close the next opening too early
  Swing(-OPEN_DEGREES);
}

bool TrialDoor::Lock(const TrialItem* with) {
  if (isOpen_ || !key || with != key) return false;
  return isLocked_ = true;
}

engine::Task<> TrialDoor::ShutLater() {
  co_await engine::DelaySeconds(secondsOpen);
  Shut();
}

void TrialDoor::Swing(float degrees) {
  transform->SetLocalRotation(transform->LocalRotation() * engine::Quaternion::Euler(0, degrees, 0));
}
