// When characters were last online, and how they respawn.
#pragma once

#include <unordered_map>

#include "engine/object/Component.h"
#include "net/server/ServerUsers.h"

namespace Kalvora {

class DefaultServerCharacterHandlers : public Described<DefaultServerCharacterHandlers, Component>,
                                       public IServerCharacterHandlers {
 public:
  void HandleRequestOnlineCharacter(const engine::MessageHandlerData& data) override;
  void MarkOnlineCharacter(const std::string& characterId) override;
  void ClearOnlineCharacters() override { lastOnline_.clear(); }
  void Respawn(int32_t option, IPlayerCharacterData& character) override;

 private:
  std::unordered_map<std::string, double> lastOnline_;  // on the unscaled clock
};

}  // namespace Kalvora
