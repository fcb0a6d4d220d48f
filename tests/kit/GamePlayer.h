// Plays the starter game as a person does: with keys and the pointer alone. From the program it reads only where things
// are on the screen.
//
//   HomeFriends friends;
//   GamePlayer maud(friends);
//   maud.Enter("Single player", "Maud");
//   maud.TalkTo("Nan Willow");
//   maud.Click("What is wrong with the cabbages?");
#pragma once

#include "character/CharacterItem.h"
#include "gamedata/BaseItem.h"
#include "tests/kit/HomeFriends.h"
#include "ui/items/UICharacterItems.h"

struct GamePlayer {
  using KeyCode = engine::KeyCode;
  using Vector3 = engine::Vector3;

  explicit GamePlayer(HomeFriends& friends, const std::string& firstScene = "init")
      : friends(friends), game(friends.Sit(engine::Platform::Desktop, firstScene)) {}
  virtual ~GamePlayer() = default;
  HomeFriends& friends;
  HomeScreen& game;

  // Enter: from the home screen into the world with a new hero, through the button `way`. Play: with the hero chosen
  // last.
  void Enter(const char* way, const char* name);
  void Play();

  // ---- eyes
  Kalvora::BasePlayerCharacterEntity& Hero() { return *HomeFriends::HeroOf(game); }
  const engine::GameObject* Find(std::string_view words);  // a button with this text, or else another text with it
  bool Sees(std::string_view words, double seconds = 3) {
    return Until([&] { return Find(words) != nullptr; }, seconds);
  }
  std::string Screen() { return game.Screen(); }
  int Count(const char* item);             // how many of them are in the bag
  void Picture(const std::string& name) {  // only when the game has a real window
    if (game.window) game.window->Picture(name);
  }
  bool Until(const std::function<bool()>& holds, double seconds = 5) { return friends.Until(holds, seconds); }
  void Wait(double seconds) {
    friends.Until([] { return false; }, seconds);
  }

  // ---- hands, on windows
  void Click(std::string_view words);
  bool TryToClick(std::string_view words, double seconds = 3);  // false: no such text appeared
  void Drag(std::string_view words, const char* target);  // drags the thing with this text to the object named `target`
  void Drag(const engine::GameObject& object, const char* target);
  bool TryToPress(const std::string& button);  // the button's object has this name
  void Key(KeyCode key);
  // Opens a window by its key, works in it, and closes it with the key that closes everything.
  void With(KeyCode window, const std::function<void()>& work);
  // The entry that shows this item, in the bag or in another window that lists items.
  template <class Items = Kalvora::UINonEquipItems>
  const engine::GameObject* EntryOf(const char* item) {
    return game.Run([&]() -> const engine::GameObject* {
      for (auto* each : game.Get<Items>().uiContainer->template GetComponentsInChildren<Kalvora::UICharacterItem>())
        if (each->Item() && each->Item()->Id() == item) return each->gameObject;
      return nullptr;
    });
  }
  template <class Items = Kalvora::UINonEquipItems>
  void Choose(const char* item) {
    const engine::GameObject* entry = EntryOf<Items>(item);
    ASSERT_TRUE(entry) << "there is no " << item;
    BringIntoView(*entry);
    if ((entry = EntryOf<Items>(item))) game.hand.Click(Hand::MiddleOf(*entry));
    Wait(0.2);
  }
  void DragAll(const char* item, const char* target);  // from the bag, the whole stack

  // ---- in the world
  const engine::Camera& Camera();
  float Away(const Vector3& place);          // distance over the ground, in metres
  float DegreesAside(const Vector3& place);  // of the player's view; positive: to the right
  void LookAt(const Vector3& place);
  bool CanBeClicked(const Vector3& place, const Kalvora::BaseGameEntity* thing = nullptr);
  void ClickOn(const Vector3& place);
  void GoTo(const Vector3& place, float near = 1.5f);  // by clicks on the ground, around obstacles
  bool TryToGo(Vector3 place, float near);
  void TalkTo(const char* name);
  bool TryToTalkTo(const std::string& name);
  // Gather picks up things that lie around, Harvest strikes at what can be harvested, until the player has `amount`
  // items.
  void Gather(const char* what, const char* item, int amount);
  bool TryToGather(const char* what, const char* item, int amount);
  void Harvest(const char* what, const char* item, int amount);
  bool TryToHarvest(const char* what, const char* item, int amount);
  // Fights one monster of this kind after the other until `done` holds, and takes their loot.
  bool Fight(const char* kind, const std::function<bool()>& done);

  // The nearest object that `pleases` accepts, or none.
  template <class T>
  engine::Ref<T> Nearest(const std::function<bool(const T&)>& pleases) {
    return game.Run([&] {
      T* nearest = nullptr;
      for (T* each : game.scenes.FindAll<T>())
        if (pleases(*each) && (!nearest || Away(each->transform->Position()) < Away(nearest->transform->Position())))
          nearest = each;
      return engine::Ref<T>(nearest);
    });
  }

 protected:
  virtual bool GoesOn() { return true; }  // asked four times a second while the hero walks; false stops it
  virtual bool Dares(const Vector3& /*place*/) { return true; }  // whether the hero may gather at this place
  void BringIntoView(const engine::GameObject& object);

 private:
  Vector3 NextOnTheWay(const Vector3& place, float farthest);
};
