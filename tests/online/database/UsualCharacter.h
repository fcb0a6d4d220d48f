// A character after some weeks of play: it has 60 items and something in every list.
#pragma once

#include "character/CharacterBuff.h"
#include "character/CharacterData.h"
#include "character/CharacterSummon.h"
#include "engine/base/Text.h"

inline std::shared_ptr<Kalvora::PlayerCharacterData> MakeUsualCharacter(int number = 0) {
  using namespace Kalvora;
  // Data ids are hashes, so they are large numbers.
  const auto id = [](const char* kind, int i) { return static_cast<int32_t>(engine::NameHash(engine::Str(kind, i))); };
  const auto item = [&](int i) {
    CharacterItemPtr made = std::make_shared<CharacterItem>();
    made->id = engine::Str("item", 10'000'000 + number * 100 + i);
    made->dataId = id("item", i);
    made->level = 1;
    made->amount = static_cast<int16_t>(i % 7 + 1);
    if (i % 4 == 0) {
      made->durability = 87.5f;
      made->randomSeed = static_cast<int16_t>(i * 531);
      made->sockets = {id("gem", i), 0};
    }
    return made;
  };

  auto hero = std::make_shared<PlayerCharacterData>();
  hero->SetId(engine::Str("hero", 1'000'000 + number));
  hero->SetDataId(id("class", 1));
  hero->SetEntityId(id("entity", 1));
  hero->SetCharacterName(engine::Str("Somebody", number));
  hero->SetLevel(31);
  hero->SetExp(123'456);
  hero->SetCurrentHp(1'240);
  hero->SetStatPoint(2.5f);
  hero->SetGold(98'765);
  hero->SetCurrentMapName("Village");
  hero->SetCurrentPosition({101.5f, 12.25f, -3.75f});
  hero->SetRespawnMapName("Village");
  hero->SetLastUpdate(1'700'000'000);
  hero->SetLastDeadTime(1'699'999'999);
  for (int set = 0; set < 2; ++set) {
    auto weapons = std::make_shared<EquipWeapons>();
    weapons->rightHand = item(set);
    weapons->leftHand->id = engine::Str("none", number, set);
    hero->SelectableWeaponSets().Add(weapons);
  }
  for (int i = 0; i < 5; ++i) hero->Attributes().Add(CharacterAttribute::Create(id("attribute", i), 12));
  for (int i = 0; i < 12; ++i) hero->Skills().Add(CharacterSkill::Create(id("skill", i), 3));
  for (int i = 0; i < 3; ++i)
    hero->SkillUsages().Add(CharacterSkillUsage::Create(SkillUsageType::Skill, id("skill", i)));
  for (int i = 0; i < 2; ++i) hero->Buffs().Add(CharacterBuff::Create(BuffType::SkillBuff, id("skill", i), 3));
  for (int i = 2; i < 10; ++i) hero->EquipItems().Add(item(i));
  for (int i = 10; i < 60; ++i) hero->NonEquipItems().Add(item(i));
  hero->Summons().Add(CharacterSummon::Create(SummonType::PetItem, id("item", 60)));
  for (int i = 0; i < 10; ++i) {
    auto hotkey = std::make_shared<CharacterHotkey>();
    hotkey->hotkeyId = engine::Str(i);
    hotkey->type = HotkeyType::Item;
    hotkey->relateId = item(i + 10)->id;
    hero->Hotkeys().Add(hotkey);
  }
  for (int i = 0; i < 10; ++i) {
    auto quest = std::make_shared<CharacterQuest>();
    quest->dataId = id("quest", i);
    quest->isComplete = i < 8;
    quest->killedMonsters = {{id("monster", i), 5}, {id("monster", i + 1), 2}};
    quest->completedTasks = {0, 2};
    hero->Quests().Add(quest);
  }
  for (int i = 0; i < 3; ++i) hero->Currencies().Add(CharacterCurrency::Create(id("currency", i), 500));
  return hero;
}
