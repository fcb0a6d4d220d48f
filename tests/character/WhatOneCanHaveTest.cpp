#include "character/WhatOneCanHave.h"

#include "character/CharacterBuff.h"
#include "character/CharacterData.h"
#include "character/CharacterItem.h"
#include "character/CharacterRecords.h"
#include "character/CharacterSummon.h"
#include "gamedata/Attributes.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(WhatOneCanHave, IsAllThatStays) {
  const TestGame game;
  auto& strength = engine::App::Current().assets.Create<Attribute>("Strength");
  GameInstance::AddAttributes({&strength});
  PlayerCharacterData hero;
  for (int32_t unknown = 1; unknown <= 300; ++unknown) {
    hero.Attributes().Add(CharacterAttribute::Create(unknown % 2 ? strength.DataId() : unknown, 1));
    hero.Hotkeys().Add(std::make_shared<CharacterHotkey>());
    hero.Summons().Add(CharacterSummon::Create(SummonType::Custom, unknown));
    hero.Buffs().Add(CharacterBuff::Create(BuffType::SkillBuff, unknown, 1));
  }
  const auto thing = std::make_shared<CharacterItem>();
  thing->dataId = thing->amount = 1;
  const std::vector<CharacterItemPtr> things(MOST_THINGS + 1, thing);
  hero.NonEquipItems().Assign(things);
  KeepWhatOneCanHave(hero);
  EXPECT_EQ(hero.Attributes().Count(), 101) << "her strength once, and what this game doesn't know";
  EXPECT_EQ(hero.Hotkeys().Count(), 100);
  EXPECT_EQ(hero.Summons().Count(), 100);
  EXPECT_EQ(hero.Buffs().Count(), 100);
  EXPECT_EQ(hero.NonEquipItems().Count(), static_cast<int>(MOST_THINGS));
}
