#include "presentation/models/CharacterModelManager.h"

#include <algorithm>

namespace Kalvora {

static const engine::Register<CharacterModelManager> registered;

bool CharacterModelManager::IsHide() const {
  return std::ranges::any_of(hideStates_, [](const auto& state) { return state.second; });
}

}  // namespace Kalvora
