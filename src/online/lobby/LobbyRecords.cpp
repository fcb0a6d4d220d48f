/*
 * Writes and reads the messages that need more than a plain list of fields, and makes the hashes
 * by which servers prove that they know the cluster secret. Each Serialize and its Deserialize
 * must handle the same fields in the same order. Both hash functions mix in the text held by
 * ClusterSecret, so it must be set before a server registers or checks another.
 */
#include "online/lobby/LobbyRecords.h"

#include <algorithm>

#include "character/PlayerCharacterDataExtension.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"
#include "online/database/SaltedPasswords.h"

namespace Kalvora::MMO {

std::string_view NameOf(CentralServerPeerType type) {
  // In the order of the enum, whose values are the indices. A value from the network can lie
  // outside: 7 is not below 3, so it gives an empty name instead of a read past the end.
  constexpr std::string_view NAMES[] = {"MapSpawnServer", "MapServer", "InstanceMapServer"};
  const auto index = static_cast<size_t>(type);
  return index < std::size(NAMES) ? NAMES[index] : "";
}

std::string AddressFrom(const std::string& teller, const std::string& said) {
  return said == "127.0.0.1" ? teller : said;
}

SocialCharacterData UserCharacterData::ToSocialCharacterData() const {
  return {.id = id,
          .characterName = characterName,
          .dataId = dataId,
          .level = level,
          .currentHp = currentHp,
          .maxHp = maxHp,
          .currentMp = currentMp,
          .maxMp = maxMp};
}

// ---------------------------------------------------------------- characters to choose from: byte count, then each

static constexpr CharacterSections SHOWN{.transforms = false,
                                         .skillUsages = false,
                                         .buffs = false,
                                         .nonEquipItems = false,
                                         .summons = false,
                                         .hotkeys = false,
                                         .quests = false};

void ResponseCharactersMessage::Serialize(engine::ByteWriter& writer) const {
  constexpr size_t MAX_CHARACTERS = 255;
  // A copy of the pointers, since sorting must not reorder the message's own list. With 300
  // characters, the 45 updated longest ago are dropped; up to 255 keep their order.
  auto newest = characters;
  if (newest.size() > MAX_CHARACTERS) {
    std::ranges::sort(newest, PlayerCharacterDataLastUpdateComparer().Desc());
    newest.resize(MAX_CHARACTERS);
  }
  engine::WriteWire(writer, Packed(const_cast<UITextKeys&>(message)));
  // One byte, which is why 255 is the limit: 256 would be written as 0.
  writer.Write(static_cast<uint8_t>(newest.size()));
  for (const auto& character : newest) PlayerCharacterDataExtension::SerializeCharacterData(*character, writer, SHOWN);
}
void ResponseCharactersMessage::Deserialize(engine::ByteReader& reader) {
  Packed(message).Deserialize(reader);
  characters.clear();
  for (int left = reader.Read<uint8_t>(); left > 0 && !reader.Failed(); --left) {
    auto character = std::make_shared<PlayerCharacterData>();
    // SHOWN must be the same as in Serialize, or the reader would look for sections that were not
    // written. After a failure the characters read so far stay in the list, so the reader's state
    // decides whether the message counts.
    if (!PlayerCharacterDataExtension::DeserializeCharacterData(*character, reader, SHOWN)) return reader.Fail();
    characters.push_back(std::move(character));
  }
}

// ---------------------------------------------------------------- authentication of servers

std::string& ClusterSecret() {
  struct Secret {
    std::string text;
  };
  return engine::App::Current().Shared<Secret>().text;
}

std::string GetAppServerRegisterHash(CentralServerPeerType peerType, int64_t time) {
  const std::string digits = engine::Md5(engine::Str(NameOf(peerType), time, ClusterSecret()));
  std::string digest;
  // Each two hexadecimal digits become one byte: "41" gives 65, the letter A.
  for (size_t i = 0; i + 1 < digits.size(); i += 2)
    digest += static_cast<char>(std::stoi(digits.substr(i, 2), nullptr, 16));
  return engine::FromUtf16(engine::ToUtf16(digest));  // the digest read as a text, with what is none replaced
}

std::string AnswerWithSecret(std::string_view end, const std::string& challenge) {
  // The line breaks keep the parts apart: "ab" with "c" gives another digest than "a" with "bc".
  return DigestOf(engine::Str(end, '\n', challenge, '\n', ClusterSecret()));
}

bool RequestAppServerRegisterMessage::ValidateHash() const {
  // An empty secret is refused first, because a sender without one would compute the very same
  // hash.
  return !ClusterSecret().empty() && !hash.empty() && hash == GetAppServerRegisterHash(peerInfo.peerType, time);
}
void RequestAppServerRegisterMessage::Serialize(engine::ByteWriter& writer) const {
  // The time comes first because the hash covers it.
  time = engine::App::Current().time.UnixSeconds();
  hash = GetAppServerRegisterHash(peerInfo.peerType, time);
  engine::WriteWire(writer, peerInfo);
  writer.WritePackedLong(time);
  writer.Write(hash);
}
void RequestAppServerRegisterMessage::Deserialize(engine::ByteReader& reader) {
  engine::ReadWire(reader, peerInfo);
  time = reader.ReadPackedLong();
  hash = reader.ReadText();
}

}  // namespace Kalvora::MMO
