// Ada sends requests to a LAN game's server. The answer is "done" or "refused", with the message's number if it has
// one.
#pragma once

#include "engine/physics/Colliders3D.h"
#include "gamedata/CashShop.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/EquipmentTypes.h"
#include "net/GameNetworkingConsts.h"
#include "tests/kit/ItemLists.h"
#include "tests/net/Town.h"
#include "world/buildings/StorageEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"

class Asker : public testing::Test {
 protected:
  template <class T>
  static T& Make(const char* name, int16_t maxStack = 1) {
    T& item = engine::App::Current().assets.Create<T>(name);
    item.maxStack = maxStack;
    Kalvora::GameInstance::AddItems({&item});
    return item;
  }
  static void MakeThings() {
    engine::Assets& assets = engine::App::Current().assets;
    auto& apple = Make<Kalvora::JunkItem>("Apple", 10);
    Make<Kalvora::JunkItem>("Pear", 10);
    Make<Kalvora::WeaponItem>("Axe").weaponType = &assets.Create<Kalvora::WeaponType>("AxeType");
    Make<Kalvora::ArmorItem>("Cap").armorType = &assets.Create<Kalvora::ArmorType>("CapType");
    const auto offer = [&](const char* name, int32_t cash, int32_t gold) {
      auto& made = assets.Create<Kalvora::CashShopItem>(name);
      made.sellPriceCash = cash;
      made.sellPriceGold = gold;
      made.receiveGold = 1;
      made.receiveItems = {{&apple, 4}};
      Kalvora::GameInstance::CashShopItems().TryAdd(made.DataId(), &made);
    };
    offer("Both", 5, 20);
    offer("OnlyGold", 0, 20);
    auto& villager = assets.Create<Kalvora::PlayerCharacter>("Villager");
    villager.stats.baseStats.hp = 100;
    Kalvora::GameInstance::AddCharacters({&villager});
    engine::GameObject& chest = assets.CreateTemplate("Chest");
    chest.AddComponent<engine::SphereCollider>().SetRadius(0.5f);
    chest.AddComponent<Kalvora::StorageEntity>();
    engine::GameObject& drop = assets.CreateTemplate("Drop");
    drop.AddComponent<engine::SphereCollider>().SetTrigger(true);
    Kalvora::GameInstance::Singleton()->itemDropEntityPrefab = &drop.AddComponent<Kalvora::ItemDropEntity>();
    engine::GameObject& corpse = assets.CreateTemplate("Corpse");
    corpse.AddComponent<engine::SphereCollider>().SetTrigger(true);
    corpse.AddComponent<Kalvora::ItemsContainerEntity>();
  }
  template <class Work>
  decltype(auto) OnServer(const Work& work) {
    return town.host.Run(work);
  }

  Asker() {
    OnServer([&] {
      for (Town::Hero* hero : town.heroes) {
        hero->SetDataId(Kalvora::BaseGameData::MakeDataId("Villager"));
        hero->SetCurrentHp(100);
      }
    });
  }

  // Builds a chest of Ada's beside Ben.
  Kalvora::StorageEntity& Build(const std::string& id, bool isForEveryone) {
    auto& chest = town.Spawn<Kalvora::StorageEntity>("Chest", Town::NOBODY, [&](auto& building) {
      building.SetId(id);
      building.SetCreatorId(ada.Id());
      building.canUseByEveryone = isForEveryone;
      building.transform->SetPosition(ben.transform->Position());
    });
    OnServer([&] { Kalvora::GameInstance::ServerBuildingHandlers()->AddBuilding(id, chest); });
    return chest;
  }

  template <class Asked, class Answered>
  std::string Ask(const engine::Request<Asked, Answered>& request, const std::type_identity_t<Asked>& asked = {},
                  size_t client = 0) {
    const auto answer = town.Ask(client, request, asked);
    const int code = static_cast<int>(answer.response.message);
    return (answer.code == engine::AckCode::Success ? "done" : "refused") + (code == 0 ? "" : engine::Str(' ', code));
  }
  void Carry(const std::string& items) {
    OnServer([&] { Fill(ada.NonEquipItems(), items); });
  }
  std::string Carried() {
    return OnServer([&] { return Show(ada.NonEquipItems()); });
  }

  Town town{{{"Ada", 0}, {"Ben", 3}}, MakeThings};
  Town::Hero &ada = *town.heroes[0], &ben = *town.heroes[1];
};
