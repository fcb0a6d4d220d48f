#include "ui/items/UIItemCraft.h"

#include "character/CharacterDataExtension.h"
#include "character/CharacterItem.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "ui/character/UIAmountLists.h"
#include "ui/items/UICharacterItem.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIItemCraft, UIItemCraftSelectionManager> registered;

void UIItemCraft::Describe(ClassBuilder<UIItemCraft>& recipe) {
  using Self = UIItemCraft;
  DescribeRequiredGold(recipe);
  recipe
      .Fields<&Self::uiCraftingItem, &Self::uiRequireItemAmounts, &Self::uiTextOwnedAmount, &Self::uiTextRefusal,
              &Self::canCraftObjects, &Self::cannotCraftObjects, &Self::buttonCraft>()
      .Methods<&Self::OnClickCraft>();
}

void UIItemCraft::Setup(enum CrafterType crafterType, BaseGameEntity* targetEntity, struct ItemCraft data) {
  crafterType_ = crafterType;
  targetEntity_ = targetEntity;
  SetData(std::move(data));
}
void UIItemCraft::ShowSameAs(const UISelectionEntry<struct ItemCraft>& other) {
  const auto& recipe = static_cast<const UIItemCraft&>(other);
  Setup(recipe.crafterType_, recipe.targetEntity_, recipe.Data());
}

void UIItemCraft::UpdateData() {
  if (uiCraftingItem) {
    if (CraftingItem()) uiCraftingItem->SetData({SampleOf(*CraftingItem(), 1, Amount()), InventoryType::Unknow});
    uiCraftingItem->SetVisible(CraftingItem() != nullptr);
  }
  ShowRequirements();
}

// What the player has changes while the window is open.
void UIItemCraft::ShowPlayingCharacter(IPlayerCharacterData& /*character*/) { ShowRequirements(); }
void UIItemCraft::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onNonEquipItemsOperation, entity.onGoldChange);
}

void UIItemCraft::ShowRequirements() {
  const BaseItem* item = CraftingItem();
  if (uiRequireItemAmounts) {
    uiRequireItemAmounts->displayType = UIItemAmounts::DisplayType::Requirement;
    if (item) uiRequireItemAmounts->SetData(Data().CraftRequirements());
    uiRequireItemAmounts->SetVisible(item != nullptr);
  }
  ShowRequiredGold(item ? std::optional<int64_t>(Data().requireGold) : std::nullopt);

  const IPlayerCharacterData* player = PlayingCharacter();
  const int32_t owned = player && item ? CharacterDataExtension::CountNonEquipItems(*player, item->DataId()) : 0;
  WriteText(uiTextOwnedAmount,
            engine::Format(LanguageManager::GetText("UI_LABEL_YOU_HAVE"), FormatNumber(owned, "N0")));

  UITextKeys refusal = UITextKeys::NONE;
  const bool canCraft = player && item && Data().CanCraft(*player, refusal);
  WriteTextOrHide(uiTextRefusal, refusal == UITextKeys::NONE ? "" : LanguageManager::GetText(refusal));
  ShowWhen(canCraft, canCraftObjects);
  ShowWhen(!canCraft, cannotCraftObjects);
  if (buttonCraft) buttonCraft->SetInteractable(canCraft && targetEntity_);
  ShowWhen(crafterType_ == CrafterType::Workbench, buttonCraft);
}

void UIItemCraft::OnClickCraft() {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!player || !CraftingItem() || crafterType_ != CrafterType::Workbench || !targetEntity_) return;
  player->wishes.Add([player, benchId = targetEntity_->ObjectId(), itemId = CraftingItem()->DataId()] {
    player->Building().CallServerCraftItemByWorkbench(benchId, itemId);
  });
}

}  // namespace Kalvora
