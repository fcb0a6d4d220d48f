/*
 * Limits how many things each player may leave, with one allowance for each object id in a table
 * shared through the App.
 */
#include "world/objects/LeftThings.h"

#include <unordered_map>

#include "engine/net/Allowance.h"
#include "engine/object/App.h"
#include "entities/BaseGameEntity.h"

namespace Kalvora {

struct LeftThings {
  std::unordered_map<uint32_t, engine::Allowance> byObjectId;  // of those who are here
};

bool MayLeaveThing(const BaseGameEntity& player) {
  engine::App& app = engine::App::Current();
  auto& left = app.Shared<LeftThings>().byObjectId;
  // Entries of entities that are gone are erased first, or the table would grow with each
  // newcomer.
  std::erase_if(left, [](const auto& each) { return !BaseGameEntity::FindByObjectId(each.first); });
  engine::Allowance& things = left.try_emplace(player.ObjectId(), 2, 60).first->second;
  // A refusal takes nothing from the allowance.
  if (!things.HasLeft(app.time.unscaledTime)) return false;
  things.Take(1);
  return true;
}

}  // namespace Kalvora
