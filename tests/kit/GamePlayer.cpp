#include "tests/kit/GamePlayer.h"

#include "character/CharacterRecords.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GenericUtils.h"
#include "engine/nav/NavMesh.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/view/Camera.h"
#include "gamedata/BaseItem.h"
#include "gamedata/MonsterCharacter.h"
#include "inventory/ItemStacks.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/Uses.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "presentation/control/camera/Occluders.h"
#include "ui/hud/UINpcDialog.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/NpcEntity.h"

using namespace Kalvora;

void GamePlayer::Enter(const char* way, const char* name) {
  game.Click(way);
  HomeFriends::MakeHero(game, name);
  Play();
}
void GamePlayer::Play() {
  Wait(0.5);
  game.Click("Play");
  ASSERT_TRUE(friends.Until([&] { return HomeFriends::HeroOf(game); })) << Screen();
  Wait(1);
}

// ---------------------------------------------------------------- eyes

const engine::GameObject* GamePlayer::Find(std::string_view words) {
  return game.Run([&] {
    const engine::GameObject *found = nullptr, *exactly = nullptr, *button = nullptr;
    for (const auto* text : game.scenes.FindAll<engine::BaseText>())
      if (text->GetText() == words)
        (text->gameObject->GetComponentInParent<engine::Button>() ? button : exactly) = text->gameObject;
      else if (text->GetText().find(words) != std::string::npos) found = text->gameObject;
    return button ? button : exactly ? exactly : found;
  });
}

int GamePlayer::Count(const char* item) {
  return game.Run([&] { return CharacterDataExtension::CountNonEquipItems(Hero(), BaseGameData::MakeDataId(item)); });
}

// ---------------------------------------------------------------- hands, on windows

// Turns the wheel until the object is visible in the list that it belongs to.
void GamePlayer::BringIntoView(const engine::GameObject& object) {
  constexpr int MAX_TURNS = 60;
  const auto* list = object.GetComponentInParent<engine::ScrollView>();
  if (!list || !list->content) return;
  const engine::GameObject& view = *list->content->gameObject->Parent();
  const engine::Rect area = view.GetComponent<engine::Rectangle>()->Area();
  const float top = view.transform.TransformPoint({0, area.y + area.height}).y,
              bottom = view.transform.TransformPoint({0, area.y}).y;
  for (int turns = 0; turns < MAX_TURNS; ++turns) {
    const float y = Hand::MiddleOf(object).y;
    if (y > bottom && y < top) return;
    game.hand.MoveTo(Hand::MiddleOf(view));
    game.hand.Wheel(y > top ? 1 : -1);
  }
}

void GamePlayer::Click(std::string_view words) {
  ASSERT_TRUE(TryToClick(words)) << "nothing says " << words << ": " << Screen();
}
bool GamePlayer::TryToClick(std::string_view words, double seconds) {
  if (!Sees(words, seconds)) return false;
  Wait(0.1);  // the text may still be moving
  const auto canBePressed = [&] {
    const engine::GameObject* text = Find(words);
    const auto* control = text ? text->GetComponentInParent<engine::Control>() : nullptr;
    return !control || control->IsInteractable();
  };
  Until(canBePressed, 2);
  if (const engine::GameObject* text = Find(words)) BringIntoView(*text);
  const engine::GameObject* text = Find(words);
  if (!text) return false;
  game.hand.Click(Hand::MiddleOf(*text));
  Wait(0.2);
  return true;
}

bool GamePlayer::TryToPress(const std::string& button) {
  const engine::GameObject* object = game.Run([&] { return game.scenes.FindByName(button); });
  if (!object) return false;
  game.hand.Click(Hand::MiddleOf(*object));
  Wait(0.2);
  return true;
}

void GamePlayer::Drag(std::string_view words, const char* target) {
  ASSERT_TRUE(Sees(words));
  Drag(*Find(words), target);
}
void GamePlayer::Drag(const engine::GameObject& object, const char* target) {
  game.hand.MoveTo(Hand::MiddleOf(object));
  game.hand.Grab();
  for (int step = 0; step < 2; ++step) game.hand.MoveTo(game.hand.MiddleOf(target));
  game.hand.Release();
  Wait(0.2);
}

void GamePlayer::DragAll(const char* item, const char* target) {
  const engine::GameObject* entry = EntryOf(item);
  ASSERT_TRUE(entry) << "there is no " << item;
  Drag(*entry, target);
  if (Find("Okay")) Click("Okay");  // answers the question how many
}

void GamePlayer::Key(KeyCode key) {
  game.hand.Key(key);
  Wait(0.2);
}

void GamePlayer::With(KeyCode window, const std::function<void()>& work) {
  Key(window);
  work();
  Key(KeyCode::Escape);
}

// ---------------------------------------------------------------- where things are

const engine::Camera& GamePlayer::Camera() {
  return *game.Run([] { return BasePlayerCharacterController::Singleton()->CacheGameplayCameraController().Camera(); });
}

float GamePlayer::Away(const Vector3& place) {
  constexpr float BETWEEN_TWO_MAPS = 1e6f;
  if (!HomeFriends::HeroOf(game)) return BETWEEN_TWO_MAPS;
  return Distance(GenericUtils::GetXZ(place), GenericUtils::GetXZ(Hero().transform->Position()));
}

float GamePlayer::DegreesAside(const Vector3& place) {
  const Vector3 way = place - Hero().transform->Position(), look = Camera().transform->Forward();
  return engine::DeltaAngle(std::atan2(look.x, look.z) * engine::RAD_TO_DEG,
                            std::atan2(way.x, way.z) * engine::RAD_TO_DEG);
}

Vector3 GamePlayer::NextOnTheWay(const Vector3& place, float farthest) {
  return game.Run([&] {
    constexpr float NEARBY = 4;
    auto& map = engine::NavMesh::Current();
    Vector3 from = Hero().transform->Position(), to = place;
    map.FindNearest(from, NEARBY, from);
    map.FindNearest(to, NEARBY, to);
    std::vector<Vector3> corners;
    if (!map.FindPath(from, to, corners)) return place;
    for (size_t i = 1; i < corners.size(); ++i) {
      const float length = Distance(corners[i - 1], corners[i]);
      if (length > farthest) return Lerp(corners[i - 1], corners[i], farthest / length);
      farthest -= length;
    }
    return corners.back();
  });
}

// ---------------------------------------------------------------- hands, in the world

// Turns the camera by dragging with the right button.
void GamePlayer::LookAt(const Vector3& place) {
  constexpr float PIXELS_A_DEGREE = 2, NEAR_ENOUGH = 4;
  constexpr int STEPS = 4;
  const auto& input = game.Shared<engine::Input>();
  const engine::Vector2 middle{static_cast<float>(input.screenWidth) / 2, static_cast<float>(input.screenHeight) / 2};
  for (int drags = 0; drags < 3 && std::abs(DegreesAside(place)) > NEAR_ENOUGH; ++drags) {
    game.hand.MoveTo(middle);
    game.hand.Press(1);
    const float way = std::clamp(DegreesAside(place) * PIXELS_A_DEGREE, -0.9f * middle.x, 0.9f * middle.x);
    for (int step = 0; step < STEPS; ++step)  // the pointer stays where it is while the view turns
      game.hand.MoveTo(input.PointerPosition() + engine::Vector2(way / STEPS, 0));
    game.hand.Release(1);
  }
}

// Whether a click there would reach the ground, or the thing, and not the wall before it.
bool GamePlayer::CanBeClicked(const Vector3& place, const BaseGameEntity* thing) {
  const float nearEnough = thing ? 0.1f : 1.5f;
  return game.Run([&] {
    const Vector3 eye = Camera().transform->Position(), way = place - eye;
    std::array<engine::PhysicsHit, 32> hits;
    const size_t count = engine::Physics3D().RaycastAll(eye, way.Normalized(), way.Magnitude() - nearEnough, hits,
                                                        {.triggers = engine::QueryTriggers::Ignore});
    return std::ranges::none_of(std::span(hits).first(count), [&](const engine::PhysicsHit& hit) {
      return hit.Object() && !IsOwn(*hit.Object()) && !Occluders::HasFaded(*hit.Object()) &&
             (!thing || EntityAt(*hit.Object()) != thing);
    });
  });
}

void GamePlayer::ClickOn(const Vector3& place) {
  LookAt(place);
  game.hand.Click(game.Run([&] { return Camera().WorldToScreenPoint(place).XY(); }));
}

// Clicks on the ground, step by step. When a click doesn't move the hero, since a monster or a bag lies under the
// pointer, it tries beside the place or nearer.
bool GamePlayer::TryToGo(Vector3 place, float near) {
  constexpr float STEPS[] = {11, 7, 4, 14}, BESIDE[] = {0, 1.5f, -1.5f, 3, -3};
  constexpr size_t MAX_TRIES = 20;
  const double patience = game.time.unscaledTime + 60 + double{Away(place)};  // seconds, with fights on the way
  size_t failed = 0, hidden = 0;
  const auto isThere = [&] { return HomeFriends::HeroOf(game) != nullptr; };  // no gate has taken the hero elsewhere
  while (isThere() && Away(place) > near && !Hero().IsDead()) {
    if (game.time.unscaledTime > patience) return false;
    const size_t tries = failed + hidden;
    const Vector3 begin = Hero().transform->Position(), next = NextOnTheWay(place, STEPS[tries % std::size(STEPS)]);
    const Vector3 aside = Cross(Vector3::Up(), (next - begin).Normalized()) * BESIDE[tries % std::size(BESIDE)];
    LookAt(next + aside);
    if (hidden < MAX_TRIES && !CanBeClicked(next + aside)) {
      ++hidden;
      continue;
    }
    hidden = 0;
    ClickOn(next + aside);
    if (!isThere()) return false;
    Vector3 before;
    do {
      before = Hero().transform->Position();
      Wait(0.25);
      if (!isThere() || !GoesOn() || !isThere()) return false;
    } while (Away(before) > 0.2f && Away(next) > 2 && Away(place) > near);
    failed = Away(begin) > 1 ? 0 : failed + 1;
    if (failed > MAX_TRIES) return false;
  }
  return isThere();
}

void GamePlayer::GoTo(const Vector3& place, float near) {
  const Vector3 here = Hero().transform->Position();
  ASSERT_TRUE(TryToGo(place, near)) << "from " << engine::Str(here.x, " ", here.z) << " to "
                                    << engine::Str(place.x, " ", place.z) << " he came "
                                    << engine::Str(Away(place), " near");
}

bool GamePlayer::TryToTalkTo(const std::string& name) {
  const engine::Ref<NpcEntity> person =
      Nearest<NpcEntity>([&](const NpcEntity& each) { return each.EntityTitle() == name; });
  if (!person) return false;
  const auto talks = [&] { return game.Run([&] { return game.scenes.FindByName("NpcDialog") != nullptr; }); };
  for (int tries = 0; tries < 3 && !talks(); ++tries) {
    if (!TryToGo(person->transform->Position(), 5)) return false;
    ClickOn(person->transform->Position() + Vector3{0, 1.1f, 0});
    Until(talks, 4);
  }
  return talks();
}
void GamePlayer::TalkTo(const char* name) {
  ASSERT_TRUE(TryToTalkTo(name)) << name << ": " << Screen();
  EXPECT_EQ(game.Get<UINpcDialog>().uiTextTitle->GetText(), name);
}

void GamePlayer::Gather(const char* what, const char* item, int amount) {
  EXPECT_TRUE(TryToGather(what, item, amount)) << item;
}
bool GamePlayer::TryToGather(const char* what, const char* item, int amount) {
  for (int places = 0; places < 20 && Count(item) < amount; ++places) {
    const engine::Ref<ItemDropEntity> there =
        Nearest<ItemDropEntity>([&](const ItemDropEntity& each) { return each.EntityTitle() == what; });
    if (!there) {
      Wait(5);  // waits until it has grown again
      continue;
    }
    TryToGo(there->transform->Position(), 1.5f);  // a click on the thing itself may pick it up already
    if (there) Key(KeyCode::F);
  }
  return Count(item) >= amount;
}

void GamePlayer::Harvest(const char* what, const char* item, int amount) {
  EXPECT_TRUE(TryToHarvest(what, item, amount)) << item;
}
bool GamePlayer::TryToHarvest(const char* what, const char* item, int amount) {
  for (int places = 0; places < 8 && Count(item) < amount && !Hero().IsDead(); ++places) {
    const engine::Ref<HarvestableEntity> there = Nearest<HarvestableEntity>([&](const HarvestableEntity& each) {
      return !each.IsDead() && each.EntityTitle() == what && Dares(each.transform->Position());
    });
    if (!there) Wait(5);
    else if (!TryToGo(there->transform->Position(), 4)) return false;
    else {
      ClickOn(there->transform->Position() + Vector3{0, 0.3f, 0});
      const auto isAtIt = [&] {
        return game.Run([&] { return BasePlayerCharacterController::Singleton()->TargetEntity() == there.Get(); });
      };
      Until([&] { return !GoesOn() || !there || there->IsDead() || !isAtIt() || Count(item) >= amount; }, 20);
    }
  }
  return Count(item) >= amount;
}

bool GamePlayer::Fight(const char* kind, const std::function<bool()>& done) {
  for (int round = 0; round < 40 && !done() && !Hero().IsDead(); ++round) {
    const engine::Ref<BaseMonsterCharacterEntity> enemy = Nearest<BaseMonsterCharacterEntity>(
        [&](const BaseMonsterCharacterEntity& each) { return !each.IsDead() && each.characterDatabase->Id() == kind; });
    if (!enemy) {
      Wait(2);
      continue;
    }
    GoTo(enemy->transform->Position(), 9);
    if (!enemy) continue;
    ClickOn(enemy->OpponentAimTransform().transform.Position());
    const auto isOver = [&] { return !enemy || enemy->IsDead() || Hero().IsDead() || done(); };
    const auto isAtIt = [&] {
      return game.Run([&] { return BasePlayerCharacterController::Singleton()->TargetEntity() == enemy.Get(); });
    };
    while (isAtIt() && !Until(isOver, 1))
      if (Hero().CurrentHp() < Hero().MaxHp() / 2) Key(KeyCode::Alpha2);  // drinks the potion that lies on this key
    if (isOver() && Sees("Take all", 0.5)) Click("Take all");
  }
  return done();
}
