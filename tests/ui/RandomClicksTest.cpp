// Two players click, drag and press keys at random in all windows of the starter game, on a bad connection that breaks
// now and then. Afterwards both must still be able to play, and have what the host says. KALVORA_CLICKS=20000 ./check
// 'RandomClicks*' sets how many clicks are made with each of several seeds.
#include "character/CharacterItem.h"
#include "character/CharacterRecords.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/ui/Control.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Modal.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "tests/net/LanPlayers.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/UIDragHandler.h"
#include "ui/framework/UIMessageDialog.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/items/UICharacterHotkeys.h"

using namespace Kalvora;
using engine::KeyCode;
using engine::Str;

namespace {

const char* const WANTED = std::getenv("KALVORA_CLICKS");
constexpr engine::LoopbackLine BAD_LINE{
    .delayMs = 60, .jitterMs = 60, .loss = 0.05f, .duplicate = 0.05f, .reorder = 0.05f};

class RandomClicks : public LanPlayers, public testing::WithParamInterface<uint64_t> {
 protected:
  void SetUp() override {
    host = &Start("Rowan");
    maud = &Start("Maud");
    ASSERT_NO_FATAL_FAILURE(PlayBoth());
    hasBegun = true;
    usual = {OpenWindows(*host), OpenWindows(*maud)};
  }

  // False when random clicks have led to another game or another hero.
  bool IsInTheirGame(Player& player) {
    const Hero* hero = player.Me();
    return hero && hero->CharacterName() == NameOf(player) && player.manager->startType == TypeOf(player);
  }
  const char* NameOf(const Player& player) const { return &player == host ? "Rowan" : "Maud"; }
  StartType TypeOf(const Player& player) const { return &player == host ? StartType::Host : StartType::Client; }

  // The text of the open message dialog.
  static std::string Told(Player& player) {
    return player.Run([] {
      const auto* scene = UISceneGlobal::Singleton();
      return scene && scene->uiMessageDialog ? scene->uiMessageDialog->uiTextDescription->GetText() : std::string();
    });
  }

  // Brings both players back into their common game, wherever they are now.
  void PlayBoth() {
    const auto stop = [](Player& player) { player.Run([&] { player.manager->StopHost(); }); };
    if (!IsInTheirGame(*maud)) stop(*maud);  // her own game would use the same port
    for (Player* player : {host, maud}) {
      if (IsInTheirGame(*player)) continue;
      stop(*player);
      Seconds(0.5);
      Play(*player, TypeOf(*player), NameOf(*player), [this](PlayerCharacterData& character) {
        // If the hero was deleted, makes another one of that name.
        const auto saved = GameInstance::Singleton()->saveSystem->LoadCharacters();
        if (std::ranges::none_of(saved, [&](const auto& each) { return each->Id() == character.Id(); }))
          character.SetId(PlayerCharacterDataExtension::NewCharacterId());
        if (hasBegun) return;
        character.SetGold(character.Gold() + 500);
        for (const char* item : {"Apple", "RedPotion", "IronSword", "HuntingBow", "WoodenArrow", "Ruby",
                                 "FireballScroll", "CampfireKit", "Chest", "HorseWhistle", "SlimeBell", "IronOre",
                                 "Wood", "OakguardHead", "OakShield", "GreenPotion", "HomewardScroll"})
          CharacterDataExtension::IncreaseItems(
              character.NonEquipItems(),
              CharacterItem::Create(*engine::App::Current().assets.Load<BaseItem>(Str("data/items/", item)), 1, 1));
      });
      ASSERT_TRUE(Until([&] { return player->Me() != nullptr; }, 60))
          << NameOf(*player) << " can't play again: " << Told(*player);
    }
    Seconds(1);
  }

  // ---- random input
  size_t SomeOf(size_t count) { return static_cast<size_t>(random.Range(0, static_cast<int32_t>(count))); }
  engine::Input& InputOf(Player& player) { return player.app.Shared<engine::Input>(); }
  // Mostly the place of a control, otherwise any.
  engine::Vector2 SomePlace(Player& player) {
    const std::vector<engine::Control*>& controls = player.Run([]() -> auto& { return engine::Control::All(); });
    const engine::Input& input = InputOf(player);
    if (!controls.empty() && random.Range(0, 10) < 8) {
      const engine::Control& control = *controls[SomeOf(controls.size())];
      if (const auto* rectangle = control.gameObject->GetComponent<engine::Rectangle>()) {
        const engine::Rect area = rectangle->Area();
        return control.transform->TransformPoint({area.x + area.width / 2, area.y + area.height / 2}).XY();
      }
    }
    return {random.Range(0.0f, static_cast<float>(input.screenWidth)),
            random.Range(0.0f, static_cast<float>(input.screenHeight))};
  }
  void MoveTo(Player& player, const engine::Vector2& place) {
    engine::Input& input = InputOf(player);
    input.Feed(engine::PointerMoved{place, place - input.PointerPosition()});
  }
  void Button(Player& player, int32_t button, bool isDown) {
    InputOf(player).Feed(engine::PointerButton{button, isDown});
    Frame();
  }
  void Tap(Player& player, KeyCode key) {
    InputOf(player).Feed(engine::KeyPressed{key});
    Frame();
    InputOf(player).Feed(engine::KeyReleased{key});
  }
  void DoSomething(Player& player) {
    static constexpr KeyCode KEYS[] = {KeyCode::Escape,    KeyCode::Return,    KeyCode::Space,     KeyCode::Tab,
                                       KeyCode::Backspace, KeyCode::BackQuote, KeyCode::Alpha1,    KeyCode::Alpha2,
                                       KeyCode::Alpha3,    KeyCode::Alpha4,    KeyCode::Alpha5,    KeyCode::Alpha6,
                                       KeyCode::UpArrow,   KeyCode::DownArrow, KeyCode::LeftArrow, KeyCode::RightArrow,
                                       KeyCode::Delete};
    const int what = random.Range(0, 100);
    if (what < 60) {
      MoveTo(player, SomePlace(player));
      const int32_t button = random.Range(0, 8) == 0 ? 1 : 0;
      Button(player, button, true);
      Button(player, button, false);
    } else if (what < 75) {
      MoveTo(player, SomePlace(player));
      Button(player, 0, true);
      for (int step = 0; step < 2; ++step) {
        MoveTo(player, SomePlace(player));
        Frame();
      }
      Button(player, 0, false);
    } else if (what < 95) {
      const int key = random.Range(0, 2 * static_cast<int>(std::size(KEYS)));
      Tap(player,
          key < static_cast<int>(std::size(KEYS)) ? KEYS[key] : static_cast<KeyCode>(random.Range(1, 27)));  // a letter
    } else if (what < 97) {
      InputOf(player).Feed(engine::WheelTurned{{0, random.Range(-3.0f, 3.0f)}});
      InputOf(player).Feed(engine::TextTyped{Str(random.Range(-2, 300))});
      Frame();
    } else {
      OpenSomeWindow(player);
    }
  }
  // Opens a window as the game does: for friends, townspeople and things.
  void OpenSomeWindow(Player& player) {
    player.Run([&] {
      const auto windows = WindowsOf(player);
      if (windows.empty()) return;
      UIBase& window = *windows[SomeOf(windows.size())];
      if (window.gameObject->GetComponentInChildren<engine::Control>(true) && CloseOf(window)) window.Show();
    });
    Frame();
  }

  // ---- the windows of the world
  static std::vector<UIBase*> WindowsOf(Player& player) {
    return player.Run([] {
      std::vector<UIBase*> windows;
      if (const BaseUISceneGameplay* screen = BaseUISceneGameplay::Singleton())
        for (const auto& child : screen->gameObject->Children()) {
          if (auto* window = child->GetComponent<UIBase>()) windows.push_back(window);
          if (child->Name() == "Windows")  // windows that the player opens; the front one is the last
            for (const auto& opened : child->Children())
              if (auto* window = opened->GetComponent<UIBase>()) windows.push_back(window);
        }
      return windows;
    });
  }
  static GameObject* CloseOf(const UIBase& window) {
    for (engine::Control* control : window.gameObject->GetComponentsInChildren<engine::Control>(true))
      if (control->Name() == "Close") return control->gameObject;
    return nullptr;
  }
  static std::set<std::string> OpenWindows(Player& player) {
    std::set<std::string> names;
    for (UIBase* window : WindowsOf(player))
      if (window->IsVisible()) names.insert(window->Name());
    return names;
  }
  // Answers all questions and closes all windows, the front one first.
  void CloseAll(Player& player) {
    for (int32_t button : {0, 1}) Button(player, button, false);
    for (int tries = 0; tries < 40; ++tries) {
      if (player.Run([] { return engine::Modal::Front() != nullptr; })) Tap(player, KeyCode::Escape), Seconds(0.2);
      GameObject* close = nullptr;
      for (UIBase* window : WindowsOf(player))
        if (window->IsVisible() && player.Run([&] { return CloseOf(*window); })) close = CloseOf(*window);
      if (!close) return;
      const engine::Rect area = close->GetComponent<engine::Rectangle>()->Area();
      MoveTo(player, close->transform.TransformPoint({area.x + area.width / 2, area.y + area.height / 2}).XY());
      Button(player, 0, true);
      Button(player, 0, false);
      Frame();
    }
  }

  // ---- what they have
  using Things = std::map<std::string, int>;
  static Things ThingsOf(Hero& hero) {
    Things things{{"gold", hero.Gold()}};
    const auto add = [&](const CharacterItemPtr& item) {
      if (item && item->dataId != 0) things[Str(item->dataId, " ", item->id)] += item->amount;
    };
    for (const CharacterItemPtr& item : hero.NonEquipItems().Items()) add(item);
    for (const CharacterItemPtr& item : hero.EquipItems().Items()) add(item);
    for (const EquipWeaponsPtr& set : hero.SelectableWeaponSets().Items()) add(set->rightHand), add(set->leftHand);
    return things;
  }
  Things Served(Player& player) {
    return host->Run([&] { return ThingsOf(*host->manager->Find<Hero>(player.Me()->ObjectId())); });
  }

  Player *host = nullptr, *maud = nullptr;
  bool hasBegun = false;
  std::array<std::set<std::string>, 2> usual;  // windows that are always open
  engine::Random random{GetParam()};
};

}  // namespace

TEST_P(RandomClicks, LeaveAGameThatCanBePlayed) {
  const int clicks = WANTED ? engine::ParseNumber<int>(WANTED).value_or(1000) : 60;
  const engine::LogListener listener([](const engine::LogLine& line) {
    if (line.isException) ADD_FAILURE() << line.tag << ": " << line.text;
  });
  network.SetLine(BAD_LINE);
  for (int i = 1; i <= clicks && !HasFailure(); ++i) {
    SCOPED_TRACE(Str("click ", i));
    DoSomething(random.Range(0, 2) ? *host : *maud);
    if (i % 500 == 30) {  // the connection is cut for longer than either side waits
      network.SetLine({.loss = 1});
      for (int clicksMeanwhile = 0; clicksMeanwhile < 20; ++clicksMeanwhile) {
        Seconds(0.6);
        DoSomething(*maud);
      }
      network.SetLine(BAD_LINE);
    }
    if (i % 50 == 0 && !(IsInTheirGame(*host) && IsInTheirGame(*maud))) ASSERT_NO_FATAL_FAILURE(PlayBoth());
    if (i % 1000 == 0) std::cout << i << " clicks" << std::endl;  // shows progress
  }

  network.SetLine({});
  ASSERT_NO_FATAL_FAILURE(PlayBoth());
  for (Player* player : {host, maud}) {
    SCOPED_TRACE(player == host ? "host" : "guest");
    CloseAll(*player);
    ASSERT_TRUE(player->Me());
    EXPECT_FALSE(player->Run([] { return UICharacterHotkeys::UsingHotkey(); })) << "something is still aimed";
    EXPECT_TRUE(player->Run([] { return UIDragHandler::DraggingObjects().empty(); })) << "something is still dragged";
    for (const std::string& window : OpenWindows(*player))
      EXPECT_TRUE(usual[player == host ? 0 : 1].contains(window) || window.starts_with("Target") || window == "Dead" ||
                  window == "PickupItems" || window == "ConstructBuilding")  // open by themselves
          << window << " can't be closed";
    // The first presses of escape close what is open. Then one opens the menu, and the next closes it.
    const auto isMenuOpen = [&] { return OpenWindows(*player).contains("MenuWindow"); };
    const auto escape = [&] { Tap(*player, KeyCode::Escape), Seconds(0.2); };
    for (int presses = 0; presses < 5 && !isMenuOpen(); ++presses) escape();
    EXPECT_TRUE(isMenuOpen()) << "escape does not open the menu";
    escape();
    EXPECT_FALSE(isMenuOpen()) << "escape does not close the menu";
  }

  // The guest's program and the host agree, nothing exists twice, and a new game begins with the same items.
  Seconds(3);
  const Things hosts = Served(*host), mauds = Served(*maud);
  EXPECT_EQ(maud->Run([&] { return ThingsOf(*maud->Me()); }), mauds);
  for (const auto& [thing, amount] : mauds) {
    EXPECT_GE(amount, 0) << thing;
    EXPECT_TRUE(thing == "gold" || !hosts.contains(thing)) << thing << " is there twice";
  }
  for (Player* player : {maud, host}) player->Run([&] { player->manager->StopHost(); });
  Seconds(1);
  ASSERT_NO_FATAL_FAILURE(PlayBoth());
  EXPECT_EQ(Served(*host), hosts);
  EXPECT_EQ(Served(*maud), mauds);
}

INSTANTIATE_TEST_SUITE_P(, RandomClicks, testing::Range<uint64_t>(1, WANTED ? 5 : 2));
