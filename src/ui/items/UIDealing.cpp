#include "ui/items/UIDealing.h"

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "inventory/ItemStacks.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/character/UICharacter.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/items/UICharacterItem.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIDealingRequest, UIDealing> registered;

static constexpr double SECOND_CLICK = 0.5;  // seconds
static double Now() { return engine::App::Current().time.unscaledTime; }

static PlayerCharacterDealingComponent* OwnDealing() {
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  return player ? &player->Dealing() : nullptr;
}

// ---------------------------------------------------------------- the question

void UIDealingRequest::Describe(ClassBuilder<UIDealingRequest>& question) {
  question.Fields<&UIDealingRequest::uiAnotherCharacter>()
      .Methods<&UIDealingRequest::OnClickAccept, &UIDealingRequest::OnClickDecline>();
}
void UIDealingRequest::UpdateData() {
  acceptsFrom_ = Now() + SECOND_CLICK;  // one before that was meant for what lies behind it
  if (uiAnotherCharacter) uiAnotherCharacter->ShowAnother(Data().Get());
}
void UIDealingRequest::UpdateUI() {
  const bool isForgotten = Now() - acceptsFrom_ > GameInstance::Singleton()->dealingRequestDuration;
  if (!Data() || isForgotten) Hide();  // the other player has gone, or no longer waits for the answer
}
void UIDealingRequest::OnClickAccept() {
  if (Now() < acceptsFrom_) return;
  if (auto* dealing = OwnDealing()) dealing->CallServerAcceptDealingRequest();
  Hide();
}
void UIDealingRequest::OnClickDecline() {
  if (auto* dealing = OwnDealing()) dealing->CallServerDeclineDealingRequest();
  Hide();
}

// ---------------------------------------------------------------- the trade

void UIDealing::Describe(ClassBuilder<UIDealing>& window) {
  window
      .Fields<&UIDealing::formatKeyDealingGold, &UIDealing::formatKeyAnotherDealingGold,
              &UIDealing::uiDealingItemPrefab, &UIDealing::uiItemDialog, &UIDealing::uiTextDealingGold,
              &UIDealing::uiTextAnotherDealingGold, &UIDealing::uiDealingItemsContainer,
              &UIDealing::uiAnotherDealingItemsContainer, &UIDealing::uiAnotherCharacter,
              &UIDealing::onStateChangeToDealing, &UIDealing::onStateChangeToLock, &UIDealing::onStateChangeToConfirm,
              &UIDealing::onAnotherStateChangeToDealing, &UIDealing::onAnotherStateChangeToLock,
              &UIDealing::onAnotherStateChangeToConfirm, &UIDealing::onBothStateChangeToLock>()
      .Methods<&UIDealing::OnClickSetDealingGold, &UIDealing::OnClickLock, &UIDealing::OnClickConfirm,
               &UIDealing::OnClickCancel>();
}

template <class Listen>
void UIDealing::ForEachNotice(PlayerCharacterDealingComponent& dealing, Listen listen) {
  listen(dealing.onUpdateDealingState, &UIDealing::UpdateDealingState);
  listen(dealing.onUpdateDealingGold, &UIDealing::UpdateDealingGold);
  listen(dealing.onUpdateDealingItems, &UIDealing::UpdateDealingItems);
  listen(dealing.onUpdateAnotherDealingState, &UIDealing::UpdateAnotherDealingState);
  listen(dealing.onUpdateAnotherDealingGold, &UIDealing::UpdateAnotherDealingGold);
  listen(dealing.onUpdateAnotherDealingItems, &UIDealing::UpdateAnotherDealingItems);
}

void UIDealing::OnEnable() {
  Described::OnEnable();
  CacheItemSelectionManager().eventOnSelect.Add(this, &UIDealing::OnSelectCharacterItem);
  CacheItemSelectionManager().eventOnDeselect.Add(this, &UIDealing::OnDeselectCharacterItem);
  if (uiItemDialog) uiItemDialog->onHide.Add(this, &UIDealing::OnItemDialogHide);
  BeginAnew();
  followed_ = OwnDealing();
  if (followed_) ForEachNotice(*followed_, [this](auto& event, auto method) { event.Add(this, method); });
}
void UIDealing::OnDisable() {
  Described::OnDisable();
  if (uiItemDialog) uiItemDialog->onHide.Remove(this, &UIDealing::OnItemDialogHide);
  CacheItemSelectionManager().DeselectSelectedUI();
  if (followed_) ForEachNotice(*followed_, [this](auto& event, auto method) { event.Remove(this, method); });
  partner_ = nullptr;
}

// Also runs when the language changes, and the trade goes on then.
void UIDealing::UpdateData() {
  if (uiAnotherCharacter) uiAnotherCharacter->ShowAnother(Data().Get());
  if (partner_ != Data()) return BeginAnew();
  UpdateDealingGold(own_.gold);
  UpdateAnotherDealingGold(another_.gold);
}
// Cancels the trade when the partner has left: kept open, it would keep the player from everything else.
void UIDealing::UpdateUI() {
  if (!HasLeft(Data())) return;
  const PlayerCharacterDealingComponent* dealing = OwnDealing();
  if (dealing && dealing->IsDealing()) OnClickCancel();
  Hide();
}
// The player may still be asked how much to offer.
void UIDealing::OnHide() { UISceneGlobal::HideInputDialog(); }

void UIDealing::BeginAnew() {
  partner_ = Data();
  own_.state = another_.state = DealingState::None;
  UpdateDealingState(DealingState::Dealing);
  UpdateAnotherDealingState(DealingState::Dealing);
  UpdateDealingGold(0);
  UpdateAnotherDealingGold(0);
  UpdateDealingItems({});
  UpdateAnotherDealingItems({});
}

// ---------------------------------------------------------------- what each has agreed to

void UIDealing::UpdateDealingState(enum DealingState state) {
  if (std::exchange(own_.state, state) == state) return;
  if (state == DealingState::None) Hide();
  if (state == DealingState::Dealing) onStateChangeToDealing.Raise();
  if (state == DealingState::LockDealing) onStateChangeToLock.Raise();
  if (state == DealingState::ConfirmDealing) onStateChangeToConfirm.Raise();
  TellIfBothLocked();
}
void UIDealing::UpdateAnotherDealingState(enum DealingState state) {
  if (std::exchange(another_.state, state) == state) return;
  if (state == DealingState::Dealing) onAnotherStateChangeToDealing.Raise();
  if (state == DealingState::LockDealing) onAnotherStateChangeToLock.Raise();
  if (state == DealingState::ConfirmDealing) onAnotherStateChangeToConfirm.Raise();
  TellIfBothLocked();
}
void UIDealing::TellIfBothLocked() {
  if (own_.state != DealingState::LockDealing || another_.state != DealingState::LockDealing) return;
  agreesFrom_ = Now() + SECOND_CLICK;
  onBothStateChangeToLock.Raise();
}

// ---------------------------------------------------------------- what each offers

void UIDealing::UpdateDealingGold(int32_t gold) {
  own_.gold = gold;
  WriteText(uiTextDealingGold, formatKeyDealingGold, FormatNumber(gold, "N0"));
}
void UIDealing::UpdateAnotherDealingGold(int32_t gold) {
  another_.gold = gold;
  WriteText(uiTextAnotherDealingGold, formatKeyAnotherDealingGold, FormatNumber(gold, "N0"));
}

void UIDealing::UpdateDealingItems(const DealingCharacterItems& items) {
  ShowItems(own_, uiDealingItemsContainer, items);
}
void UIDealing::UpdateAnotherDealingItems(const DealingCharacterItems& items) {
  ShowItems(another_, uiAnotherDealingItemsContainer, items);
}

void UIDealing::ShowItems(Side& side, const Ref<GameObject>& container, const DealingCharacterItems& items) {
  UICharacterItemSelectionManager& selection = CacheItemSelectionManager();
  selection.DeselectSelectedUI();
  side.shown.clear();
  if (uiDealingItemPrefab && container)
    UIList::Cached(side.list, *this, uiDealingItemPrefab, container)
        .Generate<UICharacterItem>(items, [&](int, const DealingCharacterItem& offer, UICharacterItem& entry) {
          const CharacterItemPtr& item = offer.characterItem;
          if (IsEmptySlot(item)) return entry.Hide();
          entry.Setup({item, InventoryType::NonEquipItems}, PlayingCharacterEntity(), -1);
          entry.Show();
          side.shown.emplace_back(&entry);
        });
  selection.Clear();
  for (const Side* each : {&own_, &another_})
    for (const Ref<UICharacterItem>& entry : each->shown) selection.Add(entry);
}

UICharacterItemSelectionManager& UIDealing::CacheItemSelectionManager() {
  if (!selection_) selection_ = &gameObject->GetOrAddComponent<UICharacterItemSelectionManager>();
  selection_->selectionMode = UISelectionMode::SelectSingle;
  return *selection_;
}
void UIDealing::OnSelectCharacterItem(UICharacterItem& entry) {
  if (!uiItemDialog) return;
  uiItemDialog->selectionManager = &CacheItemSelectionManager();
  uiItemDialog->ShowSameAs(entry);
  uiItemDialog->Show();
}
void UIDealing::OnDeselectCharacterItem(UICharacterItem&) {
  if (!uiItemDialog) return;
  uiItemDialog->onHide.Remove(this, &UIDealing::OnItemDialogHide);  // or it would let go once more
  uiItemDialog->Hide();
  uiItemDialog->onHide.Add(this, &UIDealing::OnItemDialogHide);
}
void UIDealing::OnItemDialogHide() { CacheItemSelectionManager().DeselectSelectedUI(); }

// ---------------------------------------------------------------- buttons

void UIDealing::OnClickSetDealingGold() {
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!player) return;
  UISceneGlobal::ShowInputDialog(LanguageManager::GetText(UITextKeys::UI_OFFER_GOLD),
                                 LanguageManager::GetText(UITextKeys::UI_OFFER_GOLD_DESCRIPTION),
                                 {.onConfirmInteger = {this, &UIDealing::OnDealingGoldConfirmed},
                                  .minAmount = 0,
                                  .maxAmount = player->Gold(),
                                  .defaultAmount = own_.gold});
}
void UIDealing::OnDealingGoldConfirmed(int32_t amount) {
  if (auto* dealing = OwnDealing()) dealing->CallServerSetDealingGold(amount);
}
void UIDealing::OnClickLock() {
  if (auto* dealing = OwnDealing()) dealing->CallServerLockDealing();
}
// Ignores clicks just after both have locked: the partner may have withdrawn most of the offer right before that, and a
// double click to lock would already hit the button to confirm.
void UIDealing::OnClickConfirm() {
  if (Now() < agreesFrom_) return;
  if (auto* dealing = OwnDealing()) dealing->CallServerConfirmDealing();
}
void UIDealing::OnClickCancel() {
  if (auto* dealing = OwnDealing()) dealing->CallServerCancelDealing();
}

}  // namespace Kalvora
