// One member of a party or guild, a friend, or an applicant: name, online status, health. An entry of its list; the
// same class shows the selected one in full.
#pragma once

#include "net/social/SocialCharacterData.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UIGageValue.h"
#include "ui/framework/UISelectionManager.h"
#include "ui/hud/social/FriendActions.h"

namespace Kalvora {

class UICharacterBuffs;
class UICharacterClass;
class UISocialGroup;

class UISocialCharacter : public Described<UISocialCharacter, UISelectionEntry<SocialCharacterData>>,
                          public FriendActions {
 public:
  static void Describe(ClassBuilder<UISocialCharacter>& entry);
  UILocaleKeySetting formatKeyName = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  Ref<UISocialGroup> uiSocialGroup;  // knows the leader; set by the list
  Ref<TextWrapper> uiTextName, uiTextLevel;
  UIGageValue uiGageHp, uiGageMp;
  Ref<TextWrapper> uiTextOnlineStatus;
  Ref<UICharacterBuffs> uiCharacterBuffs;  // while this program sees the character
  Ref<UICharacterClass> uiCharacterClass;
  std::vector<Ref<GameObject>> memberIsOnlineObjects, memberIsNotOnlineObjects;
  std::vector<Ref<GameObject>> memberIsLeaderObjects, memberIsNotLeaderObjects;
  Event<> onGuildRequestAccepted, onGuildRequestDeclined;  // the server has agreed

  void OnClickSelectEntity();  // selects the character in the world, if seen there, for healing and the like
  void OnClickAcceptGuildRequest();
  void OnClickDeclineGuildRequest();

 protected:
  void UpdateData() override;
  void UpdateUI() override;
  virtual std::string GetOnlineStatusText(bool isOnline, int32_t offlineOffsets) const;  // seconds since last online

  const SocialCharacterData* ChosenCharacter() override { return Data().id.empty() ? nullptr : &Data(); }
  const engine::Object& Asker() const override { return *this; }

 private:
  void ShowBuffs();
  std::string shownId_;
};

class UISocialCharacterSelectionManager
    : public Described<UISocialCharacterSelectionManager, UISelectionManagerOf<UISocialCharacter>> {};

}  // namespace Kalvora
