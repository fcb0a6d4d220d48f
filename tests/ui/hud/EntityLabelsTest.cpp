// Names above heads, the panel of the selected entity, and the marks of townspeople with quests.
#include <gmock/gmock.h>

#include "character/CharacterBuff.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/ui/Canvas.h"
#include "engine/view/Camera.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "gamedata/Skill.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/camera/DefaultGameplayCameraController.h"
#include "presentation/control/camera/DefaultMinimapCameraController.h"
#include "tests/kit/GameWindow.h"
#include "tests/presentation/control/Steered.h"
#include "tests/ui/framework/GameplayWindows.h"
#include "ui/character/UICharacterBuffs.h"
#include "ui/hud/MinimapIcon.h"
#include "ui/hud/NpcQuestIndicator.h"
#include "ui/hud/UICharacterEntity.h"
#include "ui/hud/UINpcEntity.h"
#include "world/objects/NpcEntity.h"

using namespace Kalvora;
using testing::ElementsAre;
using enum UIBaseGameEntity::Visibility;

namespace {

class Eyes : public engine::Described<Eyes, BasePlayerCharacterController> {
 public:
  void Open() { TakeCameras<IGameplayCameraController, DefaultGameplayCameraController>(); }
  void Select(BaseGameEntity* entity) { selectedEntity = entity; }
};

struct Meadow : GameWindow {
  Meadow() : GameWindow("ui/hud/TargetCharacter") {
    wolf.SetTitle("Wolf");
    wolf.SetCurrentHp(30);
    wolf.transform->SetPosition({10, 0, 0});
    Seconds(0.2);
  }
  bool Sees(const UIBaseGameEntity& label) {
    Seconds(0.6);  // it checks twice a second
    return const_cast<UIBaseGameEntity&>(label).CacheCanvas().IsEnabled();
  }
  template <class T>
  T& Label(BaseGameEntity& over) {
    T& label = engine::CreateObject("Label").AddComponent<T>();
    EXPECT_FALSE(label.CacheCanvas().IsEnabled()) << "nobody sees it before it has looked";
    label.SetData(&over);
    return label;
  }
  Eyes& eyes = engine::CreateObject("Eyes").AddComponent<Eyes>();
  BaseMonsterCharacterEntity& wolf = SpawnEntity<BaseMonsterCharacterEntity>("Wolf");
};

}  // namespace

TEST(EntityLabels, AreSeenByTheirRule) {
  Meadow meadow;
  auto& stone = SpawnEntity<DamageableEntity>("Stone");
  const struct {
    const char* what;
    UIBaseGameEntity::Visibility rule;
    float distance;
    BaseGameEntity* selected;
    bool isSeen;
  } cases[] = {
      {"not selected", VisibleWhenSelected, 10, nullptr, false},
      {"another one is selected", VisibleWhenSelected, 10, &stone, false},
      {"selected", VisibleWhenSelected, 10, &meadow.wolf, true},
      {"selected, far away", VisibleWhenSelected, 31, &meadow.wolf, false},
      {"just near enough", VisibleWhenNearby, 30, nullptr, true},
      {"too far", VisibleWhenNearby, 30.1f, nullptr, false},
      {"always", AlwaysVisible, 500, nullptr, true},
  };
  auto& label = meadow.Label<UICharacterEntity>(meadow.wolf);
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    label.visibility = each.rule;
    meadow.wolf.transform->SetPosition({each.distance, 0, 0});
    meadow.eyes.Select(each.selected);
    EXPECT_EQ(meadow.Sees(label), each.isSeen);
  }
  auto& own = meadow.Label<UICharacterEntity>(meadow.hero);
  EXPECT_TRUE(meadow.Sees(own)) << "one's own, whatever the rule";
}

TEST(EntityLabels, OfFriendsInOnePlaceStandAboveOneAnother) {
  Meadow meadow;
  const auto& eye = engine::CreateObject("Eye").AddComponent<engine::Camera>();
  eye.transform->SetPosition({0, 2, -8});
  std::vector<engine::Rectangle*> names;
  for (const float x : {0.0f, 0.05f, -0.1f, 0.3f, 5.0f}) {  // the last stands aside
    auto& label = engine::Instantiate(*meadow.assets.Load<GameObject>("ui/hud/labels/Player"));
    label.transform.SetPosition({x, 2, 0});
    auto& friendly = SpawnEntity<BasePlayerCharacterEntity>("Friend");
    friendly.SetTitle("Friend");
    label.GetComponent<UICharacterEntity>()->SetData(&friendly);
    names.push_back(label.FindChild("Lines")->GetComponent<engine::Rectangle>());
  }
  const auto height = [](const engine::Rectangle* name) { return name->transform->Position().y; };
  const float aside = height(names.back());
  meadow.Seconds(3);
  EXPECT_NEAR(height(names.back()), aside, 0.01f) << "nobody covers him";
  names.pop_back();
  std::ranges::sort(names, {}, height);
  EXPECT_NEAR(height(names[0]), aside, 0.01f) << "the lowest keeps his place";
  for (size_t i = 1; i < names.size(); ++i) {
    const float tall = names[i - 1]->Size().y * names[i - 1]->transform->LossyScale().y;
    EXPECT_GT(height(names[i]), height(names[i - 1]) + tall * 0.95f) << i;
  }
}

TEST(EntityLabels, OfTheDeadGoWhereTheyAreToldTo) {
  Meadow meadow;
  auto& label = meadow.Label<UICharacterEntity>(meadow.wolf);
  label.visibility = AlwaysVisible;
  EXPECT_TRUE(meadow.Sees(label));
  meadow.wolf.SetCurrentHp(0);
  EXPECT_TRUE(meadow.Sees(label));
  label.hideWhileDead = true;
  EXPECT_FALSE(meadow.Sees(label));
  engine::Destroy(*meadow.wolf.gameObject);
  label.hideWhileDead = false;
  EXPECT_FALSE(meadow.Sees(label)) << "of one who has gone";
}

TEST(EntityLabels, OfferAHandToOtherPlayersAlone) {
  struct Screen : engine::Described<Screen, GameplayWindows> {
    BasePlayerCharacterEntity* met = nullptr;
    void SetActivePlayerCharacter(BasePlayerCharacterEntity* player) override { met = player; }
  };
  Meadow meadow;
  auto& screen = engine::CreateObject("Screen").AddComponent<Screen>();
  auto& other = SpawnEntity<BasePlayerCharacterEntity>("Friend");
  meadow.Open();
  auto& panel = meadow.Get<UICharacterEntity>("Window");
  panel.visibility = AlwaysVisible;
  const auto& hand = *meadow.Get<engine::Rectangle>("Meet").gameObject;
  for (BaseGameEntity* seen : std::initializer_list<BaseGameEntity*>{&meadow.wolf, &meadow.hero, &other}) {
    panel.SetData(seen);
    meadow.Frame();
    EXPECT_EQ(hand.IsActive(), seen == &other) << seen->Title();
  }
  meadow.hand.Click("Meet");
  EXPECT_EQ(screen.met, &other);
}

TEST(EntityLabels, SayWhoItIsAndHowHeIsDoing) {
  Meadow meadow;
  meadow.Open();
  auto& panel = meadow.Get<UICharacterEntity>("Window");
  panel.visibility = AlwaysVisible;
  panel.SetData(&meadow.wolf);
  meadow.Frame();
  EXPECT_THAT(meadow.Texts(), testing::Contains("Wolf"));
  EXPECT_FALSE(panel.uiTextTitleB->gameObject->IsActive());
  EXPECT_FALSE(panel.uiSkillCastContainer->IsActive());

  meadow.wolf.SetTitleB("<b>Pack</b>");
  meadow.wolf.SetCurrentHp(12);
  meadow.wolf.SetLevel(7);
  meadow.Frame();
  EXPECT_TRUE(panel.uiTextTitleB->gameObject->IsActive());
  EXPECT_EQ(panel.uiTextLevel->GetText(), "7");
  EXPECT_THAT(panel.uiGageHp.textValue->GetText(), testing::StartsWith("12/"));

  auto& howl = meadow.Make<Skill>("Howl");
  GameInstance::AddSkills({&howl});
  meadow.wolf.Buffs().Add(CharacterBuff::Create(BuffType::SkillBuff, howl.DataId(), 1));
  meadow.wolf.Buffs()[0]->buffRemainsDuration = 9;
  meadow.Seconds(0.6);
  EXPECT_EQ(panel.uiCharacterBuffs->CacheSelectionManager().Count(), 1) << "and what makes him strong";

  engine::Destroy(*meadow.wolf.gameObject);
  meadow.Frames(2);
  EXPECT_FALSE(panel.CacheCanvas().IsEnabled()) << "nobody of level 1 is left in his place";

  auto& maud = SpawnEntity<Champion>("Maud");
  maud.Mind().castSeconds = 4, maud.Mind().castSecondsLeft = 3;
  panel.SetData(&maud);
  meadow.Frame();
  EXPECT_TRUE(panel.uiSkillCastContainer->IsActive());
  EXPECT_EQ(panel.imageSkillCastGage->fill, 0.25f);
}

TEST(EntityLabels, HangOverTheHeadInPlaceOfTheOneBefore) {
  Meadow meadow;
  engine::GameObject& plate = meadow.assets.CreateTemplate("Plate");
  const Ref<UICharacterEntity> prefab = &plate.AddComponent<UICharacterEntity>();
  meadow.wolf.InstantiateUI(prefab);
  const Ref<UICharacterEntity> first = meadow.wolf.uiCharacterEntity;
  meadow.wolf.InstantiateUI(prefab);
  meadow.Frame();
  EXPECT_FALSE(first);
  EXPECT_EQ(meadow.wolf.uiCharacterEntity->Entity(), &meadow.wolf);
  EXPECT_TRUE(meadow.wolf.uiCharacterEntity->gameObject->IsChildOf(*meadow.wolf.gameObject));
}

TEST(EntityLabels, AndMarksOnTheMapAreThoseOfEachKind) {
  Meadow meadow;
  GameInstance& game = meadow.instance;
  const auto make = [&](const char* name) -> engine::GameObject& { return meadow.assets.CreateTemplate(name); };
  game.monsterCharacterUI = &make("Beast").AddComponent<UICharacterEntity>();
  game.nonOwningCharacterUI = &make("Hero").AddComponent<UICharacterEntity>();
  game.npcUI = &make("Person").AddComponent<UINpcEntity>();
  game.npcQuestIndicator = &make("Quests").AddComponent<NpcQuestIndicator>();
  game.monsterCharacterMiniMapObjects = {&make("Red")};
  game.nonOwningCharacterMiniMapObjects = {&make("Blue")};
  game.npcMiniMapObjects = {&make("Green")};
  const auto around = [](const BaseGameEntity& entity) {
    std::set<std::string> names;
    for (const auto& each : entity.gameObject->Children()) names.insert(each->Name());
    return names;
  };
  EXPECT_THAT(around(SpawnEntity<BaseMonsterCharacterEntity>("Wolf")), ElementsAre("Beast", "Red"));
  EXPECT_THAT(around(SpawnEntity<BasePlayerCharacterEntity>("Friend")), ElementsAre("Blue", "Hero"));
  EXPECT_THAT(around(SpawnEntity<NpcEntity>("Smith")), ElementsAre("Green", "Person", "Quests"));
}

TEST(NpcQuestIndicator, ShowsTheMostUrgentOfHisQuestsToThoseNearby) {
  Meadow meadow;
  auto& offer = meadow.assets.Create<NpcDialog>("Offer");
  offer.type = NpcDialogType::Quest;
  offer.quest = &meadow.Make<Quest>("Errand");
  GameInstance::AddQuests({offer.quest});
  auto& smith = SpawnEntity<NpcEntity>("Smith");
  smith.startDialog = &offer;

  engine::GameObject& object = engine::CreateObject("Mark", smith.gameObject);
  const auto sign = [&](const char* name) {
    engine::GameObject& made = engine::CreateObject(name, &object);
    made.SetActive(false);
    return &made;
  };
  auto& mark = object.AddComponent<NpcQuestIndicator>();
  mark.haveNewQuestsIndicator = sign("New");
  mark.haveInProgressQuestsIndicator = sign("UnderWay");
  mark.haveTasksDoneQuestsIndicator = sign("Done");
  mark.awaitsTalkPart = sign("+Talk"), mark.hasNewTooPart = sign("+New"), mark.onlyUnderWayPart = sign("+Nothing");
  const auto shown = [&] {
    meadow.Seconds(0.6);
    std::string names;
    for (const auto& each : object.Children())
      if (each->IsActive()) names += each->Name();
    return names;
  };
  EXPECT_EQ(shown(), "New+New");
  smith.transform->SetPosition({40, 0, 0});
  EXPECT_EQ(shown(), "+Nothing");
  smith.transform->SetPosition({5, 0, 0});

  auto& wolves = meadow.Make<MonsterCharacter>("Wolves");
  offer.quest->tasks = {{.taskType = QuestTaskType::KillMonster, .monsterCharacterAmount = {&wolves, 1}}};
  meadow.hero.AcceptQuest(offer.quest->DataId());
  EXPECT_EQ(shown(), "UnderWay+Nothing");

  auto& another = meadow.assets.Create<NpcDialog>("Another");
  another.type = NpcDialogType::Quest;
  another.quest = &meadow.Make<Quest>("Another errand");
  GameInstance::AddQuests({another.quest});
  offer.questDeclinedDialog = &another;
  EXPECT_EQ(shown(), "UnderWay+New") << "he has one more";

  auto& letter = meadow.Make<Quest>("Letter");
  letter.tasks = {{.taskType = QuestTaskType::TalkToNpc, .npcEntity = &smith}};
  GameInstance::AddQuests({&letter});
  meadow.hero.AcceptQuest(letter.DataId());
  EXPECT_EQ(shown(), "UnderWay+Talk") << "somebody sends the player to him";

  meadow.hero.Quests()[0]->AddKillMonster(wolves.DataId(), 1);
  EXPECT_EQ(shown(), "Done+Nothing");
}

TEST(MinimapIcon, StaysAtTheEdgeOfTheMapForWhoIsFarAway) {
  Meadow meadow;
  engine::GameObject& eye = meadow.assets.CreateTemplate("Map");
  eye.AddComponent<engine::Camera>().orthographic = true;
  auto& controls = eye.AddComponent<FollowCameraControls>();
  controls.startXRotation = 90;
  controls.startZoomDistance = 30;
  eye.SetActive(true);
  auto& map = meadow.eyes.gameObject->AddComponent<DefaultMinimapCameraController>();
  map.minimapCameraPrefab = &controls;
  map.SetFollowingEntityTransform(meadow.hero.gameObject);
  meadow.eyes.Open();
  meadow.Frames(2);
  map.Camera()->SetAspect(1);

  auto& sign = engine::CreateObject("Sign", meadow.wolf.gameObject).AddComponent<MinimapIcon>();
  sign.size = 0.2f;
  const struct {
    const char* what;
    bool staysAtEdge;
    Vector3 at;
    Vector2 seen;  // 0 to 1
  } cases[] = {
      {"on the map", true, {0, 25, 15}, {0.5f, 0.75f}},
      {"in the east, below a hill", true, {500, -20, 0}, {0.9f, 0.5f}},
      {"in the south-west", true, {-90, 0, -70}, {0.1f, 0.1f}},
      {"nobody needs to go there", false, {60, 0, 0}, {1.5f, 0.5f}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    sign.staysAtEdge = each.staysAtEdge;
    meadow.wolf.transform->SetPosition(each.at);
    meadow.Frames(2);
    const Vector3 seen = map.Camera()->WorldToViewportPoint(sign.transform->Position());
    EXPECT_NEAR(seen.x, each.seen.x, 0.01f);
    EXPECT_NEAR(seen.y, each.seen.y, 0.01f);
    EXPECT_GT(seen.z, 0) << "no hill covers it";
  }
}
