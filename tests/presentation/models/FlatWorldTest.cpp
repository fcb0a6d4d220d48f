// The flat version of the starter game: a hero walks in the glade and fights slimes.
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/input/Input.h"
#include "engine/physics/Colliders2D.h"
#include "engine/view/Camera.h"
#include "engine/view/SpriteRenderer.h"
#include "gamedata/BaseItem.h"
#include "gamedata/IItem.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/CharacterMessages.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "presentation/models/CharacterModel2D.h"
#include "tests/net/LanPlayers.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

class FlatPlayers : public LanPlayers {
 protected:
  void Enter(Player& who, StartType type, const std::string& name) {
    Play(who, type, name, [&](PlayerCharacterData& hero) {
      PlayerCharacterDataExtension::SetNewPlayerCharacterData(
          hero, name, engine::App::Current().assets.Load<PlayerCharacter>("scenes/flat/Warrior")->DataId(),
          static_cast<int32_t>(engine::NameHash("scenes/flat/Hero")));
      for (const CharacterAttributePtr& each : hero.Attributes().Items()) each->amount = 30;
    });
    ASSERT_TRUE(Until([&] { return who.Me() != nullptr; }));
  }
  static std::string PictureOf(const Hero& hero) {
    return hero.gameObject->GetComponent<CharacterModel2D>()->spriteRenderer->Sprite()->Name();
  }
};

class FlatWorld : public FlatPlayers {
 protected:
  void SetUp() override {
    player = &Start("Ada", "Flat");
    Enter(*player, StartType::SinglePlayer, "Ada");
    ASSERT_TRUE(Until([&] { return !Slimes().empty(); }));
    Seconds(0.5);
  }

  Hero& Ada() { return *player->Me(); }
  Vector3 Here() { return Ada().transform->Position(); }
  std::string Picture() { return PictureOf(Ada()); }
  std::vector<BaseMonsterCharacterEntity*> Slimes() {
    return player->Run([&] { return player->app.scenes.FindAll<BaseMonsterCharacterEntity>(); });
  }
  void Hold(std::initializer_list<KeyCode> keys, double seconds) {
    auto& input = player->app.Shared<engine::Input>();
    for (const KeyCode key : keys) input.Feed(engine::KeyPressed{key});
    Seconds(seconds);
    for (const KeyCode key : keys) input.Feed(engine::KeyReleased{key});
    Seconds(0.2);
  }

  Player* player = nullptr;
};

TEST_F(FlatWorld, OneWalksEightWaysAndAroundTrees) {
  struct Case {
    std::initializer_list<KeyCode> keys;
    Vector2 way;
    std::string picture;
  };
  for (const auto& [keys, way, picture] :
       {Case{{KeyCode::W}, {0, 1}, "idle_up"}, Case{{KeyCode::A}, {-1, 0}, "idle_left"},
        Case{{KeyCode::S, KeyCode::D}, {0.7071f, -0.7071f}, "idle_down"}, Case{{KeyCode::D}, {1, 0}, "idle_right"}}) {
    const Vector3 before = Here();
    Hold(keys, 0.4);
    const Vector2 gone = (Here() - before).XY();
    EXPECT_GT(gone.Magnitude(), 1);
    EXPECT_NEAR(gone.Normalized().x, way.x, 0.05);
    EXPECT_NEAR(gone.Normalized().y, way.y, 0.05);
    Seconds(0.2);
    EXPECT_TRUE(Picture().starts_with(picture)) << Picture();
  }
  Hold({KeyCode::S}, 12);
  EXPECT_GT(Here().y, -17);  // trees at the edge of the glade
}

TEST_F(FlatWorld, OneClicksIntoAreas) {
  const Vector3 place = Here() + Vector3{0, 3, 0};
  const Vector2 pointer = player->Run([&] {
    GameObject& area = engine::CreateObject("Area");
    area.transform.SetPosition(place);
    area.AddComponent<engine::CircleCollider2D>().SetTrigger(true);
    const auto& controller = *BasePlayerCharacterController::Singleton();
    return controller.CacheGameplayCameraController().Camera()->WorldToScreenPoint(place).XY();
  });
  Seconds(0.1);
  auto& input = player->app.Shared<engine::Input>();
  input.Feed(engine::PointerMoved{pointer, {}});
  for (const bool isDown : {true, false}) {
    input.Feed(engine::PointerButton{0, isDown});
    Seconds(0.1);
  }
  Seconds(2);
  EXPECT_LT(Distance(Here(), place), 0.6f);
}

TEST_F(FlatWorld, OneIsLedAroundHousesAndSlidesPastTrees) {
  const Vector3 behind{-6.5f, 6.5f, 0}, before{-6.5f, 1.5f, 0};
  player->Run([&] { Ada().Teleport(behind, {}); });
  Seconds(0.2);
  player->Run([&] { Ada().PointClickMovement(before); });
  EXPECT_TRUE(Until([&] { return Distance(Here(), before) < 0.3f; }, 6)) << Here().x << " " << Here().y;

  player->Run([&] {
    GameObject& tree = engine::CreateObject("Tree");
    tree.transform.SetPosition(before + Vector3{-3, 0.25f, 0});
    tree.AddComponent<engine::CircleCollider2D>();
  });
  Hold({KeyCode::A}, 1.5);
  EXPECT_LT(Here().x, before.x - 3.5f);
}

TEST_F(FlatWorld, TasksAreAboutWhatLivesThere) {
  const auto people = player->Run([&] { return player->app.scenes.FindAll<NpcEntity>(); });
  EXPECT_EQ(people.size(), 4);
  EXPECT_EQ(
      player->Run([&] { return std::ranges::count_if(people, [&](auto* who) { return who->HaveNewQuests(&Ada()); }); }),
      1);
  for (const auto& [id, dialog] : player->Run([] { return GameInstance::NpcDialogs(); }))  // with a text for thanks
    if (const auto* talk = engine::Cast<NpcDialog>(dialog); talk && talk->quest)
      EXPECT_TRUE(player->Run([&] { return GameInstance::NpcDialogs().Has(talk->questCompletedDialog->DataId()); }))
          << talk->Name();

  std::set<std::string> hunted;
  for (const auto& [id, quest] : player->Run([] { return GameInstance::Quests(); }))
    for (const QuestTask& task : quest->tasks)
      if (task.taskType == QuestTaskType::KillMonster) hunted.insert(task.monsterCharacterAmount.monster->Name());
  EXPECT_EQ(hunted.size(), 4);
  const auto areMet = [&] {
    for (const auto* each : Slimes()) hunted.erase(each->characterDatabase->Name());
    return hunted.empty();
  };
  EXPECT_FALSE(Until(areMet, 1));
  player->Run([&] { player->manager->WarpCharacter(WarpPortalType::Default, Ada(), "DogEarMap", {}, false, {}); });
  EXPECT_TRUE(Until(areMet, 10)) << testing::PrintToString(hunted);
}

TEST_F(FlatWorld, AFightIsWonAndCostsSomething) {
  player->Run([&] { Ada().Teleport(Slimes().front()->transform->Position() + Vector3{-2, 0, 0}, {}); });
  Seconds(0.2);
  const BaseMonsterCharacterEntity* slime = nullptr;
  int32_t least = Ada().CurrentHp();
  std::set<std::string> seen;
  auto& input = player->app.Shared<engine::Input>();
  input.Feed(engine::KeyPressed{KeyCode::LeftControl});
  EXPECT_TRUE(Until(
      [&] {
        least = std::min(least, Ada().CurrentHp());
        seen.insert(Picture().substr(0, Picture().find('_')));
        for (const auto* each : Slimes())
          if (each->IsDead()) slime = each;
        return slime != nullptr;
      },
      60));
  EXPECT_LT(least, Ada().MaxHp());
  EXPECT_TRUE(seen.contains("attack"));
  Seconds(0.3);
  const auto* picture = slime->gameObject->GetComponentInChildren<engine::SpriteRenderer>();
  EXPECT_TRUE(picture->Sprite()->Name().starts_with("dead")) << picture->Sprite()->Name();
}

TEST_F(FlatWorld, OneGoesDownToWhatStandsBelow) {
  const auto fromMeadow = [](const auto* each) { return Distance(each->transform->Position(), {5, -11, 0}); };
  const BaseMonsterCharacterEntity* slime = std::ranges::min(Slimes(), {}, fromMeadow);
  player->Run([&] { Ada().Teleport(slime->transform->Position() + Vector3{0, 4, 0}, {}); });
  Seconds(0.2);
  player->app.Shared<engine::Input>().Feed(engine::KeyPressed{KeyCode::LeftControl});
  const auto isStruck = [](const auto* each) { return each->CurrentHp() < each->MaxHp(); };
  EXPECT_TRUE(Until([&] { return std::ranges::any_of(Slimes(), isStruck); }, 5));
}

TEST_F(FlatWorld, WhoeverIsCalledIsFlatToo) {
  player->Run([] {
    for (const auto& [id, item] : GameInstance::Items()) {
      const auto* pet = dynamic_cast<const IPetItem*>(item);
      const auto* mount = dynamic_cast<const IMountItem*>(item);
      const BaseGameEntity* called = pet ? Ref<const BaseGameEntity>(pet->PetEntity()).Get() : nullptr;
      if (mount) called = Ref<const BaseGameEntity>(mount->MountEntity()).Get();
      if (called) EXPECT_TRUE(called->gameObject->GetComponentInChildren<engine::SpriteRenderer>(true)) << item->Name();
    }
  });
}

// Preferences of the 3D game must not change the view of the flat one.
TEST_F(FlatPlayers, LookFromAboveHoweverTheyLookElsewhere) {
  Player& ada = Start("Ada", "Flat");
  ada.app.preferences.SetText("SETTING_STEERING", "ShooterController");
  Enter(ada, StartType::SinglePlayer, "Ada");
  Seconds(0.5);
  ada.Run([] { EXPECT_FALSE(BasePlayerCharacterController::Singleton()->IsShooter()); });
}

TEST_F(FlatPlayers, SeeEachOtherWalkDieAndComeBack) {
  Player &ada = Start("Ada", "Flat"), &ben = Start("Ben", "Flat");
  Enter(ada, StartType::Host, "Ada");
  Enter(ben, StartType::Client, "Ben");
  Hero* seen = nullptr;  // Ada's copy of Ben
  ASSERT_TRUE(Until([&] { return (seen = ada.manager->Find<Hero>(ben.Me()->ObjectId())) != nullptr; }));
  ASSERT_TRUE(Until([&] { return ben.manager->Find<Hero>(ada.Me()->ObjectId()) != nullptr; }));

  Seconds(1);
  const Vector3 before = ben.Me()->transform->Position();
  auto& input = ben.app.Shared<engine::Input>();
  input.Feed(engine::KeyPressed{KeyCode::D});
  Seconds(0.6);
  EXPECT_TRUE(PictureOf(*seen).starts_with("walk_right")) << PictureOf(*seen);
  input.Feed(engine::KeyReleased{KeyCode::D});
  Seconds(0.6);
  EXPECT_GT(seen->transform->Position().x, before.x + 1);
  EXPECT_LT(Distance(seen->transform->Position(), ben.Me()->transform->Position()), 0.1f);

  ada.Run([&] {
    seen->SetCurrentHp(0);
    seen->Killed(ada.Me()->GetInfo());
  });
  Seconds(0.8);
  for (const Hero* each : {seen, ben.Me()}) EXPECT_TRUE(PictureOf(*each).starts_with("dead")) << PictureOf(*each);
  const auto answer = ben.Run([] { return GameInstance::ClientCharacterHandlers()->RequestRespawn.Ask(); });
  EXPECT_TRUE(Until([&] { return !seen->IsDead() && !ben.Me()->IsDead(); }, 5));
  Seconds(0.8);
  for (const Hero* each : {seen, ben.Me()}) EXPECT_TRUE(PictureOf(*each).starts_with("idle")) << PictureOf(*each);
}

TEST_F(FlatPlayers, ClickOnACartToSmashItUnderAFriendWhoStaysWhole) {
  Player &ada = Start("Ada", "Flat"), &ben = Start("Ben", "Flat");
  Enter(ada, StartType::Host, "Ada");
  Enter(ben, StartType::Client, "Ben");
  Hero* driver = nullptr;  // Ada's copy of Ben
  ASSERT_TRUE(Until([&] { return (driver = ada.manager->Find<Hero>(ben.Me()->ObjectId())) != nullptr; }));
  auto* cart = ada.Run([&] { return ada.app.scenes.FindAll<VehicleEntity>().front(); });
  const Vector3 place = cart->transform->Position();
  ada.Run([&] {
    driver->EnterVehicle(cart, 0);
    ada.Me()->Teleport(place + Vector3{0, -1.5f, 0}, {});
  });
  Seconds(1);
  ASSERT_TRUE(ben.Me()->PassengingVehicleEntity());
  const int32_t whole = driver->CurrentHp();
  const Vector2 pointer = ada.Run([&] {
    const auto& controller = *BasePlayerCharacterController::Singleton();
    return controller.CacheGameplayCameraController().Camera()->WorldToScreenPoint(place + Vector3{0.3f, 0.2f, 0}).XY();
  });
  auto& input = ada.app.Shared<engine::Input>();
  input.Feed(engine::PointerMoved{pointer, {}});
  for (const bool isDown : {true, false}) {
    input.Feed(engine::PointerButton{0, isDown});
    Seconds(0.1);
  }
  EXPECT_TRUE(Until([&] { return !ben.Me()->PassengingVehicleEntity(); }, 30));
  EXPECT_GE(driver->CurrentHp(), whole);
}

TEST_F(FlatPlayers, ComeHomeToWhereTheirHostHasPutThem) {
  Player &ada = Start("Ada", "Flat"), &ben = Start("Ben", "Flat");
  Enter(ada, StartType::Host, "Ada");
  Enter(ben, StartType::Client, "Ben");
  constexpr Vector3 PLACE{5, -10, 0};
  ASSERT_TRUE(Until([&] { return ada.manager->Find<Hero>(ben.Me()->ObjectId()) != nullptr; }));
  ada.Run([&] { ada.manager->Find<Hero>(ben.Me()->ObjectId())->Teleport(PLACE, {}); });
  Seconds(0.5);
  ben.Run([&] { ben.manager->StopHost(); });
  Seconds(0.5);
  ASSERT_TRUE(Enters(ben, StartType::SinglePlayer, "Ben"));
  EXPECT_LT(Distance(ben.Me()->transform->Position(), PLACE), 0.1f);
}

}  // namespace
