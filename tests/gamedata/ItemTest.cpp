#include "gamedata/Item.h"

#include "character/CharacterDataCache.h"
#include "character/CharacterSummon.h"
#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "engine/sound/AudioClip.h"
#include "gamedata/Attributes.h"
#include "gamedata/CashShop.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/ItemExtension.h"
#include "gamedata/ItemRefine.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
#include "gamedata/UsableItems.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

TEST(Items, RarityColoursTheTitle) {
  TestGame game;
  auto& sword = game.Make<WeaponItem>("Sword");
  sword.defaultTitle = "Sword";
  EXPECT_EQ(sword.Title(), "Sword");
  EXPECT_EQ(sword.RarityTitle(), "Normal");
  EXPECT_EQ(sword.MaxLevel(), 1);

  auto& rare = game.Make<ItemRefine>("Rare");
  rare.defaultTitle = "Rare";
  rare.titleColor = {1, 0.5f, -3, 0};
  sword.itemRefine = &rare;
  EXPECT_EQ(sword.Title(), "Sword");
  EXPECT_EQ(sword.RarityTitle(), "<color=#FF8000>Rare</color>");
  EXPECT_EQ(sword.MaxLevel(), 1);
  rare.titleColor.a = 0.1f;
  rare.levels.resize(9);
  EXPECT_EQ(sword.Title(), "<color=#FF8000>Sword</color>");
  EXPECT_EQ(sword.MaxLevel(), 9);
}

// A stack has only one level and one set of sockets, so items with a state of their own can't stack.
TEST(Items, WhatHasAStateOfItsOwnNeverStacks) {
  TestGame game;
  auto& potion = game.Make<PotionItem>("Potion");
  auto& pet = game.Make<PetItem>("Pet");
  potion.maxStack = pet.maxStack = 5;
  EXPECT_FALSE(potion.Validate());
  EXPECT_EQ(potion.maxStack, 5);
  EXPECT_TRUE(pet.Validate());
  EXPECT_EQ(pet.maxStack, 1);

  auto& bang = game.Make<engine::AudioClip>("Bang");
  auto& gun = game.Make<WeaponItem>("Gun");
  gun.maxStack = 5;
  gun.launchClip = gun.reloadClip = &bang;
  gun.reloadClips = {&bang};
  EXPECT_TRUE(gun.Validate());
  EXPECT_EQ(gun.maxStack, 1) << "also when old clips were moved";
  EXPECT_EQ(gun.LaunchClip(), &bang);
  EXPECT_EQ(gun.reloadClips.size(), 1u);
  EXPECT_EQ(gun.EmptyClip(), nullptr);
  EXPECT_FALSE(gun.Validate());
}

TEST(Items, RegisterWhatTheyReferTo) {
  TestGame game;
  auto& burn = game.Make<StatusEffect>("Burn");
  auto& arrow = game.Make<AmmoType>("Arrow");
  auto& bows = game.Make<WeaponType>("Bows");
  bows.requireAmmoType = &arrow;
  auto& fire = game.Make<DamageElement>("Fire");
  auto& strength = game.Make<Attribute>("Strength");
  auto& hunter = game.Make<EquipmentSet>("Hunter");
  hunter.effects.resize(1);
  hunter.effects[0].attributes = {{&strength, 1}};
  auto& bow = game.Make<WeaponItem>("Bow");
  bow.weaponType = &bows;
  bow.damageAmount.damageElement = &fire;
  bow.equipmentSet = &hunter;
  bow.enemyStatusEffectsWhenAttacking = {{&burn, {}, {}}};
  GameInstance::AddItems({&bow});
  EXPECT_TRUE(GameInstance::WeaponTypes().Has(bows.DataId()));
  EXPECT_TRUE(GameInstance::AmmoTypes().Has(arrow.DataId()));
  EXPECT_TRUE(GameInstance::DamageElements().Has(fire.DataId()));
  EXPECT_TRUE(GameInstance::StatusEffects().Has(burn.DataId()));
  EXPECT_TRUE(GameInstance::Attributes().Has(strength.DataId()));
}

TEST(Items, EachShopEntryIsAnOfferOfItsOwn) {
  TestGame game;
  auto& elixir = game.Make<PotionItem>("Elixir");
  elixir.cashShopItemGeneratingList = {{.amount = 1, .sellPriceCash = 3}, {.amount = 5, .sellPriceCash = 12}};
  elixir.GenerateCashShopItems();
  elixir.GenerateCashShopItems();
  EXPECT_EQ(GameInstance::CashShopItems().Count(), 2u);
  EXPECT_TRUE(GameInstance::CashShopItems().Has(BaseGameData::MakeDataId("<CASHSHOPITEM_Elixir_1>")));
}

TEST(Equipment, GoesToTheUpperCasePositionOfItsType) {
  TestGame game;
  auto& helmets = game.Make<ArmorType>("helm");
  auto& helmet = game.Make<ArmorItem>("Helmet");
  EXPECT_EQ(ItemExtension::GetEquipPosition(&helmet), "");
  helmet.armorType = &helmets;
  EXPECT_EQ(ItemExtension::GetEquipPosition(&helmet), "HELM");
  helmets.equipPosition = "Head";
  EXPECT_EQ(ItemExtension::GetEquipPosition(&helmet), "HEAD");
}

// ---------------------------------------------------------------- the all-in-one item

TEST(LegacyItem, IsWhatItsTypeSays) {
  TestGame game;
  auto& item = game.Make<Item>("Thing");
  game.instance.defaultArmorType = &game.Make<ArmorType>("Any").GenerateDefaultArmorType();
  struct {
    LegacyItemType legacyType;
    ItemType type;
    std::string title;
  } const cases[] = {
      {LegacyItemType::Junk, ItemType::Junk, LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_JUNK)},
      {LegacyItemType::Armor, ItemType::Armor, "Unknow Armor"},
      {LegacyItemType::SkillReset, ItemType::Potion, LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_POTION)},
      {LegacyItemType::Skill, ItemType::Skill, LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_SKILL)},
      {static_cast<LegacyItemType>(15), ItemType::Junk, LanguageManager::GetUnknowTitle()},
  };
  for (const auto& [legacyType, type, title] : cases) {
    item.itemType = legacyType;
    EXPECT_EQ(item.ItemType(), type);
    EXPECT_EQ(item.TypeTitle(), title);
  }
  EXPECT_EQ(item.ArmorType(), game.instance.defaultArmorType);
}

TEST(LegacyItem, TeachesAndMakesForget) {
  TestGame game;
  auto& strength = game.Make<Attribute>("Strength");
  auto& jump = game.Make<Skill>("Jump");
  strength.maxAmount = jump.maxLevel = 3;
  auto& acrobat = game.Make<PlayerCharacter>("Acrobat");
  acrobat.skillLevels = {{&jump, 0}};
  auto& book = game.Make<Item>("Book");
  book.maxStack = 10;
  book.attributeAmount = {&strength, 2};
  book.skillLevel = {&jump, 2};
  GameInstance::AddAttributes({&strength});
  GameInstance::AddCharacters({&acrobat});
  GameInstance::AddItems({&book});
  auto& hero = game.Spawn<BasePlayerCharacterEntity>("Hero");
  hero.SetDataId(acrobat.DataId());
  hero.SetCurrentHp(1);
  hero.NonEquipItems().Add(CharacterItem::Create(book, 1, 10));
  const struct {
    LegacyItemType type;
    float strength, jump, statPoints, skillPoints;
    int left;
  } cases[] = {
      {LegacyItemType::AttributeIncrease, 2, 0, 0, 0, 9}, {LegacyItemType::AttributeIncrease, 2, 0, 0, 0, 9},
      {LegacyItemType::SkillLearn, 2, 2, 0, 0, 8},        {LegacyItemType::SkillLearn, 2, 2, 0, 0, 8},
      {LegacyItemType::AttributeReset, 0, 2, 2, 0, 7},    {LegacyItemType::SkillReset, 0, 0, 2, 2, 6},
  };
  for (const auto& each : cases) {
    book.itemType = each.type;
    book.UseItem(hero, 0, hero.NonEquipItems()[0]);
    const CharacterDataCache& totals = CharacterDataCacheManager::GetCaches(hero);
    EXPECT_EQ(std::pair(totals.attributes.Get(&strength), static_cast<float>(totals.skills.Get(&jump))),
              std::pair(each.strength, each.jump));
    EXPECT_EQ(std::pair(hero.StatPoint(), hero.SkillPoint()), std::pair(each.statPoints, each.skillPoints));
    EXPECT_EQ(hero.NonEquipItems()[0]->amount, each.left) << "what can't be learned costs nothing";
  }
}

class Drinker : public Described<Drinker, BasePlayerCharacterEntity> {
 public:
  std::vector<int16_t> drunk;  // levels of the potions
  void ApplyBuff(int32_t, BuffType type, int16_t level, const EntityInfo&) override {
    if (type == BuffType::PotionBuff) drunk.push_back(level);
  }
};

TEST(LegacyItem, APotionIsDrunkOnce) {
  TestGame game;
  auto& potion = game.Make<Item>("Potion");
  potion.itemType = LegacyItemType::Potion;
  potion.maxStack = 10;
  GameInstance::AddItems({&potion});
  auto& hero = engine::CreateObject("Hero").AddComponent<Drinker>();
  hero.SetCurrentHp(1);
  hero.NonEquipItems().Add(CharacterItem::Create(potion, 0));
  hero.NonEquipItems().Add(CharacterItem::Create(potion, 3));
  for (const int16_t index : {0, 1, 1}) {
    if (!hero.NonEquipItems().HasIndex(index)) continue;
    const CharacterItemPtr drinking = hero.NonEquipItems()[index];
    potion.UseItem(hero, index, drinking);
  }
  EXPECT_EQ(hero.drunk, std::vector<int16_t>{3}) << "one of level 0 can't be used";
  EXPECT_EQ(hero.NonEquipItems().Count(), 1);
}

TEST(LegacyItem, ANewPetTakesTheOldOnesPlace) {
  TestGame game;
  auto& wolf = game.Make<Item>("Wolf");
  wolf.itemType = LegacyItemType::Pet;
  GameInstance::AddItems({&wolf});
  auto& hero = game.Spawn<BasePlayerCharacterEntity>("Hero");
  hero.SetCurrentHp(1);
  hero.NonEquipItems().Add(CharacterItem::Create(wolf));
  const CharacterSummonPtr spirit = CharacterSummon::Create(SummonType::Skill, 1);
  hero.Summons().Assign(
      {CharacterSummon::Create(SummonType::PetItem, 2), spirit, CharacterSummon::Create(SummonType::PetItem, 3)});
  wolf.UseItem(hero, 0, hero.NonEquipItems()[0]);
  ASSERT_EQ(hero.Summons().Count(), 2);
  EXPECT_EQ(hero.Summons()[0], spirit);
  EXPECT_EQ(hero.Summons()[1]->dataId, wolf.DataId());
}
