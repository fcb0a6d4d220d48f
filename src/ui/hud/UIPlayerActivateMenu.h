// The menu for another player: trade, or invite to the party or the guild.
#pragma once

#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

class UICharacter;

class UIPlayerActivateMenu : public Described<UIPlayerActivateMenu, UISelectionEntry<Ref<BasePlayerCharacterEntity>>> {
 public:
  static void Describe(ClassBuilder<UIPlayerActivateMenu>& menu);
  Ref<UICharacter> uiAnotherCharacter;
  std::vector<Ref<GameObject>> partyInviteObjects, guildInviteObjects;  // shown to players that may invite

  void OnClickSendDealingRequest();
  void OnClickSendPartyInvitation();
  void OnClickSendGuildInvitation();

 protected:
  void UpdateData() override;
  void UpdateUI() override;

 private:
  void InviteToParty();

  bool isFounding_ = false;  // a party; the server thinks about it
  double invitedUntil_ = 0;  // until then, an invitation may still be accepted
};

}  // namespace Kalvora
