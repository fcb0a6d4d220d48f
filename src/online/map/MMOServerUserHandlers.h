// The players of a map server. Whoever is banned or muted is so on every map at once; the database has it.
#pragma once

#include "engine/net/WorldNetworkManager.h"
#include "net/server/DefaultServerUserHandlers.h"

namespace Kalvora::MMO {

class MMOServerUserHandlers : public Described<MMOServerUserHandlers, DefaultServerUserHandlers> {
 public:
  engine::WorldNetworkManager* Manager() const { return manager_; }
  void Awake() override;

  // True: it has been asked for. Whether there is somebody of that name, only the database knows.
  bool BanUserByCharacterName(const std::string& characterName, int32_t days) override;
  bool UnbanUserByCharacterName(const std::string& characterName) override;
  bool MuteCharacterByName(const std::string& characterName, int32_t minutes) override;
  bool UnmuteCharacterByName(const std::string& characterName) override;

 private:
  template <class Asked>
  bool Keep(engine::Request<Asked, engine::EmptyMessage> request, Asked asked);
  template <class Asked>
  engine::Task<> KeepAndTell(engine::Request<Asked, engine::EmptyMessage> request, Asked asked);
  Ref<engine::WorldNetworkManager> manager_;
};

}  // namespace Kalvora::MMO
