// What a player can do about somebody who is his friend, or may become one. Lists of people offer it for whom the
// player has selected there, and each entry for its own: both derive from this beside their own base. Each event is
// raised once the server has agreed.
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
