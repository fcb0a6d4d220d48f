// The players of a map server. Bans and mutes hold on every map at once; the database has them.
#pragma once

#include "engine/net/WorldNetworkManager.h"
#include "net/server/DefaultServerUserHandlers.h"

namespace Kalvora::MMO {

class MMOServerUserHandlers : public Described<MMOServerUserHandlers, DefaultServerUserHandlers> {
 public:
  engine::WorldNetworkManager* Manager() const { return manager_; }
  void Awake() override;

  // True: the request was sent to the database, which knows whether a character has that name.
  bool BanUserByCharacterName(const std::string& characterName, int32_t days) override;
  bool UnbanUserByCharacterName(const std::string& characterName) override;
  bool MuteCharacterByName(const std::string& characterName, int32_t minutes) override;
  bool UnmuteCharacterByName(const std::string& characterName) override;

 private:
  template <class Asked>
  bool Save(engine::Request<Asked, engine::EmptyMessage> request, Asked asked);
  template <class Asked>
  engine::Task<> SaveAndNotify(engine::Request<Asked, engine::EmptyMessage> request, Asked asked);
  Ref<engine::WorldNetworkManager> manager_;
};

}  // namespace Kalvora::MMO
