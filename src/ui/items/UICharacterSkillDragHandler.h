// Lets the player drag a skill from its list, or from a hotkey, onto a hotkey.
#pragma once

#include "ui/framework/UIDragHandler.h"

namespace Kalvora {

class UICharacterHotkey;
class UICharacterSkill;

class UICharacterSkillDragHandler : public Described<UICharacterSkillDragHandler, UIDragHandler> {
 public:
  enum class SourceLocation : int32_t { Skills, Hotkey };
  static void Describe(ClassBuilder<UICharacterSkillDragHandler>& handler);

  bool requireDropArea = false;  // a drag that no target took does nothing
  SourceLocation sourceLocation = SourceLocation::Skills;
  Ref<UICharacterSkill> uiCharacterSkill;    // what is dragged ...
  Ref<UICharacterHotkey> uiCharacterHotkey;  // ... or the hotkey that shows it

  void SetupForSkills(const Ref<UICharacterSkill>& ui);
  void SetupForHotkey(const Ref<UICharacterHotkey>& ui);

  UICharacterSkill* CacheUI();  // the entry on its own object
  bool CanDrag() override;
  void Start() override;

 protected:
  void OnNotDropped(const engine::PointerEvent& event) override;

 private:
  Ref<UICharacterSkill> cacheUI_;
};

}  // namespace Kalvora
