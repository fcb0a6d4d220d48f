// Of those who share an address one asks the database after the other, about each subject: or one machine would have so
// much looked up at once that everybody else waits.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/task/Task.h"

namespace Kalvora::MMO {

// Whoever holds it has his turn. Nothing when he doesn't want it any more before it comes.
engine::Task<std::shared_ptr<void>> TurnToAsk(std::string subject, std::string address, std::function<bool()> waits);

}  // namespace Kalvora::MMO
