// What only the flat world has, tried as a player meets it: with clicks, keys and the texts on the screen.
#include "character/CharacterItem.h"
#include "character/CharacterRecords.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "combat/MonsterActivityComponent.h"
#include "engine/view/Camera.h"
#include "engine/view/SpriteRenderer.h"
#include "inventory/ItemStacks.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "tests/kit/GamePlayer.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/Loot.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

class FlatGlade : public testing::Test {
 protected:
  void SetUp() override { maud.Enter("Single player", "Maud"); }

  Vector3 Here() { return maud.Hero().transform->Position(); }
  void Stand(const Vector3& place) {  // saves the long walk
    maud.game.Run([&] { maud.Hero().Teleport(place, {}); });
    maud.Wait(1);
  }
  void ClickOn(const Vector3& place) { maud.game.hand.Click(maud.Camera().WorldToScreenPoint(place).XY()); }
  template <class T>
  T* Nearest() {
    return maud.game.Run([&] {
      const std::vector<T*> all = maud.game.scenes.FindAll<T>();
      const auto away = [&](const T* each) { return Distance(each->transform->Position(), Here()); };
      return all.empty() ? nullptr : std::ranges::min(all, {}, away);
    });
  }

  HomeFriends friends;
  GamePlayer maud{friends, "Flat"};
};

TEST_F(FlatGlade, WhoFallsBehindTheFoldIsToldBeforeAndFetchesHisThings) {
  Stand({18.5f, -13.5f, 0});
  ClickOn(Nearest<NpcEntity>()->transform->Position() + Vector3{0, 0.4f, 0});
  maud.Click("Take me to the back.");
  EXPECT_TRUE(maud.Sees("if you fall, you drop all that you carry, but not what you wear"));
  maud.Click("Let's go.");
  ASSERT_TRUE(
      maud.Until([&] { return HomeFriends::PlaceOf(maud.game) == "flat/DogEar" && HomeFriends::HeroOf(maud.game); }));
  maud.Wait(1);

  const Vector3 fold = Here(), there = fold + Vector3{-2.5f, 0, 0};
  Stand(there);
  const int potions = maud.Count("RedPotion");
  ASSERT_GT(potions, 0);
  maud.game.Run([&] {
    maud.Hero().SetCurrentHp(0);
    maud.Hero().Killed(EntityInfo{});
  });
  EXPECT_EQ(maud.Count("RedPotion"), 0);
  EXPECT_TRUE(maud.game.Run([&] { return maud.Hero().EquipWeapons()->rightHand->GetItem(); }));
  maud.Click("Come back");
  ASSERT_TRUE(maud.Until([&] { return !maud.Hero().IsDead(); }));
  maud.Wait(1);
  EXPECT_LT(Distance(Here(), fold), 1);

  ClickOn(there);
  EXPECT_TRUE(maud.Sees("Maud’s bundle")) << maud.Screen();
  maud.Click("Take all");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("RedPotion") == potions; }));
  EXPECT_TRUE(maud.Until([&] { return !Nearest<ItemsContainerEntity>(); }));
}

TEST_F(FlatGlade, WhoGoesBehindAHouseIsSeenThroughIt) {
  const auto alpha = [&] {
    return maud.game.Run(
        [&] { return maud.game.scenes.FindByName("Clover’s house")->GetComponent<engine::SpriteRenderer>()->color.a; });
  };
  Stand({-6.5f, 5.2f, 0});
  EXPECT_LT(alpha(), 0.5f);
  Stand({-6.5f, 1.5f, 0});
  EXPECT_EQ(alpha(), 1);
}

TEST_F(FlatGlade, MonstersHavePocketsThatShowWhatIsInThem) {
  Stand({20.5f, 9, 0});  // near The Round One, which always drops jelly
  maud.game.Run([&] {
    BaseMonsterCharacterEntity& monster = *Nearest<BaseMonsterCharacterEntity>();
    maud.Hero().Teleport(monster.transform->Position() + Vector3{0, -1, 0}, {});
    monster.SetCurrentHp(0);
    monster.Killed(maud.Hero().GetInfo());
  });
  EXPECT_TRUE(maud.Sees("The Round One’s pockets")) << maud.Screen();
  maud.Click("Take all");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("SlimeJelly") >= 5; }));
}

// Seen from above, nothing lies behind another thing.
TEST_F(FlatGlade, WhatLiesOnTheFallenCanBeClickedOn) {
  Stand({-3, -8, 0});
  for (const float x : {-1.5f, 0.0f, 1.5f}) {
    const Vector3 place = Here() + Vector3{x, -1, 0};
    const engine::Ref<ItemDropEntity> apple = maud.game.Run([&] {
      BaseMonsterCharacterEntity& slime = *Nearest<BaseMonsterCharacterEntity>();
      slime.Teleport(place, {});
      slime.SetCurrentHp(0);
      return ItemDropEntity::DropItem(GameInstance::Singleton()->itemDropEntityPrefab, LootPlace{place, {}},
                                      CharacterItem::Create(BaseGameData::MakeDataId("Apple")), {}, 60);
    });
    maud.Wait(0.2);
    ClickOn(place + Vector3{0, 0.1f, 0});
    EXPECT_TRUE(maud.Until([&] { return !apple; }, 2)) << x;
  }
}

TEST_F(FlatGlade, AHedgeIsMadePlantedAndWalkedAround) {
  Stand({-3, -8, 0});
  maud.game.Run([&] {
    for (const char* name : {"Wood", "Herb"})
      CharacterDataExtension::IncreaseItems(maud.Hero(), CharacterItem::Create(BaseGameData::MakeDataId(name), 1, 1));
  });
  maud.With(KeyCode::B, [&] {
    maud.Click("Hedge");
    maud.Click("Make");
    EXPECT_TRUE(maud.Until([&] { return maud.Count("HedgeItem") == 2; })) << maud.Screen();
  });
  maud.Key(KeyCode::I);
  maud.Choose("HedgeItem");
  maud.Click("Use");
  const Vector3 place = Here() + Vector3{0, -2, 0};
  ClickOn(place);
  maud.Click("Build here");
  ASSERT_TRUE(maud.Until([&] { return Nearest<BuildingEntity>(); }));
  maud.Key(KeyCode::Escape);  // the other one stays in the bag
  const BuildingEntity& hedge = *Nearest<BuildingEntity>();
  EXPECT_LT(Distance(hedge.Position(), place), 0.5f);

  for (const float x : {-2.0f, -1.0f, 1.0f, 2.0f})  // with four more, the hedge can only be walked around
    maud.game.Run([&] {
      BuildingSaveData more;
      more.SetId(engine::Str("more", x));
      more.SetEntityId(hedge.EntityId());
      more.SetCurrentHp(hedge.CurrentHp());
      more.SetPosition(hedge.Position() + Vector3{x, 0, 0});
      BaseGameNetworkManager::Singleton()->CreateBuildingEntity(more, false);
    });
  maud.Wait(0.5);
  const Vector3 behind = place + Vector3{0, -1.5f, 0};
  ClickOn(behind);
  EXPECT_TRUE(maud.Until([&] { return Distance(Here(), behind) < 0.5f; })) << Here().x << " " << Here().y;

  // A foe behind it: on the straight line, the hero would be near enough in the middle of the hedge.
  const Vector3 foe = hedge.Position() + Vector3{0, -1.3f, 0};
  Stand(place + Vector3{0, 2, 0});
  BaseMonsterCharacterEntity& slime = *maud.game.Run([&] {
    const auto all = maud.game.scenes.FindAll<BaseMonsterCharacterEntity>();
    return *std::ranges::find_if(all, [](const auto* each) { return each->Title() == "Meadow Slime"; });
  });
  maud.game.Run([&] {
    slime.Teleport(foe, {});
    slime.gameObject->GetComponent<MonsterActivityComponent>()->SetEnabled(false);
  });
  maud.Wait(0.1);
  ClickOn(foe + Vector3{0, 0.3f, 0});
  EXPECT_TRUE(maud.Until([&] { return slime.CurrentHp() < slime.MaxHp(); })) << Here().x << " " << Here().y;
}

TEST_F(FlatGlade, ATapOnAHotkeyIsEnoughToPlantAHedge) {
  Stand({-3, -8, 0});
  maud.game.Run([&] {
    CharacterDataExtension::IncreaseItems(maud.Hero(),
                                          CharacterItem::Create(BaseGameData::MakeDataId("HedgeItem"), 1, 1));
    maud.Hero().CallServerAssignHotkey("2", HotkeyType::Item, "HedgeItem");
    engine::Input::Current().platform = engine::Platform::Mobile;
  });
  maud.Wait(0.2);
  const Vector2 slot = maud.game.hand.MiddleOf("Slot2");
  for (const auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) maud.game.hand.Finger(1, phase, slot);
  maud.Wait(0.2);
  maud.Click("Build here");
  EXPECT_TRUE(maud.Until([&] { return maud.Count("HedgeItem") == 0; })) << maud.Screen();
}

TEST_F(FlatGlade, NobodyPlantsAHedgeOnABush) {
  const Vector3 bush{13.5f, -11.5f, 0};
  Stand(bush + Vector3{0, 2, 0});
  maud.game.Run([&] {
    CharacterDataExtension::IncreaseItems(maud.Hero(),
                                          CharacterItem::Create(BaseGameData::MakeDataId("HedgeItem"), 1, 1));
  });
  maud.Key(KeyCode::I);
  maud.Choose("HedgeItem");
  maud.Click("Use");
  ClickOn(bush);
  EXPECT_TRUE(maud.Sees("Somebody or something is in the way")) << maud.Screen();
}

TEST_F(FlatGlade, ACartCarriesItsRiderUntilABoarHasHadEnough) {
  Stand({7.2f, -4.5f, 0});
  VehicleEntity& cart = *Nearest<VehicleEntity>();
  const Vector3 place = cart.transform->Position();
  ClickOn(place + Vector3{0, 0.3f, 0});
  ASSERT_TRUE(maud.Until([&] { return maud.Hero().PassengingVehicleEntity() == &cart; }));
  maud.game.hand.Hold(KeyCode::S);
  maud.Wait(1);
  maud.game.hand.Let(KeyCode::S);
  EXPECT_GT(Distance(cart.transform->Position(), place), 4);

  const int32_t whole = cart.CurrentHp();
  maud.game.Run([&] {
    cart.SetCurrentHp(5);
    const auto all = maud.game.scenes.FindAll<BaseMonsterCharacterEntity>();
    const auto isBoar = [](const auto* each) { return each->Title() == "Grumpy Boar"; };
    (*std::ranges::find_if(all, isBoar))->Teleport(cart.transform->Position() + Vector3{1, 0, 0}, {});
  });
  maud.game.hand.Hold(KeyCode::LeftControl);
  EXPECT_TRUE(maud.Until([&] { return !maud.Hero().PassengingVehicleEntity(); }, 20));
  maud.game.hand.Let(KeyCode::LeftControl);
  const auto isBack = [&] {
    const auto* another = Nearest<VehicleEntity>();
    return another && another->CurrentHp() == whole && Distance(another->transform->Position(), place) < 0.5f;
  };
  EXPECT_TRUE(maud.Until(isBack, 30));
}

}  // namespace
