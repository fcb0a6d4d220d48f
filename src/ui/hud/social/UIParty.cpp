#include "ui/hud/social/UIParty.h"

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientSocialActions.h"
#include "net/messages/PartyMessages.h"
#include "net/social/SocialGroups.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/hud/social/Asking.h"

namespace Kalvora {

static const engine::Register<UIParty, UIPartyCreate, UIPartySetting> registered;

using enum UITextKeys;
static IClientPartyHandlers& Server() { return *GameInstance::ClientPartyHandlers(); }

// ---------------------------------------------------------------- what its members share

void BaseUIPartySharing::Describe(ClassBuilder<BaseUIPartySharing>& dialog) {
  dialog.Fields<&BaseUIPartySharing::toggleShareExp, &BaseUIPartySharing::toggleShareItem>();
}
void BaseUIPartySharing::Show(bool shareExp, bool shareItem) {
  Show();
  if (toggleShareExp) toggleShareExp->SetOn(shareExp);
  if (toggleShareItem) toggleShareItem->SetOn(shareItem);
}

void UIPartyCreate::Describe(ClassBuilder<UIPartyCreate>& dialog) { dialog.Methods<&UIPartyCreate::OnClickCreate>(); }
void UIPartyCreate::OnClickCreate() {
  if (std::exchange(isAsking_, true)) return;
  Server().RequestCreateParty({.shareExp = SharesExp(), .shareItem = SharesItem()},
                              WhenAgreed(this, [this] { Hide(); }, &isAsking_));
}

void UIPartySetting::Describe(ClassBuilder<UIPartySetting>& dialog) {
  dialog.Methods<&UIPartySetting::OnClickSetting>();
}
void UIPartySetting::OnClickSetting() {
  Server().RequestChangePartySetting({.shareExp = SharesExp(), .shareItem = SharesItem()},
                                     WhenAgreed(this, [this] { Hide(); }));
}

// ---------------------------------------------------------------- which party it is

void UIParty::Describe(ClassBuilder<UIParty>& window) {
  using Self = UIParty;
  window
      .Fields<&Self::toggleShareExp, &Self::toggleShareItem, &Self::uiPartyCreate, &Self::uiPartySetting,
              &Self::showsOwningCharacter>()
      .Methods<&Self::OnClickCreateParty, &Self::OnClickSettingParty, &Self::OnClickChangeLeader,
               &Self::OnClickKickFromParty, &Self::OnClickLeaveParty>();
}

const PartyData* UIParty::Party() const { return GameInstance::JoinedParty().get(); }

int32_t UIParty::GetSocialId() const { return PlayingCharacter() ? PlayingCharacter()->PartyId() : 0; }
int32_t UIParty::GetMaxMemberAmount() const { return Party() ? Party()->MaxMember() : 0; }
bool UIParty::IsLeader(const std::string& characterId) const { return Party() && Party()->IsLeader(characterId); }
bool UIParty::CanKick(const std::string& characterId) const { return Party() && Party()->CanKick(characterId); }

// ---------------------------------------------------------------- what it shows

void UIParty::OnEnable() {
  UISocialGroup::OnEnable();
  ShowGroup();
  ClientPartyActions::OnNotifyPartyUpdated().Add(this, &UIParty::OnPartyUpdated);
}
void UIParty::OnDisable() {
  UISocialGroup::OnDisable();
  if (uiPartyCreate) uiPartyCreate->Hide();
  if (uiPartySetting) uiPartySetting->Hide();
  ClientPartyActions::OnNotifyPartyUpdated().Remove(this, &UIParty::OnPartyUpdated);
}

void UIParty::UpdateUIs() {
  const auto show = [](const Ref<engine::Toggle>& toggle, bool isOn) {
    if (!toggle) return;
    toggle->SetInteractable(false);
    toggle->SetOnSilently(isOn);
  };
  show(toggleShareExp, Party() && Party()->shareExp);
  show(toggleShareItem, Party() && Party()->shareItem);
  UISocialGroup::UpdateUIs();
}

void UIParty::ShowGroup() {
  if (!Party()) return;
  if (uiPartyCreate) uiPartyCreate->Hide();  // a friend's invitation may have been quicker
  std::vector<SocialCharacterData> members = Party()->GetSortedMembers();
  if (const IPlayerCharacterData* player = PlayingCharacter(); player && !showsOwningCharacter)
    std::erase_if(members, [&](const SocialCharacterData& member) { return member.id == player->Id(); });
  GenerateMembers(members, [](const SocialCharacterData& member, UISocialCharacter& entry) { entry.SetData(member); });
  if (showsOwningCharacter) return;
  memberAmount = Party()->CountMember();  // the player is one of them all the same
  UpdateUIs();
}

// ---------------------------------------------------------------- what the player can do

void UIParty::OnClickCreateParty() {
  if (currentSocialId <= 0 && uiPartyCreate) uiPartyCreate->Show(true, true);
}
void UIParty::OnClickSettingParty() {
  if (OwningCharacterIsLeader() && uiPartySetting) uiPartySetting->Show(Party()->shareExp, Party()->shareItem);
}

void UIParty::OnClickChangeLeader() {
  if (OwningCharacterIsLeader())
    AskAbout(this, SelectedMember(), UI_PARTY_CHANGE_LEADER, UI_PARTY_CHANGE_LEADER_DESCRIPTION,
             [this](const std::string& id) { Server().RequestChangePartyLeader({id}, WhenAgreed(this)); });
}
void UIParty::OnClickKickFromParty() {
  if (OwningCharacterCanKick())
    AskAbout(this, SelectedMember(), UI_PARTY_KICK_MEMBER, UI_PARTY_KICK_MEMBER_DESCRIPTION,
             [this](const std::string& id) { Server().RequestKickMemberFromParty({id}, WhenAgreed(this)); });
}
void UIParty::OnClickLeaveParty() {
  AskFirst(this, UI_PARTY_LEAVE, LanguageManager::GetText(UI_PARTY_LEAVE_DESCRIPTION),
           [this] { Server().RequestLeaveParty(WhenAgreed(this)); });
}

}  // namespace Kalvora
