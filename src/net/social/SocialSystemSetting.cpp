#include "net/social/SocialSystemSetting.h"

#include "character/BaseGameplayRule.h"
#include "character/IPlayerCharacterData.h"
#include "core/ExpTree.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/ItemServices.h"
#include "inventory/ItemStacks.h"
#include "net/social/SocialGroups.h"

namespace Kalvora {

static const engine::Register<SocialSystemSetting> registered;

SocialSystemSetting::SocialSystemSetting() {
  guildMemberRoles.push_back({.roleName = "Master", .canInvite = true, .canKick = true});
  for (int i = 1; i <= 5; ++i) guildMemberRoles.push_back({.roleName = engine::Str("Member ", i)});
}

void SocialSystemSetting::Describe(ClassBuilder<SocialSystemSetting>& setting) {
  using Self = SocialSystemSetting;
  setting.Fields<&Self::maxPartyMember, &Self::partyMemberCanInvite, &Self::partyMemberCanKick, &Self::maxGuildMember,
                 &Self::minGuildNameLength, &Self::maxGuildNameLength, &Self::minGuildRoleNameLength,
                 &Self::maxGuildRoleNameLength, &Self::maxGuildMessageLength, &Self::maxGuildMessage2Length,
                 &Self::guildMemberRoles, &Self::maxShareExpPercentage, &Self::createGuildRequireItems,
                 &Self::createGuildRequiredGold, &Self::guildExpTree>();
}

ItemMap SocialSystemSetting::CreateGuildRequireItems() const {
  ItemMap required;
  return GameDataHelpers::CombineItems(required, createGuildRequireItems);
}
UITextKeys SocialSystemSetting::CanCreateGuild(const IPlayerCharacterData& character) const {
  if (!GameInstance::Singleton()->gameplayRule->CurrenciesEnoughToCreateGuild(character, *this))
    return UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD;
  if (!ItemServices::HasMaterials(character, CreateGuildRequireItems())) return UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS;
  return UITextKeys::NONE;
}
void SocialSystemSetting::DecreaseCreateGuildResource(IPlayerCharacterData& character) const {
  ItemServices::TakeMaterials(character, CreateGuildRequireItems());
  CharacterDataExtension::FillEmptySlots(character);
  GameInstance::Singleton()->gameplayRule->DecreaseCurrenciesWhenCreateGuild(character, *this);
}

int32_t SocialSystemSetting::GetNextLevelExp(int32_t level) const { return ExpToNextLevel(guildExpTree, level); }
void SocialSystemSetting::IncreaseGuildExp(GuildData& guild, int32_t exp) const {
  guild.exp = GenericUtils::Increase(guild.exp, exp);
  for (int32_t next = GetNextLevelExp(guild.level); next > 0 && guild.exp >= next;
       next = GetNextLevelExp(guild.level)) {
    guild.exp -= next;
    ++guild.level;
    ++guild.skillPoint;
  }
}

}  // namespace Kalvora
