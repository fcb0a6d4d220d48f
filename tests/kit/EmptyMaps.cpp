// Keeps the starter game from filling its maps: most tests put into the world what they need.
#include "engine/object/Hooks.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "online/map/MapNetworkManager.h"

using namespace Kalvora;

static const engine::Hook<BaseGameNetworkManager> holdBack("UpdateReadyToInstantiateObjectsStates",
                                                           [](BaseGameNetworkManager& manager) {
                                                             if (!engine::Cast<DadEzuNetworkManager>(&manager) &&
                                                                 !engine::Cast<MMO::MapNetworkManager>(&manager))
                                                               manager.readyToInstantiateObjectsStates["tests"] = false;
                                                           });
