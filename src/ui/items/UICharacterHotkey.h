// One slot of the hotkey bar. It shows the skill or the item that its record of the character's hotkeys names, and uses
// it: by a click, by its key, or by the stick that lies on it on phones. What has to be aimed is aimed first; the bar's
// class keeps what is aimed now, for there is only one of it.
#pragma once

#include "character/CharacterRecords.h"
#include "engine/input/KeyCode.h"
#include "gamedata/AimPosition.h"
#include "ui/framework/UISelectionEntry.h"
#include "ui/framework/UISelectionManager.h"

namespace Kalvora {

class ICustomAimController;
class IUsableItem;
class UICharacterHotkeyAssigner;
class UICharacterHotkeys;
class UICharacterItem;
class UICharacterSkill;
enum class InventoryType : uint8_t;

class UICharacterHotkey : public Described<UICharacterHotkey, UISelectionEntry<CharacterHotkeyPtr>> {
 public:
  static void Describe(ClassBuilder<UICharacterHotkey>& slot);
  Ref<UICharacterHotkeyAssigner> uiCharacterHotkeyAssigner;  // not set: the bar's
  Ref<UICharacterSkill> uiCharacterSkill;                    // not set: these are made from the bar's templates
  Ref<UICharacterItem> uiCharacterItem;
  std::vector<Ref<GameObject>> placeHolders;  // shown while there is nothing that could be used
  engine::KeyCode key{};
  bool autoAssignItem = false;  // while it is empty, it takes the first fitting item that is picked up

  class UICharacterHotkeys* UICharacterHotkeys() const { return bar_; }  // none for the hidden slot
  std::string HotkeyId() const { return Data() ? Data()->hotkeyId : std::string(); }
  int32_t IndexOfData() const { return indexOfData_; }  // in the character's hotkeys; -1: there is no record yet
  void Setup(class UICharacterHotkeys& bar, const Ref<UICharacterHotkeyAssigner>& assigner, CharacterHotkeyPtr data,
             int32_t indexOfData);

  // ---- what its record stands for, on the character being played
  struct AssignedSkill {
    BaseSkill* skill = nullptr;  // none: it isn't one, or the character doesn't have it
    int16_t level = 0;           // with all that class and equipment lend
    explicit operator bool() const { return skill != nullptr; }
  };
  struct AssignedItem {
    CharacterItemPtr characterItem;  // the first stack, or that very piece
    InventoryType inventoryType{};
    int32_t itemIndex = -1;  // -1 in a hand too
    explicit operator bool() const { return characterItem != nullptr; }
  };
  AssignedSkill GetAssignedSkill() const;
  AssignedItem GetAssignedItem() const;
  bool IsAssigned();  // and it shows it

  // ---- what may be put on it, by the bar's filters
  bool CanAssignCharacterSkill(const CharacterSkillPtr& characterSkill) const;
  bool CanAssignCharacterItem(const CharacterItemPtr& characterItem) const;

  // ---- what the player does
  void OnClickUse();
  void OnClickAssign();  // opens the window that lists what could be put here

  // ---- aiming, by the bar. What began the aim hears of its end, whatever the slot shows by then.
  bool HasCustomAimControls() const;
  bool IsChanneledAbility() const;  // works as long as it is held
  void StartAimControls();
  AimPosition UpdateAimControls(const Vector2& axes) const;
  void FinishAimControls(bool isCancel, const AimPosition& aimPosition);  // uses it, unless it is cancelled
  void Use(const AimPosition& aimPosition);

  void OnEnable() override;
  void Update() override;
  void OnDisable() override;

 protected:
  void UpdateData() override;
  void UpdateUI() override;

 private:
  void ShowSkill(const AssignedSkill& assigned);
  void ShowItem(const AssignedItem& assigned);
  ICustomAimController* AimController() const;  // the skill or the item; none for what can't be aimed
  void EndAimOfOther();                         // it shows something else than what is aimed
  void AssignPickedUpItem();

  Ref<class UICharacterHotkeys> bar_;
  int32_t indexOfData_ = -1;
  BaseSkill* usingSkill_ = nullptr;
  int16_t usingSkillLevel_ = 0;
  IUsableItem* usingItem_ = nullptr;
  bool channeledActionStarted_ = false;
  ICustomAimController* aimed_ = nullptr;  // what began the aim, and the record that it was
  CharacterHotkey aimedRecord_;
  Ref<BasePlayerCharacterEntity> followed_;  // the character with the bag that it listens to
};

class UICharacterHotkeySelectionManager
    : public Described<UICharacterHotkeySelectionManager, UISelectionManagerOf<UICharacterHotkey>> {};

}  // namespace Kalvora
