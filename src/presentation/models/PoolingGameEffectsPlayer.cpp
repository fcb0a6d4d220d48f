#include "presentation/models/PoolingGameEffectsPlayer.h"

#include "core/PickOne.h"
#include "presentation/models/GameEffect.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

static const engine::Register<PoolingGameEffectsPlayer> registered;

void GameEffectPoolContainer::Describe(ClassBuilder<GameEffectPoolContainer>& container) {
  container.Fields<&GameEffectPoolContainer::container, &GameEffectPoolContainer::prefab>();
}
void PoolingGameEffectsPlayer::Describe(ClassBuilder<PoolingGameEffectsPlayer>& player) {
  player.Fields<&PoolingGameEffectsPlayer::poolingGameEffects>().Methods<&PoolingGameEffectsPlayer::PlayRandomEffect>();
}

GameEffect* GameEffectPoolContainer::GetInstance() const {
  if (!container || !prefab || !GameEntityModel::IsSeen()) return nullptr;
  GameEffect& effect =
      PoolSystem::GetInstance(*prefab, container->transform.Position(), container->transform.Rotation());
  effect.SetFollowingTarget(container);
  return &effect;
}

void GameEffectPoolContainer::PlayRandomEffect(const std::vector<GameEffectPoolContainer>& effects) {
  if (!effects.empty()) PickOne(effects).GetInstance();
}
std::vector<Ref<IPoolDescriptor>> GameEffectPoolContainer::PoolDescriptors(
    const std::vector<GameEffectPoolContainer>& effects) {
  std::vector<Ref<IPoolDescriptor>> descriptors;
  for (const GameEffectPoolContainer& effect : effects) descriptors.emplace_back(effect.prefab);
  return descriptors;
}

void PoolingGameEffectsPlayer::Awake() {
  for (GameEffectPoolContainer& effect : poolingGameEffects)
    if (!effect.container) effect.container = gameObject;
}

}  // namespace Kalvora
