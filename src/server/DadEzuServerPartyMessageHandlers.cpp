#include "server/DadEzuServerPartyMessageHandlers.h"

#include <algorithm>

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<DadEzuServerPartyMessageHandlers> registered;

int32_t& DadEzuServerPartyMessageHandlers::Id() {
  struct LastPartyId {
    int32_t id = 0;
  };
  return engine::App::Current().Shared<LastPartyId>().id;
}

engine::Task<int32_t> DadEzuServerPartyMessageHandlers::SaveNew(PartyData, Ref<Player>, UITextKeys&) {
  IServerPartyHandlers& parties = *GameInstance::ServerPartyHandlers();
  // Removes parties without connected members when there are many: a guest that joins with ever new characters leaves
  // one each time.
  constexpr int32_t MANY = 100;
  const auto isHere = [](const auto& member) { return FindPlayer(member.first) != nullptr; };
  if (parties.PartiesCount() >= MANY)
    for (const PartyData* party : parties.GetParties())
      if (std::ranges::none_of(party->members, isHere)) parties.RemoveParty(party->id);
  do ++Id();
  while (parties.TryGetParty(Id()));
  co_return Id();
}

}  // namespace Kalvora
