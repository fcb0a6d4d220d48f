#include "core/GameInstance.h"
#include "engine/view/Camera.h"
#include "entities/DamageableEntity.h"
#include "gamedata/DamageInfo.h"
#include "net/client/ClientGenericActions.h"
#include "tests/kit/TestWindow.h"
#include "tests/ui/framework/GameplayWindows.h"
#include "ui/framework/UIBlockController.h"
#include "ui/framework/UICombatText.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using engine::CreateObject;
using testing::ElementsAre;

static const engine::Register<GameplayWindows> registered;

namespace {

// A hero, two wolves three metres away, and a screen with the game's combat texts.
class CombatTexts : public testing::Test {
 protected:
  CombatTexts()
      : window(R"(
      { "name": "Windows", "anchor": "stretch", "GameplayWindows": { "combatTextTransform": "#Texts",
          "uiCombatTextNormalDamage": "ui/combat/NormalDamage", "uiCombatTextHpRecovery": "ui/combat/HpRecovery",
          "uiCombatTextMiss": "ui/combat/Miss", "uiCombatTextHpDecrease": "ui/combat/HpDecrease" },
        "children": [ { "name": "Texts", "anchor": "stretch" } ] } )") {
    GameObject& instance = CreateObject("GameInstance");
    instance.SetActive(false);
    auto& game = instance.AddComponent<GameInstance>();
    GameInstance::SetSingleton(&game);
    game.CreateMissingSettings();
    GameInstance::SetPlayingCharacter(&CreateObject("Hero").AddComponent<BasePlayerCharacterEntity>());
    CreateObject("Camera").AddComponent<engine::Camera>();
    wolf.transform->SetPosition({0, 0, 3});
    other.transform->SetPosition({1, 0, 3});
  }

  std::vector<std::string> Shown() const {
    std::vector<std::string> shown;
    for (const auto& text : window.Get<engine::Rectangle>("Texts").gameObject->Children())
      shown.push_back(text->GetComponent<UICombatText>()->CacheText()->GetText());
    return shown;
  }
  void Hit(DamageableEntity& who, int32_t amount) {
    ClientGenericActions::OnCombatText().Raise(who, CombatAmountType::NormalDamage, amount);
  }

  TestWindow window;
  BaseUISceneGameplay& windows = window.Get<BaseUISceneGameplay>("Windows");
  DamageableEntity& wolf = CreateObject("Wolf").AddComponent<DamageableEntity>();
  DamageableEntity& other = CreateObject("Other").AddComponent<DamageableEntity>();
};

}  // namespace

TEST_F(CombatTexts, ComeOneAtATimeForEachEntity) {
  for (const int amount : {1, 2, 3}) Hit(wolf, amount);
  Hit(other, 9);
  window.Frame(0.05);
  EXPECT_THAT(Shown(), ElementsAre());  // waits for the next turn
  window.Frame(0.06);
  EXPECT_THAT(Shown(), ElementsAre());
  window.Frame(0.05);
  EXPECT_THAT(Shown(), ElementsAre("1", "9"));
  window.Frame(0.05);
  EXPECT_EQ(Shown().size(), 2u);
  window.Frame(0.06);
  EXPECT_THAT(Shown(), ElementsAre("1", "9", "2"));
  window.Frame(0.11);
  EXPECT_THAT(Shown(), ElementsAre("1", "9", "2", "3"));

  window.Frame(0.11);
  Hit(wolf, 4);
  window.Frame(0.01);
  EXPECT_EQ(Shown().back(), "4");  // at once: the last one was long ago
  window.Seconds(2);
  EXPECT_THAT(Shown(), ElementsAre());
}

TEST_F(CombatTexts, SayWhatHappened) {
  const struct {
    CombatAmountType type;
    int32_t amount;
    const char* text;
  } cases[] = {{CombatAmountType::NormalDamage, 12345, "12,345"},
               {CombatAmountType::HpRecovery, 1000, "+1,000"},
               {CombatAmountType::HpRecovery, 0, "0"},
               {CombatAmountType::HpRecovery, -7, "-7"},
               {CombatAmountType::HpDecrease, 7, "-7"},
               {CombatAmountType::Miss, 0, "Miss"}};
  for (const auto& [type, amount, text] : cases) {
    windows.SpawnCombatText(*wolf.gameObject, type, amount);
    EXPECT_EQ(Shown().back(), text);
  }
  windows.SpawnCombatText(*wolf.gameObject, CombatAmountType::FoodRecovery, 5);  // has no layout in this test
  windows.SpawnCombatText(*wolf.gameObject, static_cast<CombatAmountType>(77), 5);
  EXPECT_EQ(Shown().size(), std::size(cases));
}

TEST_F(CombatTexts, TellWhatThePlayerTakesFromWhatHeDeals) {
  Hit(wolf, 12);
  Hit(*GameInstance::PlayingCharacterEntity(), 12);
  window.Frames(2, 0.11);
  EXPECT_THAT(Shown(), ElementsAre("12", "-12"));
}

TEST_F(CombatTexts, LeaveOutWhatComesBackByItself) {
  for (const int amount : {2, 80})
    ClientGenericActions::OnCombatText().Raise(wolf, CombatAmountType::HpRecovery, amount);
  window.Frames(4, 0.11);
  EXPECT_THAT(Shown(), ElementsAre("+80"));
}

TEST_F(CombatTexts, AreForThoseNearThePlayerAndStillThere) {
  other.transform->SetPosition({0, 0, 20});
  Hit(other, 1);
  other.transform->SetPosition({0, 0, 20.1f});
  Hit(other, 2);
  Hit(wolf, 3);
  window.Frame(0.01);
  engine::Destroy(*wolf.gameObject);
  window.Frames(3, 0.11);
  EXPECT_THAT(Shown(), ElementsAre("1"));

  GameInstance::SetPlayingCharacter(static_cast<BasePlayerCharacterEntity*>(nullptr));
  Hit(other, 4);
  window.Frames(3, 0.11);
  EXPECT_THAT(Shown(), ElementsAre("1"));
}

TEST_F(CombatTexts, AppearWhereTheEntityWantsThem) {
  GameObject& head = CreateObject("Head", wolf.gameObject);
  head.transform.SetLocalPosition({0, 1, 0});
  wolf.combatTextTransform = &head;
  Hit(wolf, 1);
  window.Frames(2, 0.11);
  const GameObject& text = *window.Get<engine::Rectangle>("Texts").gameObject->Children().at(0);
  const Vector2 seen = engine::Camera::Main()->WorldToScreenPoint({0, 1, 3}).XY();
  EXPECT_NEAR(Distance(text.transform.Position().XY(), seen), 0, 0.01f);
}

TEST(CombatText, IsSeenHoweverShortItLasts) {
  TestWindow window(R"({ "name": "Amount", "UIFloatAway": { "duration": 0.5 } })");
  window.Seconds(0.25);
  EXPECT_EQ(window.Get<engine::GroupAlpha>("Amount").alpha, 1) << "it would begin to fade after a second";
}

TEST(GameplayWindows, AreAskedUntilOthersTakeTheirPlace) {
  TestApp app;
  auto& before = CreateObject("Before").AddComponent<GameplayWindows>();
  EXPECT_EQ(GameInstance::ItemUIVisibilityManager(), &before);
  auto& after = CreateObject("After").AddComponent<GameplayWindows>();
  engine::Destroy(*before.gameObject);
  app.Frame();
  EXPECT_EQ(BaseUISceneGameplay::Singleton(), &after);
  EXPECT_EQ(GameInstance::ItemUIVisibilityManager(), &after);
  EXPECT_EQ(GameInstance::ItemsContainerUIVisibilityManager(), &after);

  EXPECT_FALSE(after.IsBlockController());
  CreateObject("Chat").AddComponent<UIBlockController>();
  EXPECT_TRUE(after.IsBlockController());

  after.gameObject->SetActive(false);
  EXPECT_FALSE(GameInstance::ItemUIVisibilityManager());
  EXPECT_FALSE(GameInstance::ItemsContainerUIVisibilityManager());
}
