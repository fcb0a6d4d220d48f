#include "net/guildwar/GuildWarMapInfo.h"

#include "combat/GuildWarMonsters.h"
#include "core/GameInstance.h"
#include "net/guildwar/GuildWarManager.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO::GuildWar {

static const engine::Register<GuildWarMapInfo> registered;

void EventTime::Describe(ClassBuilder<EventTime>& time) {
  time.Fields<&EventTime::isOn, &EventTime::startTime, &EventTime::endTime>();
}
void GuildWarMapInfo::Describe(ClassBuilder<GuildWarMapInfo>& map) {
  using Self = GuildWarMapInfo;
  map.Fields<&Self::sunday, &Self::monday, &Self::tuesday, &Self::wednesday, &Self::thursday, &Self::friday,
             &Self::saturday, &Self::battleDuration, &Self::eventStartedMessage, &Self::eventEndedMessage,
             &Self::roundEndedMessage, &Self::defenderWinMessage, &Self::attackerWinMessage,
             &Self::participantMailTitle, &Self::participantMailContent, &Self::participantRewardGold,
             &Self::participantRewardCurrencies, &Self::participantRewardItems, &Self::winMailTitle,
             &Self::winMailContent, &Self::winRewardGold, &Self::winRewardCurrencies, &Self::winRewardItems>();
}

void GuildWarMapInfo::PrepareRelatesData() {
  MapInfo::PrepareRelatesData();
  GameInstance::AddItems(participantRewardItems);
  GameInstance::AddItems(winRewardItems);
  GameInstance::AddCurrencies(participantRewardCurrencies);
  GameInstance::AddCurrencies(winRewardCurrencies);
}

bool GuildWarMapInfo::IsOn(int64_t unixSeconds) const {
  const engine::LocalDate date = engine::App::Current().time.ToLocal(unixSeconds);
  const EventTime* const week[] = {&sunday, &monday, &tuesday, &wednesday, &thursday, &friday, &saturday};
  const EventTime& day = *week[date.dayOfWeek];
  return day.isOn && day.startTime <= date.hour && date.hour < day.endTime;
}

// ---------------------------------------------------------------- friend or foe

static bool HoldsCastle(int32_t guildId) {
  const GuildWarManager* war = GuildWarManager::Singleton();
  return guildId != 0 && war && war->DefenderGuildId() == guildId;
}
static bool IsGuard(const BaseMonsterCharacterEntity& monster) {
  return engine::Cast<GuildWarMonsterCharacterEntity>(&monster);
}
static bool IsGuard(const EntityInfo& target) {
  return !target.id.empty() && target.type == EntityTypes::GuildWarMonster;
}

bool GuildWarMapInfo::IsPlayerAlly(const BasePlayerCharacterEntity& player, const EntityInfo& target) const {
  return IsGuard(target) ? HoldsCastle(player.GuildId()) : MapInfo::IsPlayerAlly(player, target);
}
bool GuildWarMapInfo::IsPlayerEnemy(const BasePlayerCharacterEntity& player, const EntityInfo& target) const {
  return IsGuard(target) ? !HoldsCastle(player.GuildId()) : MapInfo::IsPlayerEnemy(player, target);
}

bool GuildWarMapInfo::IsMonsterAlly(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const {
  if (!IsGuard(monster)) return (IsGuard(target) && !monster.IsSummoned()) || MapInfo::IsMonsterAlly(monster, target);
  if (target.id.empty()) return false;
  if (target.type == EntityTypes::Player) return HoldsCastle(target.guildId);
  if (target.type == EntityTypes::Monster) return target.hasSummoner && IsAlly(monster, target.Summoner());
  return true;
}
bool GuildWarMapInfo::IsMonsterEnemy(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const {
  if (!IsGuard(monster)) return MapInfo::IsMonsterEnemy(monster, target);
  if (target.id.empty()) return false;
  if (target.type == EntityTypes::Player) return !HoldsCastle(target.guildId);
  if (target.type == EntityTypes::Monster) return !target.hasSummoner || IsEnemy(monster, target.Summoner());
  return false;
}

}  // namespace Kalvora::MMO::GuildWar
