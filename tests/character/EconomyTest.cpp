// The stock gameplay rule outside of fights: recovery, rewards, prices and weight.
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/object/Component.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/GuildSkill.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/DefaultServerGroupHandlers.h"
#include "net/social/SocialGroups.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;

namespace {

class Economy : public testing::Test {
 protected:
  Economy() { game.instance.expTree = {100, 100, 100, 100, 100, 100, 100, 100, 100, 100}; }

  TestGame game;
  DefaultGameplayRule& rule = static_cast<DefaultGameplayRule&>(*game.instance.gameplayRule);
  Fighter& hero = MakeFighter(game, "Hero", {.hp = 200, .mp = 100, .stamina = 50, .food = 100, .water = 100});

  BaseMonsterCharacterEntity& MakePet(SummonType type) {
    auto& pet = game.Spawn<BaseMonsterCharacterEntity>("Pet");
    pet.characterDatabase = &game.Make<MonsterCharacter>(engine::Str("Pet", static_cast<int>(type)));
    GameInstance::AddCharacters({pet.characterDatabase});
    pet.Summon(hero, type, 1);
    return pet;
  }
};

// ---------------------------------------------------------------- recovery

TEST_F(Economy, HungerAndThirstEatAtTheBody) {
  hero.SetStats({.hp = 200, .hpRecovery = 3, .mp = 100, .mpRecovery = 2});
  const struct {
    int32_t food, water;
    float hpGained, mpGained, hpLost, mpLost;
  } cases[] = {{40, 40, 13, 7, 0, 0}, {39, 40, 0, 7, 10, 5}, {40, 39, 13, 0, 10, 5}, {39, 39, 0, 0, 20, 10}};
  for (const auto& each : cases) {
    hero.SetCurrentFood(each.food);
    hero.SetCurrentWater(each.water);
    EXPECT_FLOAT_EQ(rule.GetRecoveryHpPerSeconds(hero), each.hpGained);
    EXPECT_FLOAT_EQ(rule.GetRecoveryMpPerSeconds(hero), each.mpGained);
    EXPECT_FLOAT_EQ(rule.GetDecreasingHpPerSeconds(hero), each.hpLost);
    EXPECT_FLOAT_EQ(rule.GetDecreasingMpPerSeconds(hero), each.mpLost);
  }
  rule.foodDecreasePerSeconds = rule.waterDecreasePerSeconds = 0;
  EXPECT_FALSE(rule.IsHungry(hero) || rule.IsThirsty(hero));

  BaseMonsterCharacterEntity& pet = MakePet(SummonType::PetItem);
  EXPECT_EQ(rule.GetDecreasingHpPerSeconds(pet) + rule.GetDecreasingFoodPerSeconds(pet), 0);
  EXPECT_EQ(rule.GetExpLostPercentageWhenDeath(pet), 0);
  EXPECT_EQ(rule.GetExpLostPercentageWhenDeath(hero), 2);
}

TEST_F(Economy, WhoRespawnsIsWhole) {
  hero.SetCurrentHp(0);
  rule.OnCharacterRespawn(hero);
  EXPECT_EQ(
      std::tuple(hero.CurrentHp(), hero.CurrentMp(), hero.CurrentStamina(), hero.CurrentFood(), hero.CurrentWater()),
      std::tuple(200, 100, 50, 100, 100));
}

// ---------------------------------------------------------------- carrying

TEST_F(Economy, WhatIsHeldWeighsOnce) {
  auto& stone = game.Make<JunkItem>("Stone");
  stone.weight = 2;
  stone.maxStack = 10;
  auto& sword = game.Make<ShieldItem>("Sword");
  sword.weight = 5;
  GameInstance::AddItems({&stone, &sword});
  hero.SetStats({.weightLimit = 30, .slotLimit = 4.9f});
  game.instance.baseSlotLimit = 10;
  hero.NonEquipItems().Add(CharacterItem::Create(stone, 1, 3));
  hero.NonEquipItems().Add(CharacterItem::CreateEmptySlot());
  EXPECT_EQ(CharacterDataCacheManager::GetCaches(hero).totalItemWeight, 6);

  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = CharacterItem::Create(sword);
  hands->leftHand = CharacterItem::Create(sword);
  hero.SetEquipWeapons(hands);
  const CharacterDataCache& totals = CharacterDataCacheManager::GetCaches(hero);
  EXPECT_EQ(totals.totalItemWeight, 16);
  EXPECT_EQ(totals.limitItemWeight, 30);
  EXPECT_EQ(totals.totalItemSlot, 1);
  EXPECT_EQ(totals.limitItemSlot, 14);
}

// ---------------------------------------------------------------- rewards

TEST_F(Economy, KillsAndSharesAreScaledInSinglePrecision) {
  auto& skill = game.Make<GuildSkill>("Plunder");
  skill.increaseExpGainPercentage.baseAmount = skill.increaseGoldGainPercentage.baseAmount = 10;
  skill.increaseShareExpGainPercentage.baseAmount = skill.increaseShareGoldGainPercentage.baseAmount = 50;
  GameInstance::AddGuildSkills({&skill});
  GuildData guild;
  guild.SetSkillLevel(skill.DataId(), 1);
  auto& guilds = engine::CreateObject("Guilds").AddComponent<DefaultServerGuildHandlers>();
  guilds.SetGuild(7, guild);
  GameInstance::ServerGuildHandlers() = Ref<IServerGuildHandlers>(&guilds);
  const struct {
    float rate;
    int32_t guildId;
    RewardGivenType type;
    int32_t given;
  } cases[] = {{0.5f, 0, RewardGivenType::KillMonster, 75}, {0.5f, 7, RewardGivenType::KillMonster, 83},
               {0.5f, 7, RewardGivenType::PartyShare, 113}, {0.2f, 0, RewardGivenType::KillMonster, 61},
               {0.5f, 7, RewardGivenType::Quest, 100},      {0.5f, 7, RewardGivenType::Harvestable, 100},
               {-2, 7, RewardGivenType::KillMonster, 0}};
  for (const auto& each : cases) {
    hero.SetStats({.goldRate = each.rate, .expRate = each.rate});
    hero.SetGuildId(each.guildId);
    hero.SetGold(0);
    int32_t exp = 0, gold = 0;
    rule.RewardExp(hero, {.exp = 100}, 0.5f, each.type, exp);
    rule.RewardCurrencies(hero, {.gold = 100}, 0.5f, each.type, gold);
    EXPECT_EQ(exp, each.given);
    EXPECT_EQ(gold, each.given);
    EXPECT_EQ(hero.Gold(), each.given);
  }
}

TEST_F(Economy, ARewardMayCrossSeveralLevels) {
  game.instance.expTree = {100, 200, 300};
  int32_t exp = 0;
  EXPECT_FALSE(rule.RewardExp(hero, {.exp = 99}, 1, RewardGivenType::Quest, exp));
  EXPECT_TRUE(rule.RewardExp(hero, {.exp = 251}, 1, RewardGivenType::Quest, exp));
  EXPECT_EQ(std::tuple(hero.Level(), hero.Exp(), hero.StatPoint(), hero.SkillPoint()), std::tuple(3, 50, 10, 2));

  EXPECT_TRUE(rule.RewardExp(hero, {.exp = INT32_MAX}, 1, RewardGivenType::Quest, exp));
  EXPECT_EQ(std::tuple(hero.Level(), hero.Exp(), hero.StatPoint()), std::tuple(4, 0, 15)) << "the highest level";
  EXPECT_FALSE(rule.RewardExp(hero, {.exp = 10}, 1, RewardGivenType::Quest, exp));
  EXPECT_EQ(std::tuple(exp, hero.Exp()), std::tuple(10, 0));
}

TEST_F(Economy, PointsEndBeforeTheirLevel) {
  rule.increaseStatPointsUntilReachedLevel = 10;
  int32_t exp = 0;
  for (int level = 2; level <= 10; ++level) {
    rule.RewardExp(hero, {.exp = 100}, 1, RewardGivenType::Quest, exp);
    ASSERT_EQ(hero.Level(), level);
    EXPECT_EQ(hero.StatPoint(), 5 * (std::min(level, 8) - 1));
    EXPECT_EQ(hero.SkillPoint(), level - 1);
  }
}

TEST_F(Economy, ANewLevelHealsTheLivingWhereTheRuleSaysSo) {
  rule.recoverHpWhenLevelUp = true;
  int32_t exp = 0;
  for (const auto& [before, after] : {std::pair{50, 200}, std::pair{0, 0}}) {
    hero.SetCurrentHp(before);
    hero.SetCurrentMp(1);
    EXPECT_TRUE(rule.RewardExp(hero, {.exp = 100}, 1, RewardGivenType::Quest, exp));
    EXPECT_EQ(std::pair(hero.CurrentHp(), hero.CurrentMp()), std::pair(after, 1));
  }
  hero.SetCurrentHp(1);
  for (const bool isFood : {true, false}) {
    rule.recoverFoodWhenLevelUp = isFood;
    rule.recoverWaterWhenLevelUp = !isFood;
    hero.SetCurrentFood(1);
    hero.SetCurrentWater(1);
    EXPECT_TRUE(rule.RewardExp(hero, {.exp = 100}, 1, RewardGivenType::Quest, exp));
    EXPECT_EQ(std::pair(hero.CurrentFood(), hero.CurrentWater()), isFood ? std::pair(100, 1) : std::pair(1, 100));
  }
}

TEST_F(Economy, OfAllSummonsOnlyPetsFromItemsLearn) {
  int32_t exp = 0, gold = 0;
  BaseMonsterCharacterEntity& conjured = MakePet(SummonType::Skill);
  EXPECT_FALSE(rule.RewardExp(conjured, {.exp = 150}, 1, RewardGivenType::KillMonster, exp));
  EXPECT_EQ(std::pair(conjured.Level(), exp), std::pair(int16_t{1}, 0));
  BaseMonsterCharacterEntity& pet = MakePet(SummonType::PetItem);
  EXPECT_TRUE(rule.RewardExp(pet, {.exp = 150}, 2, RewardGivenType::KillMonster, exp));
  EXPECT_EQ(std::tuple(pet.Level(), pet.Exp(), exp), std::tuple(2, 50, 150)) << "no rates";
  rule.RewardCurrencies(pet, {.gold = 10}, 1, RewardGivenType::KillMonster, gold);
  EXPECT_EQ(gold, 0);
}

TEST_F(Economy, CurrenciesFollowOnlyTheMultiplier) {
  auto& token = game.Make<Currency>("Token");
  GameInstance::AddCurrencies({&token});
  hero.SetStats({.goldRate = 9});
  auto& quest = game.Make<Quest>("Quest");
  quest.rewardExp = 5;
  quest.rewardGold = 10;
  quest.rewardCurrencies = {{&token, 3}, {nullptr, 3}};
  const Reward reward = rule.MakeQuestReward(quest);
  EXPECT_EQ(reward.exp, 5);
  int32_t gold = 0;
  rule.RewardCurrencies(hero, reward, 1.5f, RewardGivenType::Quest, gold);
  EXPECT_EQ(gold, 10);
  int told = 0;
  hero.onCurrenciesOperation.Add(nullptr, [&](engine::ListOperation, int) { ++told; });
  rule.RewardCurrencies(hero, reward, 1, RewardGivenType::Quest, gold);
  ASSERT_EQ(hero.Currencies().Count(), 1);
  EXPECT_EQ(std::pair(hero.Currencies()[0]->amount, told), std::pair(8, 1));
}

// ---------------------------------------------------------------- prices

TEST_F(Economy, NoAmountMakesBuyingAGift) {
  auto& token = game.Make<Currency>("Token");
  GameInstance::AddCurrencies({&token});
  hero.Currencies().Add(CharacterCurrency::Create(token, 9));
  NpcSellItem offer;
  const struct {
    int32_t price;
    int16_t amount;
    int32_t gold;
    bool isEnough;
  } cases[] = {{100, 3, 300, true},
               {100, 3, 299, false},
               {70000, 32767, 1000, false},
               {100, 0, 300, false},
               {100, -3, 300, false}};
  for (const auto& each : cases) {
    offer.sellPrice = each.price;
    hero.SetGold(each.gold);
    EXPECT_EQ(rule.CurrenciesEnoughToBuyItem(hero, offer, each.amount), each.isEnough) << each.amount;
    rule.DecreaseCurrenciesWhenBuyItem(hero, offer, each.amount);
    EXPECT_LE(hero.Gold(), each.gold);
  }
  offer.sellPrice = 0;
  offer.sellPrices = {{&token, 2}, {&token, 1}};
  EXPECT_TRUE(rule.CurrenciesEnoughToBuyItem(hero, offer, 3));
  EXPECT_FALSE(rule.CurrenciesEnoughToBuyItem(hero, offer, 4)) << "two lines of one currency are one price";
  rule.DecreaseCurrenciesWhenBuyItem(hero, offer, 3);
  EXPECT_EQ(hero.Currencies()[0]->amount, 0);
}

TEST_F(Economy, SellingStopsAtTheMostGold) {
  auto& gem = game.Make<JunkItem>("Gem");
  gem.sellPrice = 100;
  hero.SetGold(5);
  rule.IncreaseCurrenciesWhenSellItem(hero, gem, 3);
  rule.IncreaseCurrenciesWhenSellItem(hero, gem, -3);
  EXPECT_EQ(hero.Gold(), 305);
  gem.sellPrice = 1000000;
  rule.IncreaseCurrenciesWhenSellItem(hero, gem, 30000);
  EXPECT_EQ(hero.Gold(), INT32_MAX);
}

}  // namespace
