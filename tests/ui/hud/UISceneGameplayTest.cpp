// The screen of a running game: which panel opens for which order, and what closes it.
#include "ui/hud/UISceneGameplay.h"

#include <gmock/gmock.h>

#include "core/localisation/UITextKeys.h"
#include "engine/physics/Colliders3D.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "gamedata/NpcDialog.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "net/messages/CharacterMessages.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/kit/GameWindow.h"
#include "tests/kit/KeptRequests.h"
#include "ui/framework/UIDragHandler.h"
#include "ui/framework/UIInputDialog.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/hud/UICharacterEntity.h"
#include "ui/hud/UIConstructBuilding.h"
#include "ui/hud/UICurrentBuilding.h"
#include "ui/hud/UIItemsContainer.h"
#include "ui/hud/UINpcDialog.h"
#include "ui/hud/UIPlayerActivateMenu.h"
#include "ui/hud/UIQuestRewardItemSelection.h"
#include "ui/items/UIBulkItems.h"
#include "ui/items/UICharacterHotkeyAssigner.h"
#include "ui/items/UICraftingQueueItems.h"
#include "ui/items/UIDealing.h"
#include "ui/items/UIDismantleItem.h"
#include "ui/items/UIEnhanceSocketItem.h"
#include "ui/items/UIItemCrafts.h"
#include "ui/items/UIRefineItem.h"
#include "ui/items/UIRepairItem.h"
#include "ui/items/UIStorageItems.h"
#include "world/buildings/CampFireEntity.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/QueuedWorkbenchEntity.h"
#include "world/buildings/WorkbenchEntity.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/objects/VehicleEntity.h"
#include "world/player/PlayerCharacterCraftingComponent.h"

using namespace Kalvora;

namespace {

// A controller that has a building selected, or is placing one.
class Builder : public engine::Described<Builder, BasePlayerCharacterController> {
 public:
  void Target(BaseGameEntity* entity) { targetEntity = entity; }
};

// A screen with one empty panel of each class, which it must find by itself.
struct Screen : GameWindow {
  Screen() : GameWindow("ui/Panel") {
    (Add<UINpcDialog>(), Add<UIQuestRewardItemSelection>(), Add<UIRefineItem>(), Add<UIDismantleItem>());
    (Add<UIBulkDismantleItems>(), Add<UIRepairItem>(), Add<UIEnhanceSocketItem>(), Add<UIConstructBuilding>());
    (Add<UICurrentBuilding>(), Add<UIPlayerActivateMenu>(), Add<UIDealingRequest>(), Add<UIDealing>());
    (Add<UIStorageItems>(), Add<UICampfireItems>(), Add<UIItemCrafts>(), Add<UICraftingQueueItems>());
    Add<UIItemsContainer>();
    hero.SetCurrentHp(10);
  }
  static engine::GameObject& Hidden(engine::GameObject& made) {
    made.SetActive(false);
    return made;
  }
  void Start() {
    object.SetActive(true);
    screen.OnControllerSetup(hero);
    Frame();
  }
  template <class T>
  T& Add(const std::string& name = std::string(engine::ClassOf<T>().name)) {
    engine::GameObject& panel = engine::CreateObject(name, &object);
    panel.SetActive(false);
    return panel.AddComponent<T>();
  }
  std::string Open() const {  // such as "UIRefineItem "
    std::string names;
    for (const auto& panel : object.Children())
      if (panel->IsActive()) names += panel->Name() + " ";
    return names;
  }
  std::string Take() {
    std::string names = Open();
    for (const auto& panel : object.Children()) panel->SetActive(false);
    return names;
  }

  engine::GameObject& object = Hidden(engine::CreateObject("Screen", canvas));  // inactive until it has all panels
  UISceneGameplay& screen = object.AddComponent<UISceneGameplay>();
  Builder& builder = engine::CreateObject("Builder").AddComponent<Builder>();
};

}  // namespace

TEST(UISceneGameplay, OpensThePanelThatFits) {
  Screen game;
  game.Start();
  auto& shop = game.assets.Create<NpcDialog>("Shop");
  shop.type = NpcDialogType::Shop;
  GameInstance::AddNpcDialogs({&shop});
  auto& other = SpawnEntity<BasePlayerCharacterEntity>("Other");
  auto& bag = SpawnEntity<ItemsContainerEntity>("Bag");
  auto& bench = SpawnEntity<WorkbenchEntity>("Bench");
  auto& forge = SpawnEntity<QueuedWorkbenchEntity>("Forge");
  UISceneGameplay& screen = game.screen;
  PlayerCharacterNpcActionComponent& talk = game.hero.NpcAction();
  PlayerCharacterDealingComponent& dealing = game.hero.Dealing();
  using enum InventoryType;

  const struct {
    std::function<void()> ask;
    const char* opened;
  } cases[] = {
      {[&] { screen.ShowRefineItemDialog(NonEquipItems, 3); }, "UIRefineItem "},
      {[&] { screen.ShowDismantleItemDialog(NonEquipItems, 3); }, "UIDismantleItem "},
      {[&] { screen.ShowRepairItemDialog(EquipItems, 0); }, "UIRepairItem "},
      {[&] { screen.ShowEnhanceSocketItemDialog(NonEquipItems, 3); }, "UIEnhanceSocketItem "},
      {[&] { talk.onShowNpcRefineItem.Raise(); }, "UIRefineItem "},
      {[&] { talk.onShowNpcDismantleItem.Raise(); }, "UIDismantleItem "},
      {[&] { talk.onShowNpcRepairItem.Raise(); }, "UIRepairItem "},
      {[&] { talk.onShowNpcDialog.Raise(shop.DataId()); }, "UINpcDialog "},
      {[&] { talk.onShowNpcDialog.Raise(0); }, ""},
      {[&] { (talk.onShowQuestRewardItemSelection.Raise(5), talk.onShowNpcDialog.Raise(0)); },
       "UIQuestRewardItemSelection "},
      {[&] { (talk.onShowQuestRewardItemSelection.Raise(5), talk.onShowNpcDialog.Raise(shop.DataId())); },
       "UINpcDialog "},
      {[&] { dealing.onShowDealingRequestDialog.Raise(other); }, "UIDealingRequest "},
      {[&] { dealing.onShowDealingDialog.Raise(other); }, "UIDealing "},
      {[&] { screen.SetActivePlayerCharacter(&other); }, "UIPlayerActivateMenu "},
      {[&] { screen.ShowItemsContainerDialog(bag); }, "UIItemsContainer "},
      {[&] { screen.ShowWorkbenchDialog(bench); }, "UIItemCrafts "},
      {[&] { screen.ShowCraftingQueueItemsDialog(forge); }, "UICraftingQueueItems "},
      {[&] { screen.ShowConstructBuildingDialog(&bench); }, ""},  // nothing is being placed
      {[&] { screen.ShowCurrentBuildingDialog(&bench); }, ""},    // nothing is selected
  };
  for (size_t i = 0; const auto& each : cases) {
    SCOPED_TRACE(i++);
    each.ask();
    EXPECT_EQ(game.Take(), each.opened);
  }
  screen.ShowRefineItemDialog(NonEquipItems, 3);
  EXPECT_EQ(screen.uiRefineItem->Data(), (UIOwningCharacterItemData{NonEquipItems, 3}));
  talk.onShowNpcDialog.Raise(shop.DataId());
  EXPECT_TRUE(screen.IsRefineItemDialogVisible() && screen.IsShopDialogVisible());
  EXPECT_FALSE(screen.IsRepairItemDialogVisible() || screen.IsStorageDialogVisible());
}

TEST(UISceneGameplay, OpensTheStorageOfEachKind) {
  Screen game;
  UIStorageItems& guild = game.Add<UIStorageItems>("Guild");
  game.screen.uiGuildStorageItems = &guild;
  game.Start();
  KeptRequests closed(GameNetworkingConsts::CLOSE_STORAGE);
  auto& chest = SpawnEntity<StorageEntity>("Chest");
  auto& fire = SpawnEntity<CampFireEntity>("Fire");
  auto& bench = SpawnEntity<WorkbenchEntity>("Bench");
  using enum StorageType;
  const struct {
    StorageType type;
    uint32_t objectId;
    const char* opened;
  } cases[] = {
      {Player, 0, "UIStorageItems "},
      {Guild, 0, "Guild "},
      {Building, chest.ObjectId(), "UIStorageItems "},  // there is no panel for buildings
      {Building, fire.ObjectId(), "UICampfireItems "},
      {Building, bench.ObjectId(), ""},
      {Building, 9999, ""},
      {None, 0, ""},
  };
  for (const auto& each : cases) {
    game.screen.ShowStorageDialog(each.type, "owner", each.objectId, 10, 5);
    EXPECT_EQ(game.Open(), each.opened) << static_cast<int>(each.type) << " " << each.objectId;
  }
  game.Frames(3);
  EXPECT_EQ(closed.asked.size(), 0) << "the server has closed each of them itself";

  game.screen.ShowStorageDialog(Player, "owner", 0, 10, 5);
  game.screen.HideNpcDialog();
  game.Frames(3);
  EXPECT_EQ(game.Open(), "");
  EXPECT_EQ(closed.asked.size(), 1);
}

TEST(UISceneGameplay, ShowsWhatIsSelectedByItsKind) {
  Screen game;
  UISceneGameplay& screen = game.screen;
  screen.uiTargetCharacter = &game.Add<UICharacterEntity>("Character");
  screen.uiTargetBuilding = screen.uiTargetHarvestable = &game.Add<UIDamageableEntity>("Object");
  screen.uiTargetNpc = screen.uiTargetItemDrop = screen.uiTargetItemsContainer = screen.uiTargetVehicle =
      &game.Add<UIBaseGameEntity>("Name");
  game.Start();
  screen.uiTargetCharacter->hideWhileDead = true;
  const std::pair<BaseGameEntity*, const char*> cases[] = {
      {&SpawnEntity<BasePlayerCharacterEntity>("Ann"), "Character "},
      {&SpawnEntity<NpcEntity>("Smith"), "Name "},
      {&SpawnEntity<ItemDropEntity>("Drop"), "Name "},
      {&SpawnEntity<ItemsContainerEntity>("Bag"), "Name "},
      {&SpawnEntity<DoorEntity>("Door"), "Object "},
      {&SpawnEntity<HarvestableEntity>("Tree"), "Object "},
      {&SpawnEntity<VehicleEntity>("Cart"), "Name "},
  };
  for (const auto& [entity, panel] : cases) {
    screen.SetTargetEntity(entity);
    EXPECT_EQ(game.Open(), panel) << entity->Name();
    EXPECT_EQ(game.object.GetComponentInChildren<UIBaseGameEntity>()->Data(), Ref<BaseGameEntity>(entity));
    screen.SetTargetEntity(nullptr);
    EXPECT_EQ(game.Open(), "");
  }
  EXPECT_FALSE(screen.uiTargetCharacter->hideWhileDead) << "one sees what one has killed";
}

TEST(UISceneGameplay, OnePanelServesAllBuildingsThatHaveNone) {
  Screen game;
  game.Start();
  int hidden = 0;
  game.screen.uiCurrentBuilding->onHide.Add(&game.hero, [&] { ++hidden; });
  for (BaseGameEntity* building : std::initializer_list<BaseGameEntity*>{
           &SpawnEntity<DoorEntity>("Door"), &SpawnEntity<StorageEntity>("Chest"),
           &SpawnEntity<WorkbenchEntity>("Bench"), &SpawnEntity<QueuedWorkbenchEntity>("Forge"),
           &SpawnEntity<BuildingEntity>("Wall")}) {
    game.builder.Target(building);
    game.screen.ShowCurrentBuildingDialog(static_cast<BuildingEntity*>(building));
    EXPECT_EQ(game.Open(), "UICurrentBuilding ") << building->Name();
  }
  game.screen.HideCurrentBuildingDialog();
  EXPECT_EQ(hidden, 5);
  EXPECT_EQ(game.Open(), "");
}

// The window of a furnace is also that of what is made by hand, on the way.
TEST(UISceneGameplay, WhatThePlayerHasClosedIsNotClosedAgain) {
  Screen game;
  game.Start();
  UICraftingQueueItems& window = *game.screen.uiCraftingQueueItems;
  game.screen.ShowCraftingQueueItemsDialog(game.hero.Crafting());
  window.Hide();
  window.ShowPlayerCraftingQueue();
  game.screen.HideNpcDialog();
  EXPECT_TRUE(window.IsVisible());
}

TEST(UISceneGameplay, KeysOpenWindowsUnlessThePlayerWrites) {
  Screen game;
  UIBase& map = game.Add<UIBase>("Map");
  game.screen.toggleUis = {{&map, engine::KeyCode::M, ""}, {nullptr, engine::KeyCode::M, ""}};
  game.Start();
  game.hand.Key(engine::KeyCode::M);
  EXPECT_EQ(game.Open(), "Map ");
  game.hand.Key(engine::KeyCode::M);
  EXPECT_EQ(game.Open(), "");

  auto& field = engine::CreateObject("Field", game.canvas).AddComponent<engine::InputField>();
  field.Focus();
  game.hand.Key(engine::KeyCode::M);
  EXPECT_EQ(game.Open(), "");
  field.Unfocus();
  game.screen.toggleUis.push_back(game.screen.toggleUis[0]);  // the same window twice: opens and closes
  game.hand.Key(engine::KeyCode::M);
  EXPECT_EQ(game.Open(), "");
}

TEST(UISceneGameplay, EscapeClosesWhatTheWorldHasOpened) {
  Screen game;
  game.screen.toggleUis = {{&game.Add<UIBase>("Menu"), engine::KeyCode::Escape, ""}};
  game.Start();
  game.screen.SetActivePlayerCharacter(&game.hero);
  EXPECT_EQ(game.Open(), "UIPlayerActivateMenu ");
  game.hand.Key(engine::KeyCode::Escape);
  EXPECT_EQ(game.Open(), "");
  game.hand.Key(engine::KeyCode::Escape);
  EXPECT_EQ(game.Take(), "Menu ");
  game.Add<UICharacterHotkeyAssigner>().Show();
  game.hand.Key(engine::KeyCode::Escape);
  EXPECT_EQ(game.Open(), "");

  game.screen.uiCurrentDoor = &game.Add<UICurrentBuilding>("Door");
  auto& door = SpawnEntity<DoorEntity>("Door");
  for (const bool dies : {false, true}) {
    game.builder.Target(&door);
    game.screen.ShowCurrentBuildingDialog(&door);
    EXPECT_EQ(game.Open(), "Door ");
    if (dies) {
      game.hero.NpcAction().onShowNpcRefineItem.Raise();
      game.screen.SetActivePlayerCharacter(&game.hero);
      game.screen.HideWindows();
    } else {
      game.hand.Key(engine::KeyCode::Escape);
    }
    EXPECT_EQ(game.Open(), "");
  }

  auto& partner = SpawnEntity<BasePlayerCharacterEntity>("Partner");
  for (const auto* trader : {&game.hero, &partner}) trader->gameObject->AddComponent<engine::SphereCollider>();
  partner.Dealing().CallServerSendDealingRequest(game.hero.ObjectId());
  game.Frames(2);
  game.hero.Dealing().CallServerAcceptDealingRequest();
  game.Frames(2);
  EXPECT_TRUE(partner.Dealing().IsDealing());
  game.hero.Dealing().onShowDealingDialog.Raise(partner);
  game.hand.Key(engine::KeyCode::Escape);
  game.Frames(2);
  EXPECT_FALSE(partner.Dealing().IsDealing()) << "he would wait";
}

TEST(UISceneGameplay, EscapeLetsGoOfABuildingBeforeItOpensTheMenu) {
  Screen game;
  game.screen.toggleUis = {{&game.Add<UIBase>("Menu"), engine::KeyCode::Escape, ""}};
  game.Start();
  game.builder.InstantiateConstructingBuilding(game.assets.CreateTemplate("Wall").AddComponent<BuildingEntity>());
  game.hand.Key(engine::KeyCode::Escape);
  EXPECT_EQ(game.Open(), "");
  EXPECT_FALSE(game.builder.ConstructingBuildingEntity());
  game.hand.Key(engine::KeyCode::Escape);
  EXPECT_EQ(game.Open(), "Menu ");
}

TEST(UISceneGameplay, KnowsWhetherThePointerIsOnAWindow) {
  Screen game;
  const auto box = [&](const char* name, engine::Vector2 at) -> engine::GameObject& {
    engine::GameObject& made = engine::CreateObject(name, game.canvas);
    made.AddComponent<engine::Image>().Rectangle().SetSize({50, 50});
    made.transform.SetPosition(at);
    return made;
  };
  box("Window", {300, 300});
  engine::GameObject& stick = box("Stick", {100, 100});
  game.Start();
  game.screen.ignorePointerOverUIObjects = {&stick};
  const std::pair<engine::Vector2, bool> cases[] = {{{300, 300}, true}, {{100, 100}, false}, {{500, 500}, false}};
  for (const auto& [point, isOver] : cases) {
    game.hand.MoveTo(point);
    EXPECT_EQ(game.screen.IsPointerOverUIObject(), isOver) << point.x;
  }
}

// In a slow frame, a click can begin and end at once. It must close the window only, and not also send the hero to what
// lies behind it.
TEST(UISceneGameplay, AQuickClickThatClosesAWindowIsNotMeantForTheWorld) {
  Screen game;
  engine::GameObject& button = engine::CreateObject("Close", game.canvas);
  button.AddComponent<engine::Image>().Rectangle().SetSize({50, 50});
  button.AddComponent<engine::Button>().onClick.Add(&game.hero, [&] { button.SetActive(false); });
  button.transform.SetPosition({300, 300});
  game.Start();
  game.hand.MoveTo({300, 300});
  game.Shared<engine::Input>().Feed(engine::PointerButton{0, true});
  game.hand.Release();
  EXPECT_TRUE(game.screen.IsPointerOverUIObject()) << "in the frame that has the press";
  game.Frame();
  EXPECT_FALSE(button.IsActive());
  EXPECT_FALSE(game.screen.IsPointerOverUIObject());
}

TEST(UISceneGameplay, TellsOfDeathAndHearsNothingOnceItIsGone) {
  Screen game;
  int deaths = 0;
  game.screen.onCharacterDead.Add(&game.hero, [&] { ++deaths; });
  game.hero.SetCurrentHp(0);
  game.Start();
  EXPECT_EQ(deaths, 1) << "who comes back dead has to be asked as well";
  game.hero.onDead.Raise();
  EXPECT_EQ(deaths, 2);

  KeptRequests respawns(GameNetworkingConsts::RESPAWN);
  game.screen.OnClickRespawn();
  game.Frames(3);
  EXPECT_EQ(respawns.asked.size(), 1);

  game.screen.OnControllerDesetup(game.hero);
  game.hero.onDead.Raise();
  EXPECT_EQ(deaths, 2);
  engine::Destroy(game.object);
  game.Frame();
  game.hero.NpcAction().onShowNpcRefineItem.Raise();
  EXPECT_FALSE(GameInstance::ItemUIVisibilityManager());
}

// A player dies, or the host leads to another map, while a player is asked how many to drop, or for the password of a
// door.
TEST(UISceneGameplay, LeavesNoQuestionBehind) {
  Screen game;
  engine::Instantiate(*game.assets.Load<engine::GameObject>("ui/SceneGlobal"), {.active = true});
  game.Start();
  const auto ask = [] {
    UISceneGlobal::ShowInputDialog("Drop", "", {.onConfirmInteger = [](int32_t) {}, .maxAmount = 10});
    UISceneGlobal::ShowPasswordDialog("Door", "", {.onConfirmText = [](const std::string&) {}});
    const UISceneGlobal& global = *UISceneGlobal::Singleton();
    EXPECT_TRUE(global.uiInputDialog->IsVisible() && global.uiPasswordDialog->IsVisible());
  };
  ask();
  game.screen.HideWindows();
  game.Frame();
  EXPECT_FALSE(UISceneGlobal::IsDialogVisible()) << "above the button to come back";
  ask();
  engine::Destroy(game.object);
  game.Frame();
  EXPECT_FALSE(UISceneGlobal::IsDialogVisible());
}
