// The war of guilds for a castle, on maps that are made for it (GuildWarMapInfo). The server opens it by the clock. The
// guild that destroys the castle's heart holds the castle, and a round is won by taking it or by holding it long
// enough; then all players get their letters, the losers are sent away, and the guards are restored.
//
// It stands beside every network manager, and on players' programs knows what the server tells.
#pragma once

#include "engine/object/Component.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora::MMO::GuildWar {

class GuildWarMapInfo;

//   guildWarRunning bool, defenderGuildId int32, defenderGuildName text
struct GuildWarStatus {
  bool guildWarRunning = false;
  int32_t defenderGuildId = 0;  // the guild that holds the castle; 0: none
  std::string defenderGuildName;
  auto WireFields() { return std::tie(guildWarRunning, defenderGuildId, defenderGuildName); }
};

class GuildWarManager : public Described<GuildWarManager, Component> {
 public:
  static void Describe(ClassBuilder<GuildWarManager>& war);
  static GuildWarManager* Singleton();  // the one beside the game's network manager

  // ---- set by the designer
  uint16_t guildWarStatusMsgType = 200;
  bool recoverMonstersWhenRoundEnd = true;
  std::string guildWarMailSenderId = "GUILDWAR";
  std::string guildWarMailSenderName = "Guild War Manager";

  bool GuildWarRunning() const { return status_.guildWarRunning; }
  int32_t DefenderGuildId() const { return status_.defenderGuildId; }
  const std::string& DefenderGuildName() const { return status_.defenderGuildName; }

  void CastleOccupied(int32_t attackerGuildId);  // by the guild that has destroyed its heart; 0: by none

  // ---- called by the network manager's hooks
  void RegisterMessages();
  void StartServer();
  void SendGuildWarStatus(engine::ConnectionId connection);
  void SendGuildWarStatus();  // to all
  void Clean();

 private:
  BaseGameNetworkManager& Network() const;
  void HandleGuildWarStatusAtClient(const engine::MessageHandlerData& data, const GuildWarStatus& status);
  void UpdateGuildWar();
  void EndRound(const GuildWarMapInfo& map, const std::string& message);  // for the guild that holds the castle, if any
  void GiveGuildBattleReward(const GuildWarMapInfo& map);
  void ExpelLoserGuilds(const GuildWarMapInfo& map);
  void RegenerateMonsters();

  GuildWarStatus status_;
  int64_t lastOccupyTime_ = 0;  // Unix seconds; also when the last round ended
  int64_t lastUpdateTime_ = 0;  // when this map's war was last looked at: players may have been elsewhere since
};

}  // namespace Kalvora::MMO::GuildWar
