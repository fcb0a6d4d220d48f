// The emblem of a guild, and how its leader chooses another one.
#pragma once

#include "engine/ui/Image.h"
#include "ui/framework/UIListWindow.h"

namespace Kalvora {

class GuildIcon;

// Never stays empty while the game has any: then it is the first.
class UIGuildIcon : public Described<UIGuildIcon, UISelectionEntry<GuildIcon*>> {
 public:
  static void Describe(ClassBuilder<UIGuildIcon>& entry);
  Ref<engine::Image> imageIcon;

  void SetDataByDataId(int32_t dataId);
  void OnEnable() override;

 protected:
  void UpdateData() override;
};

// Makes the emblem that is shown the guild's.
class UIGuildIconUpdater : public Described<UIGuildIconUpdater, Component> {
 public:
  static void Describe(ClassBuilder<UIGuildIconUpdater>& updater);
  Ref<UIGuildIcon> uiGuildIcon;

  void UpdateData();
  void UpdateData(const GuildIcon* icon);
};

class UIGuildIconEditingSelectionManager
    : public Described<UIGuildIconEditingSelectionManager, UISelectionManagerOf<UIGuildIcon>> {};

// All emblems that a guild can have, one of them selected.
class UIGuildIconEditing
    : public Described<UIGuildIconEditing, UIListWindow<UIGuildIcon, UIGuildIconEditingSelectionManager>> {
 public:
  static void Describe(ClassBuilder<UIGuildIconEditing>& picker);
  std::vector<Ref<UIGuildIcon>> selectedIcons;  // show the selected one too
  bool setSelectedIconByOptions = false;        // begins with the guild's own
  bool updateSelectedIconsOnSelectIcon = false;
  bool updateGuildOptionsOnSelectIcon = false;  // when the player selects it: opening the picker changes no guild

  class UIGuildIconUpdater& GuildIconUpdater();

  virtual void UpdateData(int32_t selectedId);
  void UpdateData();  // with what is selected
  virtual void UpdateSelectedIcons();
  virtual void UpdateGuildOptions();

  void OnEnable() override;
  void OnDisable() override {}  // the selection stays

 protected:
  void OnSelect(UIGuildIcon& entry) override;

 private:
  GuildIcon* SelectedIcon();
  bool isFilling_ = false;
};

}  // namespace Kalvora
