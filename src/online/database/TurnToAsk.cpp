/*
 * Gives out one token at a time per subject and address, unless the address is empty: the map
 * holds weak pointers only, so dropping the token ends the turn.
 */
#include "online/database/TurnToAsk.h"

#include <map>

#include "engine/object/App.h"

namespace Kalvora::MMO {

struct Askers {
  std::map<std::pair<std::string, std::string>, std::weak_ptr<void>> turns;  // by subject and address
};

engine::Task<std::shared_ptr<void>> TurnToAsk(std::string subject, std::string address, std::function<bool()> waits) {
  auto& turns = engine::App::Current().Shared<Askers>().turns;
  const std::pair key(std::move(subject), std::move(address));
  const std::shared_ptr<void> turn = std::make_shared<int>();
  if (key.second.empty()) co_return turn;  // one of our own programs
  // Looks the key up afresh after each wait, as another task may have erased or replaced the entry
  // meanwhile.
  for (auto last = turns.find(key); last != turns.end() && !last->second.expired(); last = turns.find(key)) {
    co_await engine::NextFrame();
    if (!waits()) co_return nullptr;
  }
  std::erase_if(turns, [](const auto& each) { return each.second.expired(); });
  turns[key] = turn;
  co_return turn;
}

}  // namespace Kalvora::MMO
