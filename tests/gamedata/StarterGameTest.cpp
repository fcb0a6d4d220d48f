// The data of the starter game in assets/data: all files are sound, everything in them can be reached by playing, and
// trading with merchants makes nobody rich.
#include <functional>
#include <map>
#include <set>

#include "combat/BaseMonsterCharacterEntity.h"
#include "combat/MonsterSpawnArea.h"
#include "core/Placements.h"
#include "core/localisation/LanguageManager.h"
#include "engine/base/Files.h"
#include "engine/data/Json.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/Physics.h"
#include "gamedata/Attributes.h"
#include "gamedata/CashShop.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/GameArea.h"
#include "gamedata/GuildSkill.h"
#include "gamedata/Harvestable.h"
#include "gamedata/ItemCraft.h"
#include "gamedata/ItemDropTable.h"
#include "gamedata/ItemRefine.h"
#include "gamedata/MapInfo.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
#include "gamedata/UsableItems.h"
#include "net/guildwar/GuildWarMapInfo.h"
#include "tests/gamedata/StarterGame.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/WorkbenchEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

TEST(StarterGame, LoadsWithoutAProblem) {
  TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  EXPECT_GT(app.assets.LoadAll<BaseGameData>("data").size(), 150u);
  EXPECT_GT(app.assets.LoadAll<engine::GameObject>("entities").size(), 20u);
  EXPECT_EQ(app.assets.ProblemCount(), 0);
}

namespace {

// Finds out what can be reached by playing. Each thing that is reached may open others, until nothing new turns up.
class Playthrough {
 public:
  explicit Playthrough(StarterGame& game) : assets_(game.assets) {
    size_t before;
    do {
      before = reached_.size();
      Travel();
      Begin();
      Fight();
      Harvest();
      Talk();
      Craft();
      FinishQuests();
      Suffer();
    } while (reached_.size() > before);
  }

  bool Has(const engine::Object* thing) const { return reached_.contains(thing); }

 private:
  void Get(const engine::Object* thing) {
    if (thing) reached_.insert(thing);
  }
  void GetStatusEffects(const auto& source) {
    for (const auto* list : {&source.selfStatusEffectsWhenAttacking, &source.enemyStatusEffectsWhenAttacking,
                             &source.selfStatusEffectsWhenAttacked, &source.enemyStatusEffectsWhenAttacked})
      for (const StatusEffectApplying& given : *list) Get(given.statusEffect);
  }
  template <class Record>
  void GetItems(const std::vector<Record>& records) {
    for (const Record& record : records) Get(record.item);
  }
  template <class Record>
  void GetCurrencies(const std::vector<Record>& records) {
    for (const Record& record : records) Get(record.currency);
  }
  bool HasAll(const std::vector<ItemAmount>& amounts) const {
    return std::ranges::all_of(amounts, [&](const ItemAmount& needed) { return Has(needed.item); });
  }
  void Make(const ItemCraft& craft) {
    if (HasAll(craft.craftRequirements)) Get(craft.craftingItem);
  }

  void Travel() {
    for (const WarpPortals& map : assets_.Load<WarpPortalDatabase>("data/Portals")->maps)
      for (const WarpPortal& portal : map.warpPortals)
        if (Has(map.mapInfo)) Get(portal.warpToMapInfo);
    for (const Npcs& map : assets_.Load<NpcDatabase>("data/People")->maps)
      for (const Npc& npc : map.npcs)
        if (Has(map.mapInfo) && people_.insert(npc.entityPrefab.Get()).second) Hear(npc.startDialog);
  }
  void Begin() {
    for (const auto* hero : assets_.LoadAll<PlayerCharacter>("data")) {
      Get(hero->startMap);
      for (const SkillLevel& learned : hero->skillLevels) Get(learned.skill);
      Get(hero->rightHandEquipItem);
      Get(hero->leftHandEquipItem);
      for (const BaseItem* worn : hero->armorItems) Get(worn);
      GetItems(hero->startItems);
    }
    for (const auto* offer : assets_.Load<CashShopDatabase>("data/CashShop")->cashStopItems) {
      GetItems(offer->receiveItems);
      GetCurrencies(offer->receiveCurrencies);
    }
  }
  void Fight() {
    for (const auto* entity : assets_.LoadAll<BaseMonsterCharacterEntity>("entities")) {
      const MonsterCharacter& monster = *entity->characterDatabase;
      Get(&monster);
      for (const MonsterSkill& used : monster.skills) Get(used.skill);
      GetItems(monster.randomItems);
      GetCurrencies(monster.randomCurrencies);
      for (const ItemDropTable* table : monster.itemDropTables) GetItems(table->randomItems);
    }
  }
  void Harvest() {
    for (const auto* place : assets_.LoadAll<Harvestable>("data"))
      for (const HarvestEffectiveness& way : place->harvestEffectivenesses) GetItems(way.items);
  }

  void Suffer() {
    for (const auto* item : assets_.LoadAll<BaseItem>("data"))
      if (const auto* source = dynamic_cast<const StatusEffectsPart*>(item); source && Has(item))
        GetStatusEffects(*source);
    for (const auto* skill : assets_.LoadAll<BaseSkill>("data"))
      if (Has(skill)) GetStatusEffects(skill->Buff());
  }

  void Hear(const BaseNpcDialog* said) {
    const auto* dialog = dynamic_cast<const NpcDialog*>(said);
    if (!dialog || !reached_.insert(dialog).second) return;
    heard_.push_back(dialog);
    for (const NpcDialogMenu& menu : dialog->menus) Hear(menu.dialog);
    for (const BaseNpcDialog* next :
         {dialog->questAcceptedDialog, dialog->questDeclinedDialog, dialog->questAbandonedDialog,
          dialog->questCompletedDialog, dialog->craftDoneDialog, dialog->craftItemWillOverwhelmingDialog,
          dialog->craftNotMeetRequirementsDialog, dialog->craftCancelDialog, dialog->saveRespawnConfirmDialog,
          dialog->saveRespawnCancelDialog, dialog->warpCancelDialog, dialog->refineItemCancelDialog,
          dialog->dismantleItemCancelDialog, dialog->storageCancelDialog, dialog->repairItemCancelDialog})
      Hear(next);
  }
  void Talk() {
    for (const NpcDialog* dialog : heard_) {
      if (dialog->type == NpcDialogType::CraftItem) Make(dialog->itemCraft);
      for (const NpcSellItem& sold : dialog->sellItems)
        if (std::ranges::all_of(sold.sellPrices, [&](const CurrencyAmount& price) { return Has(price.currency); }))
          Get(sold.item);
    }
  }
  void Craft() {
    for (const auto* formula : assets_.LoadAll<ItemCraftFormula>("data")) Make(formula->itemCraft);
    for (const auto* skill : assets_.LoadAll<Skill>("data"))
      if (Has(skill)) Make(skill->itemCraft);
  }

  bool CanDo(const QuestTask& task) {
    switch (task.taskType) {
      case QuestTaskType::KillMonster:
        return Has(task.monsterCharacterAmount.monster);
      case QuestTaskType::CollectItem:
        return Has(task.itemAmount.item);
      case QuestTaskType::TalkToNpc:
        Hear(task.talkToNpcDialog);
        return people_.contains(task.npcEntity.Get());
      default:
        return false;
    }
  }
  void FinishQuests() {
    for (size_t i = 0; i < heard_.size(); ++i) {  // finished tasks may lead to more dialogs
      const Quest* quest = heard_[i]->type == NpcDialogType::Quest ? heard_[i]->quest : nullptr;
      if (!quest ||
          !std::ranges::all_of(quest->requirement.completedQuests, [&](const Quest* first) { return Has(first); }))
        continue;
      if (!std::ranges::all_of(quest->tasks, [&](const QuestTask& task) { return CanDo(task); })) continue;
      Get(quest);
      GetItems(quest->rewardItems);
      GetItems(quest->selectableRewardItems);
      GetItems(quest->randomRewardItems);
      GetCurrencies(quest->rewardCurrencies);
    }
  }

  engine::Assets& assets_;
  std::set<const engine::Object*> reached_;
  std::set<const NpcEntity*> people_;
  std::vector<const NpcDialog*> heard_;
};

}  // namespace

TEST(StarterGame, EverythingInItCanBeReached) {
  StarterGame game;
  const Playthrough played(game);
  const auto expectAll = [&](const auto& list) {
    EXPECT_FALSE(list.empty());
    for (const auto* thing : list) EXPECT_TRUE(played.Has(thing)) << thing->Path();
  };
  auto items = game.assets.LoadAll<BaseItem>("data");
  std::erase_if(items, [](const BaseItem* item) { return item->Name() == "Fists"; });  // everybody has fists
  expectAll(items);
  expectAll(game.assets.LoadAll<BaseSkill>("data"));
  expectAll(game.assets.LoadAll<Quest>("data"));
  expectAll(game.assets.LoadAll<MonsterCharacter>("data"));
  expectAll(game.assets.LoadAll<Currency>("data"));
  expectAll(game.assets.LoadAll<StatusEffect>("data"));
  expectAll(game.assets.LoadAll<MapInfo>("data"));
  expectAll(game.assets.LoadAll<NpcDialog>("data"));
}

TEST(StarterGame, EveryLevelBringsSomethingNew) {
  StarterGame game;
  std::set<int> questLevels;
  for (const auto* quest : game.assets.LoadAll<Quest>("data")) questLevels.insert(quest->requirement.level);
  for (const auto* hero : game.assets.LoadAll<PlayerCharacter>("data")) {
    std::set<int> levels = questLevels;
    for (const SkillLevel& each : hero->skillLevels) levels.insert(each.skill->GetRequireCharacterLevel(0));
    for (int level = 2; level < 20; ++level) EXPECT_TRUE(levels.contains(level)) << hero->Name() << " " << level;
  }
}

// Whether what a file describes grows with its level, not only its price.
static bool Grows(const engine::Json& described) {
  const engine::Json::Object* members = described.AsObject();
  const engine::Json::Array* list = described.AsArray();
  if (list) return std::ranges::any_of(*list, Grows);
  return members && std::ranges::any_of(*members, [](const auto& member) {
           const auto& [name, value] = member;
           if (name == "requirement" || name.starts_with("consume")) return false;
           return name.contains("EachLevel") || Grows(value);
         });
}

TEST(StarterGame, NobodyPaysForALessonThatTeachesNothing) {
  StarterGame game;
  const auto grows = [](const BaseGameData& skill) {
    std::string error;
    return Grows(engine::Json::Parse(*engine::ReadFile(KALVORA_SOURCE_DIR "/assets/" + skill.Path() + ".json"), error));
  };
  for (const auto* hero : game.assets.LoadAll<PlayerCharacter>("data"))
    for (const auto& [skill, known] : hero->skillLevels) {
      int16_t learned = 0;
      while (learned < skill->maxLevel && skill->GetRequireCharacterLevel(learned) <= 20) ++learned;
      EXPECT_TRUE(known + learned <= 1 || grows(*skill)) << hero->Name() << " " << skill->Name();
    }
  for (const auto* skill : game.assets.LoadAll<GuildSkill>("data"))
    EXPECT_TRUE(skill->maxLevel <= 1 || grows(*skill)) << skill->Name();
}

namespace {

// Items and currencies, each with its amount.
struct Things : std::vector<std::pair<const BaseGameData*, int32_t>> {
  Things(const std::vector<ItemAmount>& items = {}, const std::vector<CurrencyAmount>& currencies = {}) {  // NOLINT
    for (const ItemAmount& each : items) emplace_back(each.item, each.amount);
    for (const CurrencyAmount& each : currencies) emplace_back(each.currency, each.amount);
  }
};

// Whatever players can do with items and gold again and again, also in the flat world.
struct Deed {
  std::string name;
  Things gives, gets;
  double gold = 0;  // gold that the player gets; below 0: pays
};

std::vector<Deed> AllDeeds(StarterGame& game) {
  std::vector<Deed> all;
  const auto one = [](BaseItem* item) { return std::vector<ItemAmount>{{item, 1}}; };
  const auto make = [&](const ItemCraft& craft) {
    BaseItem* made = craft.craftingItem;
    if (made)
      all.push_back({"making " + made->Name(), craft.craftRequirements, std::vector<ItemAmount>{{made, craft.Amount()}},
                     -1.0 * craft.requireGold});
  };
  for (BaseItem* item : game.assets.LoadAll<BaseItem>()) {
    all.push_back({"selling " + item->Name(), one(item), {}, 1.0 * item->sellPrice});
    all.push_back(
        {"dismantling " + item->Name(), one(item), item->dismantleReturnItems, 1.0 * item->dismantleReturnGold});
    if (const auto* house = dynamic_cast<const BuildingItem*>(item))
      all.push_back({"building " + item->Name(), one(item), house->buildingEntity->droppingItems});
  }
  for (const auto* formula : game.assets.LoadAll<ItemCraftFormula>()) make(formula->itemCraft);
  for (const auto* bench : game.assets.LoadAll<WorkbenchEntity>())
    for (const ItemCraft& craft : bench->itemCrafts) make(craft);
  for (const auto* skill : game.assets.LoadAll<Skill>()) make(skill->itemCraft);
  for (const auto* dialog : game.assets.LoadAll<NpcDialog>()) {
    make(dialog->itemCraft);
    for (const NpcSellItem& sold : dialog->sellItems)
      all.push_back({"buying " + sold.item->Name() + " by " + dialog->Name(), Things({}, sold.sellPrices),
                     one(sold.item), -1.0 * sold.sellPrice});
  }
  for (const auto* offer : game.assets.LoadAll<CashShopItem>())
    if (const auto price = offer->PriceIn(CashShopItemCurrencyType::GOLD))
      all.push_back({"buying " + offer->Name(),
                     {},
                     Things(offer->receiveItems, offer->receiveCurrencies),
                     1.0 * offer->receiveGold - *price});
  for (const auto* quest : game.assets.LoadAll<Quest>()) {
    Deed deed{quest->Name(), {}, Things(quest->rewardItems, quest->rewardCurrencies), 1.0 * quest->rewardGold};
    for (const QuestTask& task : quest->tasks)
      if (task.taskType == QuestTaskType::CollectItem)
        deed.gives.emplace_back(task.itemAmount.item, task.itemAmount.amount);
    if (quest->canRepeat && deed.gives.size() == quest->tasks.size()) all.push_back(deed);
  }
  return all;
}

}  // namespace

// No chain of exchanges, however long, may end with more than it began with. The test proves that by finding a value
// for each item with which no exchange brings a gain.
TEST(StarterGame, TradingAloneMakesNobodyRich) {
  StarterGame game;
  const std::vector<Deed> deeds = AllDeeds(game);
  std::set<const BaseGameData*> sold;
  for (const Deed& deed : deeds)
    if (deed.gives.empty())
      for (const auto& [thing, amount] : deed.gets) sold.insert(thing);
  EXPECT_GT(sold.size(), 30u);

  std::map<const BaseGameData*, double> values;
  const auto valueOf = [&](const Things& things) {
    double value = 0;
    for (const auto& [thing, amount] : things) value += values[thing] * amount;
    return value;
  };
  const auto gain = [&](const Deed& deed) { return valueOf(deed.gets) + deed.gold - valueOf(deed.gives); };
  for (int round = 0; round < 300; ++round)
    for (const Deed& deed : deeds) {  // raises the value of rare items that bring more than they are worth
      const double missing = gain(deed);
      Things rare = deed.gives;
      if (rare.size() > 1) std::erase_if(rare, [&](const auto& each) { return sold.contains(each.first); });
      int32_t amount = 0;
      for (const auto& each : rare) amount += each.second;
      for (const auto& each : rare) values[each.first] += std::max(0.0, missing) / amount;
    }
  for (const Deed& deed : deeds) EXPECT_LE(gain(deed), 0.001) << deed.name;
}

// Heroes have thousands of gold in the end, and can always spend it on what they wear.
TEST(StarterGame, GoldBuysWhatRefinementsTake) {
  StarterGame game;
  std::set<std::string> sold{"Stone", "GolemCore"};  // one lies about, the other walks
  for (const auto* dialog : game.assets.LoadAll<NpcDialog>("data"))
    for (const NpcSellItem& ware : dialog->sellItems)
      if (ware.sellPrice > 0) sold.insert(ware.item->Name());
  for (const auto* refine : game.assets.LoadAll<ItemRefine>("data"))
    for (const ItemRefineLevel& level : refine->levels)
      for (const ItemAmount& each : level.requireItems)
        EXPECT_TRUE(sold.contains(each.item->Name())) << refine->Name() << " " << each.item->Name();
}

// The last entry of a rarity stands for the highest level: what it alone asks for is never taken.
TEST(StarterGame, NoRefinementIsWrittenInVain) {
  StarterGame game;
  for (const auto* refine : game.assets.LoadAll<ItemRefine>("data")) {
    std::set<std::string> taken;
    for (size_t step = 0; step + 1 < refine->levels.size(); ++step)
      for (const ItemAmount& each : refine->levels[step].requireItems) taken.insert(each.item->Name());
    for (const ItemAmount& each : refine->levels.back().requireItems)
      EXPECT_TRUE(taken.contains(each.item->Name())) << refine->Name() << " " << each.item->Name();
  }
}

// The flat world has neither rocks nor ore, so its peddler sells what refining the other wares takes.
TEST(StarterGame, TheFlatPeddlerSellsWhatRefiningTakes) {
  StarterGame game;
  const std::vector<NpcSellItem>& wares = game.Find<NpcDialog>("scenes/flat/talk/FennelShop").sellItems;
  for (const NpcSellItem& ware : wares) {
    if (!ware.item->itemRefine) continue;
    for (const ItemRefineLevel& level : ware.item->itemRefine->levels)
      for (const ItemAmount& each : level.requireItems)
        EXPECT_TRUE(std::ranges::count(wares, each.item, &NpcSellItem::item)) << each.item->Name();
  }
}

// Merchants of a player's own faction must ask a fifth less than others, rounded up, as their descriptions say.
TEST(StarterGame, EachSideBuysForLessFromItsFriends) {
  StarterGame game;
  const std::set<std::string> friends{"PipLeague", "HazelArmoury"};
  std::map<const BaseItem*, int32_t> usual;
  for (const auto* dialog : game.assets.LoadAll<NpcDialog>("data"))
    for (const NpcSellItem& sold : dialog->sellItems)
      if (!friends.contains(dialog->Name())) usual[sold.item] = sold.sellPrice;
  for (const std::string& name : friends)
    for (const NpcSellItem& sold : game.Find<NpcDialog>("data/dialogs/" + name).sellItems)
      EXPECT_EQ(sold.sellPrice, (usual[sold.item] * 4 + 4) / 5) << name << " " << sold.item->Name();
}

// The places where players begin, people stand and portals open are free, and nobody can block them or the ways between
// them with buildings.
TEST(StarterGame, NobodyStandsInAWall) {
  StarterGame game;
  for (const auto* map : game.assets.LoadAll<MapInfo>("data")) {
    SCOPED_TRACE(map->Name());
    ASSERT_TRUE(game.scenes.LoadNow(map->Scene()));
    EXPECT_EQ(game.assets.ProblemCount(), 0);
    std::vector<Vector3> places = game.Arrivals(*map);
    for (const Npcs& people : game.Find<NpcDatabase>("data/People").maps)
      for (const Npc& npc : people.npcs)
        if (people.mapInfo == map) places.push_back(npc.position);
    for (const auto* dialog : game.assets.LoadAll<NpcDialog>("data"))
      if (dialog->saveRespawnMap == map) places.push_back(dialog->saveRespawnPosition);
    const auto areas = game.scenes.FindAll<NoConstructionArea>();
    const auto isKeptFree = [&](const Vector3& place) {
      return std::ranges::any_of(areas, [&](const auto* area) {
        return area->gameObject->template GetComponent<engine::Collider>()->Overlaps(engine::Shape::Point(place));
      });
    };
    // All these places, and some monsters, can be reached from the first one.
    std::set<std::pair<int, int>> way;
    for (std::vector<std::pair<int, int>> next{{engine::RoundToInt(places[0].x), engine::RoundToInt(places[0].z)}};
         !next.empty();) {
      const auto [x, z] = next.back();
      next.pop_back();
      if (!isKeptFree(Vector3(static_cast<float>(x), 0, static_cast<float>(z))) || !way.insert({x, z}).second) continue;
      next.insert(next.end(), {{x + 1, z}, {x - 1, z}, {x, z + 1}, {x, z - 1}});
    }
    const auto leadsTo = [&](const Vector3& place, float near) {
      return std::ranges::any_of(way, [&](const auto& at) {
        return std::hypot(static_cast<float>(at.first) - place.x, static_cast<float>(at.second) - place.z) <= near;
      });
    };
    EXPECT_TRUE(std::ranges::any_of(game.scenes.FindAll<MonsterSpawnArea>(), [&](const MonsterSpawnArea* area) {
      return leadsTo(area->transform->Position(), area->randomRadius);
    }));
    for (const Vector3& place : places) {
      EXPECT_TRUE(isKeptFree(place) && leadsTo(place, 1)) << place.x << " " << place.z;
      engine::PhysicsHit ground;
      ASSERT_TRUE(engine::Physics3D().Raycast(place + Vector3(0, 20, 0), {0, -1, 0}, 40, ground))
          << place.x << " " << place.z;
      EXPECT_NEAR(ground.point.y, place.y, 0.05f) << place.x << " " << place.z;
    }
  }
}

// Nobody can smash what stands where nobody fights: walls there would hold a player for ever.
TEST(StarterGame, NobodyBuildsWhereNobodyFights) {
  StarterGame game;
  for (const auto* map : game.assets.LoadAll<MapInfo>("data")) {
    ASSERT_TRUE(game.scenes.LoadNow(map->Scene()));
    const auto kept = game.scenes.FindAll<NoConstructionArea>();
    for (const SafeArea* area : game.scenes.FindAll<SafeArea>()) {
      const engine::Bounds bounds = area->gameObject->GetComponent<engine::Collider>()->WorldBounds();
      for (float x = bounds.Min().x + 0.5f; x < bounds.Max().x; ++x)
        for (float z = bounds.Min().z + 0.5f; z < bounds.Max().z; ++z)
          EXPECT_TRUE(std::ranges::any_of(kept,
                                          [&](const NoConstructionArea* each) {
                                            return each->gameObject->GetComponent<engine::Collider>()->Overlaps(
                                                engine::Shape::Point({x, 0, z}));
                                          }))
              << map->Name() << ": " << x << " " << z;
    }
  }
}

// The camera is some 7 m behind the player.
TEST(StarterGame, NoPortalStandsBeforeTheCameraOfWhoArrives) {
  StarterGame game;
  const auto& maps = game.Find<WarpPortalDatabase>("data/Portals").maps;
  const auto check = [&](const BaseMapInfo* map, const Vector3& arrival) {
    for (const WarpPortals& there : maps)
      for (const WarpPortal& portal : there.warpPortals)
        if (there.mapInfo == map) EXPECT_GT(Distance(arrival, portal.position), 7) << map->Name();
  };
  for (const WarpPortals& from : maps)
    for (const WarpPortal& way : from.warpPortals) check(way.warpToMapInfo, way.warpToPosition);
  for (const auto* dialog : game.assets.LoadAll<NpcDialog>("data")) check(dialog->warpMap, dialog->warpPosition);
  for (const auto* item : game.assets.LoadAll<WarpToMapItem>("data")) check(item->warpToMapInfo, item->warpToPosition);
}

TEST(StarterGame, GatesSayWhereTheyLead) {
  StarterGame game;
  for (const WarpPortals& from : game.Find<WarpPortalDatabase>("data/Portals").maps)
    for (const WarpPortal& gate : from.warpPortals) {
      const std::string place = gate.warpToMapInfo == from.mapInfo ? "To the village" : gate.warpToMapInfo->Title();
      EXPECT_TRUE(gate.entityPrefab->EntityTitle().starts_with(place)) << place;  // and for which level it is
    }
}

// While a player has a message for an NPC, the NPC's answer to it comes first. It must lead on to the NPC's shop and
// other dialogs.
TEST(StarterGame, PeopleDoTheirWorkWhateverQuestRuns) {
  StarterGame game;
  std::map<const NpcEntity*, const BaseNpcDialog*> greetings;
  for (const Npcs& map : game.Find<NpcDatabase>("data/People").maps)
    for (const Npc& npc : map.npcs) {
      greetings[npc.entityPrefab.Get()] = npc.startDialog;
      EXPECT_FALSE(npc.entityPrefab->EntityTitle().empty()) << npc.entityPrefab->gameObject->name;
    }
  for (const auto* quest : game.assets.LoadAll<Quest>("data"))
    for (const QuestTask& task : quest->tasks)
      if (const auto* answer = dynamic_cast<const NpcDialog*>(task.talkToNpcDialog))
        EXPECT_TRUE(std::ranges::any_of(answer->menus, [&](const NpcDialogMenu& menu) {
          return menu.dialog == greetings[task.npcEntity.Get()];
        })) << quest->Name();
}

TEST(StarterGame, WhoeverASkillCallsFights) {
  StarterGame game;
  for (const auto* skill : game.assets.LoadAll<BaseSkill>("data"))
    if (const Ref<BaseMonsterCharacterEntity> called = skill->Summon().monsterEntity)
      EXPECT_NE(called->Characteristic(), MonsterCharacteristic::NoHarm) << skill->Name();
}

// Heroes, and whatever they call, don't block doors.
TEST(StarterGame, NoPlayerStandsInTheWayOfOthers) {
  StarterGame game;
  std::vector<const engine::GameObject*> bodies;
  for (const auto& [id, hero] : GameInstance::PlayerCharacterEntities()) bodies.push_back(hero->gameObject);
  for (const auto& [id, mount] : GameInstance::VehicleEntities()) bodies.push_back(mount->gameObject);
  for (const auto* item : game.assets.LoadAll<PetItem>("data")) bodies.push_back(item->petEntity->gameObject);
  for (const auto* skill : game.assets.LoadAll<BaseSkill>("data"))
    if (const auto called = skill->Summon().monsterEntity) bodies.push_back(called->gameObject);
  EXPECT_GE(bodies.size(), 7u);
  for (const engine::GameObject* body : bodies)
    EXPECT_TRUE(body->GetComponent<engine::CapsuleCollider>()->isPasserby) << body->name;
}

// The name of a place to harvest must tell which tool it needs.
TEST(StarterGame, PlacesToGatherAtNameTheirTool) {
  StarterGame game;
  const auto names = [](const std::string& title, const std::string& tool) {
    return engine::ToLower(title).find(engine::ToLower(tool)) != std::string::npos;
  };
  for (const auto* place : game.assets.LoadAll<Harvestable>("data")) {
    const WeaponType& tool = *place->harvestEffectivenesses[0].weaponType;
    if (place->CacheHarvestItems().Find(&game.Find<WeaponType>("data/weaponTypes/Fists"))) continue;
    EXPECT_TRUE(names(place->defaultTitle, tool.defaultTitle)) << place->defaultTitle;
    for (size_t i = 0; i < place->languageSpecificTitles.size(); ++i)
      EXPECT_TRUE(names(place->languageSpecificTitles[i].value, tool.languageSpecificTitles[i].value))
          << place->languageSpecificTitles[i].value;
  }
}

TEST(StarterGame, WhatTheWarSaysIsReadInEveryLanguage) {
  StarterGame game;
  const auto& map = game.Find<MMO::GuildWar::GuildWarMapInfo>("data/maps/Turnabout");
  for (const std::string& words :
       {map.eventStartedMessage, map.eventEndedMessage, map.roundEndedMessage, map.participantMailTitle,
        map.participantMailContent, map.winMailTitle, map.winMailContent})
    EXPECT_NE(LanguageManager::GetTextByLanguage("DEU", "UI_SAID_" + words), "") << words;
}

// A blow gives only whole items. If its share of each item is too small, a tool would never get any.
TEST(StarterGame, EveryToolBringsSomethingHome) {
  StarterGame game;
  for (const auto* place : game.assets.LoadAll<Harvestable>("data"))
    for (const HarvestEffectiveness& way : place->harvestEffectivenesses) {
      float blow = 0;
      for (const auto* tool : game.assets.LoadAll<WeaponItem>("data"))
        if (tool->weaponType == way.weaponType) blow = std::max(blow, tool->harvestDamageAmount.GetAmount(1).max);
      for (const ItemDropByWeight& found : way.items)
        EXPECT_GE(blow * way.damageEffectiveness * found.amountPerDamage, 1.1f)
            << place->Name() << " " << way.weaponType->Name() << " " << found.item->Name();
    }
}
