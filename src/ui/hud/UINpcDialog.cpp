#include "ui/hud/UINpcDialog.h"

#include "core/GenericUtils.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Modal.h"
#include "engine/ui/ScrollView.h"
#include "engine/view/Camera.h"
#include "gamedata/NpcDialog.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/framework/UIList.h"
#include "ui/hud/UINpcDialogMenu.h"
#include "ui/hud/UINpcSellItem.h"
#include "ui/items/UICharacterQuest.h"
#include "ui/items/UIItemCraft.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UINpcDialog> registered;

void UINpcDialog::Describe(ClassBuilder<UINpcDialog>& window) {
  DescribeGameData(window);
  window
      .Fields<&UINpcDialog::uiMenuPrefab, &UINpcDialog::uiMenuContainer, &UINpcDialog::uiMenuRoot,
              &UINpcDialog::uiSellItemDialog, &UINpcDialog::uiSellItemPrefab, &UINpcDialog::uiSellItemContainer,
              &UINpcDialog::uiSellItemRoot, &UINpcDialog::uiCharacterQuest, &UINpcDialog::uiCraftItem,
              &UINpcDialog::keepsSpeakerInSight, &UINpcDialog::uiSellItemPlace, &UINpcDialog::uiComparisonPlace,
              &UINpcDialog::uiBag>()
      .Fields<&UINpcDialog::onSwitchToNormalDialog, &UINpcDialog::onSwitchToQuestDialog,
              &UINpcDialog::onSwitchToSellItemDialog, &UINpcDialog::onSwitchToCraftItemDialog,
              &UINpcDialog::onSwitchToSaveRespawnPointDialog, &UINpcDialog::onSwitchToWarpDialog,
              &UINpcDialog::onSwitchToRefineItemDialog, &UINpcDialog::onSwitchToDismantleItemDialog,
              &UINpcDialog::onSwitchToPlayerStorageDialog, &UINpcDialog::onSwitchToGuildStorageDialog,
              &UINpcDialog::onSwitchToRepairItemDialog>()
      .Methods<&UINpcDialog::OnClickClose, &UINpcDialog::StandAside>();
#define MESSAGE(name, text) window.Fields<&UINpcDialog::message##name, &UINpcDialog::message##name##Titles>();
#include "ui/hud/NpcDialogMessages.def"
}

// ---------------------------------------------------------------- what is said

// The dialog's title, else that of the NPC the player talks to: dialogs that several NPCs share have none.
static const NpcEntity* Speaker() {
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  return player ? player->NpcAction().person.Get() : nullptr;
}
static std::string NameOfSpeaker(const BaseNpcDialog* dialog) {
  if (!dialog) return LanguageManager::GetUnknowTitle();
  const NpcEntity* person = Speaker();
  std::string title = dialog->Title();
  return title.empty() && person ? person->Title() : title;
}

void UINpcDialog::UpdateData() {
  if (lastData_) lastData_->UnrenderUI(*this);
  BaseNpcDialog* dialog = Data();
  WriteText(uiTextTitle, formatKeyTitle, Marked{NameOfSpeaker(dialog)});
  WriteText(uiTextDescription, formatKeyDescription,
            Marked{dialog ? dialog->Description() : LanguageManager::GetUnknowDescription()});
  ShowIcon(imageIcon, dialog ? dialog->icon : nullptr);
  answeredUntil_ = 0;
  if (dialog) dialog->RenderUI(*this);
  lastData_ = dialog;
  StandAside();
}

// Holds it outside of its parent's left or right edge.
static void Hang(engine::Rectangle& part, const char* edge, float away, float up = 0) {
  part.SetAnchor(*engine::Anchor::Named(edge), {.left = -away, .right = -away, .bottom = up});
}

void UINpcDialog::StandAside() {
  constexpr float FACE = 1.6f;  // metres up
  constexpr float NAME = 75;    // half of a long one over it, in units of the screen
  constexpr float GAP = 8;
  auto* window = gameObject->GetComponent<engine::Rectangle>();
  const engine::Camera* camera = engine::Camera::Main();
  const NpcEntity* person = Speaker();
  if (!keepsSpeakerInSight || !Data() || !window || !camera || !person) return;
  if (!margins_) margins_ = window->margins;
  const Vector3 face = camera->WorldToScreenPoint(person->transform->Position() + Vector3::Up() * FACE);
  const float at = face.x / transform->LossyScale().x, screen = window->Parent()->Size().x;
  const float end = margins_->left + window->size.x;
  const bool isSeen = face.z > 0 && at > 0 && at < screen;
  const bool isShop = Data()->IsShop(), isFree = !uiBag || !uiBag->IsVisible();
  const bool isAtRight = isSeen && at < end + NAME && (!isShop || (uiSellItemPlace && isFree));
  if (isAtRight) window->SetAnchor(*engine::Anchor::Named("right"), {.right = margins_->left});
  else window->SetAnchor(*engine::Anchor::Named("left"), *margins_);
  if (!isShop || !uiSellItemPlace) return;

  const float beside = GAP + uiSellItemPlace->size.x;
  const bool isAcross = isSeen && isFree && (isAtRight ? screen - at : at) < end + beside + NAME;
  Hang(*uiSellItemPlace, isAtRight ? "top-left" : "top-right", isAcross ? screen - margins_->left - end : beside);
  if (!uiComparisonPlace) return;
  constexpr float BELOW_FACES = 100;  // so far above the lower end of the ware's facts it begins
  const bool isLeft = isAtRight != isAcross;
  Hang(*uiComparisonPlace, isLeft ? "bottom-left" : "bottom-right", GAP + uiComparisonPlace->size.x, BELOW_FACES);
  uiComparisonPlace->SetPivot({isLeft ? 0.0f : 1.0f, 1});
}

void UINpcDialog::ShowMenus(std::vector<UINpcDialogMenuAction> menus) {
  ShowWhen(!menus.empty(), uiMenuRoot);
  if (auto* answers = uiMenuRoot ? uiMenuRoot->GetComponent<engine::ScrollView>() : nullptr)
    answers->SetVerticalPosition(1);
  const auto* dialog = engine::Cast<NpcDialog>(Data());
  if (dialog && dialog->type == NpcDialogType::Quest && menus.size() == 1)  // the first answer is the likely one
    menus.insert(
        menus.front().isWithoutKey ? menus.begin() : menus.end(),
        {.title = LanguageManager::GetText("UI_LABEL_BACK", "Back"), .menuIndex = UINpcDialogMenuAction::BACK});
  if (!uiMenuPrefab) return;
  int key = 0;
  UIList::Cached(menuList_, *this, uiMenuPrefab, uiMenuContainer)
      .Generate<UINpcDialogMenu>(menus, [&](int, const UINpcDialogMenuAction& menu, UINpcDialogMenu& button) {
        button.uiNpcDialog = this;
        button.SetKey(menu.isWithoutKey || key == 9 ? 0 : ++key);
        button.SetData(menu);
        button.Show();
      });
}

// ---------------------------------------------------------------- answers

// Ignores a second click that comes before the server's next text: it would answer what the player hasn't read yet.
void UINpcDialog::Answer(int32_t menuIndex) {
  const double now = engine::App::Current().time.unscaledTime;
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!player || now < answeredUntil_) return;
  if (menuIndex == UINpcDialogMenuAction::BACK) return OnClickBack();
  if (player->NpcAction().CallServerSelectNpcDialogMenu(static_cast<uint8_t>(menuIndex))) answeredUntil_ = now + 1;
}

void UINpcDialog::OnClickBack() {
  if (const NpcEntity* person = Speaker())
    PlayingCharacterEntity()->NpcAction().CallServerNpcActivate(person->ObjectId());
  else OnClickClose();
}
void UINpcDialog::OnClickClose() {
  Hide();
  if (const BasePlayerCharacterEntity* player = PlayingCharacterEntity()) player->NpcAction().CallServerHideNpcDialog();
}

void UINpcDialog::Update() {
  UISelectionEntry::Update();
  AnswerByKeys();
}
void UINpcDialog::AnswerByKeys() {
  if (!uiMenuContainer || GenericUtils::IsFocusInputField() || engine::Modal::Front()) return;
  for (UINpcDialogMenu* button : uiMenuContainer->GetComponentsInChildren<UINpcDialogMenu>())
    if (button->Key() > 0 && engine::Input::Current().IsPressed(static_cast<engine::KeyCode>(
                                 static_cast<int>(engine::KeyCode::Alpha1) + button->Key() - 1)))
      return button->OnClickMenu();
}

// ---------------------------------------------------------------- the shop

UINpcSellItemSelectionManager& UINpcDialog::CacheSellItemSelectionManager() {
  if (!sellItemSelectionManager_)
    sellItemSelectionManager_ = &gameObject->GetOrAddComponent<UINpcSellItemSelectionManager>();
  sellItemSelectionManager_->selectionMode = UISelectionMode::SelectSingle;
  return *sellItemSelectionManager_;
}

void UINpcDialog::ShowSellItems(const std::vector<NpcSellItem>& sellItems) {
  ShowWhen(true, uiSellItemRoot);
  if (auto* wares = uiSellItemRoot ? uiSellItemRoot->GetComponentInChildren<engine::ScrollView>() : nullptr)
    wares->SetVerticalPosition(1);  // the last shop may have been left at its end
  UINpcSellItemSelectionManager& manager = CacheSellItemSelectionManager();
  manager.DeselectSelectedUI();
  manager.Clear();
  if (!uiSellItemPrefab) return;
  UIList::Cached(sellItemList_, *this, uiSellItemPrefab, uiSellItemContainer)
      .Generate<UINpcSellItem>(sellItems, [&](int index, const NpcSellItem& item, UINpcSellItem& entry) {
        entry.Setup(item, index);
        entry.Show();
        manager.Add(&entry);
      });
}

void UINpcDialog::OnEnable() {
  UISelectionEntry::OnEnable();
  CacheSellItemSelectionManager().eventOnSelected.Add(this, &UINpcDialog::OnSelectSellItem);
  CacheSellItemSelectionManager().eventOnDeselected.Add(this, &UINpcDialog::OnDeselectSellItem);
  if (uiSellItemDialog) uiSellItemDialog->onHide.Add(this, &UINpcDialog::OnSellItemDialogHide);
}
void UINpcDialog::OnDisable() {
  UISelectionEntry::OnDisable();
  if (uiSellItemDialog) uiSellItemDialog->onHide.Remove(this, &UINpcDialog::OnSellItemDialogHide);
  CacheSellItemSelectionManager().DeselectSelectedUI();
}

void UINpcDialog::OnSelectSellItem(UINpcSellItem& ui) {
  if (!uiSellItemDialog) return;
  uiSellItemDialog->selectionManager = &CacheSellItemSelectionManager();
  uiSellItemDialog->ShowSameAs(ui);
  uiSellItemDialog->Show();
}
// Hiding it here finds nothing selected any more, and so lets nothing go twice.
void UINpcDialog::OnDeselectSellItem(UINpcSellItem& /*ui*/) {
  if (uiSellItemDialog) uiSellItemDialog->Hide();
}
void UINpcDialog::OnSellItemDialogHide() { CacheSellItemSelectionManager().DeselectSelectedUI(); }

}  // namespace Kalvora
