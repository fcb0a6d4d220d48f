#include "online/database/StoredRecords.h"

#include <gtest/gtest.h>

#include "engine/data/Bytes.h"
#include "engine/object/Hooks.h"
#include "inventory/SavedRecords.h"
#include "tests/kit/TestApp.h"
#include "tests/online/database/UsualCharacter.h"

using namespace Kalvora;
using namespace Kalvora::MMO;

TEST(StoredRecords, HaveAllOfACharacter) {
  const TestApp app;  // without game data
  const auto hero = MakeUsualCharacter();
  hero->SetUserId("account");
  hero->SetPartyId(3);
  hero->SetGuildId(4);
  hero->SetGuildRole(2);
  hero->SetUnmuteTime(1'800'000'000'000);
  const Blob blob = Pack(*hero);
  PlayerCharacterData read;
  ASSERT_TRUE(Unpack(blob, read));
  EXPECT_EQ(Pack(read), blob);
  EXPECT_EQ(engine::WriteSaveRecords(*ToSaveRecord(read)), engine::WriteSaveRecords(*ToSaveRecord(*hero)));
  EXPECT_EQ(read.UserId(), "account");
  EXPECT_EQ(std::tuple(read.PartyId(), read.GuildId(), read.GuildRole()), std::tuple(3, 4, 2));
  EXPECT_EQ(read.UnmuteTime(), 1'800'000'000'000);
}

// Reads a record of another version, which had other members in another order.
TEST(StoredRecords, OutliveTheirVersion) {
  using engine::NameHash;
  ByteWriter writer;
  const auto whole = [&](int value) { writer.WritePackedInt(value); };
  const auto member = [&](const char* name, int kind) {
    writer.Write(NameHash(name));
    writer.Write(static_cast<uint8_t>(kind));
  };
  const int WHOLE = 0, FLOAT = 1, TEXT = 4, PAIRS = 6, RECORDS = 8;
  for (const int byte : {1, 3}) writer.Write(static_cast<uint8_t>(byte));  // format version, record types
  writer.Write(uint8_t{1});
  member("charm", PAIRS);
  writer.Write(uint8_t{6});
  member("buffRemainsDuration", FLOAT);
  member("color", TEXT);
  member("level", WHOLE);
  member("charms", RECORDS);
  writer.Write(uint8_t{0});
  member("type", WHOLE);
  member("dataId", WHOLE);
  writer.Write(uint8_t{1});
  member("value", RECORDS);
  writer.Write(uint8_t{1});

  writer.Write(uint8_t{2});  // buffs
  for (const int id : {70'000, -5}) {
    writer.Write(2.5f);
    writer.Write(uint8_t{3});
    writer.WriteBytes(std::vector<uint8_t>{'r', 'e', 'd'});
    whole(12);
    writer.Write(uint8_t{2});  // charms
    for (int charm = 0; charm < 2; ++charm) {
      writer.Write(uint8_t{1});
      whole(1), whole(1'000'000);
    }
    whole(static_cast<int>(BuffType::PotionBuff));
    whole(id);
  }
  std::vector<CharacterBuffPtr> buffs;
  const Blob blob = writer.Take();
  ASSERT_TRUE(Unpack(blob, buffs));
  ASSERT_EQ(buffs.size(), 2u);
  EXPECT_EQ(std::tuple(buffs[1]->type, buffs[1]->dataId, buffs[1]->level, buffs[1]->buffRemainsDuration),
            std::tuple(BuffType::PotionBuff, -5, 12, 2.5f));
  EXPECT_FALSE(buffs[0]->id.empty());  // the record had none

  std::vector<CharacterItemPtr> items;
  EXPECT_FALSE(Unpack(blob, items));  // items need members that it lacks
}

TEST(StoredRecords, AreNotReadWhenTheyAreDamaged) {
  const TestApp app;
  BuildingSaveData building;
  building.id = "hut";
  building.rotation = {0, 1, 0, 0};
  const Blob blob = Pack(building);
  BuildingSaveData read;
  ASSERT_TRUE(Unpack(blob, read));
  EXPECT_EQ(read.WireFields(), building.WireFields());
  for (size_t size = 0; size < blob.size(); ++size)
    EXPECT_FALSE(Unpack(Blob(blob.begin(), blob.begin() + static_cast<std::ptrdiff_t>(size)), read)) << size;
  // Damaged bytes may still be read as something else, but must not crash.
  const Blob hero = Pack(*MakeUsualCharacter());
  for (size_t i = 0; i < hero.size(); ++i) {
    Blob damaged = hero;
    damaged[i] ^= 0xFF;
    PlayerCharacterData character;
    (void)Unpack(damaged, character);
  }
}

TEST(StoredRecords, HaveWhatAddOnsStore) {
  static bool isOn = false;
  static const engine::Hook<SerializationSurrogate<PlayerCharacterData>> write(
      "GetObjectData",
      [](SerializationSurrogate<PlayerCharacterData>&, const PlayerCharacterData&, engine::SaveRecord& saved) {
        if (isOn) saved.Add("fame", int32_t{12});
      });
  static int32_t fame = 0;
  static const engine::Hook<SerializationSurrogate<PlayerCharacterData>> read(
      "SetObjectData",
      [](SerializationSurrogate<PlayerCharacterData>&, PlayerCharacterData&, const engine::SaveRecord& saved) {
        if (const auto* stored = saved.Get<int32_t>("fame")) fame = *stored;
      });
  const TestApp app;
  isOn = true;
  PlayerCharacterData hero, again;
  EXPECT_TRUE(Unpack(Pack(hero), again));
  isOn = false;
  EXPECT_EQ(fame, 12);
}
