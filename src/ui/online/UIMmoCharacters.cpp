#include "ui/online/UIMmoCharacters.h"

#include "character/PlayerCharacterDataExtension.h"
#include "core/GenericUtils.h"
#include "inventory/PlayerProgress.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/lobby/MMOClientInstance.h"
#include "ui/online/LobbyAnswer.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::ResponseHandlerData;

static const engine::Register<UIMmoCharacterList, UIMmoCharacterCreate> registered;

// Who is asked when nothing else is on its way: the second half of a double click asks for nothing.
static MMOClientInstance* FreeLobby() {
  MMOClientInstance* lobby = Lobby();
  return lobby && lobby->centralNetworkManager->client.PendingRequests() == 0 ? lobby : nullptr;
}

// Answers come late, and the player may have gone elsewhere by then: those panels are closed, and do nothing any more.

void UIMmoCharacterList::LoadCharacters() {
  eventOnNotAbleToCreateCharacter.Raise();  // until it is known how many there are
  if (MMOClientInstance* lobby = Lobby()) lobby->RequestCharacters({this, &UIMmoCharacterList::HandleCharacters});
}
void UIMmoCharacterList::HandleCharacters(const ResponseHandlerData&, AckCode code,
                                          const ResponseCharactersMessage& response) {
  if (!IsActiveAndEnabled()) return;
  ShowCharacters(HasFailed(code, response) ? decltype(response.characters)() : response.characters);
}

void UIMmoCharacterList::OnClickStart() {
  if (!MayStart()) return;
  if (MMOClientInstance* lobby = FreeLobby())
    lobby->RequestSelectCharacter(SelectedPlayerCharacterData()->Id(), {this, &UIMmoCharacterList::HandleSelected});
}
void UIMmoCharacterList::HandleSelected(const ResponseHandlerData&, AckCode code,
                                        const ResponseSelectCharacterMessage& response) {
  if (!HasFailed(code, response) && IsActiveAndEnabled())
    MMOClientInstance::Singleton()->StartMapClient(response.sceneName, response.networkAddress, response.networkPort);
}

void UIMmoCharacterList::OnClickDelete() {
  if (!MayDelete()) return;
  if (MMOClientInstance* lobby = FreeLobby())
    lobby->RequestDeleteCharacter(SelectedPlayerCharacterData()->Id(), {this, &UIMmoCharacterList::HandleDeleted});
}
void UIMmoCharacterList::HandleDeleted(const ResponseHandlerData&, AckCode code,
                                       const ResponseDeleteCharacterMessage& response) {
  if (!HasFailed(code, response) && IsActiveAndEnabled()) LoadCharacters();
}

void UIMmoCharacterCreate::OnClickCreate() {
  PlayerCharacterData character;
  character.SetId(GenericUtils::GetUniqueId());
  PlayerCharacterDataExtension::SetNewPlayerCharacterData(character, TypedName(), SelectedDataId(), SelectedEntityId());
  character.SetFactionId(SelectedFactionId());
  if (MMOClientInstance* lobby = FreeLobby())
    lobby->RequestCreateCharacter(character, {this, &UIMmoCharacterCreate::HandleCreated});
}
void UIMmoCharacterCreate::HandleCreated(const ResponseHandlerData&, AckCode code,
                                         const ResponseCreateCharacterMessage& response) {
  if (!HasFailed(code, response) && IsActiveAndEnabled()) eventOnCreateCharacter.Raise();
}

}  // namespace Kalvora::MMO
