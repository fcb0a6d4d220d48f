// The public data of a character: as a member, a friend, or an applicant.
#pragma once

#include <string>

#include "engine/data/Wire.h"

namespace Kalvora {

class BasePlayerCharacterEntity;
class IPlayerCharacterData;

struct SocialCharacterData {
  std::string id;
  std::string userId;
  std::string characterName;
  int32_t dataId = 0;  // of its class
  int16_t level = 0;
  int32_t factionId = 0;
  int32_t partyId = 0, guildId = 0;  // 0: none
  uint8_t guildRole = 0;
  int32_t currentHp = 0, maxHp = 0, currentMp = 0, maxMp = 0;

  static SocialCharacterData Create(const IPlayerCharacterData& character);       // without its greatest values
  static SocialCharacterData Create(const BasePlayerCharacterEntity& character);  // with them

  auto WireFields() {
    using engine::Packed;
    return engine::WireTie(id, userId, characterName, Packed(dataId), Packed(level), Packed(factionId), Packed(partyId),
                           Packed(guildId), guildRole, Packed(currentHp), Packed(maxHp), Packed(currentMp),
                           Packed(maxMp));
  }
  bool operator==(const SocialCharacterData&) const = default;
};

}  // namespace Kalvora
