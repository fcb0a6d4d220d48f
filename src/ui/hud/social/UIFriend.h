// The player's friends, friend requests, and a search for others by their names.
#pragma once

#include "engine/net/Messages.h"
#include "ui/hud/social/UISocialList.h"

namespace Kalvora {

struct ResponseGetFriendRequestsMessage;
struct ResponseGetFriendsMessage;
struct ResponseSocialCharacterListMessage;

class UIFriend : public Described<UIFriend, UISocialList> {
 public:
  static void Describe(ClassBuilder<UIFriend>& window);
  void Refresh();
  void OnEnable() override;
  void OnDisable() override;

 private:
  void UpdateFriendsUIs(const std::vector<SocialCharacterData>& characters) { ShowCharacters(characters); }
  void GetFriendsCallback(const engine::ResponseHandlerData& data, engine::AckCode code,
                          const ResponseGetFriendsMessage& answer);
};

class UIFriendRequest : public Described<UIFriendRequest, UISocialList> {
 public:
  static void Describe(ClassBuilder<UIFriendRequest>& window);
  void Refresh();
  void OnEnable() override;
  void OnDisable() override;

 protected:
  void ShowCharacters(const std::vector<SocialCharacterData>& characters) override;

 private:
  void OnFriendsUpdated(const std::vector<SocialCharacterData>& /*friends*/) { Refresh(); }  // also for a new request
  void GetFriendRequestsCallback(const engine::ResponseHandlerData& data, engine::AckCode code,
                                 const ResponseGetFriendRequestsMessage& answer);
};

class UIFindCharacters : public Described<UIFindCharacters, UISocialList> {
 public:
  static void Describe(ClassBuilder<UIFindCharacters>& window);
  Ref<InputFieldWrapper> inputCharacterName;
  void OnClickFindCharacters();
  void OnEnable() override;

 private:
  void FindCharactersCallback(const engine::ResponseHandlerData& data, engine::AckCode code,
                              const ResponseSocialCharacterListMessage& answer);
};

}  // namespace Kalvora
