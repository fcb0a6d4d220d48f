#include "ui/character/UICharacterCurrencies.h"

#include <gmock/gmock.h>

#include "character/CharacterData.h"
#include "gamedata/Attributes.h"
#include "tests/kit/GameWindow.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

// A hero with some seals and many shards, and the window that lists them.
struct Purse : GameWindow {
  Purse() : GameWindow("ui/character/Currencies") {
    GameInstance::AddCurrencies({&seal, &shard});
    shard.defaultDescription = "It glows.";
    hero.currencies.Add(CharacterCurrency::Create(seal, 3));
    hero.currencies.Add(CharacterCurrency::Create(shard, 123456789));
  }
  Currency &seal = Make<Currency>("Seal"), &shard = Make<Currency>("Shard");
};

}  // namespace

TEST(UICharacterCurrencies, FollowsThePlayerAndKeepsWhatWasChosen) {
  Purse window;
  window.Open();
  EXPECT_THAT(window.Texts(), ElementsAre("Currencies", "Seal", "3", "Shard", "123,456,789"));
  window.Click("Shard");
  EXPECT_THAT(window.Texts(), ElementsAre("Currencies", "Seal", "3", "Shard", "123,456,789", "Shard", "It glows."));

  window.hero.currencies.RemoveAt(0);  // the other entry moves up
  window.Frame();
  EXPECT_THAT(window.Texts(), ElementsAre("Currencies", "Shard", "123,456,789", "Shard", "It glows."));

  window.hero.currencies.Clear();
  window.Frame();
  EXPECT_THAT(window.Texts(), ElementsAre("Currencies", "Nothing yet"));
}

TEST(UICharacterCurrencies, ShowsWhatItIsGivenWhenItIsNotForThePlayer) {
  Purse window;
  auto& list = window.Get<UICharacterCurrencies>("Window");
  list.SetNotForOwningCharacter(true);
  window.Open();
  auto other = std::make_shared<PlayerCharacterData>();
  other->Currencies().Add(CharacterCurrency::Create(77, 5));
  list.UpdateData(other.get());
  other = nullptr;  // the window holds its own reference
  window.hero.currencies.Clear();
  window.Frame();
  EXPECT_THAT(window.Texts(), ElementsAre("Currencies", "Unknow", "5"));
  EXPECT_EQ(list.Character().Player()->Currencies().Count(), 1);

  const auto& entry = *list.uiContainer->GetComponentInChildren<UICharacterCurrency>();
  EXPECT_FALSE(entry.IsOwningCharacter());
  list.SetNotForOwningCharacter(false);
  list.UpdateOwningCharacterData();
  EXPECT_THAT(window.Texts(), ElementsAre("Currencies", "Nothing yet"));
}
