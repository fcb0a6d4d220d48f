#include "ui/hud/social/UIGuild.h"

#include "character/IPlayerCharacterData.h"
#include "core/ExpTree.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/GuildSkill.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientSocialActions.h"
#include "net/messages/GuildMessages.h"
#include "net/social/SocialGroups.h"
#include "net/social/SocialSystemSetting.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/hud/social/Asking.h"
#include "ui/hud/social/GuildUpdaters.h"
#include "ui/hud/social/UIGuildCreate.h"
#include "ui/hud/social/UIGuildIcon.h"

namespace Kalvora {

static const engine::Register<UIGuildCharacter, UIGuild> registered;

using enum UITextKeys;
static IClientGuildHandlers& Server() { return *GameInstance::ClientGuildHandlers(); }

// ---------------------------------------------------------------- a member

void UIGuildCharacter::Describe(ClassBuilder<UIGuildCharacter>& entry) {
  entry.Fields<&UIGuildCharacter::formatKeyGuildRole, &UIGuildCharacter::uiGuildRole>();
}
void UIGuildCharacter::Setup(const SocialCharacterData& data, uint8_t guildRole, const GuildRoleData& guildRoleData) {
  SetData(data);
  guildRole_ = guildRole;
  roleName_ = guildRoleData.roleName;
  WriteText(uiGuildRole, formatKeyGuildRole, LanguageManager::Translate(roleName_));
}
void UIGuildCharacter::ShowSameAs(const UISelectionEntry& other) {
  if (const auto* member = dynamic_cast<const UIGuildCharacter*>(&other))
    Setup(member->Data(), member->guildRole_, {.roleName = member->roleName_});
}

// ---------------------------------------------------------------- which guild it is

void UIGuild::Describe(ClassBuilder<UIGuild>& window) {
  using Self = UIGuild;
  window
      .Fields<&Self::formatKeyGuildName, &Self::formatKeyLeaderName, &Self::formatKeyLevel, &Self::formatKeySkillPoint,
              &Self::formatKeyMessage, &Self::formatKeyMessage2, &Self::formatKeyScore, &Self::formatKeyRank>()
      .Fields<&Self::uiGuildCreate, &Self::uiGuildRoleSetting, &Self::uiGuildMemberRoleSetting, &Self::uiRoleDialog,
              &Self::uiRolePrefab, &Self::uiRoleContainer, &Self::uiSkillDialog, &Self::uiSkillPrefab,
              &Self::uiSkillContainer>()
      .Fields<&Self::uiGuildIcon, &Self::textGuildName, &Self::textLeaderName, &Self::textLevel, &Self::textSkillPoint,
              &Self::textMessage, &Self::textMessage2, &Self::textScore, &Self::textRank, &Self::uiGageExp,
              &Self::inputFieldMessage, &Self::inputFieldMessage2, &Self::toggleAutoAcceptRequests,
              &Self::toggleNotAutoAcceptRequests, &Self::autoAcceptRequestsObjects, &Self::notAutoAcceptRequestsObjects,
              &Self::owningCharacterCanInviteObjects>()
      .Methods<&Self::OnClickCreateGuild, &Self::OnClickChangeLeader, &Self::OnClickKickFromGuild,
               &Self::OnClickLeaveGuild, &Self::OnClickSetRole, &Self::OnClickSetMemberRole,
               &Self::OnClickSetGuildMessage, &Self::OnClickSetGuildMessage2, &Self::OnClickSetGuildIcon>();
}

const GuildData* UIGuild::Guild() const { return GameInstance::JoinedGuild().get(); }
bool UIGuild::IsRoleAvailable(uint8_t guildRole) const { return Guild() && Guild()->IsRoleAvailable(guildRole); }

int32_t UIGuild::GetSocialId() const { return PlayingCharacter() ? PlayingCharacter()->GuildId() : 0; }
int32_t UIGuild::GetMaxMemberAmount() const { return Guild() ? Guild()->MaxMember() : 0; }
bool UIGuild::IsLeader(const std::string& characterId) const { return Guild() && Guild()->IsLeader(characterId); }
bool UIGuild::CanKick(const std::string& characterId) const { return Guild() && Guild()->CanKick(characterId); }

void UIGuild::OnEnable() {
  UISocialGroup::OnEnable();
  ShowGroup();
  ClientGuildActions::OnNotifyGuildUpdated().Add(this, &UIGuild::OnGuildUpdated);
}
void UIGuild::OnDisable() {
  UISocialGroup::OnDisable();
  if (uiGuildCreate) uiGuildCreate->Hide();
  roles_.Deselect();
  skills_.Deselect();
  ClientGuildActions::OnNotifyGuildUpdated().Remove(this, &UIGuild::OnGuildUpdated);
}

// ---------------------------------------------------------------- what it shows

void UIGuild::UpdateUIs() {
  static const GuildData NONE;
  const GuildData& guild = Guild() ? *Guild() : NONE;
  const bool isJoined = Guild() != nullptr;
  const auto number = [isJoined](int32_t value) { return FormatNumber(isJoined ? value : 0, "N0"); };

  if (uiGuildIcon) uiGuildIcon->SetDataByDataId(GuildOptions::Read(guild.options).iconDataId);
  WriteText(textGuildName, formatKeyGuildName, isJoined ? guild.guildName : LanguageManager::GetUnknowTitle());
  const SocialCharacterData* leader = guild.TryGetMember(guild.leaderId);
  WriteText(textLeaderName, formatKeyLeaderName, leader ? leader->characterName : LanguageManager::GetUnknowTitle());
  WriteText(textLevel, formatKeyLevel, number(guild.level));
  WriteText(textSkillPoint, formatKeySkillPoint, number(guild.skillPoint));
  WriteText(textScore, formatKeyScore, number(guild.score));
  WriteText(textRank, formatKeyRank, guild.rank == 0 ? "N/A" : number(guild.rank));
  ShowExp();
  ShowMessage(guild.guildMessage, guildMessage_, textMessage, formatKeyMessage, inputFieldMessage);
  ShowMessage(guild.guildMessage2, guildMessage2_, textMessage2, formatKeyMessage2, inputFieldMessage2);

  const bool acceptsAll = guild.autoAcceptRequests;
  if (toggleAutoAcceptRequests) toggleAutoAcceptRequests->SetOnSilently(acceptsAll);
  if (toggleNotAutoAcceptRequests) toggleNotAutoAcceptRequests->SetOnSilently(!acceptsAll);
  ShowWhen(acceptsAll, autoAcceptRequestsObjects);
  ShowWhen(!acceptsAll, notAutoAcceptRequestsObjects);
  const IPlayerCharacterData* player = PlayingCharacter();
  ShowWhen(isJoined && player && guild.CanInvite(player->Id()), owningCharacterCanInviteObjects);
  UISocialGroup::UpdateUIs();
}

void UIGuild::ShowExp() {
  const GuildData* guild = Guild();
  if (!guild) return uiGageExp.Update(0, 0);
  const ExpMeasure exp(GameInstance::Singleton()->socialSystemSetting->guildExpTree, guild->level, guild->exp);
  uiGageExp.Update(exp.current, exp.max);
}

// Only a new one replaces what the leader may be writing.
void UIGuild::ShowMessage(const std::string& message, std::optional<std::string>& shown, const Ref<TextWrapper>& text,
                          const UILocaleKeySetting& format, const Ref<InputFieldWrapper>& field) {
  if (shown == message) return;
  shown = message;
  WriteText(text, format, message);
  if (field) field->SetText(message);
}

void UIGuild::ShowGroup() {
  const GuildData* guild = Guild();
  if (!guild) return;
  GenerateMembers(guild->GetSortedMembers(), [&](const GuildData::SortedMember& member, UISocialCharacter& entry) {
    const GuildRoleData role = guild->GetRole(member.guildRole);
    if (auto* withRole = engine::Cast<UIGuildCharacter>(&entry))
      withRole->Setup(member.character, member.guildRole, role);
    else entry.SetData(member.character);
  });
  roles_.Generate(guild->roles, [](const GuildRoleData& role, UIGuildRole& entry) { entry.SetData(role); });
  skills_.Generate(GameInstance::GuildSkills(), [&](const auto& skill, UIGuildSkill& entry) {
    entry.SetData({skill.second, guild->GetSkillLevel(skill.first)});
  });
}

// ---------------------------------------------------------------- what its members can do

void UIGuild::OnClickCreateGuild() {
  if (currentSocialId <= 0 && uiGuildCreate) uiGuildCreate->Show();
}
void UIGuild::OnClickKickFromGuild() {
  if (OwningCharacterCanKick())
    AskAbout(this, SelectedMember(), UI_GUILD_KICK_MEMBER, UI_GUILD_KICK_MEMBER_DESCRIPTION,
             [this](const std::string& id) { Server().RequestKickMemberFromGuild({id}, WhenAgreed(this)); });
}
void UIGuild::OnClickLeaveGuild() {
  const std::string question = LanguageManager::GetText(UI_GUILD_LEAVE_DESCRIPTION);
  AskFirst(this, UI_GUILD_LEAVE,
           OwningCharacterIsLeader() ? LanguageManager::GetText("UI_LABEL_GUILD_ENDS", question) : question,
           [this] { Server().RequestLeaveGuild(WhenAgreed(this)); });
}

// ---------------------------------------------------------------- and what its leader can

void UIGuild::OnClickChangeLeader() {
  if (OwningCharacterIsLeader())
    AskAbout(this, SelectedMember(), UI_GUILD_CHANGE_LEADER, UI_GUILD_CHANGE_LEADER_DESCRIPTION,
             [this](const std::string& id) { Server().RequestChangeGuildLeader({id}, WhenAgreed(this)); });
}
void UIGuild::OnClickSetRole() {
  const int role = RoleSelectionManager().IndexOf(roles_.Selected());
  if (!OwningCharacterIsLeader() || role < 0 || !uiGuildRoleSetting) return;
  const auto guildRole = static_cast<uint8_t>(role);
  uiGuildRoleSetting->Show(guildRole, Guild()->GetRole(guildRole));
}
void UIGuild::OnClickSetMemberRole() {
  const auto* member = engine::Cast<UIGuildCharacter>(MemberSelectionManager().SelectedUI());
  if (OwningCharacterIsLeader() && member && uiGuildMemberRoleSetting)
    uiGuildMemberRoleSetting->Show(Guild()->roles, member->Data(), member->GuildRole());
}

void UIGuild::OnClickSetGuildMessage() {
  if (!OwningCharacterIsLeader()) return;
  auto& updater = gameObject->GetOrAddComponent<UIGuildMessageUpdater>();
  updater.inputField = inputFieldMessage;
  updater.UpdateData();
}
void UIGuild::OnClickSetGuildMessage2() {
  if (!OwningCharacterIsLeader()) return;
  auto& updater = gameObject->GetOrAddComponent<UIGuildMessage2Updater>();
  updater.inputField = inputFieldMessage2;
  updater.UpdateData();
}
void UIGuild::OnClickSetGuildIcon() {
  if (!OwningCharacterIsLeader()) return;
  auto& updater = gameObject->GetOrAddComponent<UIGuildIconUpdater>();
  updater.uiGuildIcon = uiGuildIcon;
  updater.UpdateData();
}

}  // namespace Kalvora
