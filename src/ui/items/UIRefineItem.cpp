#include "ui/items/UIRefineItem.h"

#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemRefine.h"
#include "inventory/ItemStacks.h"
#include "net/messages/InventoryMessages.h"
#include "ui/character/UIAmountLists.h"
#include "ui/items/UICharacterItem.h"

namespace Kalvora {

static const engine::Register<UIRefineItem> registered;

void UIRefineItem::Describe(ClassBuilder<UIRefineItem>& dialog) {
  using Self = UIRefineItem;
  DescribeRequiredGold(dialog);
  dialog
      .Fields<&Self::formatKeySuccessRate, &Self::formatKeyRefiningLevel, &Self::uiRefiningItem, &Self::uiRefinedItem,
              &Self::uiRequireItemAmounts, &Self::uiTextSuccessRate, &Self::uiTextRefiningLevel, &Self::uiTextRisk,
              &Self::buttonRefine>()
      .Methods<&Self::OnClickRefine>();
}

void UIRefineItem::Awake() {
  if (!uiCharacterItem) uiCharacterItem = uiRefiningItem;
  UIBaseOwningCharacterItem::Awake();
}

const ItemRefineLevel* UIRefineItem::FindNextLevel() {
  canRefine_ = reachedMaxLevel_ = false;
  const IPlayerCharacterData* player = PlayingCharacter();
  const CharacterItemPtr item = CharacterItem();
  const BaseItem* data = item ? item->GetItem() : nullptr;
  if (!player || !data) return Refuse(UITextKeys::NONE), nullptr;
  using enum UITextKeys;
  UITextKeys refusal = NONE;
  canRefine_ = data->CanRefine(*player, Level(), refusal);
  reachedMaxLevel_ = refusal == UI_ERROR_REFINE_ITEM_REACHED_MAX_LEVEL;
  Refuse(canRefine_ ? NONE : refusal);
  const bool isThereOne = canRefine_ || refusal == UI_ERROR_NOT_ENOUGH_GOLD || refusal == UI_ERROR_NOT_ENOUGH_ITEMS;
  return isThereOne ? &data->itemRefine->levels[static_cast<size_t>(Level() - 1)] : nullptr;
}

void UIRefineItem::OnUpdateCharacterItems() {
  const ItemRefineLevel* next = FindNextLevel();
  if (uiRequireItemAmounts) {
    const ItemMap materials = next ? next->RequireItems() : ItemMap();
    uiRequireItemAmounts->displayType = UIItemAmounts::DisplayType::Requirement;
    uiRequireItemAmounts->SetData(materials);
    uiRequireItemAmounts->SetVisible(!materials.Empty());
  }
  ShowRequiredGold(next ? std::optional<int64_t>(next->requireGold) : std::nullopt);
  WriteText(uiTextSuccessRate, formatKeySuccessRate, FormatNumber(next ? next->successRate * 100 : 0, "N2"));
  WriteText(uiTextRefiningLevel, formatKeyRefiningLevel, FormatNumber(next ? Level() : Level() - 1, "N0"));
  ShowRefined(next);
  ShowRisk(next);
}

void UIRefineItem::ShowRefined(const ItemRefineLevel* next) {
  if (!uiRefinedItem) return;
  if (next) {
    const CharacterItemPtr refined = CharacterItem()->Clone();
    ++refined->level;
    uiRefinedItem->Setup({refined, InventoryType::Unknow}, PlayingCharacter(), -1);
  }
  uiRefinedItem->SetVisible(next != nullptr);
}

void UIRefineItem::ShowRisk(const ItemRefineLevel* next) {
  std::string risk;
  if (next && next->successRate < 1) {
    const int32_t left = std::max(1, Level() - next->refineFailDecreaseLevels);
    if (next->refineFailDestroyItem) risk = LanguageManager::GetText("UI_LABEL_FAILING_BREAKS_IT");
    else if (left < Level()) risk = engine::Format(LanguageManager::GetText("UI_LABEL_FAILING_LEAVES"), left - 1);
    else risk = LanguageManager::GetText("UI_LABEL_FAILING_COSTS_THE_PRICE");
  }
  WriteTextOrHide(uiTextRisk, risk);
}

void UIRefineItem::ShowButtons() {
  if (buttonRefine) buttonRefine->SetInteractable(canRefine_ && EquipmentItem() && !IsBusy());
}

void UIRefineItem::OnClickRefine() {
  if (Amount() > 0)
    Ask(GameInstance::ClientInventoryHandlers()->RequestRefineItem,
        RequestRefineItemMessage{InventoryType(), static_cast<int16_t>(IndexOfData())});
}

}  // namespace Kalvora
