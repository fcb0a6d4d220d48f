// The two windows before a game: the list of heroes, and the one that makes a new hero.
#include "ui/character/UICharacterList.h"

#include <gmock/gmock.h>

#include <set>

#include "character/PlayerCharacterDataExtension.h"
#include "engine/base/Log.h"
#include "gamedata/Attributes.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/GameSaveSystem.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "presentation/models/BaseCharacterModel.h"
#include "tests/kit/HomeScreen.h"
#include "ui/character/UICharacterCreate.h"
#include "ui/framework/UIMessageDialog.h"
#include "ui/framework/UISceneGlobal.h"

using namespace Kalvora;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Saves heroes in memory.
class KeptHeroes : public Described<KeptHeroes, DefaultGameSaveSystem> {
 public:
  std::vector<std::shared_ptr<PlayerCharacterData>> heroes;
  std::vector<std::shared_ptr<PlayerCharacterData>> LoadCharacters() override { return heroes; }
  void SaveCharacter(const IPlayerCharacterData& character) override {
    heroes.push_back(std::make_shared<PlayerCharacterData>());
    PlayerCharacterDataExtension::CloneTo(character, *heroes.back());
  }
};

struct Heroes : HomeScreen {
  explicit Heroes(const std::filesystem::path& data) : HomeScreen(data) {
    GameInstance::Singleton()->saveSystem = &saves;
  }
  PlayerCharacterData& Add(const std::string& name, int64_t lastUpdate) {
    const auto hero = std::make_shared<PlayerCharacterData>();
    hero->SetId(name);
    PlayerCharacterDataExtension::SetNewPlayerCharacterData(
        *hero, name, assets.Load<PlayerCharacter>("data/classes/Ranger")->DataId(),
        static_cast<int32_t>(engine::NameHash("entities/heroes/ValefolkMale")));
    hero->SetLastUpdate(lastUpdate);
    saves.heroes.push_back(hero);
    return *hero;
  }
  std::vector<std::string> Listed() {
    std::vector<std::string> names;
    for (const auto* entry : Get<UICharacterList>().uiCharacterContainer->GetComponentsInChildren<UICharacter>())
      names.push_back(entry->Data()->Title());
    return names;
  }

  KeptHeroes& saves = assets.Create<KeptHeroes>("Heroes");
};

}  // namespace

TEST(UICharacterList, ListsThoseWhoCanPlayTheLastPlayedFirst) {
  const TestFolder data;
  Heroes game(data.path);
  game.Add("First", 100);
  game.Add("Third", 300).SetCurrentMapName("Atlantis");
  game.Add("Second", 200);
  game.Add("Lost", 400).SetDataId(77);
  game.saves.heroes.push_back(nullptr);
  game.Click("Single player");
  EXPECT_THAT(game.Listed(), ElementsAre("Third", "Second", "First"));
  const auto& list = game.Get<UICharacterList>();
  EXPECT_TRUE(list.SelectedModel()->gameObject->IsActiveInHierarchy());
  EXPECT_EQ(list.SelectedPlayerCharacterData()->CharacterName(), "Third");
  EXPECT_EQ(list.SelectedPlayerCharacterData()->CurrentMapName(), "Willowmere") << "his map has gone";

  const Ref<BaseCharacterModel> before = list.SelectedModel();
  game.Click("Second");
  EXPECT_EQ(DadEzuNetworkManager::Singleton()->selectedCharacter->CharacterName(), "Second");
  EXPECT_FALSE(before->gameObject->IsActive());

  game.Add("Fourth", 1), game.Add("Fifth", 2);
  game.Get<UICharacterList>().LoadCharacters();
  EXPECT_FALSE(game.Reads("New hero")) << "five are all that are kept";
  EXPECT_TRUE(game.Reads("All places are taken."));
  GameInstance::Singleton()->maxCharacterSaves = 0;
  game.Get<UICharacterList>().LoadCharacters();
  EXPECT_TRUE(game.Reads("New hero"));

  game.Get<UICharacterList>().characterModelContainer = nullptr;
  game.Get<UICharacterList>().LoadCharacters();
  ASSERT_TRUE(list.SelectedPlayerCharacterData()) << "they can be played without being seen, too";
  EXPECT_EQ(list.SelectedPlayerCharacterData()->CharacterName(), "Third");
}

TEST(UICharacterCreate, NamesHaveALengthAndNoSpaceAround) {
  const engine::LogCapture warnings;
  const TestFolder data;
  Heroes game(data.path);
  game.Click("Single player");
  game.Click("New hero");
  auto& panel = game.Get<UICharacterCreate>();
  for (const auto& [typed, kept] :
       std::vector<std::pair<std::string, std::string>>{{"", ""},
                                                        {" A ", ""},
                                                        {"  Al  ", "Al"},
                                                        {"Al", "Al"},
                                                        {"Ölaf der Grimmig", "Ölaf der Grimmig"},
                                                        {"Seventeen letters", ""}}) {
    SCOPED_TRACE(typed);
    game.saves.heroes.clear();
    panel.uiInputCharacterName->SetText(typed);
    panel.OnClickCreate();
    if (kept.empty()) EXPECT_THAT(game.saves.heroes, IsEmpty());
    else ASSERT_THAT(game.saves.heroes, SizeIs(1));
    if (!kept.empty()) EXPECT_EQ(game.saves.heroes[0]->CharacterName(), kept);
  }
}

TEST(UICharacterCreate, SaysWhatToChangeAboutAName) {
  const TestFolder data;
  Heroes game(data.path);
  game.Click("Single player");
  game.Click("New hero");
  auto& panel = game.Get<UICharacterCreate>();
  auto& dialog = *UISceneGlobal::Singleton()->uiMessageDialog;
  for (const auto& [typed, advice] : {std::pair{"Rowan: yes", "A name has letters and digits."},
                                      {"Ad\u0430", "All letters of a name have to be of one alphabet."},
                                      {"Maud-", "A name begins and ends with a letter or a digit."},
                                      {"System Announcer", "This name is taken"}}) {
    panel.uiInputCharacterName->SetText(typed);
    panel.OnClickCreate();
    EXPECT_THAT(dialog.uiTextDescription->GetText(), testing::StartsWith(advice)) << typed;
    EXPECT_TRUE(dialog.IsVisible());
    dialog.Hide();
  }
  EXPECT_THAT(game.saves.heroes, IsEmpty());
}

TEST(UICharacterCreate, TheFigureIsWhatThePlayerHasChosen) {
  const engine::LogCapture warnings;
  const TestFolder data;
  Heroes game(data.path);
  game.Click("Single player");
  game.Click("New hero");
  auto& panel = game.Get<UICharacterCreate>();
  std::set<int32_t> bodies;
  for (const char* race : {"Hillfolk", "Valefolk"})
    for (const char* body : {"Woman", "Man"}) {
      game.Click(race);
      game.Click(body);
      bodies.insert(panel.SelectedEntityId());
      ASSERT_TRUE(panel.SelectedModel());
      EXPECT_TRUE(panel.SelectedModel()->gameObject->IsActiveInHierarchy());
      EXPECT_EQ(panel.SelectedPlayerCharacter()->DataId(), panel.SelectedDataId());
    }
  EXPECT_THAT(bodies, SizeIs(4));
  game.Click("Mage");
  game.Click("Woman");
  game.Click("Hillfolk");
  EXPECT_EQ(panel.SelectedPlayerCharacter()->Id(), "Mage") << "whatever body";
  game.Click("Lantern League");
  EXPECT_EQ(panel.SelectedFaction()->Id(), "LanternLeague");

  // Without a chosen race, no hero is made.
  panel.OnRaceToggleUpdate(panel.raceToggles[0].race, false);
  panel.OnRaceToggleUpdate(panel.raceToggles[1].race, false);
  panel.LoadCharacters();
  panel.uiInputCharacterName->SetText("Nobody");
  panel.OnClickCreate();
  EXPECT_EQ(panel.SelectedModel(), nullptr);
  EXPECT_THAT(game.saves.heroes, IsEmpty());
}
