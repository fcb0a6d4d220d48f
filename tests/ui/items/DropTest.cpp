// Drags everything that can be dragged onto every kind of target. Each drag does one thing or nothing.
#include <gmock/gmock.h>

#include "core/localisation/UITextKeys.h"
#include "engine/ui/Image.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/InventoryMessages.h"
#include "net/messages/StorageMessages.h"
#include "tests/kit/HeroWindow.h"
#include "ui/items/UICharacterHotkeyDropHandler.h"
#include "ui/items/UICharacterHotkeys.h"
#include "ui/items/UICharacterItem.h"
#include "ui/items/UICharacterItemDragHandler.h"
#include "ui/items/UICharacterSkill.h"
#include "ui/items/UICharacterSkillDragHandler.h"
#include "ui/items/UIItemDropAreas.h"
#include "ui/items/UIItemDropHandlers.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using enum InventoryType;

namespace {

// Squares on an otherwise empty screen.
struct Squares : HeroWindow {
  Squares() : HeroWindow("ui/items/Item") {
    instance.playerDropItemMode = PlayerDropItemMode::DestroyItem;
    GameInstance::OpenedStorageType() = StorageType::Player;
  }
  GameObject& Square(const std::string& name) {
    GameObject& square = engine::CreateObject(name, canvas);
    auto& area = square.GetOrAddComponent<engine::Rectangle>();
    area.SetSize({50, 50});
    area.SetAnchor(*engine::Anchor::Named("top-left"),
                   {60.0f * static_cast<float>(count++ % 20), 60.0f * static_cast<float>(count / 20), 0, 0});
    square.AddComponent<engine::Image>();
    return square;
  }
  UICharacterItem& Item(const std::string& name, const CharacterItemPtr& item, InventoryType type, int32_t index) {
    auto& ui = Square(name).AddComponent<UICharacterItem>();
    ui.Setup({item, type}, nullptr, index);
    return ui;
  }
  UICharacterItemDragHandler& Source(UICharacterItem& ui) {
    return ui.gameObject->AddComponent<UICharacterItemDragHandler>();
  }

  void Drag(const std::string& name, Vector2 to) {
    const Vector2 from = hand.MiddleOf(name);
    hand.MoveTo(from);
    hand.Grab();
    for (const float way : {0.5f, 1.0f}) hand.MoveTo(Lerp(from, to, way));
    hand.Release();
    Frames(2);
  }
  // The requests, questions, messages and opened windows since the last call.
  std::string Happened() {
    std::string all = std::exchange(windows.shown, "");
    const size_t putOn = armor.asked.size(), takenOff = armorOff.asked.size();  // the next one waits for the answer
    const auto add = [&](auto& requests, const auto& write) {
      for (const auto& asked : std::exchange(requests.asked, {})) all += write(asked) + "; ";
    };
    add(swaps, [](const auto& asked) { return engine::Str("swap ", asked.fromIndex, ">", asked.toIndex); });
    add(armor,
        [](const auto& asked) { return engine::Str("wear ", asked.nonEquipIndex, " in ", int{asked.equipSlotIndex}); });
    add(weapons, [](const auto& asked) {
      return engine::Str("wield ", asked.nonEquipIndex, asked.isLeftHand ? " L" : " R", int{asked.equipWeaponSet});
    });
    add(armorOff, [](const auto& asked) { return engine::Str("off ", asked.equipIndex, ">", asked.nonEquipIndex); });
    add(weaponsOff, [](const auto& asked) {
      return engine::Str("off", asked.isLeftHand ? " L" : " R", int{asked.equipWeaponSet}, ">", asked.nonEquipIndex);
    });
    add(stored,
        [](const auto& asked) { return engine::Str("store ", asked.inventoryItemIndex, ">", asked.storageItemIndex); });
    add(taken, [](const auto& asked) {
      return engine::Str("take ", asked.storageItemIndex, ">", static_cast<int>(asked.inventoryType), " ",
                         asked.inventoryItemIndex);
    });
    add(moved, [](const auto& asked) { return engine::Str("move ", asked.fromIndex, ">", asked.toIndex); });
    add(sold, [](const auto& asked) { return engine::Str("sell ", asked.index); });
    std::erase(messages, UITextKeys::UI_ERROR_REQUEST_TIMEOUT);  // most requests get no answer here
    for (const UITextKeys message : std::exchange(messages, {}))
      all += message == UITextKeys::UI_ERROR_CANNOT_EQUIP ? "no; " : "told; ";
    for (UIDialog* question : std::initializer_list<UIDialog*>{UISceneGlobal::Singleton()->uiMessageDialog,
                                                               UISceneGlobal::Singleton()->uiInputDialog}) {
      if (question->IsVisible()) all += "ask; ";
      question->Hide();
    }
    for (size_t i = 0; i < putOn; ++i) armor.Answer(engine::AckCode::Error, {{UITextKeys::UI_ERROR_NOT_ALLOWED}});
    for (size_t i = 0; i < takenOff; ++i) armorOff.Answer(engine::AckCode::Error, {{UITextKeys::UI_ERROR_NOT_ALLOWED}});
    if (putOn + takenOff > 0) Frames(2), messages.clear();
    return all.substr(0, all.rfind("; "));
  }

  int count = 0;
  KeptRequests<RequestSwapOrMergeItemMessage, ResponseSwapOrMergeItemMessage> swaps{Consts::SWAP_OR_MERGE_ITEM};
  KeptRequests<RequestEquipArmorMessage, ResponseEquipArmorMessage> armor{Consts::EQUIP_ARMOR};
  KeptRequests<RequestEquipWeaponMessage, ResponseEquipWeaponMessage> weapons{Consts::EQUIP_WEAPON};
  KeptRequests<RequestUnEquipArmorMessage, ResponseUnEquipArmorMessage> armorOff{Consts::UN_EQUIP_ARMOR};
  KeptRequests<RequestUnEquipWeaponMessage, ResponseUnEquipWeaponMessage> weaponsOff{Consts::UN_EQUIP_WEAPON};
  KeptRequests<RequestMoveItemToStorageMessage, ResponseMoveItemToStorageMessage> stored{Consts::MOVE_ITEM_TO_STORAGE};
  KeptRequests<RequestMoveItemFromStorageMessage, ResponseMoveItemFromStorageMessage> taken{
      Consts::MOVE_ITEM_FROM_STORAGE};
  KeptRequests<RequestSwapOrMergeStorageItemMessage, ResponseSwapOrMergeStorageItemMessage> moved{
      Consts::SWAP_OR_MERGE_STORAGE_ITEM};
  KeptRequests<RequestSellItemMessage, ResponseSellItemMessage> sold{Consts::SELL_ITEM};
};

}  // namespace

TEST(Drop, DoesOneThingForEachSourceAndTarget) {
  Squares game;
  const auto own = [&](const char* name, const BaseItem& item) {
    const auto place = static_cast<int16_t>(CharacterDataExtension::IndexOfNonEquipItem(game.hero, item.DataId()));
    auto& ui = game.Item(name, game.hero.NonEquipItems()[place], NonEquipItems, place);
    game.Source(ui).SetupForNonEquipItems(ui);
  };
  game.hero.NonEquipItems().Add(CharacterItem::Create(game.shield));  // besides the one in the hand
  own("cap", game.cap), own("dagger", game.dagger), own("shield", game.shield), own("potions", game.potion);
  auto& worn = game.Item("hood", game.hero.EquipItems()[0], EquipItems, 0);
  game.Source(worn).SetupForEquipItems(worn);
  auto& bow = game.Item("bow", game.hero.SelectableWeaponSets()[1]->rightHand, EquipWeaponRight, 0);
  bow.SetupAsEquipSlot("<RIGHT_HAND>", 1);
  game.Source(bow).SetupForEquipItems(bow);
  auto& stored = game.Item("ring", game.Piece(game.letter), StorageItems, 4);
  game.Source(stored).SetupForStorageItems(stored);
  engine::CreateObject("Storage").AddComponent<UICharacterItemSelectionManager>().Add(&stored);
  auto& found = game.Item("stones", game.Piece(game.stone, 5), ItemsContainer, 0);
  game.Source(found).SetupForItemsContainer(found);
  auto& reward = game.Item("reward", game.Piece(game.letter), Unknow, 0);
  game.Source(reward).SetupForUnknow(reward);
  game.Square("skill").AddComponent<UICharacterSkill>();
  game.Get<UICharacterSkill>("skill").gameObject->AddComponent<UICharacterSkillDragHandler>().SetupForSkills(
      &game.Get<UICharacterSkill>("skill"));

  // ---- where it is let go
  const auto place = [&](const char* name, InventoryType type, int32_t index) -> UICharacterItem& {
    return game.Item(name, CharacterItem::Empty, type, index);
  };
  const auto add = [&]<class Target>(const char* name, std::type_identity<Target>) {
    game.Square(name).AddComponent<Target>();
  };
  place("Slot", NonEquipItems, 9).gameObject->AddComponent<UICharacterItemDropHandler>();
  place("Shelf", StorageItems, 2).gameObject->AddComponent<UICharacterItemDropHandler>();
  for (const auto& [name, type, position, slot] :
       {std::tuple{"Head", EquipItems, "HEAD", 0}, std::tuple{"Foot", EquipItems, "FOOT", 0},
        std::tuple{"Right", EquipWeaponRight, "<RIGHT_HAND>", 1},
        std::tuple{"Left", EquipWeaponLeft, "<LEFT_HAND>", 1}}) {
    auto& ui = place(name, type, -1);
    ui.SetupAsEquipSlot(position, static_cast<uint8_t>(slot));
    ui.gameObject->AddComponent<UIEquipItemSlotDropHandler>();
  }
  add("Bag", std::type_identity<NonEquipDropHandler>()), add("Chest", std::type_identity<UIStorageDropHandler>());
  add("Shop", std::type_identity<UISellItemDropHandler>()), add("Smith", std::type_identity<UIRefineItemDropHandler>());
  add("Table", std::type_identity<UIDealingItemDropHandler>()), add("Heap", std::type_identity<DropItemDropHandler>());
  game.Square("Panel");
  game.Frame();

  // The rows are targets, the columns what is dragged. "told": a message that the item must be in the hands.
  const std::vector<std::string> rows = engine::Split(R"(
       | cap        | dagger     | shield      | hood     | bow       | ring        | stones | reward | skill
  Slot | swap 1>9   | swap 0>9   | swap 10>9   | off 0>9  | off R1>9  | take 4>0 9  | ask    |        |
  Shelf| store 1>2  | store 0>2  | store 10>2  | store 0>2| store 0>2 | move 4>2    | ask    |        |
  Head | wear 1 in 0| no         | no          |          |           | take 4>1 -1 |        |        |
  Foot | no         | no         | no          |          |           | take 4>1 -1 |        |        |
  Right| no         | wield 0 R1 | wield 10 R1 |          |           | take 4>2 -1 |        |        |
  Left | no         | wield 0 L1 | wield 10 L1 |          |           | take 4>3 -1 |        |        |
  Bag  |            |            |             | off 0>-1 | off R1>-1 | take 4>0 -1 |        |        |
  Chest| store 1>-1 | store 0>-1 | store 10>-1 | store 0>-1|store 0>-1|             |        |        |
  Shop | sell 1     | sell 0     | sell 10     |          |           |             |        |        |
  Smith| Refine 0 1 | Refine 0 0 | Refine 0 10 |Refine 1 0| told      |             |        |        |
  Heap | ask        | ask        | ask         |          |           |             |        |        |
  Panel|            |            |             | off 0>-1 | off R1>-1 | take 4>0 -1 | ask    |        |
  World| ask        | ask        | ask         |          |           | take 4>0 -1 | ask    |        | )",
                                                      '\n');
  const std::vector<std::string> sources = engine::Split(rows[1], '|');
  for (size_t row = 2; row < rows.size(); ++row) {
    const std::vector<std::string> cells = engine::Split(rows[row], '|');
    const std::string target(engine::Trim(cells[0]));
    for (size_t column = 1; column < sources.size(); ++column) {
      const std::string source(engine::Trim(sources[column]));
      game.Drag(source, target == "World" ? Vector2{700, 100} : game.hand.MiddleOf(target));
      EXPECT_EQ(game.Happened(), engine::Trim(cells[column])) << source << " on " << target;
    }
  }
  // A trade asks how many of a stack.
  game.Drag("potions", game.hand.MiddleOf("Table"));
  EXPECT_EQ(game.Happened(), "ask");
}

TEST(Drop, LeavesOutWhatItsTargetDoesNot) {
  Squares game;
  auto& cap = game.Item("Cap", game.hero.NonEquipItems()[1], NonEquipItems, 1);
  game.Source(cap).SetupForNonEquipItems(cap);
  auto& shelf =
      game.Item("Shelf", CharacterItem::Empty, StorageItems, 2).gameObject->AddComponent<UICharacterItemDropHandler>();
  game.Frame();
  const auto drop = [&] {
    game.Drag("Cap", game.hand.MiddleOf("Shelf"));
    return game.Happened();
  };
  shelf.doNotSwapOrMergeWithStorageItem = true;
  EXPECT_EQ(drop(), "store 1>-1");
  shelf.doNotMoveToStorage = true;
  EXPECT_EQ(drop(), "");

  // This item can only be dropped on a target.
  game.Get<UICharacterItemDragHandler>("Cap").requireDropArea = true;
  game.Drag("Cap", {700, 100});
  EXPECT_EQ(game.Happened(), "");
}

// A drag that ends in any other way than by releasing the button does nothing, such as when the program loses the
// focus.
TEST(Drop, IsNothingUnlessThePlayerLetsGo) {
  Squares game;
  auto& cap = game.Item("Cap", game.hero.NonEquipItems()[1], NonEquipItems, 1);
  game.Source(cap).SetupForNonEquipItems(cap);
  game.Frame();
  const auto lift = [&] {
    game.hand.MoveTo(game.hand.MiddleOf("Cap"));
    game.hand.Grab();
    game.hand.MoveTo({700, 100});
  };
  lift();
  game.Shared<engine::Input>().Feed(engine::WindowFocused{false});
  game.Frame();
  game.Shared<engine::Input>().Feed(engine::WindowFocused{true});
  game.Frame();
  EXPECT_TRUE(UIDragHandler::DraggingObjects().empty());
  EXPECT_EQ(game.Happened(), "");

  lift();  // another item takes its entry meanwhile
  cap.Setup({game.hero.NonEquipItems()[0], NonEquipItems}, nullptr, 0);
  game.hand.Release();
  game.Frames(2);
  EXPECT_EQ(game.Happened(), "");
}

// ---------------------------------------------------------------- hotkeys

TEST(Drop, OnHotkeysChangesPlacesOrNothing) {
  Squares game;
  GameObject& window = game.Square("Bar");
  window.SetActive(false);
  auto& bar = window.AddComponent<UICharacterHotkeys>();
  bar.uiCharacterItemPrefab = game.assets.Load<GameObject>("ui/items/Item")->GetComponent<UICharacterItem>();
  for (const char* key : {"1", "2", "3"}) {
    auto& slot = game.Square(key).AddComponent<UICharacterHotkey>();
    slot.gameObject->AddComponent<UICharacterHotkeyDropHandler>();
    bar.uiCharacterHotkeys.push_back({key, &slot});
  }
  auto& stone =
      game.Item("Stone", game.hero.NonEquipItems()[game.PlaceOf("Stone")], NonEquipItems, game.PlaceOf("Stone"));
  game.Source(stone).SetupForNonEquipItems(stone);
  auto& potion = game.Item("Potion", game.hero.NonEquipItems()[2], NonEquipItems, 2);
  game.Source(potion).SetupForNonEquipItems(potion);
  auto& stored = game.Item("Stored", CharacterItem::Create(game.shield), StorageItems, 0);
  game.Source(stored).SetupForStorageItems(stored);
  window.SetActive(true);
  game.Frame();
  const auto after = [&](const char* dragged, Vector2 to) {
    game.Drag(dragged, to);
    bar.UpdateData();
    game.Frame();
    std::string all;
    for (const CharacterHotkeyPtr& hotkey : game.hero.hotkeys)
      if (hotkey->type != HotkeyType::None) all += hotkey->hotkeyId + " " + hotkey->relateId + "; ";
    return all;
  };
  const auto key = [&](const char* name) { return game.hand.MiddleOf(name); };
  EXPECT_EQ(after("Potion", key("1")), "1 Potion; ");
  EXPECT_EQ(after("1", key("2")), "2 Potion; ");  // moves to the empty slot
  game.hero.AssignItemHotkey("1", *game.hero.NonEquipItems()[0]);
  bar.UpdateData();
  EXPECT_EQ(after("1", key("2")), "1 Potion; 2 Dagger; ");
  game.messages.clear();
  EXPECT_EQ(after("Stone", key("2")), "1 Potion; 2 Dagger; ");  // can't be used
  EXPECT_EQ(after("Stored", key("1")), "1 Potion; 2 Dagger; ") << "it could be used there only by who has it";
  EXPECT_THAT(game.messages,
              testing::ElementsAre(UITextKeys::UI_ERROR_NOT_FOR_HOTKEYS, UITextKeys::UI_ERROR_NOT_CARRIED));
  bar.filterItemTypes = {ItemType::Weapon};
  EXPECT_EQ(after("1", key("2")), "1 Potion; 2 Dagger; ");                   // refused: it stays
  EXPECT_EQ(after("1", key("1") + Vector2{10, 0}), "1 Potion; 2 Dagger; ");  // put back
  EXPECT_EQ(after("1", {700, 100}), "2 Dagger; ");
}
