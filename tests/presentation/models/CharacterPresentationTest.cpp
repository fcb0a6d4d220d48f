// Small components of a character's looks: its pose, its aim, and its marks for friends and enemies.

#include "engine/animation/Animator.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/MapInfo.h"
#include "presentation/models/CharacterAlignOnGround.h"
#include "presentation/models/CharacterAllianceIndicator.h"
#include "presentation/models/CharacterPitchIK.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

class CharacterPresentation : public testing::Test {
 protected:
  static GameObject& Below(GameObject& parent, const char* name) { return engine::CreateObject(name, &parent); }

  TestGame game;
  Fighter& hero = MakeFighter(game, "Hero", {.hp = 10});
};

TEST_F(CharacterPresentation, LeansWithTheGround) {
  GameObject& ground = engine::CreateObject("Ground");
  ground.AddComponent<engine::BoxCollider>().SetSize({50, 2, 50});
  ground.transform.SetPose({0, -1, 0}, Quaternion::Euler({0, 0, 20}));
  auto& align = hero.gameObject->AddComponent<CharacterAlignOnGround>();
  GameObject& hips = Below(*hero.gameObject, "Hips");
  align.rootBoneTransform = &hips;
  hero.transform->SetPose({0, 0.07f, 0}, Quaternion::Euler({0, 90, 0}));
  game.Seconds(1);
  EXPECT_NEAR(Angle(hips.transform.Rotation() * Vector3::Up(), Vector3::Up()), 20, 0.5);
  hero.transform->SetPosition({0, 10, 0});
  game.Seconds(1);
  EXPECT_NEAR(Angle(hips.transform.Rotation(), hero.transform->Rotation()), 0, 0.5);
}

TEST_F(CharacterPresentation, BendsNoFartherThanItCan) {
  using IK = CharacterPitchIK;
  for (const auto& [pitch, bend] : std::vector<std::pair<float, float>>{{45, 30}, {300, 330}, {340, 340}, {20, 20}}) {
    EXPECT_NEAR(
        Angle(IK::CalculatePitchRotation(pitch, 0, {}, IK::Axis::Z, true, {}, 0, 30), Quaternion::Euler({0, 0, -bend})),
        0, 0.1)
        << pitch;
    EXPECT_NEAR(Angle(IK::CalculatePitchRotation(pitch, 0, {}, IK::Axis::X, false, {}, 0, 30),
                      Quaternion::Euler({-bend, 0, 0})),
                0, 0.1)
        << pitch;
  }
  const Quaternion half = IK::CalculatePitchRotation(40, 0.02f, {}, IK::Axis::Y, false, {}, 25, 0);
  EXPECT_NEAR(half.EulerAngles().y, 20, 0.1);

  GameObject& chest = Below(Below(*hero.gameObject, "Hips"), "upper_chest");
  hero.gameObject->AddComponent<engine::Animator>();
  auto& ik = hero.gameObject->AddComponent<IK>();
  ik.lerpDamping = 0;
  ik.enableWhileCrouching = false;
  hero.SetPitch(36);
  game.Frame();
  EXPECT_NEAR(Angle(chest.transform.LocalRotation(), Quaternion::Euler({0, 0, -36})), 0, 0.1);
  hero.SetPitch(72);
  hero.SetExtraMovementState(ExtraMovementState::IsCrouching);
  game.Frame();
  EXPECT_NEAR(Angle(chest.transform.LocalRotation(), Quaternion::Euler({0, 0, -36})), 0, 0.1);
}

TEST(CharacterMomentEffects, ShowEachMomentOfAFight) {
  const std::string effect = R"({ "GameEffect": { "effectSocket": "Head" } })";
  TestGame game({{"Boar", R"({ "MonsterCharacterEntity": {}, "BaseCharacterModel": {}, "CharacterMomentEffects": {
                                 "criticalHitEffects": ["Critical"], "blockedHitEffects": ["Block"],
                                 "respawnEffects": ["Return"], "deadEffects": ["Death"] },
                               "children": [{ "name": "Head" }] })"},
                 {"Critical", effect},
                 {"Block", effect},
                 {"Return", effect},
                 {"Death", effect}});
  const auto& boar = *engine::Instantiate(*game.assets.Load<GameObject>("Boar")).GetComponent<BaseCharacterEntity>();
  for (const auto& [moment, shown] : {std::pair{&boar.onCriticalDamageHit, "Critical"},
                                      {&boar.onBlockedDamageHit, "Block"},
                                      {&boar.onRespawn, "Return"},
                                      {&boar.onDead, "Death"}}) {
    moment->Raise();
    EXPECT_TRUE(game.scenes.FindByName(shown)) << shown;
  }
}

TEST_F(CharacterPresentation, StandsUprightAgainAfterAShot) {
  GameObject& chest = Below(Below(*hero.gameObject, "Hips"), "upper_chest");
  hero.gameObject->AddComponent<engine::Animator>();
  auto& ik = hero.gameObject->AddComponent<CharacterPitchIK>();
  ik.shareAtRest = 0.25f;
  const auto bend = [&] { return Angle(chest.transform.LocalRotation(), Quaternion::Identity()); };
  for (const float pitch : {36.0f, 324.0f}) {
    hero.SetPitch(pitch);
    hero.animActionType = AnimActionType::None;
    game.Seconds(1);
    EXPECT_NEAR(bend(), 9, 0.5) << pitch;
    hero.animActionType = AnimActionType::AttackRightHand;
    game.Seconds(0.3);
    EXPECT_NEAR(bend(), 36, 0.5) << pitch;
    hero.animActionType = AnimActionType::None;
    game.Frames(3);
    EXPECT_GT(bend(), 30) << "the next shot may follow at once";
  }
}

// On this map, players of one party or guild are friends, and those of faction 9 are enemies.
class Arena : public Described<Arena, MapInfo> {
 protected:
  bool IsPlayerAlly(const BasePlayerCharacterEntity& player, const EntityInfo& other) const override {
    return player.PartyId() == other.partyId || player.GuildId() == other.guildId;
  }
  bool IsPlayerEnemy(const BasePlayerCharacterEntity& player, const EntityInfo&) const override {
    return player.FactionId() == 9;
  }
};

TEST_F(CharacterPresentation, ShowsFriendAndFoe) {
  BaseGameNetworkManager::SetCurrentMapInfo(&game.Make<Arena>("Arena"));
  GameInstance::SetPlayingCharacter(&hero);
  game.Frames(3);
  hero.Identity().SetOwner(Host().ClientConnectionId());
  game.Seconds(1.1);  // until its player sees the others
  hero.SetId("hero");
  hero.SetPartyId(1);
  hero.SetGuildId(2);
  Fighter& other = MakeFighter(game, "Other", {.hp = 10});
  other.SetId("other");
  auto& indicator = Below(*other.gameObject, "Indicator").AddComponent<CharacterAllianceIndicator>();
  auto& own = Below(*hero.gameObject, "Indicator").AddComponent<CharacterAllianceIndicator>();
  for (CharacterAllianceIndicator* each : {&indicator, &own}) {
    each->owningIndicator = &Below(*each->gameObject, "own");
    each->allyIndicator = &Below(*each->gameObject, "ally");
    each->partyMemberIndicator = &Below(*each->gameObject, "party");
    each->guildMemberIndicator = &Below(*each->gameObject, "guild");
    each->enemyIndicator = &Below(*each->gameObject, "enemy");
    each->neutralIndicator = &Below(*each->gameObject, "neutral");
  }
  const auto shown = [&](const CharacterAllianceIndicator& of) {
    game.Seconds(0.6);
    std::string names;
    for (const auto& child : of.gameObject->Children())
      if (child->IsActive()) names += child->Name() + " ";
    return names;
  };
  other.SetPartyId(5);
  other.SetGuildId(6);
  EXPECT_EQ(shown(own), "own ");
  EXPECT_EQ(shown(indicator), "neutral ");
  other.SetGuildId(2);
  EXPECT_EQ(shown(indicator), "ally guild ");
  other.SetPartyId(1);
  EXPECT_EQ(shown(indicator), "ally party ");
  other.SetPartyId(5);
  other.SetGuildId(6);
  other.SetFactionId(9);
  EXPECT_EQ(shown(indicator), "enemy ") << "nothing of the friendship is left";
  other.transform->SetPosition({31, 0, 0});
  EXPECT_EQ(shown(indicator), "");
}

}  // namespace
