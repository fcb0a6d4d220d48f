#include "online/map/MMOServerGuildMessageHandlers.h"

#include "inventory/ItemStacks.h"
#include "net/GameNetworkingConsts.h"
#include "net/social/SocialSystemSetting.h"
#include "server/ServerGuildHandlersExtensions.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;
using enum UITextKeys;
namespace Rules = ServerGuildHandlersExtensions;

static const engine::Register<MMOServerGuildMessageHandlers> registered;

static IServerGuildHandlers& Guilds() { return *GameInstance::ServerGuildHandlers(); }
static const SocialSystemSetting& Setting() { return *GameInstance::Singleton()->socialSystemSetting; }

// ---------------------------------------------------------------- kept in the database

// What it takes is taken from the leader as soon as nothing else of his is under way.
Task<int32_t> MMOServerGuildMessageHandlers::KeepNew(GuildData guild, Ref<Player> leader) {
  if (!co_await Map().Keeper().Turn(leader) || Setting().CanCreateGuild(*leader) != NONE) co_return 0;
  Due price{.CharacterId = leader->Id(), .Gold = leader->Gold()};
  for (const auto& [item, amount] : Setting().CreateGuildRequireItems())
    price.Items.push_back(CharacterItem::Create(*item, 1, static_cast<int16_t>(amount)));
  Setting().DecreaseCreateGuildResource(*leader);
  price.Gold -= leader->Gold();
  const auto made = co_await Map().Keeper().Ask(leader, Types::RequestCreateGuild, {guild.guildName, guild.leaderId});
  if (made.code == AckCode::Success) co_return made.response.GuildData.id;
  if (leader) PutInto(*leader, price);
  co_return 0;
}

Task<bool> MMOServerGuildMessageHandlers::Keep(UpdateGuildMessage change) {
  using enum UpdateGuildMessage::UpdateType;
  const int32_t id = change.id;
  const auto ask = [&]() -> Task<bool> {
    switch (change.type) {
      case ChangeLeader:
        return Does(Types::RequestUpdateGuildLeader, {id, change.characterId});
      case SetGuildMessage:
        return Does(Types::RequestUpdateGuildMessage, {id, change.guildMessage});
      case SetGuildMessage2:
        return Does(Types::RequestUpdateGuildMessage2, {id, change.guildMessage});
      case SetGuildRole:
        return Does(Types::RequestUpdateGuildRole, {id, change.guildRole, change.roleName, change.canInvite,
                                                    change.canKick, change.shareExpPercentage});
      case SetGuildMemberRole:
        return Does(Types::RequestUpdateGuildMemberRole, {id, change.guildRole, change.characterId});
      case SetSkillLevel:
        return Does(Types::RequestAddGuildSkill, {id, change.dataId});
      case SetOptions:
        return Does(Types::RequestUpdateGuildOptions, {id, change.options});
      case SetAutoAcceptRequests:
        return Does(Types::RequestUpdateGuildAutoAcceptRequests, {id, change.autoAcceptRequests});
      case Terminate:
        return Does(Types::RequestDeleteGuild, {id});
      default:
        return Does(Types::RequestReadGuild, {0});  // nobody changes that by asking
    }
  };
  const bool isKept = co_await ask();
  if (isKept) Tell(change);
  co_return isKept;
}

Task<bool> MMOServerGuildMessageHandlers::Keep(UpdateSocialMemberMessage change) {
  const GuildData* guild = Guilds().TryGetGuild(change.socialId);
  const bool isKept = change.type == MemberChange::UpdateType::Add
                          ? guild && co_await Does(Types::RequestUpdateCharacterGuild,
                                                   {change.socialId, guild->LowestMemberRole(), change.character})
                          : co_await Does(Types::RequestClearCharacterGuild, {change.character.id, change.socialId});
  if (isKept) Tell(change);
  co_return isKept;
}

Task<GuildData> MMOServerGuildMessageHandlers::Read(int32_t id) {
  co_return (co_await Map().Keeper().Ask(Ref<Player>(), Types::RequestReadGuild, {id})).response.GuildData;
}
void MMOServerGuildMessageHandlers::Know(const GuildData& guild) { Guilds().SetGuild(guild.id, guild); }

void MMOServerGuildMessageHandlers::TellAll(const GuildData& guild, UpdateGuildMessage::UpdateType changed) {
  ServerGameMessageHandlersExtensions::SendGuildToMembers(guild, changed);
  Tell(ServerGameMessageHandlersExtensions::About(guild, changed));
}

// ---------------------------------------------------------------- who looks for one

void MMOServerGuildMessageHandlers::RegisterRequests(engine::NetworkLink& server) {
  SharedGroups::RegisterRequests(server);
  using Consts = GameNetworkingConsts;
  using Self = MMOServerGuildMessageHandlers;
  Answer(server, Consts::FIND_GUILDS, &Self::FindGuilds);
  Answer(server, Consts::SEND_GUILD_REQUEST, &Self::Apply);
  Answer(server, Consts::GET_GUILD_REQUESTS, &Self::GetApplicants);
  Answer(server, Consts::ACCEPT_GUILD_REQUEST, &Self::Accept);
  Answer(server, Consts::DECLINE_GUILD_REQUEST, &Self::Decline);
}

static GuildListEntry EntryOf(const GuildData& guild, GuildListFieldOptions fields) {
  return {.id = guild.id,
          .guildName = guild.guildName,
          .level = guild.level,
          .fieldOptions = fields,
          .guildMessage = guild.guildMessage,
          .guildMessage2 = guild.guildMessage2,
          .score = guild.score,
          .options = guild.options,
          .autoAcceptRequests = guild.autoAcceptRequests,
          .rank = guild.rank,
          .currentMembers = guild.CountMember(),
          .maxMembers = guild.MaxMember()};
}

// The database finds their leaders.
Task<bool> MMOServerGuildMessageHandlers::FindGuilds(Ref<Player> player, const RequestFindGuildsMessage& asked,
                                                     ResponseFindGuildsMessage& answer) {
  constexpr int32_t MOST = 50;
  if (!MayBurden(*player, Burden::Line)) answer.message = UI_ERROR_NOT_ALLOWED;
  if (answer.message != NONE) co_return false;
  const auto found = co_await Map().database->FindCharactersAsync({engine::Str(OF_GUILD, asked.guildName)});
  if (found.code != AckCode::Success) answer.message = UI_ERROR_SERVICE_NOT_AVAILABLE;
  const auto& leaders = found.response.List;
  const size_t first = std::min(leaders.size(), static_cast<size_t>(std::max(asked.skip, 0)));
  const size_t count = asked.take > 0 ? static_cast<size_t>(std::min(asked.take, MOST)) : MOST;
  for (size_t i = first; i < std::min(leaders.size(), first + count); ++i) {
    const auto guild = co_await Map().database->ReadGuildAsync({leaders[i].guildId});
    if (guild.code == AckCode::Success) answer.guilds.push_back(EntryOf(guild.response.GuildData, asked.fieldOptions));
  }
  co_return found.code == AckCode::Success;
}

static std::string NameInFriends(int32_t guildId) { return engine::Str(OF_GUILD, guildId); }

Task<bool> MMOServerGuildMessageHandlers::Apply(Ref<Player> player, const RequestSendGuildRequestMessage& asked,
                                                ResponseMessage& answer) {
  const int32_t guildId = asked.guildId;
  if (!MayBurden(*player, Burden::Question)) answer.message = UI_ERROR_NOT_ALLOWED;
  if (answer.message != NONE) co_return false;
  if (!Guilds().TryGetGuild(guildId)) {
    const GuildData guild = co_await Read(guildId);
    if (guild.id != 0) Know(guild);
    if (!player) co_return false;
  }
  const auto may = Rules::CanSendGuildRequest(Guilds(), *player, guildId);
  answer.message = may.gameMessage;
  if (!may.IsSuccess()) co_return false;
  if (may.group->autoAcceptRequests) co_return co_await Join(may, player, UI_GUILD_REQUEST_ACCEPTED, answer);
  const bool isKept = co_await Does(Types::RequestCreateFriend, {player->Id(), NameInFriends(guildId)});
  answer.message = isKept ? UI_GUILD_REQUESTED : UI_ERROR_INTERNAL_SERVER_ERROR;
  co_return isKept;
}

Task<bool> MMOServerGuildMessageHandlers::GetApplicants(Ref<Player> player, const engine::EmptyMessage&,
                                                        ResponseGetGuildRequestsMessage& answer) {
  const auto may = Rules::CanAcceptGuildRequest(Guilds(), *player);
  answer.message = may.gameMessage;
  if (!may.IsSuccess()) co_return false;
  const auto read = co_await Map().database->ReadFriendsAsync({engine::Str(ASKING, NameInFriends(may.group->id))});
  if (read.code != AckCode::Success) answer.message = UI_ERROR_SERVICE_NOT_AVAILABLE;
  answer.guildRequests = read.response.List;
  co_return read.code == AckCode::Success;
}

Task<bool> MMOServerGuildMessageHandlers::Accept(Ref<Player> player, const RequestAcceptGuildRequestMessage& asked,
                                                 ResponseMessage& answer) {
  ResponseGetGuildRequestsMessage waiting;
  if (!co_await GetApplicants(player, {}, waiting) || !player) {
    answer.message = waiting.message;
    co_return false;
  }
  const auto may = Rules::CanAcceptGuildRequest(Guilds(), *player);
  const auto applicant = std::ranges::find(waiting.guildRequests, asked.requesterId, &SocialCharacterData::id);
  answer.message = !may.IsSuccess()                                     ? may.gameMessage
                   : applicant == waiting.guildRequests.end()           ? UI_ERROR_CHARACTER_NOT_FOUND
                   : applicant->guildId != 0                            ? UI_ERROR_CHARACTER_JOINED_ANOTHER_GUILD
                   : may.group->CountMember() >= may.group->MaxMember() ? UI_ERROR_GUILD_MEMBER_REACHED_LIMIT
                                                                        : NONE;
  if (answer.message != NONE) co_return false;
  const std::string guild = NameInFriends(may.group->id), applicantId = applicant->id;
  if (!co_await Join(may, *applicant, UI_GUILD_REQUEST_ACCEPTED, answer)) co_return false;
  co_await Does(Types::RequestDeleteFriend, {applicantId, guild});
  co_return true;
}

Task<bool> MMOServerGuildMessageHandlers::Decline(Ref<Player> player, const RequestDeclineGuildRequestMessage& asked,
                                                  ResponseMessage& answer) {
  const auto may = Rules::CanDeclineGuildRequest(Guilds(), *player);
  answer.message = may.IsSuccess() ? UI_GUILD_REQUEST_DECLINED : may.gameMessage;
  co_return may.IsSuccess() &&
      co_await Does(Types::RequestDeleteFriend, {asked.requesterId, NameInFriends(may.group->id)});
}

}  // namespace Kalvora::MMO
