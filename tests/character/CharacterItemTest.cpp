#include "character/CharacterItem.h"

#include "gamedata/EquipmentItems.h"
#include "gamedata/UsableItems.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

static std::string Hex(const CharacterItem& item) {
  ByteWriter writer;
  item.Serialize(writer);
  std::string text;
  for (const uint8_t byte : writer.Bytes())
    text += engine::Str("0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]);
  return text;
}

TEST(CharacterItem, TravelsInAFewBytes) {
  TestGame game;
  CharacterItem item;
  EXPECT_EQ(Hex(item), "000000000000000000000000000000");
  item.dataId = 1000;
  item.level = 1;
  item.amount = 5;
  EXPECT_EQ(Hex(item), "00000000000000F7E0020A0000000000");
}

TEST(CharacterItem, APetArrivesWithWhatItHasLearned) {
  TestGame game;
  auto& whistle = game.Make<PetItem>("Whistle");
  GameInstance::AddItems({&whistle});
  game.instance.expTree = {10, 20, 30};
  const CharacterItemPtr sent = CharacterItem::Create(whistle, 2);
  EXPECT_EQ(sent->GetNextLevelExp(), 20);
  sent->exp = 7;
  ByteWriter writer;
  sent->Serialize(writer);
  ByteReader reader(writer.Bytes());
  CharacterItem got;
  got.Deserialize(reader);
  EXPECT_EQ(std::tuple(got.level, got.exp, reader.Left()), std::tuple(2, 7, 0u));
}

TEST(CharacterItem, EquipmentArrivesWithWhatBelongsToThisPiece) {
  TestGame game;
  auto& bow = game.Make<WeaponItem>("Bow");
  bow.maxDurability = 50;
  bow.ammoCapacity = 10;
  GameInstance::AddItems({&bow});
  const CharacterItemPtr sent = CharacterItem::Create(bow, 3);
  EXPECT_EQ(sent->durability, 50);
  EXPECT_TRUE(sent->IsAmmoEmpty());
  sent->sockets = {5, 0, -7};
  sent->ammo = 4;

  ByteWriter writer;
  sent->Serialize(writer);
  ByteReader reader(writer.Bytes());
  CharacterItem got;
  got.Deserialize(reader);
  EXPECT_EQ(reader.Left(), 0u);
  EXPECT_FALSE(reader.Failed());
  EXPECT_EQ(got.id, sent->id);
  EXPECT_EQ(got.sockets, sent->sockets);
  EXPECT_EQ(got.randomSeed, sent->randomSeed);
  EXPECT_EQ(got.ammo, 4);
  EXPECT_EQ(got.GetWeaponItem(), &bow);
}
