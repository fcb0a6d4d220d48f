#include "server/DadEzuServerPartyMessageHandlers.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<DadEzuServerPartyMessageHandlers> registered;

int32_t& DadEzuServerPartyMessageHandlers::Id() {
  struct LastPartyId {
    int32_t id = 0;
  };
  return engine::App::Current().Shared<LastPartyId>().id;
}

engine::Task<int32_t> DadEzuServerPartyMessageHandlers::KeepNew(PartyData, Ref<Player>, UITextKeys&) {
  IServerPartyHandlers& parties = *GameInstance::ServerPartyHandlers();
  do ++Id();
  while (parties.TryGetParty(Id()));  // of an earlier day
  co_return Id();
}

}  // namespace Kalvora
