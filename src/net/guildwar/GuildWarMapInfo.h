// A map with a castle that guilds fight for, at the hours of the week that its designer chose. GuildWarManager.h runs
// the war; this has its hours, its rewards, and its alliances: members of a guild are allies, and the castle's guards
// are allies of the guild that holds it.
#pragma once

#include "core/Amounts.h"
#include "gamedata/MapInfo.h"

namespace Kalvora::MMO::GuildWar {

// From one full hour to another of the same day, in the server's local time.
struct EventTime {
  bool isOn = false;
  uint8_t startTime = 0, endTime = 0;
  static void Describe(ClassBuilder<EventTime>& time);
};

class GuildWarMapInfo : public Described<GuildWarMapInfo, MapInfo> {
 public:
  static void Describe(ClassBuilder<GuildWarMapInfo>& map);
  GuildWarMapInfo() { pvpMode = PvpMode::GuildPvp; }

  // ---- set by the designer
  EventTime sunday, monday, tuesday, wednesday, thursday, friday, saturday;
  int32_t battleDuration = 15;  // minutes for which the castle must be held to win a round
  std::string eventStartedMessage = "Guild war started !!";
  std::string eventEndedMessage = "Guild war ended !!";
  std::string roundEndedMessage = "Current guild war round ended !!";
  std::string defenderWinMessage = "{0} can defend the castle and win this round.";
  std::string attackerWinMessage = "{0} can occupy the castle and win this round.";
  // A letter to each player of the winning guild, and another one to all participants.
  std::string participantMailTitle, participantMailContent;
  int32_t participantRewardGold = 0;
  std::vector<CurrencyAmount> participantRewardCurrencies;
  std::vector<ItemAmount> participantRewardItems;
  std::string winMailTitle, winMailContent;
  int32_t winRewardGold = 0;
  std::vector<CurrencyAmount> winRewardCurrencies;
  std::vector<ItemAmount> winRewardItems;

  bool IsOn(int64_t unixSeconds) const;

  bool AutoRespawnWhenDead() const override { return true; }
  bool SaveCurrentMapPosition() const override { return false; }
  void PrepareRelatesData() override;

 protected:
  bool IsPlayerAlly(const BasePlayerCharacterEntity& player, const EntityInfo& target) const override;
  bool IsMonsterAlly(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const override;
  bool IsPlayerEnemy(const BasePlayerCharacterEntity& player, const EntityInfo& target) const override;
  bool IsMonsterEnemy(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const override;
};

}  // namespace Kalvora::MMO::GuildWar
