// A view of the character that is being played: filled when it is enabled, and again whenever the character tells of a
// change that counts. With notForOwningCharacter it shows what its owner gives it, and nothing else.
//
//   class UICharacterSkills : public Described<UICharacterSkills, FollowsPlayingCharacter<...>> {
//    protected:
//     void ShowPlayingCharacter(IPlayerCharacterData& character) override { UpdateData(&character); }
//     void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override {
//       this->Follow(entity.onSkillsOperation, entity.onEquipItemsOperation);
//     }
//   };
#pragma once

#include <functional>

#include "character/CharacterRef.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/framework/UIBase.h"

namespace Kalvora {

template <class View>
class FollowsPlayingCharacter : public Described<FollowsPlayingCharacter<View>, View> {
 public:
  static void Describe(ClassBuilder<FollowsPlayingCharacter>& view) {
    view.template Fields<&FollowsPlayingCharacter::notForOwningCharacter>();
  }
  bool notForOwningCharacter = false;

  bool NotForOwningCharacter() const { return notForOwningCharacter; }
  void SetNotForOwningCharacter(bool value) {
    notForOwningCharacter = value;
    if (this->IsActiveAndEnabled()) Register();
  }
  void UpdateOwningCharacterData() {
    IPlayerCharacterData* character = PlayingCharacter();
    if (!notForOwningCharacter && character) ShowPlayingCharacter(*character);
  }

  void OnEnable() override {
    View::OnEnable();
    UpdateOwningCharacterData();
    Register();
  }
  void OnDisable() override {
    Unregister();
    View::OnDisable();
  }

 protected:
  virtual void ShowPlayingCharacter(IPlayerCharacterData& character) = 0;
  virtual void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) = 0;  // names them by Follow

  template <class... Events>
  void Follow(Events&... events) {
    (FollowOne(events), ...);
  }

 private:
  template <class... Args>
  void FollowOne(Event<Args...>& event) {
    event.Add(this, [this](Args...) { UpdateOwningCharacterData(); });
    unfollow_.push_back([this, &event] { event.RemoveAllOf(this); });
  }
  void Register() {
    Unregister();
    BasePlayerCharacterEntity* entity = PlayingCharacterEntity();
    if (notForOwningCharacter || !entity) return;
    followed_ = PlayingCharacter();
    RegisterOwningCharacterEvents(*entity);
  }
  void Unregister() {
    for (const auto& unfollow : std::exchange(unfollow_, {}))
      if (followed_) unfollow();
  }

  CharacterRef followed_;  // its events go with it
  std::vector<std::function<void()>> unfollow_;
};

}  // namespace Kalvora
