#include "ui/online/UIMmoCharacters.h"

#include "character/PlayerCharacterDataExtension.h"
#include "core/GenericUtils.h"
#include "inventory/PlayerProgress.h"
#include "online/lobby/MMOClientInstance.h"
#include "ui/online/LobbyAnswer.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::ResponseHandlerData;

static const engine::Register<UIMmoCharacterList, UIMmoCharacterCreate> registered;

void UIMmoCharacterList::LoadCharacters() {
  eventOnNotAbleToCreateCharacter.Raise();  // until it is known how many there are
  if (MMOClientInstance* lobby = Lobby()) lobby->RequestCharacters({this, &UIMmoCharacterList::HandleCharacters});
}
void UIMmoCharacterList::HandleCharacters(const ResponseHandlerData&, AckCode code,
                                          const ResponseCharactersMessage& response) {
  ShowCharacters(HasFailed(code, response) ? decltype(response.characters)() : response.characters);
}

void UIMmoCharacterList::OnClickStart() {
  if (!MayStart()) return;
  if (MMOClientInstance* lobby = Lobby())
    lobby->RequestSelectCharacter(SelectedPlayerCharacterData()->Id(), {this, &UIMmoCharacterList::HandleSelected});
}
void UIMmoCharacterList::HandleSelected(const ResponseHandlerData&, AckCode code,
                                        const ResponseSelectCharacterMessage& response) {
  if (!HasFailed(code, response))
    MMOClientInstance::Singleton()->StartMapClient(response.sceneName, response.networkAddress, response.networkPort);
}

void UIMmoCharacterList::OnClickDelete() {
  if (!MayDelete()) return;
  if (MMOClientInstance* lobby = Lobby())
    lobby->RequestDeleteCharacter(SelectedPlayerCharacterData()->Id(), {this, &UIMmoCharacterList::HandleDeleted});
}
void UIMmoCharacterList::HandleDeleted(const ResponseHandlerData&, AckCode code,
                                       const ResponseDeleteCharacterMessage& response) {
  if (!HasFailed(code, response)) LoadCharacters();
}

void UIMmoCharacterCreate::OnClickCreate() {
  PlayerCharacterData character;
  character.SetId(GenericUtils::GetUniqueId());
  PlayerCharacterDataExtension::SetNewPlayerCharacterData(character, TypedName(), SelectedDataId(), SelectedEntityId());
  character.SetFactionId(SelectedFactionId());
  if (MMOClientInstance* lobby = Lobby())
    lobby->RequestCreateCharacter(character, {this, &UIMmoCharacterCreate::HandleCreated});
}
void UIMmoCharacterCreate::HandleCreated(const ResponseHandlerData&, AckCode code,
                                         const ResponseCreateCharacterMessage& response) {
  if (!HasFailed(code, response)) eventOnCreateCharacter.Raise();
}

}  // namespace Kalvora::MMO
