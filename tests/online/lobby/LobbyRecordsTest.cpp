// The bytes of the lobby's and the cluster link's messages, where other programs rely on them.
#include "online/lobby/LobbyRecords.h"

#include <gtest/gtest.h>

#include "character/CharacterBuff.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Text.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;
using namespace Kalvora::MMO;

namespace {

template <class Record>
std::vector<uint8_t> Written(const Record& record) {
  ByteWriter writer;
  engine::WriteWire(writer, record);
  return writer.Take();
}
template <class Record>
Record Read(std::span<const uint8_t> bytes) {
  ByteReader reader(bytes);
  Record record{};
  engine::ReadWire(reader, record);
  EXPECT_FALSE(reader.Failed());
  EXPECT_EQ(reader.Left(), 0u);
  return record;
}

// Codes and the time of a ban are packed; texts begin with an int32 length; other numbers have their full width.
TEST(LobbyRecords, KeepTheirBytes) {
  const TestApp app;
  const ResponseUserLoginMessage banned{{UITextKeys::UI_ERROR_USER_BANNED}, "u", "", 5};
  EXPECT_EQ(Written(banned), (std::vector<uint8_t>{47, 1, 0, 0, 0, 'u', 0, 0, 0, 0, 0, 10}));
  const RequestAppServerAddressMessage address{CentralServerPeerType::InstanceMapServer, "i"};
  EXPECT_EQ(Written(address), (std::vector<uint8_t>{2, 1, 0, 0, 0, 'i'}));
  EXPECT_EQ(Written(MMOWarpMessage{"a", 258}), (std::vector<uint8_t>{1, 0, 0, 0, 'a', 2, 1, 0, 0}));
}

TEST(LobbyRecords, TheMachineOfWhoeverTellsIsFoundWhereHeIs) {
  EXPECT_EQ(AddressFrom("play.example", "127.0.0.1"), "play.example");
  EXPECT_EQ(AddressFrom("play.example", "10.0.0.2"), "10.0.0.2");
}

TEST(LobbyRecords, AListOfCharactersHoldsTheNewest255) {
  const TestGame game;
  EXPECT_EQ(Written(ResponseCharactersMessage()), (std::vector<uint8_t>{0, 0}));

  ResponseCharactersMessage message;
  for (int i = 0; i < 300; ++i) {
    const auto& character = message.characters.emplace_back(std::make_shared<PlayerCharacterData>());
    character->SetId(engine::Str(i));
    character->SetLastUpdate((i * 7) % 300);
    character->SetCurrentPosition({1, 2, 3});
    character->Skills().Add(std::make_shared<CharacterSkill>());
    character->Buffs().Add(std::make_shared<CharacterBuff>());
  }
  const auto arrived = Read<ResponseCharactersMessage>(Written(message)).characters;
  ASSERT_EQ(arrived.size(), 255u);
  for (const auto& character : arrived) EXPECT_GE(character->LastUpdate(), 45);
  EXPECT_EQ(arrived[0]->Skills().Count(), 1);
  EXPECT_EQ(arrived[0]->Buffs().Count(), 0) << "what isn't shown stays at home";
  EXPECT_EQ(arrived[0]->CurrentPosition(), Vector3());
}

TEST(LobbyRecords, AServerProvesThatItKnowsTheSecret) {
  TestApp app;
  const RequestAppServerRegisterMessage message{.peerInfo = {.peerType = CentralServerPeerType::MapServer}};
  const auto arrives = [&] { return Read<RequestAppServerRegisterMessage>(Written(message)); };
  EXPECT_FALSE(arrives().ValidateHash()) << "without a secret nobody can";
  ClusterSecret() = "sesame";
  const auto first = arrives();
  EXPECT_TRUE(first.ValidateHash());
  app.Seconds(1);
  const auto second = arrives();
  EXPECT_EQ(second.time, first.time + 1);
  EXPECT_NE(second.hash, first.hash);

  auto changed = first;
  changed.time += 1;
  EXPECT_FALSE(changed.ValidateHash());
  changed = first;
  changed.peerInfo.peerType = CentralServerPeerType::MapSpawnServer;
  EXPECT_FALSE(changed.ValidateHash());
  changed = first;
  changed.hash.clear();
  EXPECT_FALSE(changed.ValidateHash());
  ClusterSecret() = "simsim";
  EXPECT_FALSE(first.ValidateHash());
}

TEST(LobbyRecords, WhoGoesIsNamedAndNoMore) {
  const TestApp app;
  UpdateUserCharacterMessage message{.type = UpdateUserCharacterMessage::UpdateType::Remove, .character = {}};
  message.character = {.id = "c", .userId = "u", .characterName = "Ada", .level = 9};
  const auto arrived = Read<UpdateUserCharacterMessage>(Written(message)).character;
  EXPECT_EQ(std::tie(arrived.id, arrived.userId, arrived.characterName), std::tuple("c", "u", ""));
  EXPECT_EQ(arrived.level, 0);
  EXPECT_EQ(Written(UpdateUserCharacterMessage{.type = {}, .character = message.character}).size(), 24u);
}

}  // namespace
