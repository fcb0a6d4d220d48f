#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/object/Assets.h"
#include "tests/kit/TestApp.h"

using namespace engine;
using testing::ElementsAre;

namespace {

enum class Metal : uint8_t { Iron, Silver, Gold = 7 };

struct Price {
  int32_t coins = 0;
  Metal metal = Metal::Iron;
  static void Describe(ClassBuilder<Price>& price) { price.Fields<&Price::coins, &Price::metal>(); }
};

class Ware : public Described<Ware, Asset> {
 public:
  static void Describe(ClassBuilder<Ware>& ware) {
    ware.Fields<&Ware::title, &Ware::maxStack, &Ware::weight, &Ware::prices, &Ware::madeOf, &Ware::tint>();
  }
  std::string title;
  int16_t maxStack = 1;
  float weight = 1;
  std::vector<Price> prices;
  std::vector<Ware*> madeOf;
  Color tint = Color::White();
};

class Lid : public Described<Lid, Component> {
 public:
  static void Describe(ClassBuilder<Lid>& lid) {
    lid.Fields<&Lid::hinge, &Lid::ware, &Lid::onOpen, &Lid::mayOpen, &Lid::weight, &Lid::chest>()
        .Methods<&Lid::Open, &Lid::IsLight, &Lid::SetWeight>();
  }
  Ref<GameObject> hinge;
  Ware* ware = nullptr;
  GameObject* chest = nullptr;  // a template
  Event<> onOpen;
  Condition<> mayOpen;
  int32_t weight = 0;
  int opened = 0;  // not described, so copies begin with its default

  void Open() { ++opened; }
  bool IsLight() { return weight < 10; }
  void SetWeight(int32_t value) { weight = value; }
};

const Register<Ware, Lid> registered;

}  // namespace

TEST(AssetsTest, LoadsDesignerDataWithItsReferences) {
  TestApp app({{"wares/Sword", R"({ "class": "Ware", "title": "Sword", "weight": 2.5, "tint": "#ff8000",
                                    "prices": [ { "coins": 70, "metal": "Gold" }, { "coins": 9 } ], "madeOf": ["wares/Ore"] })"},
               {"wares/Ore", R"({ "class": "Ware", "maxStack": 99, "madeOf": ["wares/Sword"] })"}});
  const Ware* sword = app.assets.Load<Ware>("wares/Sword");
  ASSERT_TRUE(sword);
  EXPECT_EQ(sword->title, "Sword");
  EXPECT_EQ(sword->prices[0].metal, Metal::Gold);
  EXPECT_EQ(sword->prices[1].coins, 9);
  EXPECT_EQ(sword->madeOf[0]->maxStack, 99);
  EXPECT_EQ(sword->madeOf[0]->madeOf[0], sword) << "references may go in circles";
  EXPECT_EQ(app.assets.LoadAll<Ware>().size(), 2u);
  EXPECT_EQ(app.assets.ProblemCount(), 0);
}

TEST(AssetsTest, NamesEveryMistakeAndLoadsTheRest) {
  const struct {
    const char* json;
    const char* said;
  } cases[] = {
      {"{ \"class\": \"Ware\",\n \"maxStack\": \"ten\" }",
       "Bad.json:2: Ware.maxStack: expected a whole number, found \"ten\""},
      {"{ \"class\": \"Ware\",\n \"maxStack\": 70000 }", "70000 is outside -32768 to 32767"},
      {"{ \"class\": \"Ware\", \"colour\": 1 }", "Bad.json:1: Ware.colour: there is no such field"},
      {"{ \"class\": \"Ware\", \"madeOf\": [\"wares/Nothing\"] }", "there is no wares/Nothing"},
      {"{ \"class\": \"Wear\" }", "there is no class Wear"},
      {"{ \"Lid\": { \"chest\": \"#Hinge\" }, \"children\": [{ \"name\": \"Hinge\" }] }", "the field must be a Ref"},
      {R"({ "Lid": { "hinge": "#Hinge" }, "children": [{ "name": "Hinge", "Lid": {} }, { "children": [{ "name": "Hinge", "Lid": {} }] }] })",
       "two objects are called #Hinge"},
      {"{ \"class\": \"Ware\", \"prices\": [{ \"metal\": \"Tin\" }] }", "one of Iron, Silver, Gold"},
      {"{ \"class\": \"Ware\",\n\n \"maxStack\": ", "Bad.json:3: "},
  };
  for (const auto& [json, said] : cases) {
    const LogCapture log;
    TestApp app({{"Bad", json}, {"Good", R"({ "class": "Ware", "title": "fine" })"}});
    const auto all = app.assets.LoadAll<Ware>();
    EXPECT_TRUE(log.Has(said)) << testing::PrintToString(log.Lines());
    ASSERT_FALSE(all.empty()) << json;
    EXPECT_EQ(all.back()->title, "fine");
    EXPECT_GE(app.assets.ProblemCount(), 1);
  }
}

TEST(AssetsTest, ACallWithAWrongArgumentIsToldWhenItIsMade) {
  const LogCapture log;
  TestApp app({{"Chest", "{ \"Lid\": { \"onOpen\":\n { \"call\": \"#Chest.SetWeight\", \"with\": \"much\" } } }"}});
  app.assets.Load<Lid>("Chest")->onOpen.Raise();
  EXPECT_TRUE(log.Has("Chest.json:2: Lid.onOpen: expected a whole number, found \"much\""));
}

TEST(AssetsTest, ASceneThatCantBeReadIsTold) {
  const LogCapture log;
  TestApp app({{"scenes/Yard", "{}"}});
  std::filesystem::create_symlink("/proc/self/mem", app.assets.Folder() / "scenes/Cave.json");  // nobody can read it
  EXPECT_FALSE(app.scenes.LoadNow("Cave"));
  EXPECT_TRUE(log.Has("scenes/Cave.json can't be read"));
}

TEST(AssetsTest, ColoursHaveNames) {
  TestApp app({{"colors", R"({ "moss": "#336633" })"},
               {"Cloak", R"({ "class": "Ware", "tint": "moss" })"},
               {"Hat", R"({ "class": "Ware", "tint": "yellow" })"}});
  EXPECT_EQ(app.assets.Load<Ware>("Cloak")->tint, Color(0.2f, 0.4f, 0.2f, 1));
  EXPECT_EQ(app.assets.Load<Ware>("Hat")->tint, Color(1, 1, 0, 1));
}

TEST(AssetsTest, CopiesOfATemplateReferToThemselves) {
  TestApp app({{"Chest", R"({ "tag": "Storage", "position": [1, 2, 3],
                              "Lid": { "hinge": "#Hinge", "ware": "Ore", "weight": 4, "onOpen": "#Chest.Open", "mayOpen": "#.IsLight" },
                              "children": [ { "name": "Hinge" } ] })"},
               {"Ore", R"({ "class": "Ware" })"}});
  Lid* original = app.assets.Load<Lid>("Chest");
  ASSERT_TRUE(original);
  original->weight = 8;  // later copies have the change
  original->opened = 5;
  Lid& copy = Instantiate(*original, {.position = Vector3{9, 0, 0}});
  EXPECT_EQ(copy.hinge->Parent(), copy.gameObject) << "the copy's own hinge";
  EXPECT_EQ(copy.ware, original->ware) << "what lies outside is shared";
  EXPECT_EQ(copy.weight, 8);
  EXPECT_EQ(copy.opened, 0);
  EXPECT_EQ(copy.transform->Position(), Vector3(9, 0, 0));
  EXPECT_EQ(copy.gameObject->TemplateHash(), NameHash("Chest"));
  EXPECT_TRUE(copy.mayOpen.Ask());
  copy.onOpen.Raise();
  EXPECT_EQ(copy.opened, 1) << "a call from the file reaches the copy";
  EXPECT_EQ(original->opened, 5);
  EXPECT_EQ(app.assets.ProblemCount(), 0);
}

TEST(AssetsTest, TemplatesBuildOnTemplates) {
  TestApp app({{"Box", R"({ "Lid": { "weight": 3, "hinge": "#Hinge", "onOpen": "#Box.Open" },
                            "children": [ { "name": "Hinge" } ] })"},
               {"Locked", R"({ "template": "Box", "Lid": { "enabled": false } })"},
               {"scenes/Yard", R"({ "objects": [
                   { "template": "Locked" },
                   { "name": "Left", "template": "Box", "position": [-1, 0, 0], "#Hinge": { "tag": "Loose" } },
                   { "name": "Right", "template": "Box", "Lid": { "weight": 30, "onOpen": { "call": "#Left.SetWeight", "with": 12 } } },
                   { "name": "Double", "template": "Box", "Lid": [{ "weight": 5 }, { "weight": 6 }] } ] })"}});
  ASSERT_TRUE(app.scenes.LoadNow("Yard"));
  auto* left = app.scenes.FindByName("Left")->GetComponent<Lid>();
  auto* right = app.scenes.FindByName("Right")->GetComponent<Lid>();
  EXPECT_EQ(left->weight, 3);
  EXPECT_EQ(left->hinge->tag, "Loose");
  EXPECT_EQ(right->weight, 30);
  EXPECT_EQ(right->hinge->Parent()->name, "Right");
  right->onOpen.Raise();
  EXPECT_EQ(left->weight, 12);
  EXPECT_EQ(right->opened, 0) << "what it says itself takes the place of the template's";
  EXPECT_FALSE(app.scenes.FindByName("Locked")->GetComponent<Lid>()->IsEnabled());
  const auto lids = app.scenes.FindByName("Double")->GetComponents<Lid>();
  ASSERT_EQ(lids.size(), 2u);
  EXPECT_EQ(lids[0]->weight, 5);
  EXPECT_TRUE(lids[0]->hinge) << "the template's own";
  EXPECT_EQ(lids[1]->weight, 6);
  EXPECT_EQ(app.assets.ProblemCount(), 0);
}

TEST(ScenesTest, ReplacesTheOpenSceneButNotWhatSurvives) {
  TestApp app({{"scenes/A", R"({ "objects": [ { "name": "InA" } ] })"},
               {"scenes/B", R"({ "objects": [ { "name": "InB" } ] })"},
               {"scenes/Torn", R"({ "objects": [ { "name": "InTorn" } })"}});
  ASSERT_TRUE(app.scenes.LoadNow("A"));
  CreateObject("Keeper").SurviveSceneLoads();
  const Ref<GameObject> inA = app.scenes.FindByName("InA");

  const Task<bool> load = app.scenes.Load("B");
  EXPECT_TRUE(inA) << "nothing goes before the new scene is there";
  app.Frames(2);
  ASSERT_TRUE(load.Succeeded());
  EXPECT_TRUE(load.Result());
  EXPECT_FALSE(inA);
  EXPECT_EQ(app.scenes.Active().Name(), "B");
  EXPECT_TRUE(app.scenes.FindByName("Keeper"));

  const LogCapture log;
  for (const char* name : {"Nowhere", "Torn"}) {
    const Task<bool> missing = app.scenes.Load(name);
    app.Frames(2);
    EXPECT_FALSE(missing.Result()) << name;
    EXPECT_TRUE(app.scenes.FindByName("InB"));
  }
}
