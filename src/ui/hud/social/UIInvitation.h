// An invitation to a party or guild. The HUD shows it beside the fight, where it can be ignored. It disappears when it
// has expired at the server.
#pragma once

#include "net/messages/GuildMessages.h"
#include "net/messages/PartyMessages.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

template <class TInvitation>
class UIInvitation : public Described<UIInvitation<TInvitation>, UISelectionEntry<TInvitation>> {
 public:
  static void Describe(ClassBuilder<UIInvitation>& dialog) {
    dialog.template Fields<&UIInvitation::formatKeyName, &UIInvitation::formatKeyLevel, &UIInvitation::uiTextName,
                           &UIInvitation::uiTextLevel, &UIInvitation::secondsToAnswer, &UIInvitation::imageTimeGage>();
  }
  UILocaleKeySetting formatKeyName = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  Ref<TextWrapper> uiTextName, uiTextLevel;  // of the inviting player
  float secondsToAnswer = 10;                // as long as servers wait; 0: for ever
  Ref<engine::Image> imageTimeGage;          // its fill: what is left of them

  void OnEnable() override;
  void Update() override;

 protected:
  void UpdateData() override;
  bool isAsking = false;

 private:
  float secondsLeft_ = 0;
  int32_t groupId_ = 0;
};

class UIPartyInvitation : public Described<UIPartyInvitation, UIInvitation<PartyInvitationData>> {
 public:
  static void Describe(ClassBuilder<UIPartyInvitation>& dialog);
  void OnClickAccept();
  void OnClickDecline();
};

class UIGuildInvitation : public Described<UIGuildInvitation, UIInvitation<GuildInvitationData>> {
 public:
  static void Describe(ClassBuilder<UIGuildInvitation>& dialog);
  UILocaleKeySetting formatKeyGuildName = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyGuildLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  Ref<TextWrapper> uiTextGuildName, uiTextGuildLevel;
  void OnClickAccept();
  void OnClickDecline();

 protected:
  void UpdateData() override;
};

}  // namespace Kalvora
