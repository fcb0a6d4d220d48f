// The player's guild: its emblem, name and messages, its level, members, roles and skills. The leader's settings have
// dialogs of their own.
#pragma once

#include "engine/ui/Toggle.h"
#include "ui/hud/social/UIGuildRole.h"
#include "ui/hud/social/UIGuildSkill.h"
#include "ui/hud/social/UISocialGroup.h"

namespace Kalvora {

// Builds the guild window on top of the general social group window. UIGuild answers the questions
// of its base, such as who leads and who may be kicked, while two ListPart members add lists of
// roles and skills beside the inherited one of members. News of the guild arrives in
// OnGuildUpdated and goes on to GroupChanged; UpdateUIs and ShowGroup are the overrides that do
// the drawing. The texts of the two messages are remembered between updates, because the same
// window also has input fields for them.
class GuildData;
class UIGuildCreate;
class UIGuildIcon;

// A member's entry that also carries a role. The number of the role is kept beside its name, so
// that other code can ask for the number through GuildRole() without searching the roles by name.
class UIGuildCharacter : public Described<UIGuildCharacter, UISocialCharacter> {
 public:
  static void Describe(ClassBuilder<UIGuildCharacter>& entry);
  UILocaleKeySetting formatKeyGuildRole = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiGuildRole;

  uint8_t GuildRole() const { return guildRole_; }
  void Setup(const SocialCharacterData& data, uint8_t guildRole, const GuildRoleData& guildRoleData);
  void ShowSameAs(const UISelectionEntry& other) override;

 private:
  // The same numbering as the positions in the list of roles that UIGuildMemberRoleSetting::Show
  // receives.
  uint8_t guildRole_ = 0;
  std::string roleName_;
};

class UIGuild : public Described<UIGuild, UISocialGroup> {
 public:
  static void Describe(ClassBuilder<UIGuild>& window);
  UILocaleKeySetting formatKeyGuildName = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyLeaderName = UIFormatKeys::UI_FORMAT_SOCIAL_LEADER;
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  UILocaleKeySetting formatKeySkillPoint = UIFormatKeys::UI_FORMAT_SKILL_POINTS;
  UILocaleKeySetting formatKeyMessage = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyMessage2 = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyScore = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyRank = UIFormatKeys::UI_FORMAT_SIMPLE;

  // ---- dialogs of the leader, and to found a guild
  Ref<UIGuildCreate> uiGuildCreate;
  Ref<UIGuildRoleSetting> uiGuildRoleSetting;
  Ref<UIGuildMemberRoleSetting> uiGuildMemberRoleSetting;

  // ---- lists, beside that of the members
  Ref<UIGuildRole> uiRoleDialog, uiRolePrefab;
  Ref<GameObject> uiRoleContainer;
  Ref<UIGuildSkill> uiSkillDialog, uiSkillPrefab;
  Ref<GameObject> uiSkillContainer;

  // ---- the guild itself
  Ref<UIGuildIcon> uiGuildIcon;
  Ref<TextWrapper> textGuildName, textLeaderName, textLevel, textSkillPoint, textMessage, textMessage2, textScore,
      textRank;
  UIGageValue uiGageExp;
  // For the leader: the typed text stays until it is sent.
  Ref<InputFieldWrapper> inputFieldMessage, inputFieldMessage2;
  Ref<engine::Toggle> toggleAutoAcceptRequests, toggleNotAutoAcceptRequests;
  std::vector<Ref<GameObject>> autoAcceptRequestsObjects, notAutoAcceptRequestsObjects;
  std::vector<Ref<GameObject>> owningCharacterCanInviteObjects;  // for members that answer applications

  const GuildData* Guild() const;
  bool IsRoleAvailable(uint8_t guildRole) const;

  // These four overrides let the base class work with ids, limits and rights without knowing that
  // its group is a guild.
  int32_t GetSocialId() const override;
  int32_t GetMaxMemberAmount() const override;
  bool IsLeader(const std::string& characterId) const override;
  bool CanKick(const std::string& characterId) const override;

  UIList& RoleList() { return roles_.List(); }
  UIList& SkillList() { return skills_.List(); }
  UIGuildRoleSelectionManager& RoleSelectionManager() { return roles_.Selection(); }
  UIGuildSkillSelectionManager& SkillSelectionManager() { return skills_.Selection(); }

  // ---- buttons. Those for a member or a role mean the selected one.
  void OnClickCreateGuild();
  void OnClickChangeLeader();
  void OnClickKickFromGuild();
  void OnClickLeaveGuild();
  void OnClickSetRole();
  void OnClickSetMemberRole();
  void OnClickSetGuildMessage();
  void OnClickSetGuildMessage2();
  void OnClickSetGuildIcon();

  void OnEnable() override;
  void OnDisable() override;

 protected:
  void UpdateUIs() override;
  void ShowGroup() override;

 private:
  void ShowExp();
  // The remembered text comes in as a changeable reference, so one method can serve both messages,
  // each with its own memory, label and field.
  void ShowMessage(const std::string& message, std::optional<std::string>& shown, const Ref<TextWrapper>& text,
                   const UILocaleKeySetting& format, const Ref<InputFieldWrapper>& field);
  // The guild passed in is not read and its pointer is not kept; the call serves as a signal that
  // something changed.
  void OnGuildUpdated(const GuildData* /*guild*/) { GroupChanged(); }

  // Both parts are initialised from the widget fields above. Members are constructed in the order
  // of their declaration, so these two must stay below those fields.
  ListPart<UIGuildRole, UIGuildRoleSelectionManager> roles_{*this, uiRoleDialog, uiRolePrefab, uiRoleContainer};
  ListPart<UIGuildSkill, UIGuildSkillSelectionManager> skills_{*this, uiSkillDialog, uiSkillPrefab, uiSkillContainer};
  // No value means that nothing has been shown yet, which differs from a message that was shown
  // and is empty.
  std::optional<std::string> guildMessage_, guildMessage2_;  // that were shown last
};

}  // namespace Kalvora
