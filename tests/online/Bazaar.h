// Game data in which everything can be bought, sold, made, taken apart, built and torn down, always at the same price.
// So the sum of all prices only grows when somebody cheats.
#pragma once

#include <map>

#include "character/CharacterRelatesDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/Attributes.h"
#include "gamedata/CashShop.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemCraft.h"
#include "gamedata/ItemRefine.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "gamedata/Skill.h"
#include "gamedata/UsableItems.h"
#include "net/social/SocialSystemSetting.h"
#include "world/buildings/CampFireEntity.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/QueuedWorkbenchEntity.h"
#include "world/buildings/StorageEntity.h"
#include "world/buildings/WorkbenchEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

class Bazaar {
 public:
  // Adds the data to the running program, which must have the apples and maps of OnlineTown.
  static void Make() {
    using namespace Kalvora;
    engine::Assets& assets = engine::App::Current().assets;
    GameInstance& game = *GameInstance::Singleton();
    BaseItem& apple = *GameInstance::Items().Get(BaseGameData::MakeDataId("Apple"));
    apple.sellPrice = 4;  // the cash shop sells an apple and a piece of gold for 5 cash
    auto& pie = Thing<JunkItem>("Pie", 8);
    auto& juice = Thing<PotionItem>("Juice", 4);
    auto& gem = Thing<SocketEnhancerItem>("Gem", 10);
    auto& sword = Thing<WeaponItem>("Sword", 40);
    auto& bell = Thing<PetItem>("Bell", 30);
    auto& whistle = Thing<MountItem>("Whistle", 30);
    pie.maxStack = juice.maxStack = 5;
    sword.weaponType = &assets.Create<WeaponType>("SwordType");
    sword.maxSocket = 2;
    sword.maxDurability = 10;
    sword.dismantleReturnItems = {{&apple, 10}};
    sword.itemRefine = &assets.Create<ItemRefine>("Prices");
    sword.itemRefine->levels = {{.successRate = 0.5f, .requireGold = 1}, {.successRate = 0.5f, .requireGold = 1}};
    sword.itemRefine->repairPrices = {{.durabilityRate = 1, .requireGold = 1}};
    bell.petEntity = &MakeWolf();
    whistle.mountEntity = &MakeHorse();
    GameInstance::AddItems({&pie, &juice, &gem, &sword, &bell, &whistle});
    MakeBards();

    auto& shard = assets.Create<Currency>(CURRENCY);  // worth one piece of gold
    GameInstance::AddCurrencies({&shard});
    auto& shards = assets.Create<CashShopItem>("Shards");
    shards.sellPriceCash = 10;
    shards.receiveCurrencies = {{&shard, 10}};
    GameInstance::AddCashShopItems({&shards});

    const ItemCraft bake{.craftingItem = &pie, .amount = 1, .craftRequirements = {{&apple, 2}}};
    const ItemCraft unbake{.craftingItem = &apple, .amount = 2, .craftRequirements = {{&pie, 1}}};
    auto &baking = assets.Create<ItemCraftFormula>("Bake"), &unbaking = assets.Create<ItemCraftFormula>("Unbake");
    baking.itemCraft = bake;
    unbaking.itemCraft = unbake;
    GameInstance::AddItemCraftFormulas(0, {&baking, &unbaking});

    auto &coffer = Building<StorageEntity>("Coffer"), &crate = Building<StorageEntity>("Crate");
    auto& door = Building<DoorEntity>("Door");
    auto& fire = Building<CampFireEntity>("Fire");
    auto& oven = Building<WorkbenchEntity>("Oven");
    auto& bench = Building<QueuedWorkbenchEntity>("Bench");
    crate.canUseByEveryone = true;
    coffer.lockable = door.lockable = true;
    fire.convertItems = {{.item = {&pie, 1}, .convertInterval = 1, .convertedItem = {&apple, 2}}};
    oven.itemCrafts = {bake, unbake};
    bench.itemCraftFormulas = {&baking, &unbaking};

    BaseItem& cap = *GameInstance::Items().Get(BaseGameData::MakeDataId("Cap"));
    cap.sellPrice = 10;
    game.startItems = {{&apple, 10}, {&cap, 1}, {&sword, 2}, {&gem, 3},
                       {&juice, 5},  {&pie, 5}, {&bell, 1},  {&whistle, 1}};
    for (const BuildingEntity* building :
         std::initializer_list<BuildingEntity*>{&coffer, &crate, &door, &fire, &oven, &bench}) {
      BaseItem* kit = building->droppingItems.front().item;
      GameInstance::AddItems({kit});
      game.startItems.push_back({kit, 2});
    }
    game.socialSystemSetting->createGuildRequiredGold = 1;
    game.canRefineItemByPlayer = game.canDismantleItemByPlayer = game.canRepairItemByPlayer = true;
    game.enhancerRemoval.returnEnhancerItem = true;
    game.itemAppearDuration = 1e6f;
    game.itemLootLockDuration = game.useItemDelay = 0;
    MakeMaps(MakeMerchant(bake, {.item = &gem, .sellPrices = {{&shard, 10}}}));
  }

  // How many there are of each item, of gold and of cash.
  struct Goods : std::map<std::string, int64_t> {
    void Add(const Kalvora::CharacterItemPtr& item) {
      if (Kalvora::IsEmptySlot(item)) return;
      (*this)[item->GetItem()->Id()] += item->amount;
      for (const int32_t enhancer : item->sockets)
        if (const Kalvora::BaseItem* data = Kalvora::GameInstance::Items().Get(enhancer)) ++(*this)[data->Id()];
    }
    void Add(const Kalvora::BuildingEntity& building) {  // what drops when it is torn down
      for (const auto& [item, amount] : building.droppingItems) (*this)[item->Id()] += amount;
    }
    int64_t Price() const {  // what merchants pay for all of it
      int64_t price = 0;
      for (const auto& [name, count] : *this) {
        const auto* item = Kalvora::GameInstance::Items().Get(Kalvora::BaseGameData::MakeDataId(name));
        price += count * (item ? item->sellPrice : 1);
      }
      return price;
    }
    std::string ChangesSince(const Goods& before) const {
      Goods changes = *this;
      for (const auto& [name, count] : before) changes[name] -= count;
      std::string text;
      for (const auto& [name, count] : changes)
        if (count != 0) text += engine::Str(name, ' ', count, ", ");
      return text;
    }
  };
  static int64_t PriceOfNewcomer() {  // the price of all that a new character owns
    const Kalvora::GameInstance& game = *Kalvora::GameInstance::Singleton();
    int64_t price = game.startGold;
    for (const auto& [item, amount] : game.startItems) price += int64_t{item->sellPrice} * amount;
    return price;
  }

 private:
  static constexpr const char* CURRENCY = "Shard";

  static engine::GameObject& Template(const std::string& name) {
    engine::GameObject& object = engine::App::Current().assets.CreateTemplate(name);
    object.AddComponent<engine::SphereCollider>().SetTrigger(true);
    return object;
  }
  static Kalvora::BaseMonsterCharacterEntity& MakeWolf() {
    auto& kind = engine::App::Current().assets.Create<Kalvora::MonsterCharacter>("Wolf");
    kind.characteristic = Kalvora::MonsterCharacteristic::NoHarm;
    kind.stats.baseStats.hp = 50;
    auto& wolf = Template("Wolf's body").AddComponent<Kalvora::BaseMonsterCharacterEntity>();
    wolf.characterDatabase = &kind;
    return wolf;
  }
  static Kalvora::VehicleEntity& MakeHorse() {
    auto& horse = Template("Horse").AddComponent<Kalvora::VehicleEntity>();
    horse.seats.resize(2);
    return horse;
  }
  // Bards: a second class, with a skill that knights can't learn.
  static void MakeBards() {
    using namespace Kalvora;
    engine::Assets& assets = engine::App::Current().assets;
    auto& strength = assets.Create<Attribute>("Strength");
    auto& song = assets.Create<Skill>("Song");
    song.maxLevel = 5;
    song.skillBuffType = Skill::SkillBuffType::BuffToUser;
    GameInstance::AddAttributes({&strength});
    auto& bard = assets.Create<PlayerCharacter>("Bard");
    bard.stats.baseStats.hp = 100;
    bard.skillLevels = {{&song, 1}};
    for (const auto& [id, knight] : GameInstance::PlayerCharacters()) bard.startMap = knight->startMap;
    for (const auto& [id, body] : GameInstance::PlayerCharacterEntities()) body->characterDatabases.push_back(&bard);
    GameInstance::AddCharacters({&bard});
  }

  template <class T>
  static T& Thing(const std::string& name, int32_t price) {
    T& item = engine::App::Current().assets.Create<T>(name);
    item.sellPrice = price;
    return item;
  }
  template <class T>
  static T& Building(const std::string& name) {
    engine::GameObject& object = Template(name);
    T& building = object.AddComponent<T>();
    building.canBuildOnAnySurface = true;
    auto& kit = Thing<Kalvora::BuildingItem>("Kit for a " + name, 20);
    kit.buildingEntity = &building;
    building.droppingItems = {{&kit, 1}};
    return building;
  }

  static Kalvora::BaseNpcDialog& MakeMerchant(const Kalvora::ItemCraft& bake, const Kalvora::NpcSellItem& forShards) {
    using namespace Kalvora;
    using enum NpcDialogType;
    const auto say = [](const char* name, NpcDialogType type) -> NpcDialog& {
      auto& dialog = engine::App::Current().assets.Create<NpcDialog>(name);
      dialog.type = type;
      return dialog;
    };
    NpcDialog &hello = say("Hello", Normal), &offer = say("Offer", NpcDialogType::Quest), &shop = say("Shop", Shop);
    NpcDialog &make = say("Make", CraftItem), &bank = say("Bank", PlayerStorage), &vault = say("Vault", GuildStorage);
    hello.menus = {{.dialog = &offer}, {.dialog = &shop}, {.dialog = &make}, {.dialog = &bank}, {.dialog = &vault}};
    auto& quest = engine::App::Current().assets.Create<class Quest>("Errand");
    const ItemAmount apples = bake.craftRequirements.front();
    quest.tasks = {{.taskType = QuestTaskType::CollectItem, .itemAmount = apples}};
    quest.rewardGold = apples.item->sellPrice * apples.amount;
    quest.canRepeat = true;
    offer.quest = &quest;
    offer.questAcceptedDialog = offer.questCompletedDialog = &offer;
    make.itemCraft = bake;
    make.craftDoneDialog = &make;
    for (const auto& [id, item] : GameInstance::Items())
      if (item->sellPrice > 0) shop.sellItems.push_back({.item = item, .sellPrice = item->sellPrice});
    shop.sellItems.insert(shop.sellItems.begin(), forShards);
    GameInstance::AddQuests({&quest});
    return hello;
  }

  // Each map has a merchant, and portals to all other maps. The cave is an instance: each party has one of its own.
  static void MakeMaps(Kalvora::BaseNpcDialog& hello) {
    using namespace Kalvora;
    auto& npc = Template("Merchant").AddComponent<NpcEntity>();
    auto& gate = Template("Portal").AddComponent<WarpPortalEntity>();
    for (const auto& [id, map] : GameInstance::MapInfos()) {
      WarpPortals portals{.mapInfo = map};
      for (const auto& [otherId, other] : GameInstance::MapInfos())
        if (other != map)
          portals.warpPortals.push_back(
              {.entityPrefab = &gate,
               .warpPortalType = otherId == "Cave" ? WarpPortalType::EnterInstance : WarpPortalType::Default,
               .warpToMapInfo = other});
      GameInstance::AddMapWarpPortals({portals});
      GameInstance::AddMapNpcs({{.mapInfo = map, .npcs = {{.entityPrefab = &npc, .startDialog = &hello}}}});
    }
  }
};
