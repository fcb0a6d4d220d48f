#include "online/lobby/Visitor.h"

#include <map>

#include "engine/base/Text.h"
#include "engine/object/App.h"

namespace Kalvora::MMO {

struct Askers {
  std::map<std::string, std::weak_ptr<int>> from;  // by subject and address
};

engine::Task<std::shared_ptr<int>> TurnToAsk(const Visitor& visitor, std::string_view subject) {
  auto& askers = engine::App::Current().Shared<Askers>().from;
  const std::string key = engine::Str(subject, visitor.address);
  while (askers.contains(key) && !askers[key].expired()) {
    co_await engine::NextFrame();
    if (!visitor.isHere) co_return nullptr;
  }
  std::erase_if(askers, [](const auto& each) { return each.second.expired(); });
  const auto turn = std::make_shared<int>();
  askers[key] = turn;
  co_return turn;
}

}  // namespace Kalvora::MMO
