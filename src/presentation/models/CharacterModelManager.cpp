#include "presentation/models/CharacterModelManager.h"

#include <algorithm>

#include "engine/object/GameObject.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

static const engine::Register<CharacterModelManager> registered;

void CharacterModelManager::Awake() { mainTpsModel_ = gameObject->GetComponent<BaseCharacterModel>(); }

bool CharacterModelManager::IsHide() const {
  return std::ranges::any_of(hideStates_, [](const auto& state) { return state.second; });
}

}  // namespace Kalvora
