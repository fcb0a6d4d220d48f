#include "ui/online/UIMmoCharacters.h"

#include "character/PlayerCharacterDataExtension.h"
#include "core/GenericUtils.h"
#include "inventory/PlayerProgress.h"
#include "online/lobby/MMOClientInstance.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/online/LobbyAnswer.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::ResponseHandlerData;

static const engine::Register<UIMmoCharacterList, UIMmoCharacterCreate> registered;

// The lobby, for a request that is now under way. Until the answer is in, further clicks do nothing: it may change what
// they mean. Answers that come when the player has gone elsewhere do nothing either.
static MMOClientInstance* Ask(bool& isAsking) {
  MMOClientInstance* lobby = Lobby();
  isAsking = lobby != nullptr;
  return lobby;
}

void UIMmoCharacterList::LoadCharacters() {
  eventOnNotAbleToCreateCharacter.Raise();  // until it is known how many there are
  if (MMOClientInstance* lobby = Ask(isAsking_))
    lobby->RequestCharacters({this, &UIMmoCharacterList::HandleCharacters});
}
void UIMmoCharacterList::HandleCharacters(const ResponseHandlerData&, AckCode code,
                                          const ResponseCharactersMessage& response) {
  isAsking_ = false;
  if (!IsActiveAndEnabled()) return;
  ShowCharacters(HasFailed(code, response) ? decltype(response.characters)() : response.characters);
}

void UIMmoCharacterList::OnClickStart() {
  if (isAsking_ || !MayStart()) return;
  MMOClientInstance* lobby = Ask(isAsking_);
  if (!lobby) return;
  startsGame_ = true;
  lobby->RequestSelectCharacter(SelectedPlayerCharacterData()->Id(), {this, &UIMmoCharacterList::HandleSelected});
}
void UIMmoCharacterList::HandleSelected(const ResponseHandlerData&, AckCode code,
                                        const ResponseSelectCharacterMessage& response) {
  isAsking_ = false;
  if (std::exchange(startsGame_, false) && !HasFailed(code, response))
    MMOClientInstance::Singleton()->StartMapClient(response.sceneName, response.networkAddress, response.networkPort);
}

void UIMmoCharacterList::OnDisable() {
  startsGame_ = false;
  UICharacterList::OnDisable();
}

void UIMmoCharacterList::OnClickDelete() {
  if (isAsking_ || !MayDelete()) return;
  if (MMOClientInstance* lobby = Ask(isAsking_))
    lobby->RequestDeleteCharacter(SelectedPlayerCharacterData()->Id(), {this, &UIMmoCharacterList::HandleDeleted});
}
void UIMmoCharacterList::HandleDeleted(const ResponseHandlerData&, AckCode code,
                                       const ResponseDeleteCharacterMessage& response) {
  isAsking_ = false;
  if (IsActiveAndEnabled() && !HasFailed(code, response)) LoadCharacters();
}

void UIMmoCharacterCreate::OnClickCreate() {
  GiveKeysToName();
  if (isAsking_ || UISceneGlobal::RefuseName(TypedName())) return;
  PlayerCharacterData character;
  character.SetId(GenericUtils::GetUniqueId());
  PlayerCharacterDataExtension::SetNewPlayerCharacterData(character, TypedName(), SelectedDataId(), SelectedEntityId());
  character.SetFactionId(SelectedFactionId());
  if (MMOClientInstance* lobby = Ask(isAsking_))
    lobby->RequestCreateCharacter(character, {this, &UIMmoCharacterCreate::HandleCreated});
}
void UIMmoCharacterCreate::HandleCreated(const ResponseHandlerData&, AckCode code,
                                         const ResponseCreateCharacterMessage& response) {
  if (std::exchange(isAsking_, false) && !HasFailed(code, response)) eventOnCreateCharacter.Raise();
}
void UIMmoCharacterCreate::OnDisable() {
  isAsking_ = false;
  UICharacterCreate::OnDisable();
}

}  // namespace Kalvora::MMO
