// The recipes of one crafter: of a workbench, or those that the player has learned by skills.
#pragma once

#include "ui/framework/UIListWindow.h"
#include "ui/framework/localisation/LanguageWatch.h"
#include "ui/items/UIItemCraft.h"

namespace Kalvora {

class UIItemCrafts : public Described<UIItemCrafts, UIListWindow<UIItemCraft, UIItemCraftSelectionManager>> {
 public:
  static void Describe(ClassBuilder<UIItemCrafts>& list);
  Ref<TextWrapper> uiTextCrafter;  // what the workbench is called

  using UIBase::Show;
  void Show(enum CrafterType crafterType, BaseGameEntity* targetEntity);
  virtual void UpdateData(const std::vector<ItemCraft>& itemCrafts);

  enum CrafterType CrafterType() const { return crafterType_; }
  BaseGameEntity* TargetEntity() const { return targetEntity_; }

  void Update() override;

 private:
  void ShowCrafter();

  enum CrafterType crafterType_ = CrafterType::Character;
  Ref<BaseGameEntity> targetEntity_;
  LanguageWatch language_;
};

}  // namespace Kalvora
