// Somebody who plays the starter game, with eyes and hands: what he does, he does with keys and pointer alone. The
// program tells him only where on his screen things are.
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

  // From the home screen into the world, by one of its ways, with a new hero; or with the hero chosen last.
  void Enter(const char* way, const char* name);
  void Play();

  // ---- eyes
  Kalvora::BasePlayerCharacterEntity& Hero() { return *HomeFriends::HeroOf(game); }
  const engine::GameObject* Find(std::string_view words);  // the text in front that says this, whatever surrounds it
  bool Sees(std::string_view words, double seconds = 3) {
    return Until([&] { return Find(words) != nullptr; }, seconds);
  }
  std::string Screen() { return game.Screen(); }
  int Count(const char* item);             // in the bag
  void Picture(const std::string& name) {  // where there is a real window
    if (game.window) game.window->Picture(name);
  }
  bool Until(const std::function<bool()>& holds, double seconds = 5) { return friends.Until(holds, seconds); }
  void Wait(double seconds) {
    friends.Until([] { return false; }, seconds);
  }

  // ---- hands, on windows
  void Click(std::string_view words);
  bool TryToClick(std::string_view words, double seconds = 3);  // false: nothing said so
  void Drag(std::string_view words, const char* target);        // what says so, to the object of that name
  void Drag(const engine::GameObject& object, const char* target);
  bool TryToPress(const std::string& button);  // by the name of its object
  void Key(KeyCode key);
  // Opens a window by its key, works in it, and closes it with the key that closes everything.
  void With(KeyCode window, const std::function<void()>& work);
  // Something in the bag, or in another window that lists things.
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
  void DragAll(const char* item, const char* target);  // out of the bag, as many as there are

  // ---- in the world
  const engine::Camera& Camera();
  float Away(const Vector3& place);   // over the ground
  float Aside(const Vector3& place);  // degrees from where the player looks; positive: to the right
  void LookAt(const Vector3& place);
  void ClickOn(const Vector3& place);
  void GoTo(const Vector3& place, float near = 1.5f);  // by clicks, on the ways that the game's map knows
  bool TryToGo(Vector3 place, float near);
  void TalkTo(const char* name);
  bool TryToTalkTo(const std::string& name);
  // Takes what lies around, or strikes at something, until the player has so many.
  void Gather(const char* what, const char* item, int amount);
  bool TryToGather(const char* what, const char* item, int amount);
  void Harvest(const char* what, const char* item, int amount);
  bool TryToHarvest(const char* what, const char* item, int amount);
  // Goes from one monster of a kind to the next, until that has come of it. Loot is taken along.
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
  virtual bool GoesOn() { return true; }                         // asked four times a second while he goes somewhere
  virtual bool Dares(const Vector3& /*place*/) { return true; }  // to gather there
  void BringIntoView(const engine::GameObject& object);

 private:
  Vector3 NextOnTheWay(const Vector3& place, float farthest);
};
