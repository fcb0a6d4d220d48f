// What game masters may type into the chat.
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"

namespace Kalvora {

class BaseGMCommands : public Described<BaseGMCommands, Asset> {};
class DefaultGMCommands : public Described<DefaultGMCommands, BaseGMCommands> {};

}  // namespace Kalvora
