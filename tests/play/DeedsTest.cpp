// What a player clicks, or presses a key for, happens, also by hands that aren't perfect. A host and a guest do the
// main deeds in and around random houses, and what works is counted: tests/play/deeds.
#include <iostream>

#include "character/CharacterItem.h"
#include "engine/view/Camera.h"
#include "gamedata/BaseItem.h"
#include "gamedata/NpcDialog.h"
#include "tests/kit/HumanHand.h"
#include "tests/play/HouseTrial.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/NpcEntity.h"

using namespace Kalvora;
using engine::KeyCode;

class Deeds : public HouseTrial {
 protected:
  struct Deed {
    const char* name;
    const char* target;                                              // its template, below assets/entities/
    float height;                                                    // metres: where it is clicked
    KeyCode key;                                                     // does the same as a click,
    float reach;                                                     // metres: from so near
    std::function<bool(GamePlayer&, const BaseGameEntity*)> isDone;  // none: the target is gone
  };
  struct Way {
    const char* name;
    bool isByKey, isRunning;
  };
  static bool IsOpen(GamePlayer& player, const char* window) {
    return player.game.Run([&] { return player.game.scenes.FindByName(window) != nullptr; });
  }
  static bool Rides(GamePlayer& player) {
    return player.game.Run([&] { return player.Hero().PassengingVehicleEntity() != nullptr; });
  }
  BaseGameEntity& Make(const std::string& target, const Vector3& place, GamePlayer& owner);
  // At a place that the dice have found. None: it can't be tried there, or the player doesn't see it.
  std::optional<bool> Do(const Deed& deed, const Way& way, GamePlayer& player, Visit& visit);
};

BaseGameEntity& Deeds::Make(const std::string& target, const Vector3& place, GamePlayer& owner) {
  const std::string& ownerId = AtHost(owner).Id();
  return ada.game.Run([&]() -> BaseGameEntity& {
    auto& manager = *DadEzuNetworkManager::Singleton();
    const uint32_t name = engine::NameHash("entities/" + target);
    if (target.starts_with("buildings/")) {
      BuildingSaveData building;
      building.id = target;
      building.entityId = static_cast<int32_t>(name);
      building.currentHp = 100;
      building.position = place;
      building.creatorId = ownerId;
      return dynamic_cast<BuildingEntity&>(*manager.CreateBuildingEntity(building, false));
    }
    engine::NetworkObject& made = *manager.Instantiate(name, place);
    if (auto* person = made.gameObject->GetComponent<NpcEntity>())
      person->SetStartDialog(ada.game.assets.Load<BaseNpcDialog>("data/dialogs/BramWelcome"));
    manager.Spawn(made);
    return *made.gameObject->GetComponent<BaseGameEntity>();
  });
}

std::optional<bool> Deeds::Do(const Deed& deed, const Way& way, GamePlayer& player, Visit& visit) {
  constexpr float NEAREST = 1, FARTHEST = 9, STOREY = 1, HOUSE = 8;    // metres
  constexpr double TURN = 0.5, RUN = 0.25, PATIENCE = 6, CLOSE = 0.5;  // seconds
  // Keys are tried away from the house: there they mean its door or its workbench.
  const auto& places = way.isByKey || visit.inside.empty() || visit.dice.OneIn(2) ? visit.outside : visit.inside;
  const Vector3 from = visit.PointOf(visit.dice.AnyOf(places)), place = visit.PointOf(visit.dice.AnyOf(places));
  const float away = Distance(from, place);
  if (away < NEAREST || away > (way.isByKey ? deed.reach : FARTHEST) || std::abs(from.y - place.y) > STOREY ||
      (way.isByKey && Distance(place, visit.house.Middle()) < HOUSE))
    return std::nullopt;

  Put(player, from);
  const engine::Ref<BaseGameEntity> target = &Make(deed.target, place, player);
  const auto seen = [&, id = target->ObjectId()] {  // in the player's own program
    return player.game.Run([&] { return BaseGameEntity::FindByObjectId(id); });
  };
  const auto point = [&] { return (seen() ? seen()->transform->Position() : place) + Vector3{0, deed.height, 0}; };
  player.LookAt(place);
  player.Wait(TURN);
  Hand& hand = player.game.hand;
  HumanHand human(player.game.Shared<engine::Input>(), visit.dice, [&](double seconds) { player.Wait(seconds); });
  const KeyCode step = visit.dice.AnyOf(std::array{KeyCode::W, KeyCode::A, KeyCode::S, KeyCode::D});
  if (way.isRunning) hand.Hold(step), player.Wait(RUN);
  std::optional<bool> isDone;
  if (way.isByKey ? player.Away(point()) < deed.reach : player.CanBeClicked(point(), seen())) {
    const auto aim = [&] { return player.game.Run([&] { return player.Camera().WorldToScreenPoint(point()).XY(); }); };
    if (way.isByKey) human.Key(deed.key, step);  // or the hero would run on
    else human.Click(aim, step);
    isDone = player.Until([&] { return player.game.Run([&] { return deed.isDone(player, seen()); }); }, PATIENCE);
    if (!*isDone)
      std::cout << "  " << (&player == &ada ? "host" : "guest") << " doesn't " << deed.name << " " << way.name
                << ", from " << Text(from) << " to " << Text(place) << ", ends at "
                << Text(player.Hero().transform->Position()) << std::endl;
  }
  hand.Let(step);
  for (int windows = 0; windows < 3 && (IsOpen(player, "Close") || IsOpen(player, "NpcDialog")); ++windows)
    player.Key(KeyCode::Escape);
  if (Rides(player)) player.Key(KeyCode::X);
  player.Wait(CLOSE);
  ada.game.Run([&] {
    if (target) target->NetworkDestroy();
  });
  return isDone;
}

TEST_F(Deeds, DISABLED_Happen) {
  constexpr int MAX_PLACES = 1000;
  const auto talks = [](GamePlayer& player, auto*) { return IsOpen(player, "NpcDialog"); };
  const auto looksIn = [](GamePlayer& player, auto*) { return IsOpen(player, "Close"); };
  const auto rides = [](GamePlayer& player, auto*) { return Rides(player); };
  const auto isGone = [](GamePlayer&, const BaseGameEntity* thing) { return !thing; };
  const auto isHurt = [](GamePlayer&, const BaseGameEntity* foe) {
    const auto* boar = engine::Cast<DamageableEntity>(foe);
    return !boar || boar->CurrentHp() < boar->MaxHp();
  };
  const Deed deeds[] = {{"talk", "people/Bram", 1, KeyCode::E, 3.8f, talks},
                        {"open a chest", "buildings/Chest", 0.35f, KeyCode::E, 3.8f, looksIn},
                        {"pick up a thing", "drops/Branches", 0.1f, KeyCode::F, 1.6f, isGone},
                        {"mount a horse", "vehicles/Horse", 0.9f, KeyCode::E, 3.8f, rides},
                        {"strike a foe", "monsters/GrumpyBoar", 0.5f, KeyCode::LeftControl, 1.6f, isHurt}};
  const Way ways[] = {{"by click", false, false},
                      {"by click while running", false, true},
                      {"by key", true, false},
                      {"by key while running", true, true}};
  struct Score {
    int tries = 0, done = 0;
  } scores[std::size(deeds)][std::size(ways)];
  ForHouses([&](Visit& visit) {
    GamePlayer &player = visit.seed % 2 ? ada : ben, &other = visit.seed % 2 ? ben : ada;
    Put(other, {});
    ada.game.Run([&] {  // room for what is picked up, and arrows, in however many houses
      auto& bag = AtHost(player).NonEquipItems();
      bag.Clear();
      bag.Add(CharacterItem::Create(*ada.game.assets.Load<BaseItem>("data/items/WoodenArrow"), 1, 100));
    });
    for (size_t deed = 0; deed < std::size(deeds); ++deed)
      for (size_t way = 0; way < std::size(ways); ++way) {
        std::optional<bool> isDone;
        for (int i = 0; i < MAX_PLACES && !isDone; ++i) isDone = Do(deeds[deed], ways[way], player, visit);
        scores[deed][way].tries += isDone.has_value();
        scores[deed][way].done += isDone.value_or(false);
      }
  });
  for (size_t deed = 0; deed < std::size(deeds); ++deed) {
    std::cout << deeds[deed].name << ": ";
    for (size_t way = 0; way < std::size(ways); ++way) {
      const auto [tries, done] = scores[deed][way];
      std::cout << ways[way].name << " " << done << " of " << tries << (way + 1 < std::size(ways) ? ", " : "\n");
      EXPECT_GE(done * 10, tries * 9) << deeds[deed].name << " " << ways[way].name;
    }
  }
}
