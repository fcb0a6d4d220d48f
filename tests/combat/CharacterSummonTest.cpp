#include "character/CharacterData.h"
#include "character/CharacterTotals.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/UsableItems.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

// Clients aren't told when a pet gains a level, and the owner's totals must be the same in every program. So the buff
// depends on the level at which the pet was called.
TEST(CharacterSummon, GivesByTheLevelAtWhichItWasCalled) {
  TestGame game;
  auto& wolf = game.Make<MonsterCharacter>("Wolf");
  wolf.summonerBuff.increaseStats = {.baseStats = {.hp = 10}, .statsIncreaseEachLevel = {.hp = 5}};
  auto& wolfEntity = game.assets.CreateTemplate("WolfEntity").AddComponent<BaseMonsterCharacterEntity>();
  wolfEntity.characterDatabase = &wolf;
  auto& whistle = game.Make<PetItem>("Whistle");
  whistle.petEntity = &wolfEntity;
  GameInstance::AddItems({&whistle});

  const CharacterSummonPtr summon = CharacterSummon::Create(SummonType::PetItem, whistle.DataId());
  EXPECT_EQ(summon->MakeCache().prefab, &wolfEntity);  // requested before the pet is called
  summon->level = 3;
  EXPECT_EQ(summon->GetGift().stats.at(0).hp, 20);
  summon->level = 7;
  PlayerCharacterData owner;
  owner.Summons().Add(summon);
  EXPECT_EQ(CharacterDataExtension::GetStats(owner, {.buffs = true}).stats.hp, 20);
}
