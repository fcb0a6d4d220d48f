// The roles of a guild: a list entry, the leader's dialog to change it, and the one to assign it to a member.
#pragma once

#include "engine/ui/Toggle.h"
#include "gamedata/GuildRecords.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UISelectionManager.h"

namespace Kalvora {

struct SocialCharacterData;

class UIGuildRole : public Described<UIGuildRole, UISelectionEntry<GuildRoleData>> {
 public:
  static void Describe(ClassBuilder<UIGuildRole>& entry);
  UILocaleKeySetting formatKeyRoleName = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyShareExpPercentage = UIFormatKeys::UI_FORMAT_SHARE_EXP_PERCENTAGE;
  Ref<TextWrapper> textRoleName, textCanInvite, textCanKick, textShareExpPercentage;
  std::vector<Ref<GameObject>> canInviteObjects, canKickObjects;

 protected:
  void UpdateData() override;
};

class UIGuildRoleSelectionManager : public Described<UIGuildRoleSelectionManager, UISelectionManagerOf<UIGuildRole>> {};

class UIGuildRoleSetting : public Described<UIGuildRoleSetting, UIBase> {
 public:
  static void Describe(ClassBuilder<UIGuildRoleSetting>& dialog);
  Ref<InputFieldWrapper> inputFieldRoleName, inputFieldShareExpPercentage;
  Ref<engine::Toggle> toggleCanInvite, toggleCanKick;

  using UIBase::Show;
  void Show(uint8_t guildRole, const GuildRoleData& role);
  void OnClickSetting();

 private:
  uint8_t guildRole_ = 0;
  std::string roleName_;
};

class UIGuildMemberRoleSetting : public Described<UIGuildMemberRoleSetting, UIBase> {
 public:
  static void Describe(ClassBuilder<UIGuildMemberRoleSetting>& dialog);
  UILocaleKeySetting formatKeyName = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  Ref<TextWrapper> uiTextName, uiTextLevel;
  Ref<DropdownWrapper> dropdownRoles;  // by their numbers; none in place of the leader's

  using UIBase::Show;
  void Show(const std::vector<GuildRoleData>& roles, const SocialCharacterData& member, uint8_t guildRole);
  void OnClickSetting();

 private:
  std::string characterId_;
};

}  // namespace Kalvora
