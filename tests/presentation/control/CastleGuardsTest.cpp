// A castle's guards, for those who may not fight them: however the player steers, the reason is told and nothing is
// lost. Besiegers strike them like any foe.
#include "combat/GuildWarMonsters.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/AreaSkills.h"
#include "gamedata/EquipmentItems.h"
#include "net/client/ClientGenericActions.h"
#include "net/guildwar/GuildWarManager.h"
#include "net/guildwar/GuildWarMapInfo.h"
#include "presentation/control/PlayerCharacterController.h"
#include "presentation/control/ShooterPlayerCharacterController.h"
#include "tests/kit/Hand.h"
#include "tests/presentation/control/Steered.h"

using namespace Kalvora;
using namespace Kalvora::MMO::GuildWar;

namespace {

// The hero holds a bow, and knows a skill that flies and one that falls on a place.
template <class Controller>
class BeforeGuards : public Steered<Controller> {
 protected:
  template <class Design>
  explicit BeforeGuards(const Design& design) : Steered<Controller>(design) {
    GameObject& object = game.assets.CreateTemplate("entities/Guard");
    object.AddComponent<Paws>();
    object.AddComponent<Claws>();
    object.AddComponent<engine::SphereCollider>();
    guards = &object.AddComponent<GuildWarMonsterCharacterEntity>();
    guards->characterDatabase = &this->kind;
    BaseGameNetworkManager::SetCurrentMapInfo(&castle);

    auto& arrow = game.template Make<AmmoItem>("Arrow");
    bow.weaponType = &game.template Make<WeaponType>("Bows");
    bow.weaponType->damageInfo.damageType = DamageType::Raycast;
    bow.weaponType->damageInfo.missileDistance = 20;
    bow.weaponType->requireAmmoType = arrow.ammoType = &game.template Make<AmmoType>("Arrows");
    GameInstance::AddItems({&arrow, &bow});
    this->champion->NonEquipItems().Add(CharacterItem::Create(arrow, 1, 99));
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = CharacterItem::Create(bow);
    this->champion->SetEquipWeapons(hands);

    bolt.skillAttackType = Skill::SkillAttackType::Normal;
    bolt.damageInfo.damageType = DamageType::Raycast;
    bolt.damageInfo.missileDistance = 20;
    hail.castDistance.baseAmount = 20;
    this->Learn(bolt), this->Learn(hail);
    ClientGenericActions::OnClientReceiveGameMessage().Add(&*this->champion,
                                                           [&](UITextKeys why) { told.push_back(why); });
  }
  using Steered<Controller>::game;

  BaseMonsterCharacterEntity& MakeGuard(const Vector3& place) {
    engine::NetworkObject& made = *Host().Instantiate(guards->gameObject->TemplateHash(), place);
    Host().Spawn(made);
    return *made.gameObject->template GetComponent<BaseMonsterCharacterEntity>();
  }
  void SetSiege(bool isOn) {
    for (EventTime* day : {&castle.monday, &castle.tuesday, &castle.wednesday, &castle.thursday, &castle.friday,
                           &castle.saturday, &castle.sunday})
      *day = {.isOn = isOn, .startTime = 0, .endTime = 24};
    game.Seconds(2);
    ASSERT_EQ(GuildWarManager::Singleton()->GuildWarRunning(), isOn);
  }

  struct Way {
    const char* name;
    std::function<void(const BaseMonsterCharacterEntity& guard)> strike;
    bool onlySelects = false;
  };
  // Each way for a player without a guild, one whose guild has no siege, and a besieger.
  void StrikeGuards(const Vector3& place, const std::vector<Way>& ways) {
    for (const auto& [guild, isSiege] : {std::pair{0, true}, {1, false}, {1, true}}) {
      this->champion->SetGuildId(guild);
      SetSiege(isSiege);
      const bool mayFight = guild && isSiege;
      for (const Way& way : ways) {
        SCOPED_TRACE(engine::Str(way.name, " in guild ", guild, isSiege ? " during a siege" : ""));
        this->champion->transform->SetPosition({});
        this->champion->SetCurrentHp(100);
        const Ref<BaseMonsterCharacterEntity> guard = &MakeGuard(place);
        game.Seconds(3);
        told.clear();
        this->champion->Fists().strikes = 0;
        this->champion->Mind().cast.clear();
        way.strike(*guard);
        game.Seconds(1);
        EXPECT_THAT(told, testing::ElementsAreArray(std::vector(!mayFight, UITextKeys::UI_ERROR_ONLY_GUILDS_STORM)));
        EXPECT_EQ(this->champion->Fists().strikes + this->champion->Mind().cast.size() > 0,
                  mayFight && !way.onlySelects);
        engine::DestroyNow(*guard->gameObject);
        game.Frames(3);
      }
    }
  }
  void Cast(const char* skill, const AimPosition& aim = {}) {
    this->controller->UseHotkey(HotkeyType::Skill, skill, aim);
  }

  GuildWarMapInfo& castle = game.template Make<GuildWarMapInfo>("Castle");
  GuildWarMonsterCharacterEntity* guards = nullptr;
  WeaponItem& bow = game.template Make<WeaponItem>("Bow");
  Skill& bolt = game.template Make<Skill>("Bolt");
  SimpleAreaAttackSkill& hail = game.template Make<SimpleAreaAttackSkill>("Hail");
  std::vector<UITextKeys> told;
};

class GuardsByPointer : public BeforeGuards<PlayerCharacterController> {
 protected:
  GuardsByPointer()
      : BeforeGuards([](PlayerCharacterController& prefab, FollowCameraControls& camera) {
          SeeFromAbove(prefab, camera);
          prefab.wasdLockAttackTarget = true;
        }) {}
  Vector2 On(const BaseGameEntity& entity) const {
    return controller->CacheGameplayCameraController().Camera()->WorldToScreenPoint(entity.transform->Position()).XY();
  }
  Hand hand{game};
};

class GuardsByCrosshair : public BeforeGuards<ShooterPlayerCharacterController> {
 protected:
  GuardsByCrosshair()
      : BeforeGuards([](ShooterPlayerCharacterController& prefab, FollowCameraControls& camera) {
          camera.startZoomDistance = prefab.tpsZoomDistance;
        }) {}
  Vector3 UnderCrosshair(float distance) const {
    const engine::Transform& eye = controller->CacheGameplayCameraController().CameraTransform()->transform;
    return eye.Position() + eye.Forward() * (controller->tpsZoomDistance + distance);
  }
};

}  // namespace

TEST_F(GuardsByPointer, AreStruckByBesiegersAndOthersAreToldWhyNot) {
  const auto click = [&](const auto& guard) { hand.Click(On(guard)); };
  const auto hold = [&](const char* key) {
    Press(key);
    game.Seconds(1);
    Release(key);
  };
  const std::vector<Way> ways{
      {"a click", click},
      {"a second click on it",
       [&](const auto& guard) {
         click(guard);
         click(guard);
       }},
      {"a tap",
       [&](const auto& guard) {
         game.Shared<engine::Input>().platform = engine::Platform::Mobile;
         hand.Finger(1, engine::TouchPhase::Began, On(guard));
         game.Frame();
         hand.Finger(1, engine::TouchPhase::Ended, On(guard));
         game.Shared<engine::Input>().platform = engine::Platform::Desktop;
       }},
      {"the key for attacks", [&](const auto&) { hold("Attack"); }},
      {"the key for enemies", [&](const auto&) { Tap("FindEnemy"); }, true},
      {"a skill", [&](const auto&) { Cast("Bolt"); }},
      {"a skill for a place",
       [&](const auto& guard) { Cast("Hail", AimPosition::CreatePosition(guard.transform->Position())); }},
  };
  StrikeGuards({6, 0, 0}, ways);
  controller->wasdLockAttackTarget = false;
  StrikeGuards({3, 0, 0}, ways);
}

TEST_F(GuardsByCrosshair, AreStruckByBesiegersAndOthersAreToldWhyNot) {
  const auto fire = [&](const auto&) {
    Press("Fire1");
    game.Seconds(1);
    Release("Fire1");
  };
  StrikeGuards(UnderCrosshair(6), {{"a shot", fire},
                                   {"a skill", [&](const auto&) { Cast("Bolt"); }},
                                   {"a skill for a place", [&](const auto& guard) {
                                      Cast("Hail", AimPosition::CreatePosition(guard.transform->Position()));
                                    }}});
  bow.fireType = FireType::FireOnRelease;
  StrikeGuards(UnderCrosshair(6), {{"a drawn bow", fire}});
  StrikeGuards(UnderCrosshair(6) + Vector3{0.9f, 0, 0}, {{"a shot at the shield", fire}});
}

// Others can be fought beside a guard at any hour.
TEST_F(GuardsByPointer, AreNotMeantWithAnotherFoeAtHand) {
  MakeGuard({2, 0, 0});
  const auto& boar = MakeIdleMonster({5, 0, 0});
  game.Seconds(0.2);
  for (const bool goesAfterThem : {true, false}) {
    SCOPED_TRACE(goesAfterThem);
    controller->wasdLockAttackTarget = goesAfterThem;
    controller->ClearTarget(false);
    champion->Fists().strikes = 0;
    Press("Attack");
    game.Seconds(0.5);
    Release("Attack");
    EXPECT_EQ(controller->SelectedEntity(), &boar);
    EXPECT_GT(champion->Fists().strikes, 0);
    champion->Mind().cast.clear();
    Cast("Hail", AimPosition::CreatePosition({3.5f, 0, 0}));
    game.Seconds(0.5);
    EXPECT_EQ(champion->Mind().cast.size(), 1);
  }
  EXPECT_THAT(told, testing::IsEmpty());
}

TEST_F(GuardsByCrosshair, AreShotPastAtOtherFoes) {
  MakeGuard(UnderCrosshair(4));
  auto& boar = MakeIdleMonster({});
  for (const float aside : {0.0f, 1.3f}) {  // behind the guard, and running past it
    SCOPED_TRACE(aside);
    boar.transform->SetPosition(UnderCrosshair(8) + Vector3{aside, 0, 0});
    champion->Fists().strikes = 0;
    game.Seconds(0.2);
    Press("Fire1");
    EXPECT_EQ(windows->target == &boar, aside == 0);
    game.Seconds(0.5);
    Release("Fire1");
    EXPECT_GT(champion->Fists().strikes, 0);
    EXPECT_THAT(told, testing::IsEmpty());
  }
}
