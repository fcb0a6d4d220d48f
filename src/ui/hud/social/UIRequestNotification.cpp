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
  using Data = engine::ResponseHandlerData;
  using engine::AckCode;
  const auto show = [badge = Ref<UIMailNotification>(this)](AckCode code,
                                                            const std::vector<SocialCharacterData>& waiting) {
    if (badge) badge->TakeAnswer(code, static_cast<int32_t>(waiting.size()));
  };
  if (!ofGuild)
    return (void)GameInstance::ClientFriendHandlers()->RequestGetFriendRequests(
        [show](const Data&, AckCode code, const auto& answer) { show(code, answer.friendRequests); });
  const GuildData* guild = GameInstance::JoinedGuild().get();
  if (!guild || !PlayingCharacter() || !guild->CanInvite(PlayingCharacter()->Id())) return SetNotificationCount(0);
  GameInstance::ClientGuildHandlers()->RequestGetGuildRequests(
      [show](const Data&, AckCode code, const auto& answer) { show(code, answer.guildRequests); });
}

}  // namespace Kalvora
