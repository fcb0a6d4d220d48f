#include "gamedata/Skill.h"

#include "core/localisation/UITextKeys.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/SimpleResurrectionSkill.h"
#include "gamedata/StatusEffect.h"
#include "tests/character/Fighter.h"
#include "tests/kit/ItemLists.h"

using namespace Kalvora;

namespace {

class Skills : public testing::Test {
 protected:
  Skills() { hero.Skills().Add(CharacterSkill::Create(skill)); }
  template <class T>
  T& MakeItem(const char* name) {
    auto& item = game.Make<T>(name);
    GameInstance::AddItems({&item});
    return item;
  }
  void Hold(const BaseItem* right, const BaseItem* left) {
    auto hands = std::make_shared<EquipWeapons>();
    if (right) hands->rightHand = CharacterItem::Create(*right);
    if (left) hands->leftHand = CharacterItem::Create(*left);
    hero.SetEquipWeapons(hands);
  }
  Fighter& MakeOther(const char* name, const Vector3& position) {
    Fighter& other = MakeFighter(game, name, {.hp = 500});
    other.transform->SetPosition(position);
    other.gameObject->layer = game.instance.characterLayer;
    other.gameObject->AddComponent<engine::SphereCollider>();
    return other;
  }
  template <class SkillKind>
  UITextKeys ErrorOf(const SkillKind& used, uint32_t target = 0) {
    UITextKeys reason = UITextKeys::NONE;
    canUse = used.CanUse(hero, 1, false, target, reason);
    return reason;
  }
  SkillUse Use(uint32_t target = 0, int16_t level = 1) {
    return {
        .user = hero, .level = level, .weapon = {}, .damageAmounts = {}, .targetObjectId = target, .aimPosition = {}};
  }
  std::vector<int32_t> Buffs(const BaseCharacterEntity& character) {
    std::vector<int32_t> ids;
    for (const CharacterBuffPtr& buff : character.Buffs()) ids.push_back(buff->dataId);
    return ids;
  }
  Skill& MakeSkill() {
    auto& made = game.Make<Skill>("Skill");
    GameInstance::AddSkills({&made});
    return made;
  }

  TestGame game;
  Fighter& hero = MakeFighter(game, "Hero", {.hp = 100, .mp = 100, .stamina = 100});
  Skill& skill = MakeSkill();
  bool canUse = false;
};

// A class whose skills the test sets.
class Scholar : public engine::Described<Scholar, PlayerCharacter> {
 public:
  SkillMap knows;
  const SkillMap& CacheSkillLevels() const override { return knows; }
};

}  // namespace

TEST_F(Skills, AreLearnedStepByStep) {
  auto& wisdom = game.Make<Attribute>("Wisdom");
  auto& basics = game.Make<Skill>("Basics");
  GameInstance::AddAttributes({&wisdom});
  GameInstance::AddSkills({&basics});
  UITextKeys reason = UITextKeys::NONE;
  EXPECT_FALSE(skill.CanLevelUp(hero, 0, reason)) << "it is not a skill of that class";
  EXPECT_EQ(reason, UITextKeys::NONE);

  auto& scholar = game.Make<Scholar>("Scholar");
  scholar.knows = {{&skill, int16_t{0}}};
  GameInstance::AddCharacters({&scholar});
  hero.SetDataId(scholar.DataId());
  skill.maxLevel = 3;
  skill.requirement = {.characterLevel = {.baseAmount = 5, .amountIncreaseEachLevel = 10},
                       .attributeAmounts = {{&wisdom, 2}, {&wisdom, 1}},
                       .skillLevels = {{&basics, 2}}};
  const auto tell = [&](int16_t level, bool checkPoint = true) {
    return skill.CanLevelUp(hero, level, reason, checkPoint) ? UITextKeys::NONE : reason;
  };
  EXPECT_EQ(tell(0), UITextKeys::UI_ERROR_NOT_ENOUGH_LEVEL);
  hero.SetLevel(5);
  EXPECT_EQ(tell(0), UITextKeys::UI_ERROR_NOT_ENOUGH_SKILL_POINT);
  EXPECT_EQ(tell(0, false), UITextKeys::UI_ERROR_NOT_ENOUGH_SKILL_LEVELS);
  hero.SetSkillPoint(1);
  hero.Skills().Add(CharacterSkill::Create(basics, 2));
  EXPECT_EQ(tell(0), UITextKeys::UI_ERROR_NOT_ENOUGH_ATTRIBUTE_AMOUNTS);
  hero.Attributes().Add(CharacterAttribute::Create(wisdom, 3));
  EXPECT_EQ(tell(0), UITextKeys::NONE);
  EXPECT_EQ(tell(1), UITextKeys::UI_ERROR_NOT_ENOUGH_LEVEL);
  hero.SetLevel(90);
  EXPECT_EQ(tell(3), UITextKeys::UI_ERROR_SKILL_REACHED_MAX_LEVEL);
  skill.maxLevel = 0;
  EXPECT_EQ(tell(3), UITextKeys::NONE);
}

TEST_F(Skills, AskForTheirPrice) {
  EXPECT_EQ(ErrorOf(skill), UITextKeys::NONE);
  skill.consumeMp.baseAmount = 30;
  skill.consumeHpRate.baseAmount = 0.5f;  // taken, but needn't be there
  hero.SetCurrentHp(1);
  hero.SetCurrentMp(29);
  hero.SetCurrentStamina(0);
  EXPECT_EQ(ErrorOf(skill), UITextKeys::UI_ERROR_NOT_ENOUGH_MP);
  hero.SetCurrentMp(30);
  skill.consumeStamina.baseAmount = 4;
  EXPECT_EQ(ErrorOf(skill), UITextKeys::UI_ERROR_NOT_ENOUGH_STAMINA);
  hero.SetCurrentStamina(5);
  skill.consumeHp.baseAmount = 2;
  EXPECT_EQ(ErrorOf(skill), UITextKeys::UI_ERROR_NOT_ENOUGH_HP);
  hero.SetCurrentHp(60);
  EXPECT_EQ(ErrorOf(skill), UITextKeys::NONE);
  hero.SkillUsages().Add(CharacterSkillUsage::Create(SkillUsageType::Skill, skill.DataId()));
  hero.SkillUsages()[0]->Use(hero, 1);
  EXPECT_EQ(std::tuple(hero.CurrentHp(), hero.CurrentMp(), hero.CurrentStamina()), std::tuple(8, 0, 1));

  skill.consumeHp = skill.consumeMp = skill.consumeStamina = {};
  hero.SkillUsages()[0]->coolDownRemainsDuration = 0.1f;
  EXPECT_EQ(ErrorOf(skill), UITextKeys::UI_ERROR_SKILL_IS_COOLING_DOWN);
  hero.SkillUsages()[0]->coolDownRemainsDuration = 0;
  EXPECT_EQ(ErrorOf(skill), UITextKeys::NONE);
  skill.skillType = SkillType::Passive;
  EXPECT_EQ(ErrorOf(skill), UITextKeys::NONE);
  EXPECT_FALSE(canUse);
  skill.skillType = SkillType::Active;
  hero.Skills().Clear();
  EXPECT_EQ(ErrorOf(skill), UITextKeys::UI_ERROR_SKILL_IS_NOT_LEARNED);
}

TEST_F(Skills, AskForTheRightEquipment) {
  auto &swords = game.Make<WeaponType>("Swords"), &bows = game.Make<WeaponType>("Bows");
  auto &sword = MakeItem<WeaponItem>("Sword"), &bow = MakeItem<WeaponItem>("Bow"), &fist = MakeItem<WeaponItem>("Fist");
  auto& shield = MakeItem<ShieldItem>("Shield");
  sword.weaponType = fist.weaponType = &swords;
  bow.weaponType = &bows;
  game.instance.defaultWeaponItem = &bow;
  skill.availableWeapons = {&swords, nullptr, &swords};
  const struct {
    BaseItem *right, *left;
    bool isAllowed;
  } cases[] = {{&sword, nullptr, true}, {&bow, &sword, true},   {nullptr, &sword, true},
               {&bow, nullptr, false},  {nullptr, &bow, false}, {nullptr, nullptr, false}};
  for (const auto& [right, left, isAllowed] : cases) {
    Hold(right, left);
    const UITextKeys refusal = UITextKeys::UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_WEAPON;
    EXPECT_EQ(ErrorOf(skill), isAllowed ? UITextKeys::NONE : refusal)
        << (right ? right->Id() : "") << (left ? left->Id() : "");
  }
  game.instance.defaultWeaponItem = &fist;
  EXPECT_EQ(ErrorOf(skill), UITextKeys::NONE) << "bare hands count as the game's own weapon";
  EXPECT_EQ(skill.AvailableWeaponsText(), swords.Title());

  skill.requireShield = true;
  Hold(&sword, nullptr);
  EXPECT_EQ(ErrorOf(skill), UITextKeys::UI_ERROR_CANNOT_USE_SKILL_WITHOUT_SHIELD);
  Hold(&sword, &shield);
  EXPECT_EQ(ErrorOf(skill), UITextKeys::NONE);
}

TEST_F(Skills, AskForArmourOfAKind) {
  auto& robe = MakeItem<ArmorItem>("Robe");
  robe.armorType = &game.Make<ArmorType>("Robes");
  skill.availableArmors = {robe.armorType};
  EXPECT_EQ(ErrorOf(skill), UITextKeys::UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_ARMOR);
  hero.EquipItems().Add(CharacterItem::Create(robe));
  EXPECT_EQ(ErrorOf(skill), UITextKeys::NONE);
}

TEST_F(Skills, TakeTheFirstItemsTheUserCanPay) {
  auto &herb = MakeItem<JunkItem>("Herb"), &root = MakeItem<JunkItem>("Root");
  auto& arrows = game.Make<AmmoType>("Arrows");
  auto& arrow = MakeItem<AmmoItem>("Arrow");
  auto& fire = game.Make<DamageElement>("Fire");
  arrow.ammoType = &arrows;
  arrow.maxStack = 10;
  arrow.increaseDamages = {{&fire, {{3, 4}, {}}}};
  skill.requireItems = {{&herb, 2}, {&root, 1}};
  skill.requireAmmoType = RequireAmmoType::BasedOnSkill;
  skill.requireAmmos = {{&arrows, 2}};
  skill.skillBuffType = Skill::SkillBuffType::BuffToUser;
  skill.buff.duration.baseAmount = 5;

  EXPECT_EQ(ErrorOf(skill), UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
  hero.NonEquipItems().Add(CharacterItem::Create(herb));
  hero.NonEquipItems().Add(CharacterItem::Create(root));
  EXPECT_EQ(ErrorOf(skill), UITextKeys::UI_ERROR_NO_AMMO);
  SkillUse use = Use();
  skill.ApplySkill(use);
  EXPECT_TRUE(hero.Buffs().Empty());
  EXPECT_EQ(hero.NonEquipItems().Count(), 2) << "nothing is taken for nothing";

  hero.NonEquipItems().Add(CharacterItem::Create(arrow, 1, 2));
  EXPECT_EQ(ErrorOf(skill), UITextKeys::NONE);
  skill.ApplySkill(use);
  EXPECT_EQ(Buffs(hero), std::vector{skill.DataId()});
  ASSERT_EQ(hero.NonEquipItems().Count(), 1);
  EXPECT_EQ(hero.NonEquipItems()[0]->GetItem(), &herb);
  EXPECT_EQ(use.damageAmounts.Get(&fire), (MinMaxFloat{3, 4}));
}

TEST_F(Skills, MakeThings) {
  auto &wood = MakeItem<JunkItem>("Wood"), &arrow = MakeItem<JunkItem>("Arrow");
  arrow.maxStack = 10;
  skill.skillType = SkillType::CraftItem;
  skill.itemCraft = {.craftingItem = &arrow, .amount = 10, .craftRequirements = {{&wood, 1}}};
  EXPECT_EQ(ErrorOf(skill), UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
  hero.NonEquipItems().Add(CharacterItem::Create(wood));
  EXPECT_EQ(ErrorOf(skill), UITextKeys::NONE);
  SkillUse use = Use();
  for (int i = 0; i < 2; ++i) skill.ApplySkill(use);
  EXPECT_EQ(Show(hero.NonEquipItems()), "Arrow*10");
}

TEST_F(Skills, AddUpTheirDamage) {
  auto &fire = game.Make<DamageElement>("Fire"), &ice = game.Make<DamageElement>("Ice");
  auto& strength = game.Make<Attribute>("Strength");
  GameInstance::AddAttributes({&strength});
  hero.Attributes().Add(CharacterAttribute::Create(strength, 10));
  auto& sword = MakeItem<WeaponItem>("Sword");
  sword.weaponType = &game.Make<WeaponType>("Swords");
  sword.damageAmount = {&ice, {{10, 20}, {}}};
  Hold(&sword, nullptr);

  skill.damageAmount = {&fire, {{1, 2}, {1, 1}}};
  skill.effectivenessAttributes = {{&strength, 0.5f}};
  skill.weaponDamageInflictions = {{&fire, {0.5f, 0}}};
  skill.additionalDamageAmounts = {{&ice, {{1, 1}, {}}}};
  EXPECT_TRUE(skill.GetAttackDamages(hero, 1, false).Empty()) << "it doesn't attack";
  skill.skillAttackType = Skill::SkillAttackType::Normal;
  // 2 to 3 of its own at level 2, 5 for strength, and half of the sword's damage.
  EXPECT_EQ(skill.GetAttackDamages(hero, 2, false), (DamageMap{{&fire, {12, 18}}, {&ice, {1, 1}}}));
  skill.skillAttackType = Skill::SkillAttackType::BasedOnWeapon;
  EXPECT_EQ(skill.GetAttackDamages(hero, 2, false), (DamageMap{{&ice, {11, 21}}, {&fire, {5, 10}}}));

  auto& rage = game.Make<StatusEffect>("Rage");
  rage.buff.increaseDamages = {{&fire, {{100, 100}, {}}}};
  GameInstance::AddStatusEffects({&rage});
  hero.Buffs().Add(CharacterBuff::Create(BuffType::StatusEffect, rage.DataId(), 1));
  EXPECT_EQ(skill.GetAttackDamages(hero, 2, false).Get(&fire), (MinMaxFloat{5, 10}));
  skill.increaseDamageAmountsWithBuffs = true;
  EXPECT_EQ(skill.GetAttackDamages(hero, 2, false).Get(&fire), (MinMaxFloat{105, 110}));
}

TEST_F(Skills, ReachAsFarAsTheirDamageOrTheirBlessing) {
  skill.buffDistance.baseAmount = 7;
  skill.damageInfo = {};
  skill.damageInfo.damageType = DamageType::Throwable;
  skill.damageInfo.throwForce = 30;
  EXPECT_EQ(skill.GetCastDistance(hero, 1, false), 7);
  EXPECT_EQ(skill.GetCastFov(hero, 1, false), 360);
  skill.skillAttackType = Skill::SkillAttackType::Normal;
  EXPECT_EQ(skill.GetCastDistance(hero, 1, false), 15);
  EXPECT_EQ(skill.GetCastFov(hero, 1, false), 10);
}

TEST_F(Skills, BlessWhomTheyAreMeantFor) {
  skill.buffDistance.baseAmount = 5;
  skill.buff.duration.baseAmount = 5;
  skill.skillBuffType = Skill::SkillBuffType::BuffToTarget;
  Fighter &near = MakeOther("Near", {6, 0, 0}), &far = MakeOther("Far", {7, 0, 0});
  EXPECT_EQ(ErrorOf(skill, 99), UITextKeys::NONE) << "without a target it is for its user";
  EXPECT_TRUE(canUse);
  EXPECT_EQ(ErrorOf(skill, near.ObjectId()), UITextKeys::NONE);
  EXPECT_EQ(ErrorOf(skill, far.ObjectId()), UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);

  skill.ApplySkillImplement(Use(near.ObjectId()));
  EXPECT_EQ(Buffs(near), std::vector{skill.DataId()});
  near.Buffs().Clear();
  near.SetCurrentHp(0);
  skill.ApplySkillImplement(Use(near.ObjectId()));
  EXPECT_TRUE(near.Buffs().Empty());
  EXPECT_TRUE(hero.Buffs().Empty());
  skill.ApplySkillImplement(Use(99));
  EXPECT_EQ(Buffs(hero), std::vector{skill.DataId()});

  skill.skillBuffType = Skill::SkillBuffType::Toggle;
  skill.ApplySkillImplement(Use());
  EXPECT_TRUE(hero.Buffs().Empty());
  skill.ApplySkillImplement(Use());
  EXPECT_EQ(hero.Buffs().Count(), 1);

  // Without a map nobody is an ally.
  near.SetCurrentHp(1);
  skill.buffDistance.baseAmount = 6;
  skill.skillBuffType = Skill::SkillBuffType::BuffToNearbyAllies;
  skill.ApplySkillImplement(Use());
  EXPECT_TRUE(near.Buffs().Empty());
  skill.skillBuffType = Skill::SkillBuffType::BuffToNearbyCharacters;
  skill.ApplySkillImplement(Use());
  EXPECT_EQ(near.Buffs().Count(), 1);
  EXPECT_TRUE(far.Buffs().Empty());
}

TEST_F(Skills, TheOldestSummonsMakeRoom) {
  skill.summon = {.monsterEntity = {}, .duration = {}, .amountEachTime = {2}, .maxStack = {3}, .level = {}};
  const CharacterSummonPtr pet = CharacterSummon::Create(SummonType::PetItem, skill.DataId());  // has the same data id
  hero.Summons().Add(pet);
  skill.ApplySkillImplement(Use());
  ASSERT_EQ(hero.Summons().Count(), 3);
  const CharacterSummonPtr second = hero.Summons()[2];
  skill.ApplySkillImplement(Use());
  ASSERT_EQ(hero.Summons().Count(), 4);
  EXPECT_EQ(hero.Summons()[0], pet);
  EXPECT_EQ(hero.Summons()[1], second);
}

TEST_F(Skills, TheDeadRiseWithAShareOfTheirStrength) {
  auto& rise = game.Make<SimpleResurrectionSkill>("Rise");
  rise.buffDistance.baseAmount = 5;
  rise.buff.duration.baseAmount = 5;
  rise.resurrectMpRate = 0;
  GameInstance::AddSkills({&rise});
  hero.Skills().Add(CharacterSkill::Create(rise));
  Fighter& fallen = MakeOther("Fallen", {3, 0, 0});
  fallen.SetCurrentMp(5);
  int told = 0;
  fallen.onRespawn.Add(nullptr, [&] { ++told; });

  EXPECT_EQ(ErrorOf(rise, 99), UITextKeys::UI_ERROR_NO_SKILL_TARGET);
  EXPECT_EQ(ErrorOf(rise, fallen.ObjectId()), UITextKeys::NONE);
  EXPECT_FALSE(canUse) << "it lives";
  fallen.SetCurrentHp(0);
  EXPECT_EQ(ErrorOf(rise, fallen.ObjectId()), UITextKeys::NONE);
  EXPECT_TRUE(canUse);

  rise.ApplySkillImplement(Use(fallen.ObjectId()));
  EXPECT_EQ(fallen.CurrentHp(), 50);
  EXPECT_EQ(fallen.CurrentMp(), 0);
  EXPECT_EQ(told, 1);
  EXPECT_EQ(Buffs(fallen), std::vector{rise.DataId()});
  rise.resurrectHpRate = 0;
  fallen.SetCurrentHp(0);
  rise.ApplySkillImplement(Use(fallen.ObjectId()));
  EXPECT_EQ(fallen.CurrentHp(), 1);

  game.instance.expTree = {100, 100};
  fallen.SetExp(50);
  const auto die = [&] {
    fallen.SetCurrentHp(0);
    fallen.ValidateRecovery({});
    fallen.SetCurrentHp(50);
    fallen.CallAllOnRespawn();
    game.Frame();
    return fallen.Exp();
  };
  EXPECT_EQ(die(), 50) << "it was woken among its foes, and pays once";
  fallen.transform->SetPosition({6, 0, 0});
  EXPECT_EQ(die(), 48);
}
