#include "ui/hud/social/UIFriend.h"

#include "core/GameInstance.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientSocialActions.h"
#include "net/messages/FriendMessages.h"

namespace Kalvora {

static const engine::Register<UIFriend, UIFriendRequest, UIFindCharacters> registered;

// ---------------------------------------------------------------- friends

void UIFriend::Describe(ClassBuilder<UIFriend>& window) { window.Methods<&UIFriend::Refresh>(); }

void UIFriend::OnEnable() {
  UISocialList::OnEnable();
  ClientFriendActions::OnNotifyFriendsUpdated().Add(this, &UIFriend::UpdateFriendsUIs);
  Refresh();
}
void UIFriend::OnDisable() {
  UISocialList::OnDisable();
  ClientFriendActions::OnNotifyFriendsUpdated().Remove(this, &UIFriend::UpdateFriendsUIs);
}

void UIFriend::Refresh() {
  GameInstance::ClientFriendHandlers()->RequestGetFriends({this, &UIFriend::GetFriendsCallback});
}
void UIFriend::GetFriendsCallback(const engine::ResponseHandlerData& /*data*/, engine::AckCode code,
                                  const ResponseGetFriendsMessage& answer) {
  TakeAnswer(code, answer.message, answer.friends);
}

// ---------------------------------------------------------------- requests to become a friend

void UIFriendRequest::Describe(ClassBuilder<UIFriendRequest>& window) { window.Methods<&UIFriendRequest::Refresh>(); }

void UIFriendRequest::OnEnable() {
  UISocialList::OnEnable();
  ClientFriendActions::OnNotifyFriendsUpdated().Add(this, &UIFriendRequest::OnFriendsUpdated);
  Refresh();
}
void UIFriendRequest::OnDisable() {
  UISocialList::OnDisable();
  ClientFriendActions::OnNotifyFriendsUpdated().Remove(this, &UIFriendRequest::OnFriendsUpdated);
}
void UIFriendRequest::Refresh() {
  GameInstance::ClientFriendHandlers()->RequestGetFriendRequests({this, &UIFriendRequest::GetFriendRequestsCallback});
}
void UIFriendRequest::GetFriendRequestsCallback(const engine::ResponseHandlerData& /*data*/, engine::AckCode code,
                                                const ResponseGetFriendRequestsMessage& answer) {
  TakeAnswer(code, answer.message, answer.friendRequests);
}
void UIFriendRequest::ShowCharacters(const std::vector<SocialCharacterData>& characters) {
  GenerateMembers(characters, [this](const SocialCharacterData& character, UISocialCharacter& entry) {
    entry.SetData(character);
    entry.onFriendRequestAccepted.Add(this, &UIFriendRequest::Refresh);
    entry.onFriendRequestDeclined.Add(this, &UIFriendRequest::Refresh);
  });
}

// ---------------------------------------------------------------- others

void UIFindCharacters::Describe(ClassBuilder<UIFindCharacters>& window) {
  window.Fields<&UIFindCharacters::inputCharacterName>().Methods<&UIFindCharacters::OnClickFindCharacters>();
}

void UIFindCharacters::OnEnable() {
  UISocialList::OnEnable();
  if (inputCharacterName) inputCharacterName->SetText("");
  OnClickFindCharacters();
}
void UIFindCharacters::OnClickFindCharacters() {
  GameInstance::ClientFriendHandlers()->RequestFindCharacters(
      {.characterName = inputCharacterName ? inputCharacterName->GetText() : ""},
      {this, &UIFindCharacters::FindCharactersCallback});
}
void UIFindCharacters::FindCharactersCallback(const engine::ResponseHandlerData& /*data*/, engine::AckCode code,
                                              const ResponseSocialCharacterListMessage& answer) {
  TakeAnswer(code, answer.message, answer.characters, Failures::PassSilently);
}

}  // namespace Kalvora
