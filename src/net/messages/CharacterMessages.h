// Requests about the character itself.
#pragma once

#include "net/messages/Responses.h"

namespace Kalvora {

struct RequestIncreaseAttributeAmountMessage {
  int32_t dataId = 0;  // of the attribute
  auto WireFields() { return std::tie(dataId); }
};
struct ResponseIncreaseAttributeAmountMessage : ResponseMessage {};

struct RequestIncreaseSkillLevelMessage {
  int32_t dataId = 0;  // of the skill
  auto WireFields() { return std::tie(dataId); }
};
struct ResponseIncreaseSkillLevelMessage : ResponseMessage {};

struct RequestRespawnMessage {
  int32_t option = 0;  // which of the game's respawn options
  auto WireFields() { return std::tie(option); }
};
struct ResponseRespawnMessage : ResponseMessage {};

}  // namespace Kalvora
