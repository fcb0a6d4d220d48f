#include "entities/Burden.h"

#include <map>

#include "engine/net/Allowance.h"
#include "engine/object/App.h"
#include "entities/BaseGameEntity.h"

namespace Kalvora {

struct Burdens {
  using Key = std::tuple<uint32_t, uint32_t, Burden>;  // whose, and on whom
  std::map<Key, engine::Allowance> left;               // of those who are here
};

static Burdens& Live() { return engine::App::Current().Shared<Burdens>(); }

static engine::Allowance AllowanceFor(Burden burden) {
  switch (burden) {
    case Burden::Thing:
      return {2, 60};
    case Burden::Line:
      return {1, 10};
    case Burden::Question:
      return {0.1, 5};
  }
  std::unreachable();
}

bool MayBurden(const BaseGameEntity& player, Burden burden, const BaseGameEntity* asked) {
  auto& left = Live().left;
  const auto isHere = [](uint32_t objectId) { return objectId == 0 || BaseGameEntity::FindByObjectId(objectId); };
  const Burdens::Key key{player.ObjectId(), asked ? asked->ObjectId() : 0, burden};
  if (!left.contains(key))
    std::erase_if(
        left, [&](const auto& each) { return !isHere(std::get<0>(each.first)) || !isHere(std::get<1>(each.first)); });
  engine::Allowance& allowance = left.try_emplace(key, AllowanceFor(burden)).first->second;
  if (!allowance.HasLeft(engine::App::Current().time.unscaledTime)) return false;
  allowance.Take(1);
  return true;
}

void WasWelcome(const BaseGameEntity& player, const BaseGameEntity& asked) {
  auto& left = Live().left;
  const auto found = left.find({player.ObjectId(), asked.ObjectId(), Burden::Question});
  if (found != left.end()) found->second.Take(-1);
}

}  // namespace Kalvora
