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

// ---------------------------------------------------------------- saved in the database

// Takes the price from the leader once no other request of the leader is in flight.
Task<int32_t> MMOServerGuildMessageHandlers::SaveNew(GuildData guild, Ref<Player> leader, UITextKeys& refusal) {
  MapPersistence& persistence = Map().Persistence();
  refusal = UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!persistence.IsReady()) co_return 0;
  const auto namesakes = co_await Map().database->FindGuildNameAsync({guild.guildName});
  if (namesakes.code != AckCode::Success) co_return 0;
  if (namesakes.response.FoundAmount > 0) co_return (refusal = UI_ERROR_GUILD_NAME_EXISTED, 0);
  if (!co_await persistence.Turn(leader)) co_return 0;
  refusal = Rules::CanCreateGuild(*leader, guild.guildName).gameMessage;
  if (refusal != NONE) co_return 0;
  PendingGrant price{.CharacterId = leader->Id(), .Gold = leader->Gold()};
  for (const auto& [item, amount] : Setting().CreateGuildRequireItems())
    price.Items.push_back(CharacterItem::Create(*item, 1, static_cast<int16_t>(amount)));
  Setting().DecreaseCreateGuildResource(*leader);
  price.Gold -= leader->Gold();
  const auto made = co_await persistence.Ask(leader, Types::RequestCreateGuild, {guild.guildName, guild.leaderId});
  if (made.code == AckCode::Success) co_return made.response.GuildData.id;
  refusal = persistence.ErrorOrUnavailable(UI_ERROR_GUILD_NAME_EXISTED);
  if (leader) PutInto(*leader, price);
  co_return 0;
}

Task<bool> MMOServerGuildMessageHandlers::Save(UpdateGuildMessage& change, UITextKeys& refusal) {
  using enum UpdateGuildMessage::UpdateType;
  const int32_t id = change.id;
  if (change.type == SetSkillLevel) co_return co_await SaveSkill(change, refusal);
  const auto ask = [&]() -> Task<bool> {
    switch (change.type) {
      case ChangeLeader:
        return AskDatabase(Types::RequestUpdateGuildLeader, {id, change.characterId}, refusal);
      case SetGuildMessage:
        return AskDatabase(Types::RequestUpdateGuildMessage, {id, change.guildMessage}, refusal);
      case SetGuildMessage2:
        return AskDatabase(Types::RequestUpdateGuildMessage2, {id, change.guildMessage}, refusal);
      case SetGuildRole:
        return AskDatabase(
            Types::RequestUpdateGuildRole,
            {id, change.guildRole, change.roleName, change.canInvite, change.canKick, change.shareExpPercentage},
            refusal);
      case SetGuildMemberRole:
        return AskDatabase(Types::RequestUpdateGuildMemberRole, {id, change.guildRole, change.characterId}, refusal);
      case SetOptions:
        return AskDatabase(Types::RequestUpdateGuildOptions, {id, change.options}, refusal);
      case SetAutoAcceptRequests:
        return AskDatabase(Types::RequestUpdateGuildAutoAcceptRequests, {id, change.autoAcceptRequests}, refusal);
      case Terminate:
        return AskDatabase(Types::RequestDeleteGuild, {id}, refusal);
      default:
        return AskDatabase(Types::RequestReadGuild, {0}, refusal);  // players can't request other changes
    }
  };
  const bool isSaved = co_await ask();
  if (isSaved) Tell(change);
  co_return isSaved;
}

Task<bool> MMOServerGuildMessageHandlers::Save(UpdateSocialMemberMessage& change, UITextKeys& refusal) {
  const GuildData* guild = Guilds().TryGetGuild(change.socialId);
  const bool joins = change.type == MemberChange::UpdateType::Add;
  const bool isSaved =
      joins ? guild && co_await AskDatabase(Types::RequestUpdateCharacterGuild,
                                            {change.socialId, guild->LowestMemberRole(), change.character}, refusal)
            : co_await AskDatabase(Types::RequestClearCharacterGuild, {change.character.id, change.socialId}, refusal);
  co_return co_await Settle(isSaved, change, UI_ERROR_GUILD_MEMBER_REACHED_LIMIT, UI_ERROR_JOINED_ANOTHER_GUILD,
                            refusal);
}

Task<GuildData> MMOServerGuildMessageHandlers::Read(int32_t id) {
  co_return (co_await Map().Persistence().Ask(Ref<Player>(), Types::RequestReadGuild, {id})).response.GuildData;
}
void MMOServerGuildMessageHandlers::PutIntoMemory(const GuildData& guild) {
  Guilds().SetGuild(guild.id, guild);
  OnApplied(*Guilds().TryGetGuild(guild.id), {.type = UpdateGuildMessage::UpdateType::SetGuildRole});
}

// ---------------------------------------------------------------- experience and skills

// A guild only grows, and spends its points: a message with less is older.
static auto Growth(const auto& guild) { return std::tuple(guild.level, guild.exp, -guild.skillPoint); }

bool MMOServerGuildMessageHandlers::IsNews(const GuildData& guild, const UpdateGuildMessage& change) const {
  return change.type != UpdateGuildMessage::UpdateType::LevelExpSkillPoint || Growth(change) > Growth(guild);
}
void MMOServerGuildMessageHandlers::TellGrowth(const GuildData& now) {
  TellAll(ServerGameMessageHandlersExtensions::About(now, UpdateGuildMessage::UpdateType::LevelExpSkillPoint));
}
void MMOServerGuildMessageHandlers::TellGold(int32_t guildId, int32_t gold) {
  TellAll({.type = UpdateGuildMessage::UpdateType::SetGold, .id = guildId, .gold = gold});
}
void MMOServerGuildMessageHandlers::TellAll(const UpdateGuildMessage& news) {
  Tell(news);
  if (GuildData* guild = Guilds().TryGetGuild(news.id); guild && IsNews(*guild, news)) CarryOut(*guild, news);
}

// Learns a skill, or a level of it. The database checks the points.
Task<bool> MMOServerGuildMessageHandlers::SaveSkill(UpdateGuildMessage& change, UITextKeys& refusal) {
  MapPersistence& persistence = Map().Persistence();
  if (!persistence.IsReady()) {
    refusal = UI_ERROR_SERVICE_NOT_AVAILABLE;
    co_return false;
  }
  refusal = UI_ERROR_NOT_ENOUGH_GUILD_SKILL_POINT;
  const auto learned = co_await persistence.Ask(Ref<Player>(), Types::RequestAddGuildSkill, {change.id, change.dataId});
  if (learned.code != AckCode::Success) co_return false;
  change.level = learned.response.GuildData.GetSkillLevel(change.dataId);
  Tell(change);
  TellGrowth(learned.response.GuildData);
  co_return true;
}
void MMOServerGuildMessageHandlers::OnApplied(GuildData& guild, const UpdateGuildMessage& change) {
  if (change.type != UpdateGuildMessage::UpdateType::SetSkillLevel) SharedGroups::OnApplied(guild, change);
}

// ---------------------------------------------------------------- players who look for a guild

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

Task<bool> MMOServerGuildMessageHandlers::FindGuilds(Ref<Player> player, const RequestFindGuildsMessage& asked,
                                                     ResponseFindGuildsMessage& answer) {
  constexpr int32_t MAX_FOUND = 50;
  answer.message = UI_ERROR_TOO_MANY_TRIES;
  if (!TryAcquire(*player, Limit::Chat)) co_return false;  // all names are searched
  answer.message = UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!Map().Persistence().IsReady()) co_return false;
  const int32_t count = asked.take > 0 ? std::min(asked.take, MAX_FOUND) : MAX_FOUND;
  const auto found =
      co_await Map().database->FindGuildsAsync({asked.guildName, std::max(asked.skip, 0), count, asked.fieldOptions});
  if (found.code != AckCode::Success) co_return false;
  answer.message = NONE;
  answer.guilds = found.response.List;
  co_return true;
}

// A player who applies is linked to the guild as to a character who may become a friend, until the player has joined a
// guild.
static std::string NameInFriends(int32_t guildId) { return engine::Str(OF_GUILD, guildId); }

Task<bool> MMOServerGuildMessageHandlers::Apply(Ref<Player> player, const RequestSendGuildRequestMessage& asked,
                                                ResponseMessage& answer) {
  const int32_t guildId = asked.guildId;
  answer.message = UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!Map().Persistence().IsReady()) co_return false;
  answer.message = UI_ERROR_TOO_MANY_TRIES;
  if (!TryAcquire(*player, Limit::Chat)) co_return false;
  if (guildId > 0 && !Guilds().TryGetGuild(guildId)) co_await ReadAgain(guildId);
  if (!player) co_return false;
  auto may = Rules::CanSendGuildRequest(Guilds(), *player, guildId);
  if (may.IsSuccess() && may.group->CountMember() >= may.group->MaxMember())
    may = {UI_ERROR_GUILD_MEMBER_REACHED_LIMIT};
  answer.message = may.gameMessage;
  if (!may.IsSuccess()) co_return false;
  if (may.group->autoAcceptRequests) co_return co_await Join(may, player, UI_GUILD_REQUEST_ACCEPTED, answer);
  answer.message = UI_ERROR_INTERNAL_SERVER_ERROR;
  if (!co_await AskDatabase(Types::RequestCreateFriend, {player->Id(), NameInFriends(guildId)}, answer.message, player))
    co_return false;
  answer.message = UI_GUILD_REQUESTED;
  co_return true;
}

// Shows applicants to members who may accept them, also while the guild is full.
Task<bool> MMOServerGuildMessageHandlers::GetApplicants(Ref<Player> player, const engine::EmptyMessage&,
                                                        ResponseGetGuildRequestsMessage& answer) {
  answer.message = Rules::CanAcceptGuildRequest(Guilds(), *player).gameMessage;
  if (answer.message != NONE && answer.message != UI_ERROR_GUILD_MEMBER_REACHED_LIMIT) co_return false;
  answer.message = UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!Map().Persistence().IsReady()) co_return false;
  const std::string asking = engine::Str(ASKING, NameInFriends(player->GuildId()));
  const auto read = co_await Map().Persistence().Ask(player, Types::RequestReadFriends, {asking});
  if (read.code != AckCode::Success) co_return false;
  answer.message = NONE;
  answer.guildRequests = read.response.List;
  co_return true;
}

Task<bool> MMOServerGuildMessageHandlers::Accept(Ref<Player> player, const RequestAcceptGuildRequestMessage& asked,
                                                 ResponseMessage& answer) {
  const int32_t guildId = player->GuildId();  // the player may change it before this is done
  ResponseGetGuildRequestsMessage waiting;
  if (!co_await GetApplicants(player, {}, waiting) || !player) {
    answer.message = waiting.message;
    co_return false;
  }
  const auto may = Rules::CanAcceptGuildRequest(Guilds(), *player);
  const auto applicant = std::ranges::find(waiting.guildRequests, asked.requesterId, &SocialCharacterData::id);
  const bool isWaiting = applicant != waiting.guildRequests.end() && player->GuildId() == guildId;
  answer.message = !may.IsSuccess() ? may.gameMessage : isWaiting ? NONE : UI_ERROR_CHARACTER_NOT_FOUND;
  if (answer.message != NONE) co_return false;
  const bool hasJoined = co_await Join(may, *applicant, UI_GUILD_REQUEST_ACCEPTED, answer);
  if (answer.message == UI_ERROR_JOINED_ANOTHER_GUILD) answer.message = UI_ERROR_CHARACTER_JOINED_ANOTHER_GUILD;
  co_return hasJoined;
}

Task<bool> MMOServerGuildMessageHandlers::Decline(Ref<Player> player, const RequestDeclineGuildRequestMessage& asked,
                                                  ResponseMessage& answer) {
  const auto may = Rules::CanDeclineGuildRequest(Guilds(), *player);
  answer.message = may.gameMessage;
  if (!may.IsSuccess()) co_return false;
  answer.message = UI_ERROR_INTERNAL_SERVER_ERROR;
  if (!co_await AskDatabase(Types::RequestDeleteFriend, {asked.requesterId, NameInFriends(may.group->id)},
                            answer.message, player))
    co_return false;
  answer.message = UI_GUILD_REQUEST_DECLINED;
  co_return true;
}

}  // namespace Kalvora::MMO
