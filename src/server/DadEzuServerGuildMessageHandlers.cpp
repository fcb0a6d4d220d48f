#include "server/DadEzuServerGuildMessageHandlers.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<DadEzuServerGuildMessageHandlers> registered;

int32_t& DadEzuServerGuildMessageHandlers::Id() {
  struct LastGuildId {
    int32_t id = 0;
  };
  return engine::App::Current().Shared<LastGuildId>().id;
}

}  // namespace Kalvora
