// What game masters may type into the chat.
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"

namespace Kalvora {

class BaseGMCommands : public Described<BaseGMCommands, Asset> {
 public:
  virtual bool IsGMCommand(const std::string& /*chatMessage*/, std::string& /*command*/) const { return false; }
  virtual bool CanUseGMCommand(const BasePlayerCharacterEntity* /*character*/, const std::string& /*command*/) const {
    return false;
  }
  // What the one who typed it is told; nothing when empty. Nobody may have typed it: the server commands too.
  virtual std::string HandleGMCommand(const std::string& /*sender*/, BasePlayerCharacterEntity* /*character*/,
                                      const std::string& /*chatMessage*/) {
    return {};
  }
};
class DefaultGMCommands : public Described<DefaultGMCommands, BaseGMCommands> {};

}  // namespace Kalvora
