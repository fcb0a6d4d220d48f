// Mail that the game itself sends.
#pragma once

#include "engine/object/Component.h"
#include "net/messages/Mail.h"
#include "net/server/ServerNotices.h"

namespace Kalvora::MMO {

class MMOServerMailHandlers : public Described<MMOServerMailHandlers, Component>, public IServerMailHandlers {
 public:
  engine::Task<bool> SendMail(Mail mail) override;
};

}  // namespace Kalvora::MMO
