#include "ui/framework/localisation/PlayingCharacterImages.h"

#include <gtest/gtest.h>

#include "character/CharacterData.h"
#include "character/CharacterItem.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/PlayerCharacter.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(PlayingCharacterImages, FollowTheWeaponAndTheClass) {
  TestGame game;
  auto& blade = game.Make<WeaponType>("Blade");
  auto& bow = game.Make<WeaponType>("Bow");
  auto& knight = game.Make<PlayerCharacter>("Knight");
  auto &sword = game.Make<WeaponItem>("Sword"), &longbow = game.Make<WeaponItem>("Longbow");
  sword.weaponType = &blade;
  longbow.weaponType = &bow;
  GameInstance::AddItems({&sword, &longbow});
  GameInstance::AddCharacters({&knight});
  engine::Sprite &other = game.Make<engine::Sprite>("other"), &bladeSprite = game.Make<engine::Sprite>("blade"),
                 &knightSprite = game.Make<engine::Sprite>("knight");

  auto& object = engine::CreateObject("Weapon");
  object.SetActive(false);
  auto& image = object.AddComponent<engine::Image>();
  auto& byWeapon = object.AddComponent<ImageBasedOnEquippedWeaponType>();
  byWeapon.defaultSprite = &other;
  byWeapon.variesSprites = {{&blade, &other}, {&blade, &bladeSprite}};  // the last one counts
  object.SetActive(true);
  game.Frame();
  EXPECT_EQ(image.GetSprite(), nullptr);  // no playing character

  auto hero = std::make_shared<PlayerCharacterData>();
  hero->SetDataId(knight.DataId());
  const auto hold = [&](const BaseItem& weapon) {
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = CharacterItem::Create(weapon);
    hero->SetEquipWeapons(hands);
  };
  hold(sword);
  GameInstance::SetPlayingCharacter(hero);
  game.Frame();
  EXPECT_EQ(image.GetSprite(), &bladeSprite);
  hold(longbow);
  game.Frame();
  EXPECT_EQ(image.GetSprite(), &other);

  byWeapon.SetEnabled(false);
  auto& byClass = object.AddComponent<ImageBasedOnPlayingCharacterClass>();
  byClass.variesSprites = {{&knight, &knightSprite}};
  byClass.Awake();
  game.Frame();
  EXPECT_EQ(image.GetSprite(), &knightSprite);
}
