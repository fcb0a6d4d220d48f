#include "presentation/control/camera/LowHealthEffect.h"

#include <cmath>
#include <numbers>

#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "presentation/control/settings/ColorGrading.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<LowHealthEffect> registered;

void LowHealthEffect::Describe(ClassBuilder<LowHealthEffect>& effect) { effect.Fields<&LowHealthEffect::begins>(); }

void LowHealthEffect::Awake() {
  grading_ = gameObject->GetComponent<ColorGrading>();
  if (grading_) grading_->SetEnabled(false);
}

void LowHealthEffect::LateUpdate() {
  constexpr float PER_SECOND = 3, HEARTBEATS = 1.2f, UNSEEN = 0.01f;
  const Ref<BasePlayerCharacterEntity> hero = GameInstance::PlayingCharacterEntity();
  if (!grading_ || !hero) return;
  const engine::Time& time = engine::App::Current().time;
  const auto most = static_cast<float>(std::max(hero->MaxHp(), 1));
  const float life = static_cast<float>(hero->CurrentHp()) / most;
  const float faint = hero->IsDead() ? 1 : engine::Clamp01((begins - life) / std::max(begins, UNSEEN)) * 0.7f;
  faint_ = engine::Lerp(faint_, faint, PER_SECOND * time.deltaTime);
  grading_->SetEnabled(faint_ > UNSEEN);

  const double beat = std::sin(time.time * HEARTBEATS * 2 * std::numbers::pi);
  const float dark = hero->IsDead() ? 0 : 0.12f * static_cast<float>(beat * beat);
  grading_->Saturation = -0.85f * faint_;
  grading_->Vignette = (0.55f + dark) * faint_;
}

}  // namespace Kalvora
