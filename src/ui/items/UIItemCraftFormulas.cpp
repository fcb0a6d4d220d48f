#include "ui/items/UIItemCraftFormulas.h"

#include "character/CharacterDataExtension.h"
#include "core/GameInstance.h"
#include "engine/base/Text.h"
#include "engine/ui/ScrollView.h"
#include "gamedata/BaseItem.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "ui/items/ListFilters.h"
#include "ui/items/UICraftingQueueItems.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIItemCraftFormula, UIItemCraftFormulaSelectionManager, UIItemCraftFormulas> registered;

int16_t ReadAmount(const Ref<InputFieldWrapper>& inputAmount) {
  return inputAmount ? engine::ParseNumber<int16_t>(engine::Trim(inputAmount->GetText())).value_or(1) : int16_t{1};
}

// ---------------------------------------------------------------- one formula

void UIItemCraftFormula::Describe(ClassBuilder<UIItemCraftFormula>& entry) {
  using Self = UIItemCraftFormula;
  entry
      .Fields<&Self::formatKeyCraftDuration, &Self::uiTextDuration, &Self::uiItemCraft, &Self::inputAmount,
              &Self::buttonAppend, &Self::uiTextRefusal>()
      .Methods<&Self::OnClickAppend>();
}

void UIItemCraftFormula::ShowSameAs(const UISelectionEntry<ItemCraftFormula*>& other) {
  craftFormulaManager = static_cast<const UIItemCraftFormula&>(other).craftFormulaManager;
  if (inputAmount && other.Data() != Data()) inputAmount->SetText("");  // so many of another one were meant
  SetData(other.Data());
}

void UIItemCraftFormula::UpdateData() {
  const ItemCraftFormula* formula = Data();
  WriteText(uiTextDuration, formatKeyCraftDuration, FormatNumber(formula ? formula->craftDuration : 0, "N0"));
  if (!uiItemCraft) return;
  if (formula) uiItemCraft->Setup(CrafterType::Character, nullptr, formula->itemCraft);
  uiItemCraft->SetVisible(formula != nullptr);
}

void UIItemCraftFormula::Update() {
  BaseUISelectionEntry::Update();
  if (!buttonAppend) return;
  ICraftingQueueSource* source = craftFormulaManager ? craftFormulaManager->Source() : nullptr;
  const bool isFull = source && source->QueueItems().Count() >= source->MaxQueueSize();
  buttonAppend->SetInteractable(source && !isFull);
  WriteTextOrHide(uiTextRefusal, isFull ? LanguageManager::GetText("UI_LABEL_NO_MORE_ORDERS") : "");
}

void UIItemCraftFormula::OnClickAppend() {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  const ICraftingQueueSource* source = craftFormulaManager ? craftFormulaManager->Source() : nullptr;
  const int16_t amount = ReadAmount(inputAmount);
  if (!player || !source || !Data() || amount <= 0) return;
  player->wishes.Add([player, sourceId = source->ObjectId(), formulaId = Data()->DataId(), amount] {
    UICraftingQueueItems::MindDistance(player->CallServerAppendCraftingQueueItem(sourceId, formulaId, amount));
  });
}

// ---------------------------------------------------------------- the list

void UIItemCraftFormulas::Describe(ClassBuilder<UIItemCraftFormulas>& list) {
  list.Fields<&UIItemCraftFormulas::filterCategories, &UIItemCraftFormulas::kinds>()
      .Methods<&UIItemCraftFormulas::ShowOnly>();
}

ICraftingQueueSource* UIItemCraftFormulas::Source() const {
  return craftingQueueManager ? craftingQueueManager->Source() : nullptr;
}

void UIItemCraftFormulas::OnEnable() {
  UIListWindow::OnEnable();
  UpdateData();
}

void UIItemCraftFormulas::UpdateData() {
  const ICraftingQueueSource* source = Source();
  const int32_t sourceId = source ? source->SourceId() : 0;
  loadedList_.clear();
  for (const auto& [dataId, formula] : GameInstance::ItemCraftFormulas())
    if (formula && formula->sourceIds.contains(sourceId)) loadedList_.push_back(formula);
  CacheList().maxEntries = loadedList_.size();
  ShowFromTheTop();
}

static bool IsWantedByQuest(const BaseItem* item, const IPlayerCharacterData& player) {
  return item && std::ranges::any_of(player.Quests(), [&](const CharacterQuestPtr& record) {
           const Quest* quest = record->isComplete ? nullptr : record->GetQuest();
           return quest && std::ranges::any_of(quest->tasks, [&](const QuestTask& task) {
                    return task.taskType == QuestTaskType::CollectItem && task.itemAmount.item == item &&
                           CharacterDataExtension::CountNonEquipItems(player, item->DataId()) < task.itemAmount.amount;
                  });
         });
}

enum class Offer : uint8_t { Wanted, Ready, Other };
static Offer OfferOf(const ItemCraftFormula& formula) {
  const IPlayerCharacterData* player = PlayingCharacter();
  if (!player) return Offer::Other;
  if (IsWantedByQuest(formula.itemCraft.craftingItem, *player)) return Offer::Wanted;
  UITextKeys refusal{};
  return formula.itemCraft.CanCraft(*player, refusal) ? Offer::Ready : Offer::Other;
}

// Sorts recipes that can be made now to the front. The order stays while the window is open.
void UIItemCraftFormulas::ShowFromTheTop() {
  std::map<Offer, std::vector<ItemCraftFormula*>> offers;
  for (ItemCraftFormula* formula : loadedList_) offers[OfferOf(*formula)].push_back(formula);
  loadedList_.clear();
  for (const auto& [offer, formulas] : offers) std::ranges::copy(formulas, std::back_inserter(loadedList_));
  GenerateList();
  if (auto* view = gameObject->GetComponentInChildren<engine::ScrollView>(true)) view->SetVerticalPosition(1);
}

bool UIItemCraftFormulas::IsListed(const ItemCraftFormula& formula) const {
  const BaseItem* item = formula.itemCraft.craftingItem;
  return item && (!OffersSeveralKinds() || Allows(shownTypes_, item->ItemType())) &&
         (AllowsCategoryOf(formula, filterCategories) || AllowsCategoryOf(*item, filterCategories));
}

// A furnace only melts ore: there is nothing to choose from.
bool UIItemCraftFormulas::OffersSeveralKinds() const {
  const auto kind = [](const ItemCraftFormula* formula) {
    const BaseItem* item = formula->itemCraft.craftingItem;
    return item ? item->ItemType() : ItemType::Junk;
  };
  return std::ranges::adjacent_find(loadedList_, std::ranges::not_equal_to(), kind) != loadedList_.end();
}

void UIItemCraftFormulas::ShowOnly(const std::vector<ItemType>& types) {
  if (shownTypes_ == types) return;
  shownTypes_ = types;
  ShowFromTheTop();
}

void UIItemCraftFormulas::GenerateList() {
  ShowWhen(OffersSeveralKinds(), kinds);
  UIListWindow::GenerateList(loadedList_, [this](int, ItemCraftFormula* formula, UIItemCraftFormula& entry) {
    if (!IsListed(*formula)) return false;
    entry.craftFormulaManager = this;
    entry.SetData(formula);
    return true;
  });
}

}  // namespace Kalvora
