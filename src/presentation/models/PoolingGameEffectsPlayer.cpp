#include "presentation/models/PoolingGameEffectsPlayer.h"

#include "engine/object/App.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "presentation/models/GameEffect.h"

namespace Kalvora {

static const engine::Register<PoolingGameEffectsPlayer> registered;

void GameEffectPoolContainer::Describe(ClassBuilder<GameEffectPoolContainer>& container) {
  container.Fields<&GameEffectPoolContainer::container, &GameEffectPoolContainer::prefab>();
}
void PoolingGameEffectsPlayer::Describe(ClassBuilder<PoolingGameEffectsPlayer>& player) {
  player.Fields<&PoolingGameEffectsPlayer::poolingGameEffects>().Methods<&PoolingGameEffectsPlayer::PlayRandomEffect>();
}

GameEffect* GameEffectPoolContainer::GetInstance() const {
  if (!container || !prefab || !GameEffect::AreSeen()) return nullptr;
  GameEffect& effect =
      PoolSystem::GetInstance(*prefab, container->transform.Position(), container->transform.Rotation());
  effect.SetFollowingTarget(container);
  return &effect;
}

void PoolingGameEffectsPlayer::Awake() {
  for (GameEffectPoolContainer& effect : poolingGameEffects)
    if (!effect.container) effect.container = gameObject;
}

void PoolingGameEffectsPlayer::PlayRandomEffect() {
  if (poolingGameEffects.empty()) return;
  const auto count = static_cast<int32_t>(poolingGameEffects.size());
  poolingGameEffects[static_cast<size_t>(engine::App::Current().random.Range(0, count))].GetInstance();
}

std::vector<Ref<IPoolDescriptor>> PoolingGameEffectsPlayer::PoolDescriptors() const {
  std::vector<Ref<IPoolDescriptor>> descriptors;
  for (const GameEffectPoolContainer& effect : poolingGameEffects) descriptors.emplace_back(effect.prefab);
  return descriptors;
}

}  // namespace Kalvora
