/*
 * Shows the roles of a guild and holds two dialogs: one changes what a role is called and may do,
 * the other gives a member a different role. Each dialog is opened by a Show that remembers whom
 * or what it concerns, and its OnClickSetting checks the input and sends the request. Input errors
 * are reported before anything is sent, and the dialog stays open; it hides when the server has
 * agreed. Roles are addressed by number, their position in the guild's list.
 */
#include "ui/hud/social/UIGuildRole.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/GuildMessages.h"
#include "net/social/SocialSystemSetting.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/hud/social/Asking.h"

namespace Kalvora {

static const engine::Register<UIGuildRole, UIGuildRoleSelectionManager, UIGuildRoleSetting, UIGuildMemberRoleSetting>
    registered;

using enum UITextKeys;

// ---------------------------------------------------------------- one role

void UIGuildRole::Describe(ClassBuilder<UIGuildRole>& entry) {
  using Self = UIGuildRole;
  entry.Fields<&Self::formatKeyRoleName, &Self::formatKeyShareExpPercentage, &Self::textRoleName, &Self::textCanInvite,
               &Self::textCanKick, &Self::textShareExpPercentage, &Self::canInviteObjects, &Self::canKickObjects>();
}

void UIGuildRole::UpdateData() {
  const GuildRoleData& role = Data();
  WriteText(textRoleName, formatKeyRoleName, LanguageManager::Translate(role.roleName));
  WriteText(textCanInvite,
            LanguageManager::GetText(role.canInvite ? UI_GUILD_ROLE_CAN_INVITE : UI_GUILD_ROLE_CANNOT_INVITE));
  WriteText(textCanKick, LanguageManager::GetText(role.canKick ? UI_GUILD_ROLE_CAN_KICK : UI_GUILD_ROLE_CANNOT_KICK));
  WriteText(textShareExpPercentage, formatKeyShareExpPercentage, FormatNumber(role.shareExpPercentage, "N0"));
  // These objects appear for a right that the role has; its absence is told by the texts above.
  ShowWhen(role.canInvite, canInviteObjects);
  ShowWhen(role.canKick, canKickObjects);
}

// ---------------------------------------------------------------- what it is

void UIGuildRoleSetting::Describe(ClassBuilder<UIGuildRoleSetting>& dialog) {
  using Self = UIGuildRoleSetting;
  dialog
      .Fields<&Self::inputFieldRoleName, &Self::inputFieldShareExpPercentage, &Self::toggleCanInvite,
              &Self::toggleCanKick>()
      .Methods<&Self::OnClickSetting>();
}

void UIGuildRoleSetting::Show(uint8_t guildRole, const GuildRoleData& role) {
  Show();
  guildRole_ = guildRole;
  // The untranslated name is kept, because the field shows the translation and OnClickSetting has
  // to compare the two.
  roleName_ = role.roleName;
  if (inputFieldRoleName) {
    inputFieldRoleName->SetContentType(engine::InputContent::Standard);
    inputFieldRoleName->SetText(LanguageManager::Translate(roleName_));
  }
  if (inputFieldShareExpPercentage) {
    inputFieldShareExpPercentage->SetContentType(engine::InputContent::IntegerNumber);
    inputFieldShareExpPercentage->SetText(FormatNumber(role.shareExpPercentage, "N0"));
  }
  if (toggleCanInvite) toggleCanInvite->SetOn(role.canInvite);
  if (toggleCanKick) toggleCanKick->SetOn(role.canKick);
}

// A field that the dialog lacks counts as one left empty.
static std::string TextOf(const Ref<InputFieldWrapper>& field) { return field ? field->GetText() : ""; }
// Passes a local error through the dialog for server answers, so that both kinds look alike to the
// player.
static void TellError(UITextKeys error) {
  GameNetworkingReponseUtils::ShowUnhandledResponseMessageDialog(engine::AckCode::Error, error);
}

// Read from the settings at each call, so the check and the message use the same limit.
static int32_t MostShare() { return GameInstance::Singleton()->socialSystemSetting->maxShareExpPercentage; }
static void TellMostShare() {
  UISceneGlobal::ShowMessageDialog(LanguageManager::GetText("UI_LABEL_ROLE"),
                                   engine::Format(LanguageManager::GetText("UI_LABEL_SHARE_UP_TO"), MostShare()));
}

void UIGuildRoleSetting::OnClickSetting() {
  std::string name = TextOf(inputFieldRoleName);
  // Suppose the stored name translates to "Officer" and the field still says "Officer": then the
  // stored name is sent back, not the translation. Any other text is sent as typed.
  if (name == LanguageManager::Translate(roleName_)) name = roleName_;  // others read it in their own language
  if (name.empty()) return TellError(UI_ERROR_GUILD_ROLE_NAME_TOO_SHORT);
  const auto share = engine::ParseNumber<int32_t>(TextOf(inputFieldShareExpPercentage));
  if (!share) return TellError(UI_ERROR_GUILD_ROLE_SHARE_EXP_NOT_NUMBER);
  // The message carries the share in one byte. A value such as 300 or -5 would turn into another
  // number in the cast below, so it ends here and the limit is told.
  if (!std::in_range<uint8_t>(*share)) return TellMostShare();
  // A share above the limit that fits a byte is still sent. With a limit of 20, typing 30 sends 30
  // and sets isCut; once the server agrees, the dialog closes and the player is told of the limit.
  // The comparison is made now, so later typing does not change it.
  const auto changed = [this, isCut = *share > MostShare()] {
    Hide();
    if (isCut) TellMostShare();
  };
  // A toggle that the dialog lacks is sent as false, which asks for a role without that right.
  GameInstance::ClientGuildHandlers()->RequestChangeGuildRole({.guildRole = guildRole_,
                                                               .name = name,
                                                               .canInvite = toggleCanInvite && toggleCanInvite->IsOn(),
                                                               .canKick = toggleCanKick && toggleCanKick->IsOn(),
                                                               .shareExpPercentage = static_cast<uint8_t>(*share)},
                                                              WhenAgreed(this, changed));
}

// ---------------------------------------------------------------- the role of a member

void UIGuildMemberRoleSetting::Describe(ClassBuilder<UIGuildMemberRoleSetting>& dialog) {
  using Self = UIGuildMemberRoleSetting;
  dialog
      .Fields<&Self::formatKeyName, &Self::formatKeyLevel, &Self::uiTextName, &Self::uiTextLevel,
              &Self::dropdownRoles>()
      .Methods<&Self::OnClickSetting>();
}

void UIGuildMemberRoleSetting::Show(const std::vector<GuildRoleData>& roles, const SocialCharacterData& member,
                                    uint8_t guildRole) {
  Show();
  // Kept for OnClickSetting, which needs the member's id after this record may be gone.
  characterId_ = member.id;
  WriteText(uiTextName, formatKeyName,
            member.characterName.empty() ? LanguageManager::GetUnknowTitle() : member.characterName);
  WriteText(uiTextLevel, formatKeyLevel, FormatNumber(member.level, "N0"));
  // Without a dropdown the dialog still shows the member, but OnClickSetting then refuses, as no
  // role can be chosen.
  if (!dropdownRoles) return;
  // "None" takes the place of role 0, so that a position in the dropdown equals the number of the
  // role. Of the roles A, B and C the options become None, B and C, and position 2 is C, which is
  // role 2. Starting the loop at 0 or leaving out "None" would shift every choice.
  std::vector<DropdownWrapper::OptionData> options{{.text = LanguageManager::GetText(UI_LABEL_NONE)}};
  for (size_t i = 1; i < roles.size(); ++i)
    options.push_back({.text = engine::PlainText(LanguageManager::Translate(roles[i].roleName))});
  dropdownRoles->SetOptions(options);
  // Set after the options, as the number refers to a position among them. A member with role 0
  // starts at "None".
  dropdownRoles->SetValue(guildRole);
}

void UIGuildMemberRoleSetting::OnClickSetting() {
  const int32_t guildRole = dropdownRoles ? dropdownRoles->Value() : 0;
  // Role 0 cannot be given away here: "None" and a missing dropdown both end in this error, with
  // the dialog still open.
  if (guildRole == 0) return TellError(UI_ERROR_INVALID_GUILD_ROLE);
  GameInstance::ClientGuildHandlers()->RequestChangeMemberGuildRole(
      {.memberId = characterId_, .guildRole = static_cast<uint8_t>(guildRole)}, WhenAgreed(this, [this] { Hide(); }));
}

}  // namespace Kalvora
