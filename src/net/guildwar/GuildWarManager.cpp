/*
 * Runs a castle war on the server and shows its state to the clients. Hooks of the network manager
 * start a repeated UpdateGuildWar, which opens and closes the war by the current map's hours and
 * ends rounds that have lasted their time; CastleOccupied ends a round early, with a new defender.
 * Both go through EndRound, which announces the winner, sends the letters, expels the others and
 * renews the monsters. The state they share is status_: the server changes it and then sends it,
 * and clients only keep the copy they receive.
 */
#include "net/guildwar/GuildWarManager.h"

#include "character/CharacterRecords.h"
#include "combat/GuildWarMonsters.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"
#include "net/guildwar/GuildWarMapInfo.h"
#include "net/messages/Mail.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerNotices.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO::GuildWar {

using engine::ConnectionId;
using Manager = BaseGameNetworkManager;

static const engine::Register<GuildWarManager> registered;

// Adds the component when the network manager's object has none, so whichever hook runs first
// creates it. It has to sit on that object, because Network() looks for the manager there.
static GuildWarManager& Beside(Manager& network) { return network.gameObject->GetOrAddComponent<GuildWarManager>(); }
static const engine::Hook<Manager> hooks[] = {
    {"RegisterClientMessages", [](Manager& network) { Beside(network).RegisterMessages(); }},
    {"OnStartServer", [](Manager& network) { Beside(network).StartServer(); }},
    {"OnPeerConnected", [](Manager& network, ConnectionId peer) { Beside(network).SendGuildWarStatus(peer); }},
    {"OnServerOnlineSceneLoaded", [](Manager& network) { Beside(network).SendGuildWarStatus(); }},
    {"Clean", [](Manager& network) { Beside(network).Clean(); }},
};

void GuildWarManager::Describe(ClassBuilder<GuildWarManager>& war) {
  war.Fields<&GuildWarManager::guildWarStatusMsgType, &GuildWarManager::recoverMonstersWhenRoundEnd,
             &GuildWarManager::guildWarMailSenderId, &GuildWarManager::guildWarMailSenderName>();
}

// Null without a network manager, and also before the component has been added, so callers have to
// check.
GuildWarManager* GuildWarManager::Singleton() {
  const Manager* network = Manager::Singleton();
  return network ? network->gameObject->GetComponent<GuildWarManager>() : nullptr;
}
BaseGameNetworkManager& GuildWarManager::Network() const { return *gameObject->GetComponent<BaseGameNetworkManager>(); }

static const GuildWarMapInfo* CurrentMap() { return engine::Cast<GuildWarMapInfo>(Manager::CurrentMapInfo()); }
static int64_t Now() { return engine::App::Current().time.UnixSeconds(); }

// ---------------------------------------------------------------- replicated to players

void GuildWarManager::RegisterMessages() {
  Network().client.OnMessage(engine::Message<GuildWarStatus>(guildWarStatusMsgType), this,
                             &GuildWarManager::HandleGuildWarStatusAtClient);
}
void GuildWarManager::SendGuildWarStatus(ConnectionId connection) {
  // Clients may come here through the hooks as well; for them it does nothing.
  if (Network().IsServer())
    Network().server.Send(connection, engine::Message<GuildWarStatus>(guildWarStatusMsgType), status_);
}
void GuildWarManager::SendGuildWarStatus() {
  for (const ConnectionId connection : Network().server.Connections()) SendGuildWarStatus(connection);
}
void GuildWarManager::HandleGuildWarStatusAtClient(const engine::MessageHandlerData&, const GuildWarStatus& status) {
  // On a host, status_ is the server's own state, which a received copy must not overwrite.
  if (!Network().IsServer()) status_ = status;
}

// ---------------------------------------------------------------- its course

void GuildWarManager::StartServer() {
  // A second start without a Clean between would otherwise leave two checks running side by side.
  CancelRepeats();
  Repeat(1, 1, [this] { UpdateGuildWar(); });
}
// What a guild has won ends with its server: the next one may be of a world with other guilds.
void GuildWarManager::Clean() {
  CancelRepeats();
  status_ = {};
  lastOccupyTime_ = 0;
}

// Whether the war that was fought at that time is over, and nobody has seen its end: the host may have led everybody to
// another map until the next day.
static bool HasEndedUnseen(const GuildWarMapInfo& map, int64_t lastUpdateTime) {
  constexpr int64_t HOUR = 3600;  // wars last for whole ones
  // With a war from 20:00 to 22:00, last checked at 20:30 and now again at 20:30 a day later,
  // 21:30 is still on but 22:30 is not: it has ended. Checks less than an hour apart never enter
  // the loop.
  for (int64_t time = lastUpdateTime + HOUR; time < Now(); time += HOUR)
    if (!map.IsOn(time)) return true;
  return false;
}

void GuildWarManager::UpdateGuildWar() {
  const GuildWarMapInfo* map = CurrentMap();
  if (!map || !Network().IsServer()) return;
  // Stays below the return above: while another map is open the time isn't renewed, and that gap
  // is what HasEndedUnseen looks through.
  const int64_t lastUpdateTime = std::exchange(lastUpdateTime_, Now());
  if (GuildWarRunning() && HasEndedUnseen(*map, lastUpdateTime)) {
    // Such a war closes without announcement or letters. If the next one is already on, the block
    // below opens it with a fresh status; if not, the function returns there.
    status_.guildWarRunning = false;
    SendGuildWarStatus();
  }
  const bool isOn = map->IsOn(Now());
  if (!GuildWarRunning()) {
    if (!isOn) return;
    Network().ServerSendSystemAnnounce(map->eventStartedMessage);
    // Also clears the defender of the last war, and so has to come before ExpelLoserGuilds, which
    // then spares nobody.
    status_ = {.guildWarRunning = true};
    ExpelLoserGuilds(*map);
    RegenerateMonsters();
    SendGuildWarStatus();
  }
  // Minutes against seconds: a battleDuration of 30 is over after 1800.
  const bool isRoundOver = Now() - lastOccupyTime_ >= int64_t{map->battleDuration} * 60;
  // Past this line either a round has run out or the war's hours are over, even in the middle of a
  // round. In both cases the defender, if there is one, has won.
  if (isOn && !isRoundOver) return;
  Network().ServerSendSystemAnnounce(isOn ? map->roundEndedMessage : map->eventEndedMessage);
  status_.guildWarRunning = isOn;
  if (isOn) lastOccupyTime_ = Now();
  EndRound(*map, map->defenderWinMessage);
  SendGuildWarStatus();
}

void GuildWarManager::CastleOccupied(int32_t attackerGuildId) {
  lastOccupyTime_ = Now();
  const GuildWarMapInfo* map = CurrentMap();
  IServerGuildHandlers* guilds = Network().serverHandlers.serverGuildHandlers;
  const GuildData* guild = guilds ? guilds->TryGetGuild(attackerGuildId) : nullptr;
  if (map && guild) {
    // The new defender has to be in status_ before EndRound, which reads from there whom to name,
    // reward and spare. The guild that held the castle until now is thereby expelled with the
    // rest.
    status_.defenderGuildId = guild->id;
    status_.defenderGuildName = guild->guildName;
    EndRound(*map, map->attackerWinMessage);
  }
  SendGuildWarStatus();
}

void GuildWarManager::EndRound(const GuildWarMapInfo& map, const std::string& message) {
  // With no defender the round has no winner: no letters go out, nobody is expelled and the
  // monsters stay as they are.
  if (DefenderGuildId() <= 0) return;
  Network().ServerSendSystemAnnounce(engine::Format(message, DefenderGuildName()));
  GiveGuildBattleReward(map);
  ExpelLoserGuilds(map);
  RegenerateMonsters();
}

// ---------------------------------------------------------------- what a round leads to

static std::vector<Ref<BasePlayerCharacterEntity>> Players(const Manager& network) {
  std::vector<Ref<BasePlayerCharacterEntity>> players;
  if (const IServerUserHandlers* users = network.serverHandlers.serverUserHandlers)
    for (BasePlayerCharacterEntity* player : users->GetPlayerCharacters()) players.emplace_back(player);
  return players;
}

// Sends letters one after the other: two hundred in one step of the database would stall all players.
static engine::Task<> SendInTurn(Ref<IServerMailHandlers> post, std::vector<Mail> letters) {
  for (Mail& letter : letters)
    if (post) co_await post->SendMail(std::move(letter));
}

// A game without letters sends none.
void GuildWarManager::GiveGuildBattleReward(const GuildWarMapInfo& map) {
  std::vector<Mail> letters;
  for (const auto& player : Players(Network())) {
    // EndRound comes here only with a defender above 0, so a player whose guild id is 0 can't
    // count as a winner. Each listed player gets a letter, whether they fought or not.
    const bool hasWon = player->GuildId() == DefenderGuildId();
    Mail& mail = letters.emplace_back();
    mail.senderId = guildWarMailSenderId;
    mail.senderName = guildWarMailSenderName;
    mail.receiverId = player->UserId();
    mail.title = hasWon ? map.winMailTitle : map.participantMailTitle;
    mail.content = hasWon ? map.winMailContent : map.participantMailContent;
    mail.gold = hasWon ? map.winRewardGold : map.participantRewardGold;
    for (const auto& [currency, amount] : hasWon ? map.winRewardCurrencies : map.participantRewardCurrencies)
      if (currency) mail.currencies.push_back(CharacterCurrency::Create(*currency, amount));
    for (const auto& [item, amount] : hasWon ? map.winRewardItems : map.participantRewardItems)
      if (item) mail.items.push_back(CharacterItem::Create(*item, 1, amount));
  }
  // The letters are complete by now, so a later change of defender doesn't alter them. The round
  // goes on without waiting for them to be sent.
  SendInTurn(Network().serverHandlers.serverMailHandlers, std::move(letters)).Forget();
}

// Sends all but the castle's guild to this map's respawn point. A host that is sent to another map takes all players
// along, winners too.
void GuildWarManager::ExpelLoserGuilds(const GuildWarMapInfo& map) {
  for (const auto& player : Players(Network())) {
    // The test for above 0 matters when a war opens: the defender is then 0, and players with
    // guild id 0 would otherwise match it and stay.
    if (!player || (player->GuildId() > 0 && player->GuildId() == DefenderGuildId())) continue;
    const RespawnPoint to = map.GetRespawnPoint(*player);
    Network().WarpCharacter(to.portalType, *player, to.mapName, to.position, to.overrideRotation, to.rotation);
  }
}

// One that is dead comes back by itself.
void GuildWarManager::RegenerateMonsters() {
  // Despite its name, the setting also governs the start of a war, where UpdateGuildWar calls this
  // too.
  if (!recoverMonstersWhenRoundEnd) return;
  for (const engine::NetworkObject* object : Network().SpawnedObjects())
    if (auto* guard = object->gameObject->GetComponent<GuildWarMonsterCharacterEntity>(); guard && !guard->IsDead())
      guard->InitStats();
}

}  // namespace Kalvora::MMO::GuildWar
