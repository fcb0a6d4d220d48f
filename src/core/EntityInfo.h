// Who an entity is, as a value that stays true after the entity is gone: hits, buffs and rewards remember their causer
// by it.
#pragma once

#include "core/Names.h"

namespace Kalvora {

struct EntityTypes {
  static constexpr std::string_view Player = "BasePlayerCharacterEntity";
  static constexpr std::string_view Monster = "BaseMonsterCharacterEntity";
  static constexpr std::string_view GuildWarMonster = "GuildWarMonsterCharacterEntity";
};

struct EntityInfo {
  std::string type;       // one of EntityTypes
  uint32_t objectId = 0;  // 0: none
  std::string id;         // empty: nobody is known
  int32_t dataId = 0;
  int32_t factionId = 0, partyId = 0, guildId = 0;
  bool isInSafeArea = false;

  // The same of its summoner.
  bool hasSummoner = false;
  std::string summonerType;
  uint32_t summonerObjectId = 0;
  std::string summonerId;
  int32_t summonerDataId = 0;
  int32_t summonerFactionId = 0, summonerPartyId = 0, summonerGuildId = 0;
  bool summonerIsInSafeArea = false;

  static const EntityInfo Empty;

  EntityInfo Summoner() const;  // only when there is one
  void SetSummoner(const BaseCharacterEntity* summoner);
  // The entity itself, if it is still in the world and of this kind.
  IGameEntity* FindEntity() const;
  template <class T>
  T* TryGetEntity() const {
    return dynamic_cast<T*>(FindEntity());
  }
};

}  // namespace Kalvora
