#include "ui/character/PlayingCharacter.h"

#include "core/GameInstance.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

IPlayerCharacterData* PlayingCharacter() { return GameInstance::PlayingCharacter(); }
BasePlayerCharacterEntity* PlayingCharacterEntity() { return GameInstance::PlayingCharacterEntity(); }

bool HasLeft(const BasePlayerCharacterEntity* other) {
  constexpr float AWAY = 30;  // metres; how far another player can be selected, and the player menu opened
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  return !other || !player || Distance(player->transform->Position(), other->transform->Position()) > AWAY;
}

}  // namespace Kalvora
