#include "world/player/NewArrival.h"

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

void NewArrival::Awake() {
  character_ = gameObject->GetComponent<BasePlayerCharacterEntity>();
  place_ = transform->Position();
  character_->SetIsImmune(true);
}

void NewArrival::Update() {
  constexpr float SETTLING = 1;  // metres that it may sink until it stands
  if (character_->hands.begun == 0 && Distance(place_, transform->Position()) < SETTLING) return;
  character_->SetIsImmune(false);
  engine::Destroy(*this);
}

}  // namespace Kalvora
