#include "tests/character/Fighter.h"

#include "character/PlayerCharacterDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/localisation/UITextKeys.h"
#include "engine/physics/Colliders3D.h"
#include "entities/DamageableHitBox.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MapInfo.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"

using namespace Kalvora;
using engine::ListOperation;
using testing::ElementsAre;

namespace {

class CharacterEntities : public testing::Test {
 protected:
  TestGame game;
  Fighter& hero = MakeFighter(game, "Hero", {.hp = 100, .mp = 50, .moveSpeed = 5});
};

}  // namespace

// ---------------------------------------------------------------- its life

namespace {

std::vector<std::string> story;

class StoryPart : public Described<StoryPart, BaseGameEntityComponent<BaseGameEntity>> {
 public:
  void EntityAwake() override { story.emplace_back("part awake"); }
  void EntityStart() override { story.emplace_back("part start"); }
  void EntityUpdate() override { story.emplace_back("part update"); }
  void EntityLateUpdate() override { story.emplace_back("part late"); }
  void EntityOnDestroy() override { story.emplace_back("part end"); }

 protected:
  void ComponentOnEnable() override { story.emplace_back("part on"); }
  void ComponentOnDisable() override { story.emplace_back("part off"); }
};
class StoryEntity : public Described<StoryEntity, BaseGameEntity> {
 public:
  bool drivesParts = true, hides = false;
  bool IsHide() const override { return hides; }

 protected:
  void EntityAwake() override { story.emplace_back("awake"); }
  void EntityStart() override { story.emplace_back("start"); }
  void EntityUpdate() override { story.emplace_back("update"); }
  void EntityOnDestroy() override { story.emplace_back("end"); }
  bool UpdateEntityComponents() const override { return drivesParts; }
};

}  // namespace

TEST(BaseGameEntity, DrivesItsPartsBeforeItself) {
  TestGame game;
  story.clear();
  GameObject& object = engine::CreateObject("Thing");
  object.SetActive(false);
  auto& part = object.AddComponent<StoryPart>();
  auto& entity = object.AddComponent<StoryEntity>();
  object.SetActive(true);
  entity.onUpdate.Add(nullptr, [] { story.emplace_back("onUpdate"); });
  Host().Spawn(entity.Identity());
  EXPECT_THAT(story, ElementsAre("part awake", "part on", "awake"));
  EXPECT_EQ(part.Entity(), &entity);

  story.clear();
  game.Frame();
  EXPECT_THAT(story, ElementsAre("part start", "start", "part update", "update", "onUpdate", "part late"));
  part.SetEnabled(false);
  part.SetEnabled(false);
  story.clear();
  game.Frame();
  EXPECT_THAT(story, ElementsAre("update", "onUpdate"));
  part.SetEnabled(true);
  entity.drivesParts = false;
  entity.hides = true;
  story.clear();
  game.Frame();
  EXPECT_THAT(story, ElementsAre("update", "onUpdate"));
  EXPECT_TRUE(entity.Identity().IsHide());
  story.clear();
  engine::Destroy(object);
  game.Frame();
  EXPECT_THAT(story, ElementsAre("part end", "end"));
}

TEST(BaseGameEntity, StandsOnTheGroundWithoutLegs) {
  TestGame game;
  auto& chest = game.Spawn<StoryEntity>("Chest");
  chest.entityTitle = "Chest";
  EXPECT_EQ(chest.Title(), "Chest");
  chest.SetTitle("Old chest");
  EXPECT_EQ(chest.Title(), "Old chest");
  EXPECT_EQ(chest.MovementState(), MovementState::IsGrounded);
  EXPECT_EQ(chest.StoppingDistance(), 0.1f);
  chest.KeyMovement({1, 0, 0}, MovementState::Forward);
  chest.Teleport({5, 0, 0}, {});
  game.Frames(2);
  EXPECT_EQ(chest.transform->Position(), Vector3());
  EXPECT_EQ(PackedDirection2D({0.707f, -0.707f}).Unpack(), Vector2(0.70f, -0.70f));
}

// ---------------------------------------------------------------- changes

TEST_F(CharacterEntities, TellOfTheirListsOnceAFrame) {
  game.Frame();
  auto& strength = game.Make<Attribute>("Strength");
  GameInstance::AddAttributes({&strength});
  std::vector<std::string> told;
  hero.onAttributesOperation.Add(nullptr, [&](ListOperation operation, int index) {
    told.push_back(engine::Str("attributes ", static_cast<int>(operation), " ", index));
  });
  hero.onSelectableWeaponSetsOperation.Add(nullptr, [&](ListOperation, int) { told.emplace_back("weapons"); });
  for (int i = 0; i < 3; ++i) hero.Attributes().Add(CharacterAttribute::Create(strength, 1));
  hero.SetEquipWeapons(std::make_shared<EquipWeapons>());
  EXPECT_TRUE(told.empty());
  EXPECT_TRUE(hero.IsRecaching());
  EXPECT_EQ(*hero.Caches().attributes.Find(&strength), 3) << "who asks gets the new totals at once";
  game.Frame();
  EXPECT_THAT(told, ElementsAre("weapons", "attributes 0 2"));
  EXPECT_FALSE(hero.IsRecaching());
}

TEST_F(CharacterEntities, ShowACooldownOnItsSkill) {
  game.Frame();
  auto& slash = game.Make<Skill>("Slash");
  GameInstance::AddSkills({&slash});
  hero.Skills().Add(CharacterSkill::Create(slash));
  game.Frame();
  int usages = 0, skills = 0;
  hero.onSkillUsagesOperation.Add(nullptr, [&](ListOperation, int) { ++usages; });
  hero.onSkillsOperation.Add(nullptr, [&](ListOperation, int index) { skills += index == 0; });
  hero.SkillUsages().Add(CharacterSkillUsage::Create(SkillUsageType::Skill, slash.DataId()));
  EXPECT_EQ(usages, 1);
  game.Frame();
  EXPECT_EQ(skills, 1);
  hero.SkillUsages().Clear();
  game.Frame();
  EXPECT_EQ(usages, 2);
  EXPECT_EQ(skills, 1);
}

TEST_F(CharacterEntities, LookUpAndDownInSteps) {
  for (const auto& [degrees, read] :
       std::vector<std::pair<float, float>>{{90, 90}, {45, 43.2f}, {1, 0}, {359, 356.4f}}) {
    hero.SetPitch(degrees);
    EXPECT_NEAR(hero.Pitch(), read, 1e-3) << degrees;
  }
}

TEST_F(CharacterEntities, WearOnePieceInEachPlace) {
  auto &ring = game.Make<ArmorItem>("Ring"), &band = game.Make<ArmorItem>("Band");
  auto& sword = game.Make<WeaponItem>("Sword");
  GameInstance::AddItems({&ring, &band, &sword});
  auto& finger = game.Make<ArmorType>("Finger");
  finger.equippableSlots = 2;
  ring.armorType = band.armorType = &finger;
  PlayerCharacterData record;
  for (const auto& [item, slot] :
       std::vector<std::pair<BaseItem*, uint8_t>>{{&ring, 0}, {&band, 0}, {&sword, 0}, {&ring, 1}, {&band, 2}}) {
    record.EquipItems().Add(CharacterItem::Create(*item));
    record.EquipItems()[record.EquipItems().Count() - 1]->equipSlotIndex = slot;
  }
  PlayerCharacterDataExtension::CloneTo(record, hero);
  ASSERT_EQ(hero.EquipItems().Count(), 2);
  EXPECT_EQ(hero.EquipItems()[0]->dataId, band.DataId());
  EXPECT_EQ(hero.EquipItems()[1]->dataId, ring.DataId());
  EXPECT_EQ(record.EquipItems().Count(), 5);
  // Items that can't be worn are in the bag.
  for (const BaseItem* carried : std::initializer_list<const BaseItem*>{&ring, &sword, &band})
    EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(hero, carried->DataId()), 1);
}

// ---------------------------------------------------------------- gates

TEST_F(CharacterEntities, MayNotDoEverythingAtOnce) {
  game.Seconds(1);
  EXPECT_TRUE(hero.UpdateLastActionTime());
  game.Frames(3);
  EXPECT_FALSE(hero.UpdateLastActionTime());
  game.Frames(4);
  EXPECT_TRUE(hero.CanDoNextAction());
  hero.animActionType = AnimActionType::ReloadLeftHand;
  EXPECT_FALSE(hero.CanDoActions());
  hero.animActionType = AnimActionType::Generic;
  EXPECT_TRUE(hero.CanDoActions());
  hero.SetCurrentHp(0);
  EXPECT_FALSE(hero.CanDoActions());
  EXPECT_FALSE(hero.CanMove());
}

TEST_F(CharacterEntities, DoWhatTheirCursesLeaveThem) {
  for (const auto& [curse, left] : {std::pair(&Buff::disallowMove, "attack cast drink "),
                                    {&Buff::disallowAttack, "move cast drink "},
                                    {&Buff::disallowUseSkill, "move attack drink "},
                                    {&Buff::disallowUseItem, "move attack cast "}}) {
    auto& effect = game.Make<StatusEffect>(left);
    effect.buff.*curse = true;
    GameInstance::AddStatusEffects({&effect});
    hero.Buffs().Assign({CharacterBuff::Create(BuffType::StatusEffect, effect.DataId(), 1)});
    EXPECT_EQ(engine::Str(hero.CanMove() ? "move " : "", hero.CanAttack() ? "attack " : "",
                          hero.CanUseSkill() ? "cast " : "", hero.CanUseItem() ? "drink " : ""),
              left);
  }
}

TEST_F(CharacterEntities, AreAsStrongAsWhatTheyHoldNow) {
  auto& staff = game.Make<WeaponItem>("Staff");
  staff.increaseStats.baseStats.hp = 20;
  GameInstance::AddItems({&staff});
  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = CharacterItem::Create(staff);
  hero.SetEquipWeapons(hands);
  game.Frame();
  for (const uint8_t set : {0, 1, 0}) {
    hero.SetEquipWeaponSet(set);
    EXPECT_EQ(hero.MaxHp(), set == 0 ? 120 : 100);
  }
}

TEST_F(CharacterEntities, AreSlowInWaterAndUnderLoad) {
  const float speed = hero.GetMoveSpeed();
  hero.Legs().state = MovementState::IsUnderWater;
  EXPECT_LT(hero.GetMoveSpeed(), speed);
  hero.Legs().state = MovementState::IsGrounded;
  auto& stone = game.Make<JunkItem>("Stone");
  stone.weight = 1;
  GameInstance::AddItems({&stone});
  hero.NonEquipItems().Add(CharacterItem::Create(stone));
  EXPECT_LT(hero.GetMoveSpeed(), speed);
}

// A held button tries again and again what is refused.
TEST_F(CharacterEntities, SayWhyNotAndNotLongAfterwards) {
  game.Frames(5);  // until the host's player has entered
  hero.Identity().SetOwner(Host().ClientConnectionId());
  std::vector<UITextKeys> told;
  ClientGenericActions::OnClientReceiveGameMessage().Add(nullptr, [&](UITextKeys why) { told.push_back(why); });
  for (int frame = 0; frame < 180; ++frame) {
    for (const UITextKeys why : {UITextKeys::UI_ERROR_NO_AMMO, UITextKeys::UI_ERROR_NOT_ENOUGH_MP})
      hero.QueueGameMessage(why);
    game.Frame();
  }
  EXPECT_THAT(told, testing::Contains(UITextKeys::UI_ERROR_NOT_ENOUGH_MP));
  told.clear();
  game.Seconds(20);
  EXPECT_LE(told.size(), 2u);
}

TEST_F(CharacterEntities, SeeWhatIsInFrontWhateverItsHeight) {
  EXPECT_TRUE(hero.IsPositionInFov(90, {0, 100, 5}));
  EXPECT_TRUE(hero.IsPositionInFov(90, {4, 0, 5}));
  EXPECT_FALSE(hero.IsPositionInFov(90, {6, 0, 5}));
  EXPECT_FALSE(hero.IsPositionInFov(90, {0, 0, -5}));
}

TEST_F(CharacterEntities, FindEachOtherOnce) {
  Fighter &near = MakeFighter(game, "Near", {.hp = 1}), &far = MakeFighter(game, "Far", {.hp = 1}),
          &dead = MakeFighter(game, "Dead");
  float x = 2;
  for (Fighter* each : {&near, &far, &dead}) {
    each->transform->SetPosition({x++, 0, 0});
    for (int i = 0; i < 2; ++i) each->gameObject->AddComponent<engine::SphereCollider>();
  }
  game.Frame();
  EXPECT_THAT(hero.FindCharacters(10, {.alive = true, .neutral = true}), testing::UnorderedElementsAre(&near, &far));
  EXPECT_EQ(hero.FindNearestCharacter(10, {.neutral = true}), &near);
  EXPECT_TRUE(hero.FindCharacters(10, {.alive = true}).empty());
  hero.SetTargetEntity(&far);
  EXPECT_EQ(hero.TryGetTargetEntity<Fighter>(), &far);
  EXPECT_EQ(hero.TryGetTargetEntity<BaseMonsterCharacterEntity>(), nullptr);
  hero.Teleport({9, 0, 0}, {});
  EXPECT_EQ(hero.GetTargetEntity(), nullptr);
}

// ---------------------------------------------------------------- hurt, dead, back

TEST_F(CharacterEntities, AreHurtThroughTheirHitBoxes) {
  Fighter& attacker = MakeFighter(game, "Attacker", {.hp = 100, .accuracy = 1000});
  const auto& body = hero.gameObject->AddComponent<engine::SphereCollider>();
  hero.transform->SetLocalScale({2, 2, 2});
  game.Frame();
  ASSERT_EQ(hero.HitBoxes().size(), 1u);
  DamageableHitBox& box = *hero.HitBoxes()[0];
  EXPECT_EQ(box.gameObject->GetComponent<engine::Collider>()->WorldBounds().size, body.WorldBounds().size);
  box.damageRate = 2;
  std::vector<int32_t> hits;
  hero.onReceivedDamage.Add(
      nullptr, [&](const Vector3&, IGameEntity* who, CombatAmountType type, int32_t damage, const HitWith&) {
        EXPECT_EQ(who->Entity(), &attacker);
        if (type != CombatAmountType::Miss) hits.push_back(damage);
      });
  std::vector<int32_t> shown;
  ClientGenericActions::OnCombatText().Add(nullptr, [&](DamageableEntity&, CombatAmountType type, int32_t amount) {
    if (type != CombatAmountType::Miss) shown.push_back(amount);
  });
  const DamageMap damage{{game.instance.defaultDamageElement, {10, 10}}};
  for (int32_t seed = 0; hits.empty() && seed < 50; ++seed) box.ReceiveDamage({}, attacker.GetInfo(), damage, {}, seed);
  EXPECT_THAT(hits, ElementsAre(20));
  EXPECT_EQ(shown, hits);
  EXPECT_EQ(hero.CurrentHp(), 80);
  EXPECT_EQ(damage.begin()->second.max, 10) << "the same blow may touch others";

  hero.SetIsImmune(true);
  for (int32_t seed = 0; seed < 20; ++seed) box.ReceiveDamage({}, attacker.GetInfo(), damage, {}, seed);
  EXPECT_EQ(hero.CurrentHp(), 80);
}

TEST_F(CharacterEntities, LoseWhatDoesNotOutliveThem) {
  auto& curse = game.Make<StatusEffect>("Curse");
  auto& scar = game.Make<StatusEffect>("Scar");
  scar.buff.doNotRemoveOnDead = true;
  GameInstance::AddStatusEffects({&curse, &scar});
  for (const StatusEffect* effect : {&curse, &scar})
    hero.Buffs().Add(CharacterBuff::Create(BuffType::StatusEffect, effect->DataId(), 1));
  hero.SkillUsages().Add(CharacterSkillUsage::Create(SkillUsageType::Skill, 1));
  int deaths = 0;
  hero.onDead.Add(nullptr, [&] { ++deaths; });
  hero.SetCurrentMp(70);
  hero.SetCurrentHp(-5);
  hero.ValidateRecovery(EntityInfo::Empty);
  EXPECT_EQ(hero.CurrentHp(), 0);
  EXPECT_EQ(hero.CurrentMp(), 50);
  EXPECT_EQ(deaths, 1);
  ASSERT_EQ(hero.Buffs().Count(), 1);
  EXPECT_EQ(hero.Buffs()[0]->dataId, scar.DataId());
  EXPECT_TRUE(hero.SkillUsages().Empty());
}

TEST_F(CharacterEntities, AreHurtByAFall) {
  hero.transform->SetPosition({0, 30, 0});
  game.Frames(2);
  hero.Legs().state = MovementState::None;
  game.Frames(2);
  hero.transform->SetPosition({});
  hero.Legs().state = MovementState::IsGrounded;
  game.Frames(2);
  EXPECT_LT(hero.CurrentHp(), 90);
}

TEST_F(CharacterEntities, FallOutOfTheWorldOnce) {
  auto& map = game.Make<MapInfo>("Cliff");
  map.deadY = -10;
  BaseGameNetworkManager::SetCurrentMapInfo(&map);
  game.Frame();
  int deaths = 0;
  hero.onDead.Add(nullptr, [&] { ++deaths; });
  hero.transform->SetPosition({0, -11, 0});
  game.Frames(3);
  EXPECT_EQ(deaths, 1);
  EXPECT_FALSE(hero.Movement()->Enabled());
  hero.SetCurrentHp(100);
  hero.OnRespawn();
  game.Seconds(0.9);
  EXPECT_EQ(deaths, 1) << "there is a moment to be moved away";
  game.Seconds(0.2);
  EXPECT_EQ(deaths, 2);
}
