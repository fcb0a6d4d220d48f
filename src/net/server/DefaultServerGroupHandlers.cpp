#include "net/server/DefaultServerGroupHandlers.h"

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "net/server/ServerGameMessageHandlersExtensions.h"
#include "net/social/SocialGroups.h"
#include "net/social/SocialSystemSetting.h"
#include "server/ServerGuildHandlersExtensions.h"

namespace Kalvora {

static const engine::Register<DefaultServerPartyHandlers, DefaultServerGuildHandlers> registered;

static double Now() { return engine::App::Current().time.time; }

bool GroupInvitations::Has(int32_t groupId, const std::string& characterId) const {
  const auto found = until_.find({groupId, characterId});
  return found != until_.end() && Now() < found->second;
}
void GroupInvitations::Append(int32_t groupId, const std::string& characterId) {
  std::erase_if(until_, [](const auto& invitation) { return invitation.second <= Now(); });
  until_.try_emplace({groupId, characterId}, Now() + static_cast<double>(DURATION_MS) / 1000);
}

// ---------------------------------------------------------------- by id

template <class Groups>
static auto All(const Groups& groups) {
  std::vector<typename Groups::mapped_type::pointer> all;
  for (const auto& [id, group] : groups) all.push_back(group.get());
  return all;
}
template <class Groups>
static auto* Find(const Groups& groups, int32_t id) {
  const auto found = groups.find(id);
  return found == groups.end() ? nullptr : found->second.get();
}
// Code that holds a reference to the group goes on holding the same one.
template <class Groups, class Group>
static void Set(Groups& groups, int32_t id, const Group& group) {
  auto& place = groups[id];
  if (!place) place = std::make_unique<Group>(group);
  else if (place.get() != &group) *place = group;
}

std::vector<PartyData*> DefaultServerPartyHandlers::GetParties() { return All(parties_); }
PartyData* DefaultServerPartyHandlers::TryGetParty(int32_t partyId) { return Find(parties_, partyId); }
void DefaultServerPartyHandlers::SetParty(int32_t partyId, const PartyData& party) { Set(parties_, partyId, party); }
void DefaultServerPartyHandlers::ClearParty() {
  parties_.clear();
  invitations_.Clear();
}

std::vector<GuildData*> DefaultServerGuildHandlers::GetGuilds() { return All(guilds_); }
GuildData* DefaultServerGuildHandlers::TryGetGuild(int32_t guildId) { return Find(guilds_, guildId); }
void DefaultServerGuildHandlers::SetGuild(int32_t guildId, const GuildData& guild) { Set(guilds_, guildId, guild); }
void DefaultServerGuildHandlers::ClearGuild() {
  guilds_.clear();
  invitations_.Clear();
}

GuildData* GuildOf(const IPlayerCharacterData& player) {
  IServerGuildHandlers* guilds = GameInstance::ServerGuildHandlers();
  return guilds && player.GuildId() > 0 ? guilds->TryGetGuild(player.GuildId()) : nullptr;
}

void DefaultServerGuildHandlers::IncreaseGuildExp(IPlayerCharacterData& member, int32_t exp) {
  if (exp > 0 && ServerGuildHandlersExtensions::CanIncreaseGuildExp(*this, member, exp).IsSuccess())
    (void)IncreaseGuildExp(member.GuildId(), exp);
}
engine::Task<> DefaultServerGuildHandlers::IncreaseGuildExp(int32_t guildId, int32_t exp) {
  co_await engine::NextFrame();
  GuildData* guild = TryGetGuild(guildId);
  if (!guild) co_return;
  GameInstance::Singleton()->socialSystemSetting->IncreaseGuildExp(*guild, exp);
  ServerGameMessageHandlersExtensions::SendGuildToMembers(*guild, UpdateGuildMessage::UpdateType::LevelExpSkillPoint);
}

}  // namespace Kalvora
