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
  // Returns the reply to the command's sender, or an empty text. Without a character, the server is the sender.
  virtual std::string HandleGMCommand(const std::string& /*sender*/, BasePlayerCharacterEntity* /*character*/,
                                      const std::string& /*chatMessage*/) {
    return {};
  }
};

// The stock commands: a word in any case, then what it needs, with one space between each. "/help" tells them all.
class DefaultGMCommands : public Described<DefaultGMCommands, BaseGMCommands> {
 public:
  static constexpr int32_t MAX_MONSTERS = 100;  // at once

  bool IsGMCommand(const std::string& chatMessage, std::string& command) const override;  // the word as it was typed
  bool CanUseGMCommand(const BasePlayerCharacterEntity* character, const std::string& command) const override;
  std::string HandleGMCommand(const std::string& sender, BasePlayerCharacterEntity* character,
                              const std::string& chatMessage) override;
  virtual bool IsDataLengthValid(const std::string& command, int dataLength) const;  // the word counts too
};

}  // namespace Kalvora
