// A town that adds up what the database holds: what would be left of the world if every server died now.
//
//   SavedTown town;                     Ada and Ben stand in the village, with 100 gold and three apples each
//   EXPECT_EQ(town.Saved(), WORLD);     all gold and all apples, in bags, banks, storages and mails
#pragma once

#include "gamedata/BaseItem.h"
#include "gamedata/CashShop.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/EquipmentTypes.h"
#include "net/GameNetworkingConsts.h"
#include "online/database/StoredRecords.h"
#include "tests/kit/ItemLists.h"
#include "tests/online/OnlineTown.h"
#include "tests/online/SavedThings.h"
#include "world/buildings/StorageEntity.h"
#include "world/objects/ItemDropEntity.h"

class SavedTown : public OnlineTown {
 public:
  explicit SavedTown(const std::function<void()>& data = {}, const std::string& file = ":memory:")
      : OnlineTown(
            [data] {
              MakeThings();
              if (data) data();
            },
            file) {
    for (const char* name : {"Ada", "Ben"}) Join(name);
    Seconds(3);  // until they are saved
  }
  OnlineTown::Hero& Hero(const std::string& name) { return *HeroAt("Village", name); }
  Kalvora::MMO::MapPersistence& Persistence() { return At("Village").manager.Persistence(); }
  template <class Work>
  decltype(auto) InVillage(const Work& work) {
    return At("Village").Run(work);
  }
  OnlineTown::Player& Person(const std::string& name) {
    return **std::ranges::find_if(players, [&](const auto& each) { return each->name == name; });
  }

  // Sends a player's request to the map server. Ask waits for the answer: "done" or "refused", with the message's
  // number if it has one.
  template <class Asked, class Answered>
  auto Begin(const std::string& name, const engine::Request<Asked, Answered>& request,
             const std::type_identity_t<Asked>& asked = {}) {
    Player& player = Person(name);
    return player.Run([&] { return player.manager.client.Ask(engine::SERVER_CONNECTION, request, asked); });
  }
  template <class Asked, class Answered>
  std::string Ask(const std::string& name, const engine::Request<Asked, Answered>& request,
                  const std::type_identity_t<Asked>& asked = {}) {
    const auto answer = Begin(name, request, asked);
    if (!Until([&] { return answer.IsDone(); })) return "nothing";
    const int code = static_cast<int>(answer.Result().response.message);
    return (answer.Result().code == engine::AckCode::Success ? "done" : "refused") +
           (code == 0 ? "" : engine::Str(' ', code));
  }

  int32_t SavedGoldOf(const std::string& name) {  // with what is still on its way
    return database->Run([&] {
      auto& tables = *database->manager.database;
      auto row = tables.Run("SELECT id, data FROM characters WHERE characterName = ?", {name});
      Kalvora::PlayerCharacterData character;
      EXPECT_TRUE(row.Read() && Kalvora::MMO::Unpack(row.GetBlob("data"), character));
      auto dues = tables.Run("SELECT gold FROM dues WHERE characterId = ?", {row.GetString("id")});
      while (dues.Read()) character.SetGold(character.Gold() + dues.GetInt32("gold"));
      return character.Gold();
    });
  }
  std::string Saved() {
    return database->Run([&] {
      const SavedThings saved(*database->manager.database);
      int apples = 0;
      for (const SavedThings::Thing& thing : saved.things) apples += thing.item->amount;
      return engine::Str(saved.gold, " gold, ", apples, " apples");
    });
  }

  static void MakeThings() {
    using namespace Kalvora;
    auto& rule = dynamic_cast<DefaultGameplayRule&>(*GameInstance::Singleton()->gameplayRule);
    rule.hungryWhenFoodLowerThan = rule.thirstyWhenWaterLowerThan = 0;  // long waits must not hurt anybody
    engine::Assets& assets = engine::App::Current().assets;
    auto &cap = assets.Create<ArmorItem>("Cap"), &hood = assets.Create<ArmorItem>("Hood");
    cap.armorType = hood.armorType = &assets.Create<ArmorType>("CapType");
    auto& sword = assets.Create<WeaponItem>("Sword");
    sword.weaponType = &assets.Create<WeaponType>("SwordType");
    GameInstance::AddItems({&cap, &hood, &sword});
    engine::GameObject& box = assets.CreateTemplate("Chest");
    box.AddComponent<engine::SphereCollider>().SetTrigger(true);
    auto& chest = box.AddComponent<StorageEntity>();
    chest.canUseByEveryone = true;
    GameInstance::AddBuildingEntities({&chest});
    engine::GameObject& drop = assets.CreateTemplate("Drop");
    drop.AddComponent<engine::SphereCollider>().SetTrigger(true);
    GameInstance::Singleton()->itemDropEntityPrefab = &drop.AddComponent<ItemDropEntity>();
    auto& offer = assets.Create<CashShopItem>("Apple and gold");
    offer.sellPriceCash = 5;
    offer.sellPriceGold = 3;
    offer.receiveGold = 1;
    offer.receiveItems = {{GameInstance::Items().Get(BaseGameData::MakeDataId("Apple")), 1}};
    GameInstance::CashShopItems().TryAdd(offer.DataId(), &offer);
  }
};
