// The player's party: its members and actions. The same class shows it as a strip at the edge of the screen, without
// the player's own character.
#pragma once

#include "engine/ui/Toggle.h"
#include "ui/hud/social/UISocialGroup.h"

namespace Kalvora {

class PartyData;

// The sharing options. Opened to found a party, and by its leader to change them.
class BaseUIPartySharing : public Described<BaseUIPartySharing, UIBase> {
 public:
  static void Describe(ClassBuilder<BaseUIPartySharing>& dialog);
  Ref<engine::Toggle> toggleShareExp, toggleShareItem;

  using UIBase::Show;
  void Show(bool shareExp, bool shareItem);

 protected:
  bool SharesExp() const { return toggleShareExp && toggleShareExp->IsOn(); }
  bool SharesItem() const { return toggleShareItem && toggleShareItem->IsOn(); }
};

class UIPartyCreate : public Described<UIPartyCreate, BaseUIPartySharing> {
 public:
  static void Describe(ClassBuilder<UIPartyCreate>& dialog);
  void OnClickCreate();

 private:
  bool isAsking_ = false;
};

class UIPartySetting : public Described<UIPartySetting, BaseUIPartySharing> {
 public:
  static void Describe(ClassBuilder<UIPartySetting>& dialog);
  void OnClickSetting();
};

class UIParty : public Described<UIParty, UISocialGroup> {
 public:
  static void Describe(ClassBuilder<UIParty>& window);
  Ref<engine::Toggle> toggleShareExp, toggleShareItem;  // they only show it
  Ref<UIPartyCreate> uiPartyCreate;
  Ref<UIPartySetting> uiPartySetting;
  bool showsOwningCharacter = true;

  const PartyData* Party() const;

  int32_t GetSocialId() const override;
  int32_t GetMaxMemberAmount() const override;
  bool IsLeader(const std::string& characterId) const override;
  bool CanKick(const std::string& characterId) const override;

  void OnClickCreateParty();
  void OnClickSettingParty();
  void OnClickChangeLeader();
  void OnClickKickFromParty();
  void OnClickLeaveParty();

  void OnEnable() override;
  void OnDisable() override;

 protected:
  void UpdateUIs() override;
  void ShowGroup() override;

 private:
  void OnPartyUpdated(const PartyData* /*party*/) { GroupChanged(); }
};

}  // namespace Kalvora
