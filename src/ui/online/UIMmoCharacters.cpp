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

static MMOClientInstance& Lobby() { return *MMOClientInstance::Singleton(); }

void UIMmoCharacterList::LoadCharacters() {
  eventOnNotAbleToCreateCharacter.Raise();  // until it is known how many there are
  Lobby().RequestCharacters({this, &UIMmoCharacterList::HandleCharacters});
}
void UIMmoCharacterList::HandleCharacters(const ResponseHandlerData&, AckCode code,
                                          const ResponseCharactersMessage& response) {
  ShowCharacters(HasFailed(code, response) ? decltype(response.characters)() : response.characters);
}

void UIMmoCharacterList::OnClickStart() {
  if (MayStart())
    Lobby().RequestSelectCharacter(SelectedPlayerCharacterData()->Id(), {this, &UIMmoCharacterList::HandleSelected});
}
void UIMmoCharacterList::HandleSelected(const ResponseHandlerData&, AckCode code,
                                        const ResponseSelectCharacterMessage& response) {
  if (!HasFailed(code, response))
    Lobby().StartMapClient(response.sceneName, response.networkAddress, response.networkPort);
}

void UIMmoCharacterList::OnClickDelete() {
  if (MayDelete())
    Lobby().RequestDeleteCharacter(SelectedPlayerCharacterData()->Id(), {this, &UIMmoCharacterList::HandleDeleted});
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
  Lobby().RequestCreateCharacter(character, {this, &UIMmoCharacterCreate::HandleCreated});
}
void UIMmoCharacterCreate::HandleCreated(const ResponseHandlerData&, AckCode code,
                                         const ResponseCreateCharacterMessage& response) {
  if (!HasFailed(code, response)) eventOnCreateCharacter.Raise();
}

}  // namespace Kalvora::MMO
