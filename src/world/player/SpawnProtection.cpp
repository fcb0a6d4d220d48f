#include "world/player/SpawnProtection.h"

#include "entities/OwnershipTransfer.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

void SpawnProtection::Awake() {
  character_ = gameObject->GetComponent<BasePlayerCharacterEntity>();
  place_ = character_->MovementTransform().Position();
  begun_ = character_->hands.begun;
  character_->SetIsImmune(true);
}

void SpawnProtection::Update() {
  constexpr float SETTLING = 1;  // metres that it may sink until it stands
  const bool isIdle =
      character_->hands.begun == begun_ && Distance(place_, character_->MovementTransform().Position()) < SETTLING;
  if (isForSilence ? !WillKeep(*character_) : isIdle) return;
  character_->SetIsImmune(false);
  engine::Destroy(*this);
}

}  // namespace Kalvora
