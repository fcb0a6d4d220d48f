#include "ui/hud/social/UIInvitation.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientHandlers.h"
#include "ui/hud/social/Asking.h"

namespace Kalvora {

static const engine::Register<UIPartyInvitation, UIGuildInvitation> registered;

static int32_t GroupOf(const PartyInvitationData& invitation) { return invitation.partyId; }
static int32_t GroupOf(const GuildInvitationData& invitation) { return invitation.guildId; }

template <class TInvitation>
void UIInvitation<TInvitation>::UpdateData() {
  isAsking = false;
  const int32_t group = GroupOf(this->Data());
  if (std::exchange(groupId_, group) != group) secondsLeft_ = secondsToAnswer;  // the same again lasts no longer
  WriteText(uiTextName, formatKeyName, this->Data().inviterName);
  WriteText(uiTextLevel, formatKeyLevel, FormatNumber(this->Data().inviterLevel, "N0"));
}

template <class TInvitation>
void UIInvitation<TInvitation>::OnEnable() {
  UISelectionEntry<TInvitation>::OnEnable();
  secondsLeft_ = secondsToAnswer;
}
template <class TInvitation>
void UIInvitation<TInvitation>::Update() {
  UISelectionEntry<TInvitation>::Update();
  if (secondsToAnswer <= 0) return;
  secondsLeft_ -= engine::App::Current().time.deltaTime;
  if (imageTimeGage) imageTimeGage->SetFill(secondsLeft_ / secondsToAnswer);
  if (secondsLeft_ > 0) return;
  this->Hide();
  ClientGenericActions::ClientReceiveGameMessage(std::same_as<TInvitation, PartyInvitationData>
                                                     ? UITextKeys::UI_ERROR_PARTY_INVITATION_NOT_FOUND
                                                     : UITextKeys::UI_ERROR_GUILD_INVITATION_NOT_FOUND);
}

// ---------------------------------------------------------------- to a party

void UIPartyInvitation::Describe(ClassBuilder<UIPartyInvitation>& dialog) {
  dialog.Methods<&UIPartyInvitation::OnClickAccept, &UIPartyInvitation::OnClickDecline>();
}
void UIPartyInvitation::OnClickAccept() {
  if (std::exchange(isAsking, true)) return;
  const auto accept = [this, partyId = Data().partyId] {  // another invitation may come meanwhile
    isAsking = true;
    GameInstance::ClientPartyHandlers()->RequestAcceptPartyInvitation({.partyId = partyId},
                                                                      WhenAgreed(this, [this] { Hide(); }, &isAsking));
  };
  if (IsAloneInParty()) GameInstance::ClientPartyHandlers()->RequestLeaveParty(WhenAgreed(this, accept, &isAsking));
  else accept();
}
void UIPartyInvitation::OnClickDecline() {
  GameInstance::ClientPartyHandlers()->RequestDeclinePartyInvitation({.partyId = Data().partyId}, WhenAgreed(this));
  Hide();
}

// ---------------------------------------------------------------- to a guild

void UIGuildInvitation::Describe(ClassBuilder<UIGuildInvitation>& dialog) {
  using Self = UIGuildInvitation;
  dialog
      .Fields<&Self::formatKeyGuildName, &Self::formatKeyGuildLevel, &Self::uiTextGuildName, &Self::uiTextGuildLevel>()
      .Methods<&Self::OnClickAccept, &Self::OnClickDecline>();
}
void UIGuildInvitation::UpdateData() {
  UIInvitation::UpdateData();
  WriteText(uiTextGuildName, formatKeyGuildName, Data().guildName);
  WriteText(uiTextGuildLevel, formatKeyGuildLevel, FormatNumber(Data().guildLevel, "N0"));
}
void UIGuildInvitation::OnClickAccept() {
  if (std::exchange(isAsking, true)) return;
  GameInstance::ClientGuildHandlers()->RequestAcceptGuildInvitation({.guildId = Data().guildId},
                                                                    WhenAgreed(this, [this] { Hide(); }, &isAsking));
}
void UIGuildInvitation::OnClickDecline() {
  GameInstance::ClientGuildHandlers()->RequestDeclineGuildInvitation({.guildId = Data().guildId}, WhenAgreed(this));
  Hide();
}

}  // namespace Kalvora
