// The actions for a friend, or a possible one. Lists offer them for the selected entry, and each entry for its own
// character: both derive from this beside their own base. Each event is raised once the server has confirmed.
#pragma once

#include "core/Names.h"
#include "engine/object/Event.h"

namespace Kalvora {

struct SocialCharacterData;

class FriendActions {
 public:
  Event<> onFriendAdded, onFriendRemoved, onFriendRequested, onFriendRequestAccepted, onFriendRequestDeclined;

  template <class View>
  static void DescribeFriendActions(ClassBuilder<View>& view) {
    view.template Fields<&View::onFriendAdded, &View::onFriendRemoved, &View::onFriendRequested,
                         &View::onFriendRequestAccepted, &View::onFriendRequestDeclined>()
        .template Methods<&View::OnClickAddFriend, &View::OnClickRemoveFriend, &View::OnClickSendFriendRequest,
                          &View::OnClickAcceptFriendRequest, &View::OnClickDeclineFriendRequest>();
  }

  void OnClickAddFriend();
  void OnClickRemoveFriend();
  void OnClickSendFriendRequest();
  void OnClickAcceptFriendRequest();
  void OnClickDeclineFriendRequest();

 protected:
  ~FriendActions() = default;
  virtual const SocialCharacterData* ChosenCharacter() = 0;  // nullptr: none
  virtual const engine::Object& Asker() const = 0;           // once it is destroyed, the answer is dropped
};

}  // namespace Kalvora
