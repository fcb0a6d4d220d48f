// Messages between server and clients during the game: chat, news, rewards, online status, the map and the time of day.
#pragma once

#include <string>

#include "core/Names.h"
#include "engine/data/Wire.h"

namespace Kalvora {

enum class ChatChannel : int32_t { Local, Global, Whisper, Party, Guild, System };

struct ChatMessage {
  ChatChannel channel = ChatChannel::Local;
  std::string message;
  std::string sender;     // a character's name, also when the server speaks in it
  std::string receiver;   // of a whisper
  int32_t channelId = 0;  // the party or guild
  bool sendByServer = false;

  void Serialize(engine::ByteWriter& writer) const;
  void Deserialize(engine::ByteReader& reader);
};

// To be shown in the player's language.
struct GameMessage {
  UITextKeys message{};
  auto WireFields() { return engine::WireTie(engine::Packed(message)); }
};

// What a player has just been given.
struct NotifyRewardExpMessage {
  int32_t exp = 0;
  auto WireFields() { return engine::WireTie(engine::Packed(exp)); }
};
struct NotifyRewardGoldMessage {
  int32_t gold = 0;
  auto WireFields() { return engine::WireTie(engine::Packed(gold)); }
};
struct NotifyRewardItemMessage {
  int32_t dataId = 0;
  int16_t amount = 0;
  auto WireFields() { return engine::WireTie(engine::Packed(dataId), engine::Packed(amount)); }
};
struct NotifyRewardCurrencyMessage {
  int32_t dataId = 0;
  int32_t amount = 0;
  auto WireFields() { return engine::WireTie(engine::Packed(dataId), engine::Packed(amount)); }
};

// When was that character last online? There is no answer when it never was.
struct RequestOnlineCharacterMessage {
  std::string characterId;
  auto WireFields() { return std::tie(characterId); }
};
struct NotifyOnlineCharacterMessage {
  std::string characterId;
  int32_t offlineOffset = 0;  // seconds ago
  auto WireFields() { return engine::WireTie(characterId, engine::Packed(offlineOffset)); }
};

struct UpdateMapInfoMessage {
  std::string mapId;
  auto WireFields() { return std::tie(mapId); }
};

// To be signed with the secret of the character that is to come in (inventory/CharacterSaveFiles.h).
struct ProveCharacterMessage {
  std::string challenge;
  auto WireFields() { return std::tie(challenge); }
};

struct UpdateTimeOfDayMessage {
  float timeOfDay = 0;  // hours
  auto WireFields() { return std::tie(timeOfDay); }
};

}  // namespace Kalvora
