// What the world of a host knows of people: who has been there, by which key, and their parties and guilds. A file
// beside those of inventory/SaveData.h, and used like them.
#pragma once

#include "net/social/SocialGroups.h"

namespace Kalvora {

struct KnownCharacter {
  std::string id, publicKey;  // whoever comes as this character has the secret that goes with the key
  std::string name;           // as others read it: the first that it came by and that was nobody else's
  std::string written = {};   // the same as it stands in his file; earlier versions didn't keep that
  int32_t minutes = 60;       // that he has been here, all together; whom earlier versions knew was a friend
};

class PeopleSaveData {
 public:
  std::vector<KnownCharacter> characters;
  std::vector<PartyData> parties;
  std::vector<GuildData> guilds;

  void SavePersistentData(const std::string& hostId) &&;
  [[nodiscard]] bool LoadPersistentData(const std::string& hostId);
};

}  // namespace Kalvora
