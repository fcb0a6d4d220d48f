#include "character/PlayerCharacterDataExtension.h"

#include "character/CharacterBuff.h"
#include "character/CharacterSummon.h"
#include "engine/base/Log.h"
#include "engine/object/Hooks.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;
using namespace Kalvora::PlayerCharacterDataExtension;

namespace {

constexpr CharacterSections NOTHING = {false, false, false, false, false, false,
                                       false, false, false, false, false, false};

// Fills every value and every list.
void Fill(IPlayerCharacterData& hero) {
  hero.SetId("hero-1");
  hero.SetDataId(-5);
  hero.SetCharacterName("Ann");
  hero.SetLevel(7);
  hero.SetCurrentHp(300'000);
  hero.SetStatPoint(2.5f);
  hero.SetGuildRole(3);
  hero.SetCurrentMapName("Yard");
  hero.SetCurrentPosition({1, 2, 3});
  hero.SetRespawnMapName("Inn");
  hero.SetRespawnPosition({4, 5, 6});
  hero.SetLastUpdate(1'700'000'000);
  hero.Attributes().Add(CharacterAttribute::Create(11, 4));
  hero.Buffs().Add(CharacterBuff::Create(BuffType::PotionBuff, 12, 1));
  hero.Skills().Add(CharacterSkill::Create(13, 2));
  hero.SkillUsages().Add(CharacterSkillUsage::Create(SkillUsageType::GuildSkill, 14));
  hero.Summons().Add(CharacterSummon::Create(SummonType::PetItem, 15));
  hero.EquipItems().Add(CharacterItem::Create(16));
  hero.NonEquipItems().Add(CharacterItem::Create(17, 1, 9));
  hero.NonEquipItems().Add(CharacterItem::CreateEmptySlot());
  hero.Hotkeys().Add(std::make_shared<CharacterHotkey>(CharacterHotkey{"1", HotkeyType::Skill, "Fireball"}));
  hero.Quests().Add(std::make_shared<CharacterQuest>());
  hero.Currencies().Add(CharacterCurrency::Create(18, 100));
  hero.SelectableWeaponSets().Add(std::make_shared<EquipWeapons>());
  hero.SetEquipWeaponSet(1);
}

std::vector<uint8_t> Bytes(const IPlayerCharacterData& character, const CharacterSections& sections = {}) {
  ByteWriter writer;
  SerializeCharacterData(character, writer, sections);
  return writer.Take();
}

TEST(PlayerCharacterData, AnEmptyOneTakesFewBytes) {
  TestGame game;
  const PlayerCharacterData hero;
  // With all sections but no content, only the number of the weapon set follows LastUpdate.
  CharacterSections all;
  all.transforms = false;
  const auto least = Bytes(hero, NOTHING), most = Bytes(hero, all);
  EXPECT_EQ(most.size() - least.size(), 14u);
  EXPECT_EQ(std::vector<uint8_t>(most.end() - 15, most.end()), std::vector<uint8_t>(15));
  EXPECT_EQ(Bytes(hero).size() - most.size(), 9 * sizeof(float));
}

TEST(PlayerCharacterData, ArrivesWhole) {
  TestGame game;
  PlayerCharacterData sent, got;
  Fill(sent);
  const auto bytes = Bytes(sent);
  ByteReader reader(bytes);
  ASSERT_TRUE(DeserializeCharacterData(got, reader));
  EXPECT_EQ(reader.Left(), 0u);
  EXPECT_EQ(Bytes(got), bytes);
  EXPECT_EQ(got.CharacterName(), "Ann");
  EXPECT_EQ(got.RespawnPosition(), Vector3(4, 5, 6));
  EXPECT_EQ(got.NonEquipItems()[0]->amount, 9);
}

TEST(PlayerCharacterData, WhatIsNotSentStaysAsItWas) {
  TestGame game;
  PlayerCharacterData sent, got;
  Fill(sent);
  got.SetCurrentPosition({7, 7, 7});
  got.Skills().Add(CharacterSkill::Create(1));
  const auto bytes = Bytes(sent, NOTHING);
  ByteReader reader(bytes);
  ASSERT_TRUE(DeserializeCharacterData(got, reader, NOTHING));
  EXPECT_EQ(got.RespawnMapName(), "Inn");
  EXPECT_EQ(got.CurrentPosition(), Vector3(7, 7, 7));
  EXPECT_EQ(got.Skills().Count(), 1);
}

TEST(PlayerCharacterData, BytesCutAnywhereChangeNothing) {
  TestGame game;
  PlayerCharacterData sent, got;
  Fill(sent);
  const auto bytes = Bytes(sent), before = Bytes(got);
  for (size_t length = 0; length < bytes.size(); ++length) {
    ByteReader reader(std::span(bytes).first(length));
    ASSERT_FALSE(DeserializeCharacterData(got, reader)) << length;
  }
  EXPECT_EQ(Bytes(got), before);
}

TEST(PlayerCharacterData, ListsTooLongForTheirCountAreCut) {
  TestGame game;
  const engine::LogCapture log;
  PlayerCharacterData sent, got;
  for (int i = 0; i < 300; ++i) sent.Hotkeys().Add(std::make_shared<CharacterHotkey>());
  sent.Currencies().Add(CharacterCurrency::Create(18, 100));
  const auto bytes = Bytes(sent);
  ByteReader reader(bytes);
  ASSERT_TRUE(DeserializeCharacterData(got, reader));
  EXPECT_EQ(got.Hotkeys().Count(), 255);
  EXPECT_EQ(got.Currencies()[0]->amount, 100) << "what follows is read from where it stands";
  EXPECT_TRUE(log.Has("300 hotkeys"));
}

TEST(PlayerCharacterData, AClonesListsAreItsOwnAndTheirRecordsShared) {
  TestGame game;
  PlayerCharacterData from, to;
  Fill(from);
  to.Skills().Add(CharacterSkill::Create(1));
  CloneTo(from, to);
  EXPECT_EQ(Bytes(to), Bytes(from));
  EXPECT_EQ(to.Skills()[0], from.Skills()[0]);
  to.Skills().Clear();
  EXPECT_EQ(from.Skills().Count(), 1);
}

TEST(PlayerCharacterData, AddOnsWriteBehindTheRest) {
  static int32_t arrived = 0;
  static const engine::Hook<Hooks> write("SerializeCharacterData",
                                         [](Hooks&, const IPlayerCharacterData& hero, ByteWriter& writer) {
                                           if (hero.CharacterName() == "AddOn") writer.Write(int32_t{42});
                                         });
  static const engine::Hook<Hooks> read("DeserializeCharacterData",
                                        [](Hooks&, IPlayerCharacterData& hero, ByteReader& reader) {
                                          if (hero.CharacterName() == "AddOn") arrived = reader.Read<int32_t>();
                                        });
  TestGame game;
  PlayerCharacterData hero, got;
  hero.SetCharacterName("AddOn");
  const auto bytes = Bytes(hero);
  ByteReader reader(bytes);
  EXPECT_TRUE(DeserializeCharacterData(got, reader));
  EXPECT_EQ(arrived, 42);
}

TEST(PlayerCharacterData, AWeaponSetIsMadeWhenSomethingIsPutIntoIt) {
  TestGame game;
  PlayerCharacterData hero;
  EXPECT_NE(hero.EquipWeapons(), hero.EquipWeapons()) << "nobody keeps what stands for a missing set";
  EXPECT_TRUE(hero.SelectableWeaponSets().Empty());
  hero.SetEquipWeaponSet(2);
  const auto weapons = std::make_shared<EquipWeapons>();
  hero.SetEquipWeapons(weapons);
  EXPECT_EQ(hero.SelectableWeaponSets().Count(), 3);
  EXPECT_EQ(hero.EquipWeapons(), weapons);
}

TEST(PlayerCharacterData, IsMutedUntilThatVerySecond) {
  TestGame game;
  PlayerCharacterData hero;
  const int64_t now = game.time.UnixMilliseconds() / 1000;
  hero.SetUnmuteTime(now + 1);
  EXPECT_TRUE(IsMuting(hero));
  hero.SetUnmuteTime(now);
  EXPECT_FALSE(IsMuting(hero));
  hero.Hotkeys().Add(std::make_shared<CharacterHotkey>());
  EXPECT_EQ(IndexOfHotkey(hero, ""), -1);
}

}  // namespace
