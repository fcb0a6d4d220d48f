#include "ui/hud/social/FriendActions.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/FriendMessages.h"
#include "ui/hud/social/Asking.h"

namespace Kalvora {

using enum UITextKeys;

static IClientFriendHandlers& Server() { return *GameInstance::ClientFriendHandlers(); }
static WhenAgreed Then(const engine::Object& asker, const Event<>& event) {
  return {&asker, [&event] { event.Raise(); }};
}

void FriendActions::OnClickAddFriend() {
  AskAbout(&Asker(), ChosenCharacter(), UI_FRIEND_ADD, UI_FRIEND_ADD_DESCRIPTION,
           [this](const std::string& id) { Server().RequestAddFriend({id}, Then(Asker(), onFriendAdded)); });
}
void FriendActions::OnClickRemoveFriend() {
  AskAbout(&Asker(), ChosenCharacter(), UI_FRIEND_REMOVE, UI_FRIEND_REMOVE_DESCRIPTION,
           [this](const std::string& id) { Server().RequestRemoveFriend({id}, Then(Asker(), onFriendRemoved)); });
}
void FriendActions::OnClickSendFriendRequest() {
  AskAbout(
      &Asker(), ChosenCharacter(), UI_FRIEND_REQUEST, UI_FRIEND_REQUEST_DESCRIPTION,
      [this](const std::string& id) { Server().RequestSendFriendRequest({id}, Then(Asker(), onFriendRequested)); });
}

void FriendActions::OnClickAcceptFriendRequest() {
  if (const SocialCharacterData* who = ChosenCharacter())
    Server().RequestAcceptFriendRequest({who->id}, Then(Asker(), onFriendRequestAccepted));
}
void FriendActions::OnClickDeclineFriendRequest() {
  if (const SocialCharacterData* who = ChosenCharacter())
    Server().RequestDeclineFriendRequest({who->id}, Then(Asker(), onFriendRequestDeclined));
}

}  // namespace Kalvora
