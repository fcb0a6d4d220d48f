// The hotkey bar: what its slots show and accept, and how skills and items are aimed.
#include "ui/items/UICharacterHotkeys.h"

#include <gmock/gmock.h>

#include "character/PlayerCharacterDataExtension.h"
#include "gamedata/PlayerCharacter.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/input/InputManager.h"
#include "tests/kit/HeroWindow.h"
#include "ui/hud/UISceneGameplay.h"
#include "ui/items/UICharacterHotkeyAssigner.h"

using namespace Kalvora;
using engine::KeyCode;
using testing::ElementsAre;

namespace {

// A skill that is aimed with a stick, and notes how aiming ended.
class AimedSkill : public Described<AimedSkill, Skill> {
 public:
  bool isChanneled = false;
  std::string* told = nullptr;
  bool HasCustomAimControls() const override { return !isChanneled; }
  bool IsChanneledAbility() const override { return isChanneled; }
  AimPosition UpdateAimControls(const Vector2& axes, int16_t level) override {
    return AimPosition::CreatePosition({axes.x, static_cast<float>(level), axes.y});
  }
  void FinishAimControls(bool isCancel) override { *told += Id() + (isCancel ? " let go. " : " done. "); }
};

struct Bar : HeroWindow {
  Bar() : HeroWindow("ui/items/Hotkeys") {
    for (AimedSkill* aimed : {&meteor, &storm, &beam}) aimed->told = &told;
    beam.isChanneled = true;
    scroll.usingSkill = &storm;
    tablet.usingSkill = &meteor;
    song.skillType = SkillType::Passive;
    mage.stats.baseStats.hp = 100;
    mage.skillLevels = {{&meteor, 2}, {&storm, 1}, {&beam, 1}, {&spark, 1}, {&song, 1}, {&unlearned, 0}};
    GameInstance::AddCharacters({&mage});
    GameInstance::AddSkills({&meteor, &storm, &beam, &spark, &song, &unlearned});
    GameInstance::AddItems({&tablet});
    hero.SetDataId(mage.DataId());
    hero.NonEquipItems().Add(Piece(tablet));
    controller.SetPlayerCharacterEntity(&hero);
    for (const auto& [id, skill] : {std::pair{"1", &meteor}, {"2", &storm}, {"3", &beam}})
      Lay(id, HotkeyType::Skill, skill->Id());
    Lay("4", HotkeyType::Skill, "Spark");
  }
  void Lay(const std::string& hotkeyId, HotkeyType type, const std::string& relateId) {
    const auto hotkey = std::make_shared<CharacterHotkey>();
    hotkey->hotkeyId = hotkeyId;
    hotkey->type = type;
    hotkey->relateId = relateId;
    const int32_t index = PlayerCharacterDataExtension::IndexOfHotkey(hero, hotkeyId);
    if (index < 0) hero.Hotkeys().Add(hotkey);
    else hero.Hotkeys().Set(index, hotkey);
    Frame();
  }
  UICharacterHotkey& Slot(const std::string& id) { return Get<UICharacterHotkey>("Slot" + id); }
  void Hold(KeyCode key) { Shared<engine::Input>().Feed(engine::KeyPressed{key}), Frame(); }
  void LetGo(KeyCode key) { Shared<engine::Input>().Feed(engine::KeyReleased{key}), Frame(); }

  // What has happened since the last call, and what is being aimed.
  std::string Told() {
    std::string now = std::exchange(told, "");
    if (const auto& used = controller.QueueUsingSkill(); used.skill) {
      const Vector3& at = used.aimPosition.position;
      now += "Uses " + used.skill->Id() + (used.itemId.empty() ? "" : " of " + used.itemId);
      if (used.aimPosition.type == AimPositionType::Position) now += engine::Str(" at ", at.x, ",", at.y, ",", at.z);
      now += ". ";
    }
    controller.ClearQueueUsingSkill();
    const UICharacterHotkey* aimed = UICharacterHotkeys::UsingHotkey();
    return now + (aimed ? "Aims " + aimed->Data()->relateId : "");
  }

  std::string told;
  AimedSkill &meteor = Make<AimedSkill>("Meteor"), &storm = Make<AimedSkill>("Storm"), &beam = Make<AimedSkill>("Beam");
  Skill &song = Make<Skill>("Song"), &unlearned = Make<Skill>("Unlearned");
  SkillItem& tablet = Make<SkillItem>("Tablet");
  PlayerCharacter& mage = Make<PlayerCharacter>("Mage");
  BasePlayerCharacterController& controller =
      engine::CreateObject("Controller").AddComponent<BasePlayerCharacterController>();
};

}  // namespace

TEST(UICharacterHotkeys, AimByKeysAndMouse) {
  Bar bar;
  bar.Open();
  bar.hand.MoveTo({640, 600});
  const auto key = [&](KeyCode code) { return [&bar, code] { bar.hand.Key(code); }; };
  const engine::PointerButton press{0, true};
  const struct {
    const char* what;
    std::function<void()> act;
    const char* told;
  } story[] = {
      {"a plain skill is used at once", key(KeyCode::Alpha4), "Uses Spark. "},
      {"one to aim waits", key(KeyCode::Alpha1), "Aims Meteor"},
      {"its key again lets go", key(KeyCode::Alpha1), "Meteor let go. "},
      {"and begins anew", key(KeyCode::Alpha1), "Aims Meteor"},
      {"another takes over", key(KeyCode::Alpha2), "Meteor let go. Aims Storm"},
      {"a press anywhere uses it", [&] { bar.hand.Press(); }, "Storm done. Uses Storm at 0,1,0. "},
      {"and its end does nothing", [&] { bar.hand.Release(); }, ""},
      {"by a click on its slot", [&] { bar.hand.Click("Slot1"); }, "Aims Meteor"},
      {"its key lets go", key(KeyCode::Alpha1), "Meteor let go. "},
      {"by a tap that is over within a frame",
       [&] { bar.Shared<engine::Input>().Feed(press), bar.hand.Release(), bar.Frame(); }, "Aims Meteor"},
      {"a plain one ends that", key(KeyCode::Alpha4), "Meteor let go. Uses Spark. "},
      {"what works while it is held", [&] { bar.Hold(KeyCode::Alpha3); }, "Aims Beam"},
      {"isn't used by a press", [&] { bar.hand.Click(Vector2{640, 600}); }, "Aims Beam"},
      {"ends with its key, and isn't used", [&] { bar.LetGo(KeyCode::Alpha3); }, "Beam done. "},
      {"nor by a click", [&] { bar.hand.Click("Slot3"); }, ""},
      {"an aim before it", key(KeyCode::Alpha1), "Aims Meteor"},
      {"is let go", [&] { bar.Hold(KeyCode::Alpha3); }, "Meteor let go. Aims Beam"},
      {"as this is for the next one", [&] { bar.hand.Click("Slot2"); }, "Beam let go. Aims Storm"},
      {"which the key no longer ends", [&] { bar.LetGo(KeyCode::Alpha3); }, "Aims Storm"},
      {"but its own", key(KeyCode::Alpha2), "Storm let go. "},
  };
  for (const auto& step : story) {
    step.act();
    EXPECT_EQ(bar.Told(), step.told) << step.what;
  }

  const auto usage = CharacterSkillUsage::Create(SkillUsageType::Skill, bar.meteor.DataId());
  usage->coolDownRemainsDuration = 1;
  bar.hero.SkillUsages().Add(usage);
  bar.hand.Key(KeyCode::Alpha1);
  EXPECT_EQ(bar.Told(), "") << "it cools down";

  bar.hand.Key(KeyCode::Alpha2);
  EXPECT_EQ(bar.Told(), "Aims Storm");
  bar.hero.SetCurrentHp(0);
  bar.Frame();
  EXPECT_EQ(bar.Told(), "Storm let go. ") << "the dead aim at nobody";
}

TEST(UICharacterHotkeys, LetGoByEscape) {
  Bar bar;
  bar.Open();
  UIBase& menu = engine::CreateObject("Menu", bar.canvas).AddComponent<UIBase>();
  menu.Hide();
  engine::CreateObject("Screen", bar.canvas).AddComponent<UISceneGameplay>().toggleUis = {{&menu, KeyCode::Escape, ""}};
  bar.hand.Key(KeyCode::Alpha1);
  EXPECT_EQ(bar.Told(), "Aims Meteor");
  bar.hand.Key(KeyCode::Escape);
  EXPECT_EQ(bar.Told(), "Meteor let go. ");
  EXPECT_FALSE(menu.IsVisible());
}

TEST(UICharacterHotkeys, AimByFingers) {
  Bar bar;
  InputManager::UseMobileInputOnNonMobile() = true;
  bar.Open();
  bar.Frames(2);
  const Vector2 slot1 = bar.hand.MiddleOf("Slot1"), slot2 = bar.hand.MiddleOf("Slot2");
  using enum engine::TouchPhase;
  const auto moveTo = [&](Vector2 point) {
    bar.hand.Finger(1, Moved, point);
    bar.Seconds(1);  // the stick's values change slowly
  };

  bar.hand.Finger(1, Began, slot1);
  EXPECT_EQ(bar.Told(), "Aims Meteor");
  moveTo(slot1 + Vector2{0, 300});
  EXPECT_TRUE(bar.Get<engine::Rectangle>("Cancel").gameObject->IsActive());
  UICharacterHotkeys::SetUsingHotkey(&bar.Slot("2"));
  EXPECT_EQ(bar.Told(), "Aims Meteor") << "while a stick is dragged, nothing takes the aim from it";
  bar.hand.Finger(1, Ended, slot1 + Vector2{0, 300});
  bar.Frame();
  EXPECT_EQ(bar.Told(), "Meteor done. Uses Meteor at 0,2,1. ");
  EXPECT_FALSE(bar.Get<engine::Rectangle>("Cancel").gameObject->IsActive());

  bar.hand.Finger(1, Began, slot2);
  moveTo(slot2 + Vector2{0, 300});
  const Vector2 cross = bar.hand.MiddleOf("Cancel");
  moveTo(cross);
  bar.hand.Finger(1, Ended, cross);
  bar.Frame();
  EXPECT_EQ(bar.Told(), "Storm let go. ");

  bar.hand.Finger(1, Began, bar.hand.MiddleOf("Slot4"));
  bar.hand.Finger(1, Ended, bar.hand.MiddleOf("Slot4"));
  bar.Frame();
  EXPECT_EQ(bar.Told(), "Uses Spark. ") << "a tap";

  UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, "Scroll");
  EXPECT_THAT(bar.Told(), testing::HasSubstr("Uses ")) << "from the bag, where no stick aims it";
}

// A slot must hear that its aiming has ended, even if it was changed meanwhile.
TEST(UICharacterHotkeys, WhatBeganAnAimHearsOfItsEnd) {
  Bar bar;
  bar.Open();
  const auto use = [](const char* item) {
    return [item] { UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, item); };
  };
  const struct {
    const char* what;
    std::function<void()> act;
    const char* told;
  } story[] = {
      {"an item of the bag", use("Scroll"), "Aims Scroll"},
      {"another one", use("Tablet"), "Storm let go. Aims Tablet"},
      {"the same again", use("Tablet"), "Meteor let go. "},
      {"a slot", [&] { bar.hand.Key(KeyCode::Alpha1); }, "Aims Meteor"},
      {"the bag changes", [&] { bar.hero.NonEquipItems().RemoveAt(0), bar.Frame(); }, "Aims Meteor"},
      {"the slot gets another skill", [&] { bar.Lay("1", HotkeyType::Skill, "Storm"); }, "Meteor let go. "},
      {"or an item", [&] { bar.Lay("1", HotkeyType::Item, "Tablet"), bar.hand.Key(KeyCode::Alpha1); }, "Aims Tablet"},
      {"that is lost", [&] { bar.hero.NonEquipItems().RemoveAt(bar.PlaceOf("Tablet")), bar.Frame(); },
       "Meteor let go. "},
      {"an item once more", use("Scroll"), "Aims Scroll"},
      {"its slot goes", [&] { engine::Destroy(*bar.scenes.FindByName("_OtherHotkey")), bar.Frame(); },
       "Storm let go. "},
      {"and comes back", use("Scroll"), "Aims Scroll"},
      {"nobody is left to steer it", [&] { bar.Get<UICharacterHotkeys>("Window").Hide(); }, "Storm let go. "},
  };
  for (const auto& step : story) {
    step.act();
    EXPECT_EQ(bar.Told(), step.told) << step.what;
  }
}

TEST(UICharacterHotkeys, ShowWhatTheCharacterHas) {
  Bar bar;
  bar.Open();
  const struct {
    HotkeyType type;
    const char *relateId, *shown;
  } cases[] = {
      {HotkeyType::Skill, "Meteor", "skill 2"},   {HotkeyType::Skill, "Unlearned", "skill 0"},
      {HotkeyType::Skill, "Nonsense", "nothing"}, {HotkeyType::Item, "Potion", "item 2"},  // the first stack
      {HotkeyType::Item, "my sword", "item -1"},                                           // in the hand
      {HotkeyType::Item, "my hat", "item 0"},                                              // on the head
      {HotkeyType::Item, "Sold", "nothing"},      {HotkeyType::None, "", "nothing"},
  };
  bar.hero.EquipWeapons()->rightHand->id = "my sword";
  bar.hero.EquipItems()[0]->id = "my hat";
  UICharacterHotkey& slot = bar.Slot("5");
  for (const auto& each : cases) {
    bar.Lay("5", each.type, each.relateId);
    const std::string shown = slot.uiCharacterSkill->IsVisible() ? engine::Str("skill ", slot.uiCharacterSkill->Level())
                              : slot.uiCharacterItem->IsVisible()
                                  ? engine::Str("item ", slot.uiCharacterItem->IndexOfData())
                                  : "nothing";
    EXPECT_EQ(shown, each.shown) << each.relateId;
    EXPECT_EQ(slot.placeHolders[0]->IsActive(), shown == "nothing") << each.relateId;
  }
}

TEST(UICharacterHotkeys, AreFilledByTheirWindow) {
  Bar bar;
  bar.Open();
  auto& window = bar.Get<UICharacterHotkeyAssigner>("Assigner");
  const auto offered = [&] {
    std::vector<std::string> names;
    for (const auto* skill : window.uiCharacterSkillContainer->GetComponentsInChildren<UICharacterSkill>())
      names.push_back(skill->Skill()->Id());
    for (const auto* item : window.uiCharacterItemContainer->GetComponentsInChildren<UICharacterItem>())
      names.push_back(item->Item()->Id());
    return names;
  };
  const auto record = [&](const char* id) {
    const int32_t index = PlayerCharacterDataExtension::IndexOfHotkey(bar.hero, id);
    if (index < 0) return std::string("none");
    const CharacterHotkey& hotkey = *bar.hero.Hotkeys()[index];
    return engine::Str(static_cast<int>(hotkey.type), " ", hotkey.relateId);
  };
  const auto pick = [&](const char* id) {
    for (auto* entry : window.gameObject->GetComponentsInChildren<BaseUISelectionEntry>()) {
      const auto* skill = dynamic_cast<UICharacterSkill*>(entry);
      const auto* item = dynamic_cast<UICharacterItem*>(entry);
      if ((skill && skill->Skill()->Id() == id) || (item && item->Item()->Id() == id)) return entry->OnClickSelect();
    }
    throw std::runtime_error("it doesn't offer " + std::string(id));
  };

  bar.hand.Click("Slot7");  // opens the choice for an empty slot
  EXPECT_THAT(offered(), ElementsAre("Meteor", "Storm", "Beam", "Spark", "Dagger", "Cap", "Potion", "Scroll", "Bell",
                                     "Whistle", "Tablet"))
      << "neither what isn't learned or works by itself, nor junk, arrows and gems";
  pick("Potion");
  bar.Frames(2);
  EXPECT_EQ(record("7"), "2 Potion");
  EXPECT_FALSE(window.IsVisible());

  bar.hand.Click("Slot7", 1);  // right click: for a filled slot
  auto& bar2 = bar.Get<UICharacterHotkeys>("Window");
  bar2.doNotIncludeItems = true;
  bar.Slot("8").OnClickAssign();  // the open window now fills this slot
  EXPECT_THAT(offered(), ElementsAre("Meteor", "Storm", "Beam", "Spark"));
  pick("Storm");
  bar.Frames(2);
  EXPECT_EQ(record("7"), "2 Potion");
  EXPECT_EQ(record("8"), "1 Storm");

  bar.Slot("8").OnClickAssign();
  bar.Click("Leave it empty");
  bar.Frames(2);
  EXPECT_EQ(record("8"), "0 ");
}

// On a phone, a stick lies over each of them, or the button that changes it.
TEST(UICharacterHotkeys, TakeWhatAFingerBrings) {
  using enum engine::TouchPhase;
  for (const bool areChanged : {false, true}) {
    HeroWindow window("ui/items/HotkeysMobile");
    InputManager::UseMobileInputOnNonMobile() = true;
    window.Get<engine::Rectangle>("Window").SetAnchor({{0.5f, 0}, {0.5f, 0}});  // beside the bag
    GameObject& bag = Instantiate(*window.assets.Load<GameObject>("ui/items/NonEquipItems"),
                                  {.parent = window.canvas, .active = true});
    bag.GetComponent<UIBase>()->Show();
    window.hero.AssignItemHotkey("1", *HeroWindow::Piece(window.potion));
    window.Open();
    if (areChanged) window.hand.Click("Change");
    window.Frames(5);
    Vector2 scroll;
    for (const UICharacterItem* entry : bag.GetComponentsInChildren<UICharacterItem>())
      if (entry->CharacterItem() && entry->CharacterItem()->id == "Scroll") scroll = Hand::MiddleOf(*entry->gameObject);
    const Vector2 slot = window.hand.MiddleOf("Slot1");
    window.hand.Finger(1, Began, scroll);
    window.hand.Finger(1, Moved, (scroll + slot) / 2);
    window.hand.Finger(1, Moved, slot);
    window.Frame();
    window.hand.Finger(1, Ended, slot);
    window.Frames(2);
    EXPECT_EQ(window.hero.Hotkeys()[0]->relateId, "Scroll") << areChanged;
  }
}

TEST(UICharacterHotkeys, TakeWhatIsPickedUpWhileTheyAreEmpty) {
  Bar bar;
  bar.Open();
  bar.Get<UICharacterHotkeys>("Window").filterItemTypes = {ItemType::Potion};
  bar.Slot("6").autoAssignItem = true;
  bar.hero.NonEquipItems().Add(bar.Piece(bar.letter));
  bar.Frames(2);
  EXPECT_EQ(bar.Slot("6").Data()->relateId, "Potion");
  bar.Lay("6", HotkeyType::Skill, "Spark");
  bar.hero.NonEquipItems().Add(bar.Piece(bar.letter));
  bar.Frames(2);
  EXPECT_EQ(bar.Slot("6").Data()->relateId, "Spark");
}

TEST(UICharacterHotkeys, TakeWhatTheCharacterLearns) {
  Bar bar;
  const auto raise = [&](const Skill& skill, int16_t level) {
    const int32_t index = CharacterDataExtension::IndexOfSkill(bar.hero, skill.DataId());
    if (index < 0) bar.hero.Skills().Add(CharacterSkill::Create(skill, level));
    else bar.hero.Skills()[index]->level = level, bar.hero.Skills().Dirty(index);
    bar.Frames(2);
  };
  raise(bar.unlearned, 0);
  bar.Lay("4", HotkeyType::None, "");
  bar.Lay("5", HotkeyType::Item, "Sold");  // the player may buy that again
  raise(bar.spark, 1);
  bar.Open();
  raise(bar.spark, 2);
  EXPECT_EQ(bar.Slot("4").Data()->type, HotkeyType::None) << "he has it already, and took it off";
  raise(bar.song, 1);   // works by itself
  raise(bar.storm, 1);  // has its slot
  EXPECT_EQ(bar.Slot("4").Data()->type, HotkeyType::None);
  raise(bar.unlearned, 1);
  EXPECT_EQ(bar.Slot("4").Data()->relateId, "Unlearned");
}
