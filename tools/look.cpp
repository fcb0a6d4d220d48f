// Writes a picture of a window without a graphics card: kalvora_look LAYOUT FILE.png [WIDTH HEIGHT [phone|desktop
// [LANGUAGE [hero [CLICK...]]]]]. With a hero the game's data is there, and a character with a bit of everything is
// being played. What is clicked is named by its object, "Item:3" is the third of that name.
#include <cstdlib>
#include <iostream>

#include "character/CharacterBuff.h"
#include "character/CharacterData.h"
#include "core/GameInstance.h"
#include "core/localisation/LanguageManager.h"
#include "engine/base/Text.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "gamedata/BaseItem.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/ItemStacks.h"
#include "inventory/PlayerProgress.h"
#include "tests/kit/Picture.h"
#include "ui/items/UIBaseOwningCharacterItem.h"
#include "ui/items/UICraftingQueueItems.h"
#include "ui/items/UIItemCrafts.h"

using namespace engine;
using namespace Kalvora;

static CharacterItemPtr Piece(std::string_view id, int16_t amount = 1, int16_t level = 1, float durability = 1) {
  const auto* item = App::Current().assets.Load<BaseItem>(Str("data/items/", id));
  CharacterItemPtr piece = CharacterItem::Create(*item, level, amount);
  piece->durability *= durability;
  return piece;
}

static void PlayHero(App& app) {
  app.scenes.LoadNow("init");
  GameInstance& game = *GameInstance::Singleton();
  game.loadHomeScenePreventions["look"] = true;
  while (GameInstance::PlayerCharacters().Empty()) app.Step(0.016);

  const auto hero = std::make_shared<PlayerCharacterData>();
  PlayerCharacterDataExtension::SetNewPlayerCharacterData(
      *hero, "Rowan", app.assets.Load<PlayerCharacter>("data/classes/Warrior")->DataId(),
      static_cast<int32_t>(NameHash("entities/heroes/ValefolkMale")));
  hero->SetLevel(9);
  hero->SetGold(1284);
  hero->EquipItems().Clear();
  for (const char* worn : {"WayfarerHead", "GreenwoodTorso", "GreenwoodLegs", "WayfarerFeet"})
    hero->EquipItems().Add(Piece(worn));
  const auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = Piece("IronSword", 1, 3);
  hands->leftHand = Piece("OakShield", 1, 1, 0.4f);
  hero->SetEquipWeapons(hands);

  std::vector<CharacterItemPtr> carried{Piece("Dawnbringer", 1, 4), Piece("TrainingSword", 1, 1, 0.15f),
                                        Piece("HuntingBow"),        Piece("OakguardTorso", 1, 2),
                                        Piece("GreenwoodHead"),     Piece("RedPotion", 12),
                                        Piece("BluePotion", 7),     Piece("Apple", 20),
                                        Piece("FireballScroll", 3), Piece("WoodenArrow", 86),
                                        Piece("Ruby", 2),           Piece("HorseWhistle"),
                                        Piece("SlimeBell", 1, 3),   Piece("CampfireKit", 2),
                                        Piece("IronOre", 14),       Piece("Wood", 40),
                                        Piece("OldBone"),           Piece("GoblinTrinket", 5)};
  carried[0]->sockets = {carried[10]->dataId, 0};
  carried[11]->lockRemainsDuration = 42;
  hero->NonEquipItems().Clear();
  for (const CharacterItemPtr& item : carried) hero->NonEquipItems().Add(item);
  CharacterDataExtension::FillEmptySlots(*hero, true);

  hero->SetExp(370);
  hero->SetStatPoint(4);
  hero->SetSkillPoint(2);
  hero->SetCurrentHp(143), hero->SetCurrentMp(41), hero->SetCurrentStamina(80);
  hero->SetCurrentFood(62), hero->SetCurrentWater(35);
  for (const auto& [type, data, remains] : {std::tuple{BuffType::SkillBuff, "data/skills/BattleSong", 17.0f},
                                            std::tuple{BuffType::PotionBuff, "data/items/StoneskinTonic", 242.0f},
                                            std::tuple{BuffType::StatusEffect, "data/statusEffects/Poisoned", 4.0f}}) {
    hero->Buffs().Add(CharacterBuff::Create(type, app.assets.Load<BaseGameData>(data)->DataId(), 2));
    hero->Buffs()[hero->Buffs().Count() - 1]->buffRemainsDuration = remains;
  }
  GameInstance::SetPlayingCharacter(hero);
}

// Windows that do something to one thing get the first in the bag, and those for crafting a workbench.
static void GiveWork(GameObject& window) {
  const auto build = [&](const char* name) -> BaseGameEntity& {
    return *Instantiate(*App::Current().assets.Load<GameObject>(name)).GetComponent<BaseGameEntity>();
  };
  if (auto* service = window.GetComponent<UIBaseOwningCharacterItem>())
    service->SetData({InventoryType::NonEquipItems, 0});
  if (auto* recipes = window.GetComponent<UIItemCrafts>())
    recipes->Show(CrafterType::Workbench, &build("entities/buildings/Workbench"));
  if (auto* queue = window.GetComponent<UICraftingQueueItems>()) {
    auto& furnace = dynamic_cast<ICraftingQueueSource&>(build("entities/buildings/Furnace"));
    for (const auto& [formula, amount] : {std::pair{"SmeltIron", 4}, std::pair{"SmeltGold", 1}})
      furnace.QueueItems().Add({.dataId = BaseGameData::MakeDataId(formula),
                                .amount = static_cast<int16_t>(amount),
                                .craftRemainsDuration = 3});
    queue->Show(furnace);
  }
}

static const GameObject* Find(const GameObject& object, const std::string& name, int& skip) {
  if (!object.IsActive()) return nullptr;
  if (object.Name() == name && --skip <= 0) return &object;
  for (const auto& child : object.Children())
    if (const GameObject* found = Find(*child, name, skip)) return found;
  return nullptr;
}

static bool Click(App& app, const GameObject& window, const std::string& words) {
  const size_t colon = words.find(':');
  int number = colon == std::string::npos ? 1 : std::atoi(words.c_str() + colon + 1);
  const GameObject* object = Find(window, words.substr(0, colon), number);
  if (!object) return std::cerr << "there is no " << words << "\n", false;
  const Rect area = object->GetComponent<Rectangle>()->Area();
  const Vector2 middle = object->transform.TransformPoint({area.x + area.width / 2, area.y + area.height / 2}).XY();
  Input& input = app.Shared<Input>();
  input.Feed(PointerMoved{middle, {}});
  for (const bool isDown : {true, false}) {
    app.Step(0.016);
    input.Feed(PointerButton{0, isDown});
  }
  for (int i = 0; i < 3; ++i) app.Step(0.016);
  return true;
}

int main(int count, char** words) {
  if (count < 3)
    return std::cerr
               << "usage: tools/look LAYOUT FILE.png [WIDTH HEIGHT [phone|desktop [LANGUAGE [hero [CLICK...]]]]]\n",
           2;
  App app;
  Input& input = app.Shared<Input>();
  if (count > 4) input.Feed(WindowResized{std::atoi(words[3]), std::atoi(words[4])});
  if (count > 5 && std::string_view(words[5]) == "phone") input.platform = Platform::Mobile;
  if (count > 7 && std::string_view(words[7]) == "hero") PlayHero(app);
  else if (count > 6) CreateObject("Languages").AddComponent<LanguageManager>();
  if (count > 6) LanguageManager::ChangeLanguage(words[6]);
  app.Step(0.016);
  const GameObject* layout = app.assets.Load<GameObject>(words[1]);
  if (!layout) return 1;
  GameObject* parent = nullptr;
  if (!layout->GetComponent<Canvas>()) {
    parent = &CreateObject("Screen");
    parent->AddComponent<Canvas>();
  }
  GameObject& window = Instantiate(*layout, {.parent = parent, .worldPose = false, .active = true});
  if (count > 7) GiveWork(window);
  for (int i = 0; i < 3; ++i) app.Step(0.016);
  for (int i = 8; i < count; ++i)
    if (!Click(app, window, words[i])) return 1;
  if (!Picture::Of(app).Save(words[2])) return std::cerr << words[2] << " can't be written\n", 1;
  return app.assets.ProblemCount() > 0 ? 1 : 0;
}
