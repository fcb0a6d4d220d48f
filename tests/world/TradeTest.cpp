// Trades between two players: both offers change hands at once, or neither does.
#include "character/PlayerCharacterDataExtension.h"
#include "core/localisation/UITextKeys.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/EquipmentItems.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "tests/net/Town.h"
#include "world/objects/ItemDropEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;

namespace {

using Table = PlayerCharacterDealingComponent;
using enum UITextKeys;

void MakeGoods() {
  engine::Assets& assets = engine::App::Current().assets;
  auto &arrow = assets.Create<JunkItem>("Arrow"), &sword = assets.Create<JunkItem>("Sword");
  arrow.maxStack = 20;
  sword.maxStack = 1;
  GameInstance::AddItems({&arrow, &sword});
  auto& trader = assets.Create<PlayerCharacter>("Trader");
  trader.stats.baseStats.hp = 100;
  GameInstance::AddCharacters({&trader});
}
int Count(const ICharacterData& hero, const char* item) {
  return CharacterDataExtension::CountNonEquipItems(hero, BaseGameData::MakeDataId(item));
}

class Trade : public testing::Test {
 protected:
  static constexpr size_t ADA = 0, BEN = 1, CID = 2, FAR = 3;

  Trade() {
    for (size_t i = 0; i < told.size(); ++i)
      town.At(i, [&] {
        ClientGenericActions::OnClientReceiveGameMessage().Add(
            nullptr, [this, i](UITextKeys message) { told[i].push_back(message); });
      });
    town.host.Run([&] {
      for (Town::Hero* hero : town.heroes) {
        hero->gameObject->AddComponent<engine::SphereCollider>();
        hero->SetDataId(BaseGameData::MakeDataId("Trader"));
        hero->SetCurrentHp(100);
        Equip(*hero);
      }
    });
    town.Seconds(0.2);
  }

  static void Equip(Town::Hero& hero) {
    hero.SetGold(100);
    hero.SetIsWarping(false);
    hero.NonEquipItems().Clear();
    hero.NonEquipItems().Add(CharacterItem::Create(BaseGameData::MakeDataId("Sword")));
    hero.NonEquipItems().Add(CharacterItem::Create(BaseGameData::MakeDataId("Arrow"), 1, 15));
  }
  // Calls a method of the dealing component in that player's program.
  template <auto Ask, class... Args>
  void Do(size_t who, const Args&... args) {
    town.At(who, [&] { (GameInstance::PlayingCharacterEntity()->Dealing().*Ask)(args...); });
    town.Seconds(0.1);
  }
  void Request(size_t who, size_t whom) {
    Do<&Table::CallServerSendDealingRequest>(who, town.heroes[whom]->ObjectId());
  }
  void Begin(size_t who, size_t whom) {
    Request(who, whom);
    Do<&Table::CallServerAcceptDealingRequest>(whom);
  }
  void Agree(size_t who, size_t whom) {
    for (const size_t each : {who, whom}) Do<&Table::CallServerLockDealing>(each);
    for (const size_t each : {who, whom}) Do<&Table::CallServerConfirmDealing>(each);
  }
  std::vector<UITextKeys> Told(size_t who) { return std::exchange(told[who], {}); }
  std::string Goods(size_t who) {
    return town.host.Run([&] {
      const Town::Hero& hero = *town.heroes[who];
      return engine::Str(Count(hero, "Sword"), " ", Count(hero, "Arrow"), " ", hero.Gold());
    });
  }

  std::array<std::vector<UITextKeys>, 4> told;
  Town town{{{"Ada", 0}, {"Ben", 1}, {"Cid", 0.5f}, {"Far", 30}}, MakeGoods};
};

}  // namespace

TEST_F(Trade, ChangesHandsWhenBothHaveConfirmed) {
  std::string seen;  // what Ben's program shows
  town.At(BEN, [&] {
    Table& table = GameInstance::PlayingCharacterEntity()->Dealing();
    table.onShowDealingRequestDialog.Add(nullptr, [&](Town::Hero& who) { seen += who.CharacterName() + " asks; "; });
    table.onShowDealingDialog.Add(nullptr, [&](Town::Hero& who) { seen += "with " + who.CharacterName() + "; "; });
    table.onUpdateAnotherDealingItems.Add(nullptr, [&](const DealingCharacterItems& items) {
      seen += engine::Str(items.back().characterItem->amount, " of ", items.back().nonEquipIndex, "; ");
    });
    table.onUpdateAnotherDealingGold.Add(nullptr, [&](int32_t gold) {
      if (gold != 0) seen += engine::Str(gold, " gold; ");
    });
  });
  std::string own;  // what Ada's program shows of her own offer
  town.At(ADA, [&] {
    Table& table = GameInstance::PlayingCharacterEntity()->Dealing();
    table.onUpdateDealingItems.Add(
        nullptr, [&](const DealingCharacterItems& items) { own += engine::Str(items.size(), " things; "); });
    table.onUpdateDealingGold.Add(nullptr, [&](int32_t gold) {
      if (gold != 0) own += engine::Str(gold, " gold; ");
    });
    table.onUpdateDealingState.Add(nullptr, [&](DealingState state) {
      if (state == DealingState::LockDealing) own += "locked; ";
    });
  });
  Begin(ADA, BEN);
  Do<&Table::CallServerSetDealingItem>(ADA, int16_t{0}, int16_t{1});
  Do<&Table::CallServerSetDealingItem>(ADA, int16_t{1}, int16_t{3});
  Do<&Table::CallServerSetDealingItem>(ADA, int16_t{1}, int16_t{10});  // replaces the 3
  for (const int16_t pretended : {int16_t{16}, int16_t{-3}})
    Do<&Table::CallServerSetDealingItem>(ADA, int16_t{1}, pretended);
  Do<&Table::CallServerSetDealingGold>(BEN, 5000);  // is cut to what Ben has
  Do<&Table::CallServerSetDealingGold>(ADA, 30);
  EXPECT_EQ(seen, "Ada asks; with Ada; 1 of 0; 3 of 1; 10 of 1; 30 gold; ");
  town.At(BEN, [] { EXPECT_FALSE(GameInstance::PlayingCharacterEntity()->CanDoActions()); });
  Agree(ADA, BEN);
  EXPECT_EQ(own, "1 things; 2 things; 2 things; 30 gold; locked; ");
  EXPECT_EQ(Goods(ADA), "0 5 170");
  EXPECT_EQ(Goods(BEN), "2 25 30");
  EXPECT_EQ(Told(ADA), std::vector<UITextKeys>());
  EXPECT_FALSE(town.heroes[ADA]->Dealing().IsDealing() || town.heroes[BEN]->Dealing().IsDealing());
}

TEST_F(Trade, TheTableHoldsAHundredThings) {
  town.host.Run([&] {
    for (int i = 0; i < 101; ++i)
      town.heroes[ADA]->NonEquipItems().Add(CharacterItem::Create(BaseGameData::MakeDataId("Sword")));
  });
  Begin(ADA, BEN);
  town.At(ADA, [] {
    for (int16_t i = 0; i < 101; ++i) GameInstance::PlayingCharacterEntity()->Dealing().CallServerSetDealingItem(i, 1);
  });
  town.Seconds(0.5);
  EXPECT_EQ(town.heroes[ADA]->Dealing().DealingItems().size(), 100u);
  EXPECT_EQ(Told(ADA), std::vector{UI_ERROR_NOT_ALLOWED});

  // Each change is shown to both players.
  town.At(ADA, [] {
    for (int i = 0; i < 70; ++i) GameInstance::PlayingCharacterEntity()->Dealing().CallServerSetDealingItem(0, 1);
  });
  town.Seconds(0.5);
  EXPECT_GT(Told(ADA).size(), 40u);
  EXPECT_EQ(town.heroes[ADA]->Dealing().DealingItems().size(), 100u);
}

// Its window would cover the button to come back.
TEST_F(Trade, EndsWhenOneOfThemDies) {
  for (const size_t dead : {ADA, BEN}) {
    Begin(ADA, BEN);
    ASSERT_TRUE(town.heroes[ADA]->Dealing().IsDealing());
    town.host.Run([&] {
      town.heroes[dead]->SetCurrentHp(0);
      town.heroes[dead]->ValidateRecovery({});
    });
    town.Seconds(0.1);
    for (const size_t each : {ADA, BEN}) {
      EXPECT_EQ(Told(each), std::vector{UI_ERROR_DEALING_CANCELED});
      town.At(each, [] { EXPECT_FALSE(GameInstance::PlayingCharacterEntity()->Dealing().IsDealing()); });
    }
    town.host.Run([&] {
      town.heroes[dead]->SetCurrentHp(100);
      town.heroes[dead]->OnRespawn();
    });
  }
}

TEST_F(Trade, SaysWhyNot) {
  const auto expect = [&](size_t who, UITextKeys why) { EXPECT_EQ(Told(who), std::vector{why}); };
  Do<&Table::CallServerSendDealingRequest>(ADA, 12345u);
  expect(ADA, UI_ERROR_CHARACTER_NOT_FOUND);
  Request(ADA, ADA);
  expect(ADA, UI_ERROR_CHARACTER_NOT_FOUND);
  Request(ADA, FAR);
  expect(ADA, UI_ERROR_CHARACTER_IS_TOO_FAR);

  Request(ADA, BEN);
  Request(CID, BEN);
  expect(CID, UI_ERROR_CHARACTER_IS_DEALING);
  Do<&Table::CallServerAcceptDealingRequest>(ADA);  // she can't accept her own request
  expect(ADA, UI_ERROR_CANNOT_ACCEPT_DEALING_REQUEST);
  Do<&Table::CallServerDeclineDealingRequest>(BEN);
  expect(ADA, UI_ERROR_DEALING_REQUEST_DECLINED);
  expect(BEN, UI_ERROR_DEALING_REQUEST_DECLINED);

  Request(ADA, BEN);
  town.Seconds(5);
  Do<&Table::CallServerAcceptDealingRequest>(BEN);
  expect(BEN, UI_ERROR_CANNOT_ACCEPT_DEALING_REQUEST);

  Begin(ADA, BEN);
  Request(ADA, CID);
  expect(ADA, UI_ERROR_CHARACTER_IS_DEALING);
  town.host.Run([&] { town.heroes[ADA]->NonEquipItems()[0]->expireTime = 1e10; });
  Do<&Table::CallServerSetDealingItem>(ADA, int16_t{0}, int16_t{1});
  expect(ADA, UI_ERROR_NOT_ALLOWED);
  Do<&Table::CallServerConfirmDealing>(ADA);
  expect(ADA, UI_ERROR_INVALID_DEALING_STATE);
  Do<&Table::CallServerLockDealing>(ADA);
  Do<&Table::CallServerConfirmDealing>(ADA);  // Ben hasn't locked his offer yet
  expect(ADA, UI_ERROR_INVALID_DEALING_STATE);
  Do<&Table::CallServerSetDealingGold>(ADA, 0);
  expect(ADA, UI_ERROR_INVALID_DEALING_STATE);
  Do<&Table::CallServerCancelDealing>(BEN);
  expect(ADA, UI_ERROR_DEALING_CANCELED);
}

TEST_F(Trade, EndsWhenAnOfferIsNotWhatWasShown) {
  const struct {
    const char* trick;
    void (*play)(Town::Hero& ada);
  } cases[] = {
      {"another thing in its place",
       [](Town::Hero& ada) {
         UITextKeys message{};
         CharacterDataExtension::SwapOrMergeItem(ada, 0, 1, message);
       }},
      {"stripped", [](Town::Hero& ada) { ada.NonEquipItems()[0]->level = 0; }},
      {"used up", [](Town::Hero& ada) { CharacterDataExtension::DecreaseItemsByIndex(ada, 1, 1); }},
      {"spent", [](Town::Hero& ada) { ada.SetGold(99); }},
      {"on its way to another map", [](Town::Hero& ada) { ada.SetIsWarping(true); }},
  };
  for (const auto& [trick, play] : cases)
    for (const auto& [first, second] : {std::pair(ADA, BEN), {BEN, ADA}}) {
      town.host.Run([&] { Equip(*town.heroes[ADA]); });
      Begin(ADA, BEN);
      Do<&Table::CallServerSetDealingItem>(ADA, int16_t{0}, int16_t{1});
      Do<&Table::CallServerSetDealingItem>(ADA, int16_t{1}, int16_t{15});
      Do<&Table::CallServerSetDealingGold>(ADA, 100);
      town.host.Run([&] { play(*town.heroes[ADA]); });
      Agree(first, second);
      EXPECT_EQ(Goods(BEN), "1 15 100") << trick;
      EXPECT_EQ(Told(BEN), std::vector{UI_ERROR_DEALING_CANCELED}) << trick;
    }
}

TEST_F(Trade, NobodyGetsMoreThanTheyCanCarry) {
  town.host.Run([&] {
    GameInstance::Items().Get(BaseGameData::MakeDataId("Sword"))->weight = 1;
    Equip(*town.heroes[BEN]);
  });
  Begin(ADA, BEN);
  Do<&Table::CallServerSetDealingItem>(ADA, int16_t{0}, int16_t{1});
  Agree(ADA, BEN);
  EXPECT_EQ(Goods(ADA), "1 15 100");
  EXPECT_EQ(Told(ADA), std::vector{UI_ERROR_ANOTHER_CHARACTER_WILL_OVERWHELMING});
  EXPECT_EQ(Told(BEN), std::vector{UI_ERROR_WILL_OVERWHELMING});
}

TEST_F(Trade, WhatLiesOnTheTableCanBeTakenBack) {
  Begin(ADA, BEN);
  std::vector<size_t> lying;  // how many items Ben's program shows
  town.At(BEN, [&] {
    GameInstance::PlayingCharacterEntity()->Dealing().onUpdateAnotherDealingItems.Add(
        nullptr, [&](const DealingCharacterItems& items) { lying.push_back(items.size()); });
  });
  for (const auto& [place, amount] : {std::pair<int16_t, int16_t>{0, 1}, {1, 10}, {0, 0}, {0, 0}})
    Do<&Table::CallServerSetDealingItem>(ADA, place, amount);
  EXPECT_EQ(lying, (std::vector<size_t>{1, 2, 1}));
  town.At(ADA, [] { EXPECT_EQ(GameInstance::PlayingCharacterEntity()->Dealing().DealingItems().size(), 1u); });
  Agree(ADA, BEN);
  EXPECT_EQ(Goods(BEN), "1 25 100");
}

TEST_F(Trade, BeginsWithoutTheLastOffer) {
  Begin(ADA, BEN);
  Do<&Table::CallServerSetDealingItem>(ADA, int16_t{1}, int16_t{5});
  Do<&Table::CallServerSetDealingGold>(ADA, 10);
  Agree(ADA, BEN);
  Begin(ADA, BEN);
  Agree(ADA, BEN);
  EXPECT_EQ(Goods(BEN), "1 20 110");
}

// Ben has locked his offer. From then on Ada can add to hers, but take nothing back.
TEST_F(Trade, NobodyTakesBackWhatTheOtherCountsOn) {
  Begin(ADA, BEN);
  Do<&Table::CallServerSetDealingItem>(ADA, int16_t{0}, int16_t{1});
  Do<&Table::CallServerSetDealingItem>(ADA, int16_t{1}, int16_t{10});
  Do<&Table::CallServerSetDealingGold>(ADA, 50);
  Do<&Table::CallServerSetDealingGold>(ADA, 40);
  Do<&Table::CallServerLockDealing>(BEN);
  Do<&Table::CallServerSetDealingGold>(ADA, 0);
  for (const int16_t less : {int16_t{1}, int16_t{0}}) Do<&Table::CallServerSetDealingItem>(ADA, int16_t{1}, less);
  town.host.Run([&] {
    UITextKeys message{};
    CharacterDataExtension::SwapOrMergeItem(*town.heroes[ADA], 0, 1, message);
  });
  Do<&Table::CallServerSetDealingItem>(ADA, int16_t{0}, int16_t{15});  // arrows instead of the sword
  EXPECT_EQ(Told(ADA), std::vector(4, UI_ERROR_INVALID_DEALING_STATE));
  town.host.Run([&] {
    UITextKeys message{};
    CharacterDataExtension::SwapOrMergeItem(*town.heroes[ADA], 0, 1, message);
  });
  Do<&Table::CallServerSetDealingItem>(ADA, int16_t{1}, int16_t{12});
  Do<&Table::CallServerSetDealingGold>(ADA, 60);
  Do<&Table::CallServerLockDealing>(ADA);
  for (const size_t each : {ADA, BEN}) Do<&Table::CallServerConfirmDealing>(each);
  EXPECT_EQ(Goods(BEN), "2 27 160");
}

// Each request opens a window for the other player, so repeated ones are blocked after some refusals.
TEST_F(Trade, WhoAlwaysSaysNoIsSoonLeftAlone) {
  int asked = 0;
  const auto ask = [&](int times) {
    for (int i = 0; i < times; ++i) {
      Request(ADA, BEN);
      asked += town.host.Run([&] { return town.heroes[BEN]->Dealing().DealingCharacter() != nullptr; });
      Do<&Table::CallServerDeclineDealingRequest>(BEN);
    }
  };
  for (int i = 0; i < 6; ++i) {  // accepted requests aren't limited
    Begin(ADA, BEN);
    EXPECT_TRUE(town.heroes[BEN]->Dealing().IsDealing());
    Do<&Table::CallServerCancelDealing>(BEN);
  }
  ask(12);
  EXPECT_EQ(asked, 10);
  town.Seconds(30);
  ask(2);
  EXPECT_EQ(asked, 11);
  Begin(BEN, ADA);
  EXPECT_TRUE(town.heroes[ADA]->Dealing().IsDealing()) << "he may still ask her";
}

TEST_F(Trade, WhoIsAskedMayRatherAskSomebodyElse) {
  Request(ADA, BEN);
  Begin(BEN, CID);
  EXPECT_TRUE(town.heroes[CID]->Dealing().IsDealing());
  Do<&Table::CallServerAcceptDealingRequest>(ADA);
  EXPECT_EQ(Told(ADA), std::vector{UI_ERROR_CANNOT_ACCEPT_DEALING_REQUEST});
  EXPECT_TRUE(town.heroes[BEN]->Dealing().IsDealing());
}

TEST_F(Trade, WhoGetsNoAnswerAsksSomebodyElse) {
  Request(ADA, BEN);
  Begin(ADA, CID);
  EXPECT_TRUE(town.heroes[CID]->Dealing().IsDealing());
  Do<&Table::CallServerAcceptDealingRequest>(BEN);  // too late: she asked Cid
  EXPECT_EQ(Told(BEN), std::vector{UI_ERROR_CANNOT_ACCEPT_DEALING_REQUEST});
  EXPECT_EQ(town.heroes[ADA]->Dealing().DealingCharacter(), town.heroes[CID]);
}

TEST_F(Trade, EndsWhenOneLeaves) {
  Begin(ADA, BEN);
  town.At(ADA, [&] { town.clients[ADA]->manager.StopClient(); });
  town.Seconds(0.5);
  EXPECT_EQ(Told(BEN), std::vector{UI_ERROR_DEALING_CANCELED});
  Begin(CID, BEN);
  EXPECT_TRUE(town.heroes[CID]->Dealing().IsDealing());
}

// ---------------------------------------------------------------- whatever they do

namespace {

// Three players who trade, swap, drop and pick up items, leave and return at random.
class Fair {
 public:
  explicit Fair(InventorySystem bags) {
    game.instance.inventorySystem = bags;
    game.instance.baseSlotLimit = 12;
    game.instance.itemAppearDuration = 1e6f;
    MakeGoods();
    engine::GameObject& drop = game.assets.CreateTemplate("entities/Drop");
    drop.AddComponent<engine::SphereCollider>().SetTrigger(true);
    game.instance.itemDropEntityPrefab = &drop.AddComponent<ItemDropEntity>();
    engine::CreateObject("Ground").AddComponent<engine::BoxCollider>().SetSize({100, 0.01f, 100});
    for (size_t i = 0; i < traders.size(); ++i) {
      Town::Hero& trader = Enter(i);
      trader.SetId(engine::Str("trader", i));
      trader.SetGold(i == 0 ? std::numeric_limits<int32_t>::max() - 50 : 1000);
      for (int k = 0; k < 3; ++k) {
        trader.NonEquipItems().Add(CharacterItem::Create(BaseGameData::MakeDataId("Sword")));
        trader.NonEquipItems().Add(CharacterItem::Create(BaseGameData::MakeDataId("Arrow"), 1, 17));
      }
      CharacterDataExtension::FillEmptySlots(trader);
    }
    game.Frame();
  }

  void Step() {
    const size_t who = Any(traders.size());
    Town::Hero* trader = traders[who];
    if (!trader) {
      if (Any(10) == 0) Return(who);
      return;
    }
    if (Any(5) == 0) Mischief(who);
    else GoOn(*trader);
  }

  // The sum of all swords, arrows and gold: carried, on the ground, and of those who have left.
  std::string Sum() {
    int64_t swords = 0, arrows = 0, gold = 0;
    const auto add = [&](const auto& items) {
      for (const CharacterItemPtr& item : items)
        (item->dataId == BaseGameData::MakeDataId("Sword") ? swords : arrows) += item->amount;
    };
    for (size_t i = 0; i < traders.size(); ++i) {
      PlayerCharacterData gone;
      if (!traders[i]) Read(i, gone);
      const IPlayerCharacterData& trader = traders[i] ? static_cast<IPlayerCharacterData&>(*traders[i]) : gone;
      add(trader.NonEquipItems());
      gold += trader.Gold();
    }
    for (const engine::NetworkObject* object : Host().SpawnedObjects())
      if (const auto* drop = object->gameObject->GetComponent<ItemDropEntity>()) add(drop->DropItems());
    return engine::Str(swords, " swords, ", arrows, " arrows, ", gold, " gold");
  }

  TestGame game;
  std::array<Town::Hero*, 3> traders{};
  int payments = 0;

 private:
  size_t Any(size_t count) { return static_cast<size_t>(random.Next(0, static_cast<int32_t>(count))); }

  int16_t AnyPlace() { return static_cast<int16_t>(Any(13)); }
  int16_t AnyAmount() { return static_cast<int16_t>(static_cast<int>(Any(22)) - 1); }

  // Most of the time, takes the next step towards the end of a trade.
  void GoOn(Town::Hero& trader) {
    Table& table = trader.Dealing();
    if (table.DealingState() >= DealingState::LockDealing) {
      table.CallServerConfirmDealing();
    } else if (table.DealingState() == DealingState::Dealing) {
      if (const size_t what = Any(4); what == 0) table.CallServerSetDealingGold(static_cast<int32_t>(Any(300)) - 10);
      else if (const int16_t place = AnyPlace(); what < 3 && trader.NonEquipItems().HasIndex(place))
        table.CallServerSetDealingItem(place, std::min(trader.NonEquipItems()[place]->amount, AnyAmount()));
      else table.CallServerLockDealing();
    } else if (table.DealingCharacter()) {
      table.CallServerAcceptDealingRequest();
    } else if (const Town::Hero* other = traders[Any(traders.size())]) {
      table.CallServerSendDealingRequest(other->ObjectId());
    }
  }
  // Disturbs a trade in some way.
  void Mischief(size_t who) {
    Town::Hero& trader = *traders[who];
    Table& table = trader.Dealing();
    UITextKeys message{};
    switch (Any(14)) {
      case 0:
        return Leave(who);
      case 1:
        table.CallServerCancelDealing();
        break;
      case 2:
        table.CallServerDeclineDealingRequest();
        break;
      case 3:
        table.CallServerAcceptDealingRequest();
        break;
      case 4:
        table.CallServerSetDealingItem(AnyPlace(), AnyAmount());
        break;
      case 5:
        table.CallServerConfirmDealing();
        break;
      case 6:
        trader.CallServerPickupNearbyItems();
        break;
      case 7:
        trader.CallServerDropItem(AnyPlace(), AnyAmount());
        break;
      default:
        CharacterDataExtension::SwapOrMergeItem(trader, AnyPlace(), AnyPlace(), message);
    }
  }

  Town::Hero& Enter(size_t who) {
    Town::Hero& trader = game.Spawn<Town::Hero>("Trader");
    trader.SetDataId(BaseGameData::MakeDataId("Trader"));
    trader.SetLevel(1);
    trader.SetCurrentHp(100);
    trader.gameObject->AddComponent<engine::SphereCollider>();
    trader.onGoldChange.Add(nullptr, [this](int32_t) { ++payments; });
    return *(traders[who] = &trader);
  }
  void Leave(size_t who) {
    ByteWriter writer;
    PlayerCharacterDataExtension::SerializeCharacterData(*traders[who], writer);
    kept[who] = writer.Take();
    traders[who]->NetworkDestroy();
    traders[who] = nullptr;
  }
  void Return(size_t who) { Read(who, Enter(who)); }
  void Read(size_t who, IPlayerCharacterData& character) const {
    ByteReader reader(kept[who]);
    ASSERT_TRUE(PlayerCharacterDataExtension::DeserializeCharacterData(character, reader));
  }

  std::array<std::vector<uint8_t>, 3> kept;
  engine::SeededRandom random{20};
};

}  // namespace

TEST(Trades, NeitherDoubleNorLoseAnything) {
  for (const InventorySystem bags : {InventorySystem::Simple, InventorySystem::LimitSlots}) {
    Fair fair(bags);
    const std::string sum = fair.Sum();
    for (int step = 0; step < 10000; ++step) {
      fair.Step();
      if (step % 3 != 0) continue;
      fair.game.Frame();
      ASSERT_EQ(fair.Sum(), sum) << "after " << step << " steps";
    }
    EXPECT_GT(fair.payments, 100) << "they hardly ever agree";
  }
}
