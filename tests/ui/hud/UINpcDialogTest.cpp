// The window for talks with townspeople: answers, quests and shops, and what it sends to the server.
#include "ui/hud/UINpcDialog.h"

#include <gmock/gmock.h>

#include "character/CharacterQuest.h"
#include "engine/ui/ScrollView.h"
#include "engine/view/Camera.h"
#include "gamedata/Attributes.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "presentation/control/input/InputManager.h"
#include "tests/kit/HeroWindow.h"
#include "ui/hud/UINpcDialogMenu.h"
#include "ui/items/UICharacterItem.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"

using namespace Kalvora;
using engine::KeyCode;
using testing::ElementsAre;
using Kind = NpcDialogType;

namespace {

// A dialog that notes the chosen answers and never goes on.
struct PatientDialog : engine::Described<PatientDialog, NpcDialog> {
  std::vector<int> answers;
  void GoToNextDialog(BasePlayerCharacterEntity& /*character*/, uint8_t menuIndex) override {
    answers.push_back(menuIndex);
  }
};

struct Talk : HeroWindow {
  Talk() : HeroWindow("ui/hud/NpcDialog") {
    GameInstance::AddQuests({&errand});
    errand.tasks = {{.taskType = QuestTaskType::CollectItem, .itemAmount = {&stone, 5}}};
    dialog.quest = &errand;
    dialog.itemCraft.craftingItem = &dagger;
    dialog.sellItems = {{.item = &dagger, .sellPrice = 30}, {.item = &stone, .sellPrice = 2}, {}};
    Open();
  }
  void Say(Kind type) {
    dialog.type = type;
    Say(dialog);
  }
  void Say(NpcDialog& said) {
    hero.NpcAction().currentNpcDialog = &said;
    window.SetData(&said);
    Frames(2);
  }
  // The answers that are offered, with their keys.
  std::string Answers() {
    if (!IsShown("AllAnswers")) return "";
    std::string all;
    for (const auto* button : window.uiMenuContainer->GetComponentsInChildren<UINpcDialogMenu>())
      all += engine::Str(button->Key(), " ", button->Data().menuIndex, " ", button->Data().title, "; ");
    return all;
  }
  bool IsShown(const char* part) { return Get<engine::Rectangle>(part).gameObject->IsActiveInHierarchy(); }

  UINpcDialog& window = Get<UINpcDialog>("Window");
  PatientDialog& dialog = assets.Create<PatientDialog>("Smith");
  Quest& errand = Make<Quest>("Errand");
};

}  // namespace

TEST(UINpcDialog, OffersTheAnswersThatHeCanGiveByTheirOwnNumbers) {
  Talk talk;
  const NpcDialogCondition never{.conditionType = NpcDialogConditionType::LevelMoreThanOrEqual, .level = 99};
  talk.dialog.menus = {{.title = "Hello"}, {.title = "Master!", .showConditions = {never}}, {.title = "Bye"}};
  talk.Say(Kind::Normal);
  EXPECT_EQ(talk.Answers(), "1 0 Hello; 2 2 Bye; ");
  talk.Click("Bye");
  talk.Click("Hello");  // too early: the server hasn't answered
  EXPECT_THAT(talk.dialog.answers, ElementsAre(2));
  talk.Say(Kind::Normal);
  talk.hand.Key(KeyCode::Alpha1);
  talk.Frames(2);
  EXPECT_THAT(talk.dialog.answers, ElementsAre(2, 0));

  EXPECT_THAT(talk.Texts(), testing::Contains("1"));
  InputManager::UseMobileInputOnNonMobile() = true;
  talk.Say(Kind::Normal);
  EXPECT_THAT(talk.Texts(), testing::Not(testing::Contains("1"))) << "fingers have no keys";
  InputManager::UseMobileInputOnNonMobile() = false;

  talk.dialog.menus = {{.title = "Master!", .showConditions = {never}}};
  talk.Say(Kind::Normal);
  EXPECT_EQ(talk.Answers(), "");
}

TEST(UINpcDialog, ShowsWhatEachDialogIsAbout) {
  Talk talk;
  const struct {
    Kind type;
    const char *answers, *part;
  } cases[] = {
      {Kind::Quest, "1 0 I'll do it.; 2 1 Not now.; ", "Quest"},
      {Kind::Shop, "", "Shop"},
      {Kind::CraftItem, "1 0 Yes, please.; 2 1 No, thank you.; ", "Recipe"},
      {Kind::Warp, "1 0 Let's go.; 2 1 Not now.; ", nullptr},
      {Kind::PlayerStorage, "1 0 Open it, please.; 2 1 Not now.; ", nullptr},
      {Kind::Normal, "", nullptr},
  };
  for (const auto& each : cases) {
    talk.Say(each.type);
    EXPECT_EQ(talk.Answers(), each.answers);
    for (const std::string part : {"Quest", "Shop", "Recipe"})
      EXPECT_EQ(talk.IsShown(part.c_str()), each.part && part == each.part) << part;
    if (each.type == Kind::CraftItem) EXPECT_THAT(talk.Texts(), testing::Contains(testing::HasSubstr("Dagger")));
  }
}

TEST(UINpcDialog, HidesNoFace) {
  Talk talk;
  const engine::Camera& camera = engine::CreateObject("Camera").AddComponent<engine::Camera>();
  auto& smith = engine::CreateObject("Smith").AddComponent<NpcEntity>();
  talk.hero.NpcAction().person = &smith;
  talk.window.keepsSpeakerInSight = true;
  const auto& frame = *talk.window.gameObject->GetComponent<engine::Rectangle>();
  const auto covers = [&](float x, float height) {
    return frame.Contains(camera.WorldToScreenPoint({x, height, 6}).XY());
  };
  for (const float x : {-3.0f, 0.0f, 3.0f}) {
    smith.transform->SetPosition({x, -1.6f, 6});
    talk.Say(Kind::Normal);
    EXPECT_TRUE(covers(x <= -3 ? 4 : -4, 0)) << "it stands at a side of the screen";
    EXPECT_FALSE(covers(x, 0)) << x;
  }
  smith.transform->SetPosition({-3, -1.6f, 6});
  talk.Say(Kind::Shop);
  EXPECT_TRUE(covers(-4, 0)) << "what a ware is takes the room beside the others";

  // Where there is a place for that, it stands beside the shop or across the screen.
  talk.window.uiSellItemPlace = &talk.Get<engine::Rectangle>("PlaceOfChosen");
  UIBase& bag = engine::CreateObject("Bag").AddComponent<UIBase>();
  talk.window.uiBag = &bag;
  bag.Hide();
  for (const float x : {-3.0f, 0.0f, 3.0f}) {
    smith.transform->SetPosition({x, -1.6f, 6});
    talk.Say(Kind::Shop);
    const float face = camera.WorldToScreenPoint({x, 0, 6}).x;
    for (const char* name : {"Window", "PlaceOfChosen"}) {
      const auto* part = &talk.Get<engine::Rectangle>(name);
      const engine::Rect area = part->Area();
      const float left = part->transform->TransformPoint({area.x, 0, 0}).x;
      const float right = part->transform->TransformPoint({area.x + area.width, 0, 0}).x;
      EXPECT_TRUE(face < left || face > right) << x << ": " << left << " to " << right;
    }
  }
  smith.transform->SetPosition({-3, -1.6f, 6});
  talk.Say(Kind::Shop);
  EXPECT_FALSE(covers(-4, 0));
  bag.Show();
  talk.window.StandAside();
  talk.Frames(2);
  EXPECT_TRUE(covers(-4, 0)) << "the bag stands there";
}

TEST(UINpcDialog, ADoubleClickOrdersOne) {
  Talk talk;
  auto& greeting = talk.assets.Create<PatientDialog>("Greeting");
  greeting.menus = {{.title = "Ingots?"}};
  auto& another = talk.assets.Create<PatientDialog>("Another one?");
  another.type = Kind::CraftItem;
  another.itemCraft = talk.dialog.itemCraft;
  talk.Say(greeting);
  talk.Click("Ingots?");
  talk.Say(Kind::CraftItem);
  talk.Click("Yes, please.");
  EXPECT_THAT(talk.dialog.answers, ElementsAre(0)) << "his first question is answered at once";
  talk.Say(another);
  talk.Click("Yes, please.");
  EXPECT_THAT(another.answers, ElementsAre());
  talk.Seconds(0.4);
  talk.Click("Yes, please.");
  EXPECT_THAT(another.answers, ElementsAre(0));
}

// The next text may come between the two clicks.
TEST(UINpcDialog, ADoubleClickAnswersOnce) {
  Talk talk;
  auto& greeting = talk.assets.Create<PatientDialog>("Greeting");
  greeting.menus = {{.title = "Songs?"}};
  auto& next = talk.assets.Create<PatientDialog>("Next");
  next.menus = {{.title = "A cloak."}};
  talk.Say(greeting);
  talk.Click("Songs?");
  talk.Say(next);
  talk.Click("A cloak.");
  talk.Frames(2);
  EXPECT_THAT(next.answers, ElementsAre());
  talk.hand.Key(KeyCode::Alpha1);
  talk.Frames(2);
  EXPECT_THAT(next.answers, ElementsAre(0)) << "who presses a number means it";
}

TEST(UINpcDialog, TellsHowFarHisQuestIs) {
  Talk talk;
  auto& smith = talk.assets.CreateTemplate("entities/people/Smith").AddComponent<NpcEntity>();
  talk.errand.tasks.push_back({.taskType = QuestTaskType::TalkToNpc, .npcEntity = &smith, .completeAfterTalked = true});
  NpcEntity& here = engine::Instantiate(smith, {.active = true});
  Host().Spawn(here.Identity());
  const auto record = CharacterQuest::Create(talk.errand);
  talk.hero.Quests().Add(record);
  talk.Say(Kind::Quest);
  EXPECT_EQ(talk.Answers(), "1 -1 Back; 0 2 I give up.; ") << "never by a key";
  record->completedTasks = {1};
  talk.Say(Kind::Quest);
  EXPECT_EQ(talk.Answers(), "1 -1 Back; 0 2 I give up.; ") << "he talks to somebody else";
  talk.Click("I give up.");
  EXPECT_THAT(talk.dialog.answers, ElementsAre()) << "he is asked first";
  UISceneGlobal::Singleton()->uiMessageDialog->OnClickYes();
  talk.Frames(2);
  EXPECT_THAT(talk.dialog.answers, ElementsAre(2));
  talk.hero.NpcAction().person = &here;
  talk.Say(Kind::Quest);
  EXPECT_EQ(talk.Answers(), "1 3 It is done.; 2 -1 Back; ");
}

TEST(UINpcDialog, MarksTheAnswersThatBeginOrEndAQuest) {
  Talk talk;
  auto& greeting = talk.assets.Create<PatientDialog>("Greeting");
  greeting.menus = {{.title = "An errand?", .dialog = &talk.dialog}, {.title = "Bye", .isCloseMenu = true}};
  talk.dialog.type = Kind::Quest;
  const auto marks = [&] {
    talk.Say(greeting);
    return std::pair(talk.IsShown("New"), talk.IsShown("Done"));
  };
  EXPECT_EQ(marks(), std::pair(true, false));
  talk.hero.Quests().Add(CharacterQuest::Create(talk.errand));
  talk.errand.tasks[0].itemAmount.amount = 6;
  EXPECT_EQ(marks(), std::pair(false, false)) << "one stone is missing";
  talk.errand.tasks[0].itemAmount.amount = 5;
  EXPECT_EQ(marks(), std::pair(false, true));
}

TEST(UINpcDialog, EachShopBeginsWithItsFirstWare) {
  Talk talk;
  auto& jeweller = talk.assets.Create<NpcDialog>("Jeweller");
  jeweller.type = Kind::Shop;
  jeweller.sellItems.assign(20, {.item = &talk.ruby});
  talk.Say(jeweller);
  auto& wares = talk.Get<engine::ScrollView>("Wares");
  wares.SetVerticalPosition(0);
  ASSERT_EQ(wares.VerticalPosition(), 0);
  talk.Say(jeweller);
  EXPECT_EQ(wares.VerticalPosition(), 1);
}

TEST(UINpcDialog, SellsWhatHeHasSeenAndCanPay) {
  Talk talk;
  talk.hero.SetGold(35);
  talk.Say(Kind::Shop);
  EXPECT_THAT(talk.Texts(), testing::IsSupersetOf({"Dagger", "30", "Stone", "2"}));
  const auto bag = [&](const BaseItem& item) {
    return CharacterDataExtension::CountNonEquipItems(talk.hero, item.DataId());
  };
  auto& question = *UISceneGlobal::Singleton()->uiInputDialog;
  const auto& buy = talk.Get<engine::Button>("Buy");
  talk.Click("Dagger");
  EXPECT_TRUE(buy.IsInteractable());
  talk.Click("Buy");  // buys one without asking how many
  talk.Frames(40);
  EXPECT_EQ(bag(talk.dagger), 2);
  EXPECT_EQ(talk.hero.Gold(), 5);
  EXPECT_THAT(talk.Texts(), testing::Contains("You can't pay for this."));
  EXPECT_FALSE(buy.IsInteractable());

  talk.Click("Stone");
  talk.Click("Buy");
  ASSERT_TRUE(question.IsVisible());
  EXPECT_EQ(question.InputFieldText(), "1");
  question.SetInputFieldText("99");
  EXPECT_EQ(question.InputFieldText(), "20") << "as many as a stack holds";
  question.SetInputFieldText("2");
  question.OnClickConfirm();
  talk.Frames(2);
  EXPECT_EQ(bag(talk.stone), 7);
  EXPECT_EQ(talk.hero.Gold(), 1);

  talk.hero.SetGold(100);
  talk.Click("Buy");
  auto& other = talk.assets.Create<NpcDialog>("Jeweller");
  other.type = Kind::Shop;
  other.sellItems = {{.item = &talk.ruby}, {.item = &talk.ruby}};
  talk.Say(other);
  question.OnClickConfirm();
  talk.Frames(2);
  EXPECT_EQ(bag(talk.ruby), 2) << "he was asked about stones";
}

TEST(UINpcDialog, SaysBeforeHeBuysWhatHeWearsInsteadAndWhatHeCannotWear) {
  Talk talk;
  talk.cap.requirement.level = 5;
  talk.dialog.sellItems = {{.item = &talk.dagger},
                           {.item = &talk.cap, .sellPrices = {{&talk.Make<Currency>("Tokens"), 4}}}};
  talk.Say(Kind::Shop);
  EXPECT_THAT(talk.Texts(), testing::Contains("Tokens: 4"));
  const auto worn = [&] {
    std::string all;
    for (const char* part : {"Worn1", "Worn2"})
      if (talk.IsShown(part)) all += talk.Get<UICharacterItem>(part).Item()->Id() + " ";
    return all;
  };
  talk.Click("Dagger");
  EXPECT_EQ(worn(), "Sword ");
  EXPECT_FALSE(talk.IsShown("CantWear"));
  talk.Click("Cap");
  EXPECT_EQ(worn(), "Hood ");
  EXPECT_THAT(talk.Texts(), testing::Contains("Not enough level"));
  talk.hero.SetLevel(5);
  talk.Seconds(1);
  EXPECT_FALSE(talk.IsShown("CantWear"));
}
