#include "core/localisation/UITextKeys.h"
#include "engine/net/NetworkBehaviour.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/ItemCraft.h"
#include "inventory/ICraftingQueueSource.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerNotices.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;
using namespace Kalvora::CraftingQueueSourceExtension;

namespace {

class Anvil : public Described<Anvil, engine::NetworkBehaviour>, public ICraftingQueueSource {
 public:
  SyncListCraftingQueueItem& QueueItems() override { return queue; }
  int32_t MaxQueueSize() const override { return 3; }
  float CraftingDistance() const override { return 5; }
  bool CanCraft() const override { return works; }
  float TimeCounter() const override { return counter; }
  void SetTimeCounter(float seconds) override { counter = seconds; }
  int32_t SourceId() const override { return 7; }
  uint32_t ObjectId() const override { return NetworkBehaviour::ObjectId(); }
  Vector3 SourcePosition() const override { return transform->Position(); }

  SyncListCraftingQueueItem queue{*this};
  bool works = true;
  float counter = 0;
};

class Mailbox : public Described<Mailbox, Component>, public IServerGameMessageHandlers {
 public:
  void SendGameMessage(int64_t, UITextKeys message) override { messages.push_back(message); }
  void NotifyRewardExp(int64_t, int32_t) override {}
  void NotifyRewardGold(int64_t, int32_t) override {}
  void NotifyRewardItem(int64_t, int32_t, int16_t) override {}
  void NotifyRewardCurrency(int64_t, int32_t, int32_t) override {}
  std::vector<UITextKeys> messages;
};

// A recipe: two iron for a nail, in three and a half seconds.
class CraftingQueue : public testing::Test {
 protected:
  CraftingQueue() {
    GameInstance::AddItems({&iron, &nail});
    iron.maxStack = nail.maxStack = 20;
    formula.itemCraft.craftingItem = &nail;
    formula.itemCraft.craftRequirements = {{&iron, 2}};
    formula.craftDuration = 3.5f;
    GameInstance::AddItemCraftFormulas(7, {&formula});
    GameInstance::ServerGameMessageHandlers() = Ref<IServerGameMessageHandlers>(&mailbox);
    Give(smith, 20);
    Give(other, 20);
  }

  void Give(Fighter& crafter, int16_t amount) {
    CharacterDataExtension::IncreaseItems(crafter, CharacterItem::Create(iron, 1, amount));
  }
  void Order(const Fighter& crafter, int16_t amount) {
    AppendCraftingQueueItem(anvil, crafter.ObjectId(), formula.DataId(), amount);
  }
  int Nails(const Fighter& crafter) const { return CharacterDataExtension::CountNonEquipItems(crafter, nail.DataId()); }
  // Steps the queue at sixty frames a second.
  void Work(float seconds) {
    for (int frames = static_cast<int>(std::lround(seconds * 60)); frames > 0; --frames) {
      game.time.unscaledDeltaTime = 1.0f / 60;
      UpdateQueue(anvil);
    }
  }

  TestGame game;
  JunkItem& iron = game.Make<JunkItem>("Iron");
  JunkItem& nail = game.Make<JunkItem>("Nail");
  ItemCraftFormula& formula = game.Make<ItemCraftFormula>("Nails");
  Mailbox& mailbox = engine::CreateObject("Mailbox").AddComponent<Mailbox>();
  Fighter& smith = MakeFighter(game, "Smith");
  Fighter& other = MakeFighter(game, "Other");
  Anvil& anvil = game.Spawn<Anvil>("Anvil");
  const SyncListCraftingQueueItem& queue = anvil.queue;
};

TEST_F(CraftingQueue, OneOrderAfterTheOtherPieceByPiece) {
  Order(smith, 2);
  Order(other, 1);
  Work(3.9f);
  EXPECT_EQ(Nails(smith), 0) << "whole seconds count";
  Work(0.2f);
  EXPECT_EQ(Nails(smith), 1);
  ASSERT_EQ(queue.Count(), 2);
  EXPECT_EQ(std::pair(queue[0].amount, queue[0].craftRemainsDuration), std::pair(int16_t{1}, 3.5f));
  Work(8.2f);
  EXPECT_EQ(std::pair(Nails(smith), Nails(other)), std::pair(2, 1));
  EXPECT_TRUE(queue.Empty());
  EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(smith, iron.DataId()), 16);
}

TEST_F(CraftingQueue, OrdersEndWithWhatTheyNeed) {
  Order(smith, 5);
  CharacterDataExtension::DecreaseItems(smith, iron.DataId(), 17);
  Work(5);
  EXPECT_EQ(Nails(smith), 1);
  EXPECT_TRUE(queue.Empty());
  EXPECT_EQ(mailbox.messages, std::vector{UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS});

  mailbox.messages.clear();
  Order(other, 1), Order(other, 2), Order(other, 1);
  other.transform->SetPosition({6, 0, 0});
  Work(0.1f);
  EXPECT_TRUE(queue.Empty()) << "gone away";
  EXPECT_EQ(mailbox.messages, std::vector{UITextKeys::UI_ERROR_WORK_HAS_STOPPED}) << "and knows what it has cost";
  AppendCraftingQueueItem(anvil, 12345, formula.DataId(), 1);
  Order(other, 1);
  Work(0.02f);
  EXPECT_EQ(queue.Count(), 1) << "nobody's";
  anvil.works = false;
  Work(0.02f);
  EXPECT_TRUE(queue.Empty());
  Order(other, 1);
  EXPECT_TRUE(queue.Empty());
}

TEST_F(CraftingQueue, PlayersChangeTheirOwnOrdersOnly) {
  Order(smith, 2);
  Order(other, 2);
  const auto amounts = [&] {
    std::vector<int> amounts;
    for (const CraftingQueueItem& order : queue) amounts.push_back(order.amount);
    return amounts;
  };
  using Numbers = std::vector<int>;
  for (const int32_t index : {0, -1, 2}) {
    ChangeCraftingQueueItem(anvil, other.ObjectId(), index, 9);
    CancelCraftingQueueItem(anvil, other.ObjectId(), index);
  }
  EXPECT_EQ(amounts(), (Numbers{2, 2}));
  ChangeCraftingQueueItem(anvil, other.ObjectId(), 1, 9);
  EXPECT_EQ(amounts(), (Numbers{2, 9}));
  Order(smith, 3);
  Order(smith, 4);
  EXPECT_EQ(amounts(), (Numbers{2, 9, 3})) << "no more than three";
  ChangeCraftingQueueItem(anvil, smith.ObjectId(), 0, -1);
  CancelCraftingQueueItem(anvil, other.ObjectId(), 0);
  EXPECT_EQ(amounts(), (Numbers{3}));

  // Recipes of other workbenches are refused.
  auto& secret = game.Make<ItemCraftFormula>("Secret");
  GameInstance::AddItemCraftFormulas(0, {&secret});
  AppendCraftingQueueItem(anvil, smith.ObjectId(), secret.DataId(), 1);
  AppendCraftingQueueItem(anvil, smith.ObjectId(), 12345, 1);
  EXPECT_EQ(amounts(), (Numbers{3}));
}

}  // namespace
