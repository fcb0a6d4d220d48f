// The starter game in assets/data: every file is sound, whatever is in it can be reached by playing, and no merchant
// can be milked.
#include <functional>
#include <map>
#include <set>

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/Placements.h"
#include "engine/physics/Physics.h"
#include "gamedata/Attributes.h"
#include "gamedata/CashShop.h"
#include "gamedata/Harvestable.h"
#include "gamedata/ItemCraft.h"
#include "gamedata/ItemDropTable.h"
#include "gamedata/MapInfo.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "gamedata/Skill.h"
#include "gamedata/UsableItems.h"
#include "tests/gamedata/StarterGame.h"
#include "world/objects/NpcEntity.h"

using namespace Kalvora;

TEST(StarterGame, LoadsWithoutAProblem) {
  TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  EXPECT_GT(app.assets.LoadAll<BaseGameData>("data").size(), 150u);
  EXPECT_GT(app.assets.LoadAll<engine::GameObject>("entities").size(), 20u);
  EXPECT_EQ(app.assets.ProblemCount(), 0);
}

namespace {

// Plays the game as a list of deeds: each opens what it leads to, until nothing new turns up.
class Playthrough {
 public:
  explicit Playthrough(StarterGame& game) : assets_(game.assets) {
    for (const Npcs& map : game.Find<NpcDatabase>("data/People").maps)
      for (const Npc& npc : map.npcs) {
        people_.insert(npc.entityPrefab.Get());
        Hear(npc.startDialog);
      }
    size_t before;
    do {
      before = reached_.size();
      Begin();
      Fight();
      Harvest();
      Talk();
      Craft();
      FinishQuests();
    } while (reached_.size() > before);
  }

  bool Has(const engine::Object* thing) const { return reached_.contains(thing); }

 private:
  void Get(const engine::Object* thing) {
    if (thing) reached_.insert(thing);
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

  void Begin() {
    for (const auto* hero : assets_.LoadAll<PlayerCharacter>("data")) {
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
    for (size_t i = 0; i < heard_.size(); ++i) {  // a task may let somebody say more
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
  std::erase_if(items, [](const BaseItem* item) { return item->Name() == "Fists"; });  // everybody has those
  expectAll(items);
  expectAll(game.assets.LoadAll<BaseSkill>("data"));
  expectAll(game.assets.LoadAll<Quest>("data"));
  expectAll(game.assets.LoadAll<MonsterCharacter>("data"));
  expectAll(game.assets.LoadAll<Currency>("data"));
  expectAll(game.assets.LoadAll<NpcDialog>("data"));
}

// Buying and selling back, also what was made or taken apart in between, never brings gold.
TEST(StarterGame, TradingAloneMakesNobodyRich) {
  StarterGame game;
  std::map<const BaseItem*, int32_t> prices;
  for (const auto* dialog : game.assets.LoadAll<NpcDialog>("data"))
    for (const NpcSellItem& sold : dialog->sellItems)
      if (sold.sellPrices.empty()) prices[sold.item] = sold.sellPrice;
  EXPECT_GT(prices.size(), 30u);

  for (const auto& [item, price] : prices) {
    EXPECT_LE(item->sellPrice, price) << item->Name();
    int32_t parts = item->dismantleReturnGold;
    for (const ItemAmount& part : item->dismantleReturnItems) parts += part.item->sellPrice * part.amount;
    EXPECT_LE(parts, price) << item->Name();
  }
  for (const auto* formula : game.assets.LoadAll<ItemCraftFormula>("data")) {
    const ItemCraft& craft = formula->itemCraft;
    if (!std::ranges::all_of(craft.craftRequirements,
                             [&](const ItemAmount& needed) { return prices.contains(needed.item); }))
      continue;
    int32_t cost = craft.requireGold;
    for (const ItemAmount& needed : craft.craftRequirements) cost += prices[needed.item] * needed.amount;
    EXPECT_LE(craft.craftingItem->sellPrice * craft.Amount(), cost) << formula->Name();
  }
}

// Players begin, people stand and portals open on free ground.
TEST(StarterGame, NobodyStandsInAWall) {
  StarterGame game;
  const auto& map = game.Find<MapInfo>("data/maps/Willowmere");
  ASSERT_TRUE(game.scenes.LoadNow(map.Scene()));
  EXPECT_EQ(game.assets.ProblemCount(), 0);
  std::vector<Vector3> places{map.StartPosition()};
  for (const Npcs& people : game.Find<NpcDatabase>("data/People").maps)
    for (const Npc& npc : people.npcs) places.push_back(npc.position);
  for (const WarpPortals& portals : game.Find<WarpPortalDatabase>("data/Portals").maps)
    for (const WarpPortal& portal : portals.warpPortals)
      places.insert(places.end(), {portal.position, portal.warpToPosition});
  for (const auto* dialog : game.assets.LoadAll<NpcDialog>("data"))
    if (dialog->warpMap) places.push_back(dialog->warpPosition);
    else if (dialog->saveRespawnMap) places.push_back(dialog->saveRespawnPosition);
  for (const Vector3& place : places) {
    engine::PhysicsHit ground;
    ASSERT_TRUE(engine::Physics3D().Raycast(place + Vector3(0, 20, 0), {0, -1, 0}, 40, ground))
        << place.x << " " << place.z;
    EXPECT_NEAR(ground.point.y, place.y, 0.05f) << place.x << " " << place.z;
  }
}
