// What is to be met in the flat world alone, as one who plays there meets it: with clicks, keys and what can be read.
#include "character/CharacterItem.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/view/Camera.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerUsers.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "tests/kit/HomeFriends.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

class FlatGlade : public testing::Test {
 protected:
  void SetUp() override {
    game.Click("Single player");
    HomeFriends::MakeHero(game, "Maud");
    Wait(0.5);
    game.Click("Play");
    ASSERT_TRUE(Until([&] { return HomeFriends::HeroOf(game); }));
    Wait(1);
  }

  BasePlayerCharacterEntity& Maud() { return *HomeFriends::HeroOf(game); }
  Vector3 Here() { return Maud().transform->Position(); }
  bool Until(const std::function<bool()>& holds, double seconds = 10) { return friends.Until(holds, seconds); }
  void Wait(double seconds) {
    friends.Until([] { return false; }, seconds);
  }
  bool Reads(std::string_view words) {
    return Until([&] { return game.Reads(words); }, 5);
  }
  void Click(std::string_view words) {
    ASSERT_TRUE(Reads(words)) << words << ": " << game.Screen();
    Wait(0.3);  // it may still be on its way to its place
    game.Click(words);
    Wait(0.3);
  }
  void ClickOn(const Vector3& place) {
    game.hand.Click(game.Run([&] {
      const auto& controller = *BasePlayerCharacterController::Singleton();
      return controller.CacheGameplayCameraController().Camera()->WorldToScreenPoint(place).XY();
    }));
  }
  void Stand(const Vector3& place) {  // the way there is long
    game.Run([&] { Maud().Teleport(place, {}); });
    Wait(1);
  }
  template <class T>
  T* Nearest() {
    return game.Run([&] {
      const std::vector<T*> all = game.scenes.FindAll<T>();
      const auto away = [&](const T* each) { return Distance(each->transform->Position(), Here()); };
      return all.empty() ? nullptr : std::ranges::min(all, {}, away);
    });
  }
  int Carried(const char* item) {
    return game.Run([&] { return CharacterDataExtension::CountNonEquipItems(Maud(), BaseGameData::MakeDataId(item)); });
  }

  HomeFriends friends;
  HomeScreen& game = friends.Sit("Flat");
};

TEST_F(FlatGlade, WhoFallsBehindTheFoldIsToldBeforeAndFetchesHisThings) {
  Stand({18.5f, -13.5f, 0});
  ClickOn(Nearest<NpcEntity>()->transform->Position() + Vector3{0, 0.4f, 0});
  Click("Take me to the back.");
  EXPECT_THAT(game.Screen(), testing::HasSubstr("who falls drops all he carries, but not what he wears"));
  Click("Yes");
  ASSERT_TRUE(Until([&] { return HomeFriends::PlaceOf(game) == "flat/DogEar" && HomeFriends::HeroOf(game); }))
      << HomeFriends::PlaceOf(game);
  Wait(1);

  const Vector3 fold = Here(), there = fold + Vector3{-2.5f, 0, 0};
  Stand(there);
  const int potions = Carried("RedPotion");
  ASSERT_GT(potions, 0);
  game.Run([&] {
    Maud().SetCurrentHp(0);
    Maud().Killed(EntityInfo{});
  });
  EXPECT_EQ(Carried("RedPotion"), 0);
  EXPECT_TRUE(game.Run([&] { return Maud().EquipWeapons()->rightHand->NotEmptySlot(); }));
  Click("Come back");
  ASSERT_TRUE(Until([&] { return !Maud().IsDead(); }));
  Wait(1);
  EXPECT_LT(Distance(Here(), fold), 1);

  ClickOn(there);
  EXPECT_TRUE(Reads("Maud’s bundle")) << game.Screen();
  Click("Take all");
  EXPECT_TRUE(Until([&] { return Carried("RedPotion") == potions; }));
  EXPECT_TRUE(Until([&] { return !Nearest<ItemsContainerEntity>(); }));
}

TEST_F(FlatGlade, MonstersHavePocketsThatShowWhatIsInThem) {
  Stand({20.5f, 9, 0});  // before The Round One, which always has some jelly
  ASSERT_TRUE(Until([&] { return Nearest<BaseMonsterCharacterEntity>(); }));
  game.Run([&] {
    BaseMonsterCharacterEntity& monster = *Nearest<BaseMonsterCharacterEntity>();
    Maud().Teleport(monster.transform->Position() + Vector3{0, -1, 0}, {});
    monster.SetCurrentHp(0);
    monster.Killed(Maud().GetInfo());
  });
  EXPECT_TRUE(Reads("The Round One’s pockets")) << game.Screen();
  Click("Take all");
  EXPECT_TRUE(Until([&] { return Carried("SlimeJelly") >= 5; }));
}

TEST_F(FlatGlade, AHedgeIsMadePlantedAndWalkedAround) {
  Stand({-3, -8, 0});
  game.Run([&] {
    for (const auto& [name, amount] : {std::pair("Wood", 1), std::pair("Herb", 1)})
      IncreaseItems(Maud(), CharacterItem::Create(BaseGameData::MakeDataId(name), 1, static_cast<int16_t>(amount)));
  });
  game.hand.Key(KeyCode::B);
  Click("Hedge");
  Click("Make");
  EXPECT_TRUE(Until([&] { return Carried("HedgeItem") == 2; })) << game.Screen();
  game.hand.Key(KeyCode::B);

  game.Run([] { BasePlayerCharacterController::Singleton()->UseHotkey(HotkeyType::Item, "HedgeItem", {}); });
  const Vector3 place = Here() + Vector3{0, -2, 0};
  Wait(0.2);
  ClickOn(place);
  Click("Build here");
  ASSERT_TRUE(Until([&] { return Nearest<BuildingEntity>(); }));
  EXPECT_LT(Distance(Nearest<BuildingEntity>()->transform->Position(), place), 0.5f);

  for (const float x : {-2.0f, -1.0f, 1.0f, 2.0f})  // with four more, there is only the way around it
    game.Run([&] {
      BuildingSaveData more;
      more.SetId(engine::Str("more", x));
      more.SetEntityId(Nearest<BuildingEntity>()->EntityId());
      more.SetCurrentHp(80);
      more.SetPosition(Nearest<BuildingEntity>()->transform->Position() + Vector3{x, 0, 0});
      BaseGameNetworkManager::Singleton()->CreateBuildingEntity(more, false);
    });
  Wait(0.5);
  const Vector3 behind = place + Vector3{0, -1.5f, 0};
  ClickOn(behind);
  EXPECT_TRUE(Until([&] { return Distance(Here(), behind) < 0.5f; })) << Here().x << " " << Here().y;
}

TEST_F(FlatGlade, ACartCarriesItsRiderUntilABoarHasHadEnough) {
  Stand({7.2f, -4.5f, 0});
  VehicleEntity& cart = *Nearest<VehicleEntity>();
  const Vector3 place = cart.transform->Position();
  ClickOn(place + Vector3{0, 0.3f, 0});
  ASSERT_TRUE(Until([&] { return Maud().PassengingVehicleEntity() == &cart; }));
  game.hand.Hold(KeyCode::S);
  Wait(1);
  game.hand.Let(KeyCode::S);
  EXPECT_GT(Distance(cart.transform->Position(), place), 4);

  EXPECT_EQ(cart.CurrentHp(), 120);
  game.Run([&] {
    cart.SetCurrentHp(5);
    const auto boars = game.scenes.FindAll<BaseMonsterCharacterEntity>();
    const auto isBoar = [](const auto* each) { return each->Title() == "Grumpy Boar"; };
    (*std::ranges::find_if(boars, isBoar))->Teleport(cart.transform->Position() + Vector3{1, 0, 0}, {});
  });
  game.hand.Hold(KeyCode::LeftControl);
  EXPECT_TRUE(Until([&] { return !Maud().PassengingVehicleEntity(); }, 20));
  game.hand.Let(KeyCode::LeftControl);
  const auto isBack = [&] {
    const auto* another = Nearest<VehicleEntity>();
    return another && another->CurrentHp() == 120 && Distance(another->transform->Position(), place) < 0.5f;
  };
  EXPECT_TRUE(Until(isBack, 30));
}

}  // namespace
