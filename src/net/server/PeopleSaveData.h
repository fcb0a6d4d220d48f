// What the world of a host knows of people: their guilds. A file beside those of inventory/SaveData.h, and used like
// them.
#pragma once

#include "net/social/SocialGroups.h"

namespace Kalvora {

class PeopleSaveData {
 public:
  std::vector<GuildData> guilds;

  void SavePersistentData(const std::string& hostId) &&;
  [[nodiscard]] bool LoadPersistentData(const std::string& hostId);
};

}  // namespace Kalvora
