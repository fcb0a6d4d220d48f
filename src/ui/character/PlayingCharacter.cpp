#include "ui/character/PlayingCharacter.h"

#include "core/GameInstance.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

IPlayerCharacterData* PlayingCharacter() { return GameInstance::PlayingCharacter(); }
BasePlayerCharacterEntity* PlayingCharacterEntity() { return GameInstance::PlayingCharacterEntity(); }

}  // namespace Kalvora
