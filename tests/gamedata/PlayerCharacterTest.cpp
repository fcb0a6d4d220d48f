#include "gamedata/PlayerCharacter.h"

#include "character/CharacterData.h"
#include "engine/base/Log.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MapInfo.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(PlayerClasses, BeginWhereTheirFactionDoes) {
  TestGame game;
  auto& knight = game.Make<PlayerCharacter>("Knight");
  PlayerCharacterData hero;
  BaseMapInfo* map = nullptr;
  Vector3 position, rotation;
  const auto begin = [&] { knight.GetStartMapAndTransform(hero, map, position, rotation); };
  begin();
  EXPECT_EQ(map, nullptr) << "a game without maps";

  auto &town = game.Make<MapInfo>("Town"), &forest = game.Make<MapInfo>("Forest");
  town.scene.sceneName = "Town";
  town.startPosition = {1, 2, 3};
  forest.startPosition = {4, 5, 6};
  GameInstance::AddMapInfos({&town});
  auto &elves = game.Make<Faction>("Elves"), &dwarves = game.Make<Faction>("Dwarves");
  knight.startPointsByCondition = {{.forFaction = &elves, .startMap = &forest}};
  begin();
  EXPECT_EQ(map, &town) << "the first map, when none is set";
  EXPECT_EQ(position, Vector3(1, 2, 3));
  hero.SetFactionId(elves.DataId());
  begin();
  EXPECT_EQ(map, &forest);
  EXPECT_EQ(position, Vector3(4, 5, 6));

  knight.startPointsByCondition.push_back({.useOverrideStartPosition = true, .overrideStartPosition = {7, 8, 9}});
  hero.SetFactionId(dwarves.DataId());
  begin();
  EXPECT_EQ(map, &town);
  EXPECT_EQ(position, Vector3(7, 8, 9)) << "nobody's points serve whoever has none";
}

TEST(PlayerClasses, StartWithWhatTwoHandsCanHold) {
  TestGame game;
  std::vector<WeaponItem*> weapons;
  for (const auto type : {WeaponItemEquipType::MainHandOnly, WeaponItemEquipType::DualWieldable,
                          WeaponItemEquipType::TwoHand, WeaponItemEquipType::OffHandOnly}) {
    const std::string name = engine::Str("Weapon", static_cast<int>(type));
    weapons.push_back(&game.Make<WeaponItem>(name));
    weapons.back()->weaponType = &game.Make<WeaponType>(name + "Type");
    weapons.back()->weaponType->equipType = type;
  }
  BaseItem *main = weapons[0], *dual = weapons[1], *twoHand = weapons[2], *offHand = weapons[3];
  BaseItem *shield = &game.Make<ShieldItem>("Shield"), *junk = &game.Make<JunkItem>("Junk");
  const struct {
    BaseItem *right, *left;
    bool keepsRight, keepsLeft;
    const char* warning;
  } cases[] = {
      {main, shield, true, true, nullptr},
      {dual, dual, true, true, nullptr},
      {twoHand, nullptr, true, true, nullptr},
      {nullptr, offHand, true, true, nullptr},
      {junk, nullptr, false, true, "Right hand equipment is not weapon."},
      {main, junk, true, false, "Left hand equipment is not weapon or shield."},
      {twoHand, shield, true, false, "Cannot set left hand equipment because it's equipping `TwoHand` item."},
      {main, dual, true, false, "Cannot set left hand equipment because it isn't equipping `DualWieldable` item."},
      {dual, offHand, false, true, "Cannot set right hand equipment because it's equipping `OffHandOnly` item."},
      {dual, twoHand, true, false, "Left hand weapon cannot be `MainHandOnly` or `TwoHand` item."},
      {offHand, shield, false, true, "Right hand weapon cannot be `OffHandOnly` item."},
  };
  auto& knight = game.Make<PlayerCharacter>("Knight");
  for (const auto& each : cases) {
    SCOPED_TRACE(each.warning ? each.warning : "nothing wrong");
    const engine::LogCapture log;
    knight.rightHandEquipItem = each.right;
    knight.leftHandEquipItem = each.left;
    EXPECT_EQ(knight.Validate(), each.warning != nullptr);
    EXPECT_EQ(knight.rightHandEquipItem, each.keepsRight ? each.right : nullptr);
    EXPECT_EQ(knight.leftHandEquipItem, each.keepsLeft ? each.left : nullptr);
    if (each.warning) EXPECT_TRUE(log.Has(each.warning));
  }
}

TEST(PlayerClasses, WearOnePieceAtEachPlace) {
  TestGame game;
  auto& head = game.Make<ArmorType>("Head");
  auto &helmet = game.Make<ArmorItem>("Helmet"), &hat = game.Make<ArmorItem>("Hat");
  helmet.armorType = hat.armorType = &head;
  auto& knight = game.Make<PlayerCharacter>("Knight");
  knight.armorItems = {nullptr, &helmet, &hat, &game.Make<JunkItem>("Junk")};
  EXPECT_TRUE(knight.Validate());
  EXPECT_EQ(knight.armorItems, (std::vector<BaseItem*>{nullptr, &helmet, nullptr, nullptr}));
  EXPECT_FALSE(knight.Validate());
}
