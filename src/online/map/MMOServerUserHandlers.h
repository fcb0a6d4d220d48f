// The players of a map server.
#pragma once

#include "engine/net/NetworkManager.h"
#include "net/server/DefaultServerUserHandlers.h"

namespace Kalvora::MMO {

class MMOServerUserHandlers : public Described<MMOServerUserHandlers, DefaultServerUserHandlers> {
 public:
  engine::NetworkManager* Manager() const { return manager_; }
  void Awake() override { manager_ = gameObject->GetComponent<engine::NetworkManager>(); }

 private:
  Ref<engine::NetworkManager> manager_;
};

}  // namespace Kalvora::MMO
