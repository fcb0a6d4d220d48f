// Saves and loads what a LAN game keeps: characters, worlds, storages.
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"

namespace Kalvora {

class BaseGameSaveSystem : public Described<BaseGameSaveSystem, Asset> {};
class DefaultGameSaveSystem : public Described<DefaultGameSaveSystem, BaseGameSaveSystem> {};

}  // namespace Kalvora
