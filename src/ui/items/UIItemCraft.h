// One recipe: what it makes, what it takes, and what the player has of that. At a workbench it can be made at once;
// elsewhere it is only shown, and the window around it has its own button.
//
//   uiCraftItem->Setup(CrafterType::Character, nullptr, skill.ItemCraft());
#pragma once

#include "engine/ui/Button.h"
#include "entities/BaseGameEntity.h"
#include "gamedata/ItemCraft.h"
#include "ui/character/FollowsPlayingCharacter.h"
#include "ui/framework/UISelectionManager.h"
#include "ui/items/RequiredGoldWidgets.h"

namespace Kalvora {

class UICharacterItem;
class UIItemAmounts;

enum class CrafterType : uint8_t { Character, Npc, Workbench };

class UIItemCraft : public Described<UIItemCraft, FollowsPlayingCharacter<UISelectionEntry<ItemCraft>>>,
                    public RequiredGoldWidgets {
 public:
  static void Describe(ClassBuilder<UIItemCraft>& recipe);
  Ref<UICharacterItem> uiCraftingItem;
  Ref<UIItemAmounts> uiRequireItemAmounts;
  Ref<TextWrapper> uiTextOwnedAmount;  // how many the player carries of what it makes
  Ref<TextWrapper> uiTextRefusal;      // why it can't be made now
  std::vector<Ref<GameObject>> canCraftObjects, cannotCraftObjects;
  Ref<engine::Button> buttonCraft;

  void Setup(enum CrafterType crafterType, BaseGameEntity* targetEntity, struct ItemCraft data);
  void ShowSameAs(const UISelectionEntry<struct ItemCraft>& other) override;

  enum CrafterType CrafterType() const { return crafterType_; }
  BaseGameEntity* TargetEntity() const { return targetEntity_; }  // the workbench; none elsewhere
  const struct ItemCraft& ItemCraft() const { return Data(); }
  BaseItem* CraftingItem() const { return Data().craftingItem; }  // none: it makes nothing
  int16_t Amount() const { return Data().Amount(); }

  void OnClickCraft();

 protected:
  void UpdateData() override;
  void ShowPlayingCharacter(IPlayerCharacterData& character) override;
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;

 private:
  void ShowRequirements();

  enum CrafterType crafterType_ = CrafterType::Character;
  Ref<BaseGameEntity> targetEntity_;
};

class UIItemCraftSelectionManager : public Described<UIItemCraftSelectionManager, UISelectionManagerOf<UIItemCraft>> {};

}  // namespace Kalvora
