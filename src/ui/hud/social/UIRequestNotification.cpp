#include "ui/hud/social/UIRequestNotification.h"

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientSocialActions.h"
#include "net/messages/FriendMessages.h"
#include "net/messages/GuildMessages.h"
#include "net/social/SocialGroups.h"
#include "ui/character/PlayingCharacter.h"

namespace Kalvora {

static const engine::Register<UIRequestNotification> registered;

void UIRequestNotification::Describe(ClassBuilder<UIRequestNotification>& badge) {
  badge.Fields<&UIRequestNotification::ofGuild>();
}

void UIRequestNotification::Awake() {
  UIMailNotification::Awake();
  if (!ofGuild) ClientFriendActions::OnNotifyFriendsUpdated().Add(this, [this](const auto&) { Refresh(); });
}
void UIRequestNotification::Refresh() {
  const auto show = [badge = Ref<UIMailNotification>(this)](const std::vector<SocialCharacterData>& waiting) {
    if (badge) badge->SetNotificationCount(static_cast<int32_t>(waiting.size()));
  };
  using Data = engine::ResponseHandlerData;
  if (!ofGuild)
    return (void)GameInstance::ClientFriendHandlers()->RequestGetFriendRequests(
        [show](const Data&, engine::AckCode, const auto& answer) { show(answer.friendRequests); });
  const GuildData* guild = GameInstance::JoinedGuild().get();
  if (!guild || !PlayingCharacter() || !guild->CanInvite(PlayingCharacter()->Id())) return show({});
  GameInstance::ClientGuildHandlers()->RequestGetGuildRequests(
      [show](const Data&, engine::AckCode, const auto& answer) { show(answer.guildRequests); });
}

}  // namespace Kalvora
