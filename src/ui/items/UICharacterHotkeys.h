// The hotkey bar, and what is aimed through it. The bar only reads the character's hotkeys; the assigner and what is
// dragged onto a slot change them.
//
// There is one aim in a program, shown by a slot of any bar, or by the hidden one that uses items for other windows.
// While there is an aim, the controllers leave presses in the world to it.
#pragma once

#include <set>

#include "ui/character/FollowsPlayingCharacter.h"
#include "ui/items/UICharacterHotkey.h"

namespace engine {
class Rectangle;
}

namespace Kalvora {

class MobileMovementJoystick;
enum class ItemType : uint8_t;
enum class SkillType : uint8_t;

struct UICharacterHotkeyPair {
  std::string hotkeyId;
  Ref<UICharacterHotkey> ui;
  static void Describe(ClassBuilder<UICharacterHotkeyPair>& pair);
};

// A stick that aims a slot.
class IHotkeyJoystickEventHandler {
 public:
  virtual ~IHotkeyJoystickEventHandler() = default;
  virtual class UICharacterHotkey* UICharacterHotkey() const = 0;
  virtual bool Interactable() const = 0;
  virtual bool IsDragging() const = 0;
  virtual const struct AimPosition& AimPosition() const = 0;
  virtual void UpdateEvent() = 0;  // in each frame on phones
};

class UICharacterHotkeys : public Described<UICharacterHotkeys, FollowsPlayingCharacter<UIBase>> {
 public:
  static void Describe(ClassBuilder<UICharacterHotkeys>& bar);
  UICharacterHotkeys();

  // ---- what may be put on it; empty lists allow all
  std::vector<std::string> filterCategories;
  bool doNotIncludeItems = false;
  std::vector<ItemType> filterItemTypes;  // what can be worn, used or built
  bool doNotIncludeSkills = false;
  std::vector<SkillType> filterSkillTypes;  // all but passive ones
  bool assignLearnedSkills = false;         // a new skill goes to the first slot that nothing was put on

  Ref<UICharacterHotkeyAssigner> uiCharacterHotkeyAssigner;
  std::vector<UICharacterHotkeyPair> uiCharacterHotkeys;  // several slots may share an id
  Ref<UICharacterSkill> uiCharacterSkillPrefab;           // what the slots show
  Ref<UICharacterItem> uiCharacterItemPrefab;
  Ref<MobileMovementJoystick> hotkeyAimJoyStickPrefab;
  Ref<engine::Rectangle> hotkeyCancelArea;  // a stick let go here uses nothing; shown while one is dragged

  // ---- what is aimed now
  static UICharacterHotkey* UsingHotkey();  // none: nothing is
  static const AimPosition& HotkeyAimPosition();
  static void SetUsingHotkey(UICharacterHotkey* hotkey);  // ends the other one without using it; none: only that
  static void FinishHotkeyAimControls(bool isCancel);     // and uses it where it is aimed
  static bool IsAnyHotkeyJoyStickDragging();

  // Uses something as from a hotkey, for windows.
  static void SetupAndUseOtherHotkey(HotkeyType type, const std::string& relateId);

  void UpdateData();  // every slot, from the hotkeys of the character being played
  void RegisterHotkeyJoystick(IHotkeyJoystickEventHandler& hotkeyJoystick);
  UICharacterHotkeySelectionManager& CacheCharacterHotkeySelectionManager();

  void Awake() override;
  void Update() override;
  void OnDisable() override;
  void Hide() override;

 protected:
  void ShowPlayingCharacter(IPlayerCharacterData& character) override;
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;

 private:
  void AssignLearnedSkill(engine::ListOperation operation, int index);
  void PutOnFreeSlot(BasePlayerCharacterEntity& player, const CharacterSkillPtr& learned);
  void InitCaches();
  void UpdateHotkeyInputs();
  void UpdateHotkeyMobileInputs();

  bool isInitialised_ = false;
  std::set<int32_t> learnedSkills_;  // their data ids, when they were last told of
};

}  // namespace Kalvora
