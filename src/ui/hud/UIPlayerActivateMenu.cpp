#include "ui/hud/UIPlayerActivateMenu.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/social/SocialGroups.h"
#include "ui/character/UICharacter.h"
#include "ui/framework/FillWidgets.h"
#include "ui/hud/social/Asking.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

static const engine::Register<UIPlayerActivateMenu> registered;

void UIPlayerActivateMenu::Describe(ClassBuilder<UIPlayerActivateMenu>& menu) {
  menu.Fields<&UIPlayerActivateMenu::uiAnotherCharacter, &UIPlayerActivateMenu::partyInviteObjects,
              &UIPlayerActivateMenu::guildInviteObjects>()
      .Methods<&UIPlayerActivateMenu::OnClickSendDealingRequest, &UIPlayerActivateMenu::OnClickSendPartyInvitation,
               &UIPlayerActivateMenu::OnClickSendGuildInvitation>();
}

void UIPlayerActivateMenu::UpdateData() {
  if (uiAnotherCharacter) uiAnotherCharacter->ShowAnother(Data().Get());
}

void UIPlayerActivateMenu::UpdateUI() {
  const IPlayerCharacterData* player = GameInstance::PlayingCharacter();
  const bool foundsParty = player && player->PartyId() <= 0 && Data() && Data()->PartyId() <= 0;
  const auto mayInvite = [&](const auto& group) {
    return player && Data() && group && group->CanInvite(player->Id()) && !group->IsMember(Data()->Id());
  };
  ShowWhen(foundsParty || mayInvite(GameInstance::JoinedParty()), partyInviteObjects);
  ShowWhen(mayInvite(GameInstance::JoinedGuild()), guildInviteObjects);
  if (HasLeft(Data())) Hide();
}

void UIPlayerActivateMenu::OnClickSendDealingRequest() {
  const BasePlayerCharacterEntity* player = GameInstance::PlayingCharacterEntity();
  if (player && Data()) player->Dealing().CallServerSendDealingRequest(Data()->ObjectId());
  Hide();
}

// Stays open when the answer is no: the player reads why, and may try again. Two players who are each alone in a party
// could never invite each other, so this one leaves it then.
void UIPlayerActivateMenu::InviteToParty() {
  constexpr double INVITED = 10;  // seconds; as long as servers wait
  if (!Data()) return;
  const auto now = [] { return engine::App::Current().time.unscaledTime; };
  const WhenAgreed answered(this, [this, now] {
    invitedUntil_ = now() + INVITED;
    Hide();
  });
  GameInstance::ClientPartyHandlers()->RequestSendPartyInvitation(
      {.inviteeId = Data()->Id()},
      [menu = Ref(this), now, answered](const auto& data, engine::AckCode code, const auto& answer) {
        answered(data, code, answer);
        const bool isInAnother = answer.message == UITextKeys::UI_ERROR_CHARACTER_JOINED_ANOTHER_PARTY;
        if (menu && isInAnother && now() > menu->invitedUntil_ && IsAloneInParty())
          GameInstance::ClientPartyHandlers()->RequestLeaveParty(WhenAgreed(menu.Get()));
      });
}
// Inviting a player founds a party if there is none.
void UIPlayerActivateMenu::OnClickSendPartyInvitation() {
  const IPlayerCharacterData* player = GameInstance::PlayingCharacter();
  if (!player || player->PartyId() > 0) return InviteToParty();
  if (std::exchange(isFounding_, true)) return;
  GameInstance::ClientPartyHandlers()->RequestCreateParty({.shareExp = true, .shareItem = true},
                                                          WhenAgreed(this, [this] { InviteToParty(); }, &isFounding_));
}
void UIPlayerActivateMenu::OnClickSendGuildInvitation() {
  if (Data())
    GameInstance::ClientGuildHandlers()->RequestSendGuildInvitation({.inviteeId = Data()->Id()},
                                                                    WhenAgreed(this, [this] { Hide(); }));
}

}  // namespace Kalvora
