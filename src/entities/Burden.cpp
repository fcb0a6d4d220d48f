#include "entities/Burden.h"

#include <map>

#include "engine/net/Allowance.h"
#include "engine/object/App.h"
#include "entities/BaseGameEntity.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

static constexpr double PEOPLE_IN_A_HOUSE = 4;

struct Burdens {
  using OfPlayer = std::tuple<uint32_t, uint32_t, Burden>;      // whose, and on whom
  using OfAddress = std::tuple<std::string, uint32_t, Burden>;  // the same
  std::map<OfPlayer, engine::Allowance> players;                // of those who are here
  std::map<OfAddress, engine::Allowance> addresses;             // until nothing is owed
};

static Burdens& Live() { return engine::App::Current().Shared<Burdens>(); }
static double Now() { return engine::App::Current().time.unscaledTime; }

static engine::Allowance AllowanceFor(Burden burden, double people) {
  switch (burden) {
    case Burden::Thing:
      return {2 * people, 60 * people};
    case Burden::Line:
      return {1 * people, 10 * people};
    case Burden::Question:
      return {0.1 * people, 5 * people};
  }
  std::unreachable();
}

std::string AddressOf(const BaseGameEntity& player) {
  const BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  return manager ? manager->server.AddressOf(player.ConnectionId()) : std::string();
}

static engine::Allowance& Left(const Burdens::OfPlayer& key) {
  auto& players = Live().players;
  const auto isHere = [](uint32_t objectId) { return objectId == 0 || BaseGameEntity::FindByObjectId(objectId); };
  if (!players.contains(key))
    std::erase_if(players, [&](const auto& each) {
      return !isHere(std::get<0>(each.first)) || !isHere(std::get<1>(each.first));
    });
  return players.try_emplace(key, AllowanceFor(std::get<Burden>(key), 1)).first->second;
}
static engine::Allowance& Left(const Burdens::OfAddress& key) {
  auto& addresses = Live().addresses;
  if (!addresses.contains(key)) std::erase_if(addresses, [](const auto& each) { return each.second.IsWhole(Now()); });
  return addresses.try_emplace(key, AllowanceFor(std::get<Burden>(key), PEOPLE_IN_A_HOUSE)).first->second;
}

bool MayBurden(const BaseGameEntity& player, Burden burden, const BaseGameEntity* asked) {
  const uint32_t on = asked ? asked->ObjectId() : 0;
  engine::Allowance& own = Left(Burdens::OfPlayer{player.ObjectId(), on, burden});
  if (!own.HasLeft(Now(), 1)) return false;
  if (const std::string address = AddressOf(player); !address.empty()) {
    engine::Allowance& household = Left(Burdens::OfAddress{address, on, burden});
    if (!household.HasLeft(Now(), 1)) return false;
    household.Take(1);
  }
  own.Take(1);
  return true;
}

void WasWelcome(const BaseGameEntity& player, const BaseGameEntity& asked) {
  Left(Burdens::OfPlayer{player.ObjectId(), asked.ObjectId(), Burden::Question}).Take(-1);
  if (const std::string address = AddressOf(player); !address.empty())
    Left(Burdens::OfAddress{address, asked.ObjectId(), Burden::Question}).Take(-1);
}

}  // namespace Kalvora
