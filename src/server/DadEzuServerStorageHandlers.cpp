#include "server/DadEzuServerStorageHandlers.h"

namespace Kalvora {

static const engine::Register<DadEzuServerStorageHandlers> registered;

}  // namespace Kalvora
