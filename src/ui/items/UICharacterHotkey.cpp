#include "ui/items/UICharacterHotkey.h"

#include "character/CharacterDataCache.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/input/Input.h"
#include "engine/ui/Modal.h"
#include "engine/ui/Rectangle.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "inventory/ItemStacks.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "ui/framework/UIBlockController.h"
#include "ui/items/ListFilters.h"
#include "ui/items/UICharacterHotkeyAssigner.h"
#include "ui/items/UICharacterHotkeys.h"
#include "ui/items/UICharacterItemDragHandler.h"
#include "ui/items/UICharacterSkillDragHandler.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using Bar = UICharacterHotkeys;

static const engine::Register<UICharacterHotkey, UICharacterHotkeySelectionManager> registered;

void UICharacterHotkey::Describe(ClassBuilder<UICharacterHotkey>& slot) {
  using Self = UICharacterHotkey;
  slot.Fields<&Self::uiCharacterHotkeyAssigner, &Self::uiCharacterSkill, &Self::uiCharacterItem, &Self::placeHolders,
              &Self::key, &Self::autoAssignItem>()
      .Methods<&Self::OnClickUse, &Self::OnClickAssign>();
}

void UICharacterHotkey::Setup(class UICharacterHotkeys& bar, const Ref<UICharacterHotkeyAssigner>& assigner,
                              CharacterHotkeyPtr data, int32_t indexOfData) {
  bar_ = &bar;
  if (!uiCharacterHotkeyAssigner) uiCharacterHotkeyAssigner = assigner;
  indexOfData_ = indexOfData;
  SetData(std::move(data));
}

// ---------------------------------------------------------------- what its record stands for

UICharacterHotkey::AssignedSkill UICharacterHotkey::GetAssignedSkill() const {
  const IPlayerCharacterData* character = PlayingCharacter();
  if (!character || !Data() || Data()->type != HotkeyType::Skill) return {};
  BaseSkill* skill = GameInstance::Skills().Get(BaseGameData::MakeDataId(Data()->relateId));
  const int16_t* level = skill ? CharacterDataCacheManager::GetCaches(*character).skills.Find(skill) : nullptr;
  return level ? AssignedSkill{skill, *level} : AssignedSkill();
}

UICharacterHotkey::AssignedItem UICharacterHotkey::GetAssignedItem() const {
  const IPlayerCharacterData* character = PlayingCharacter();
  if (!character || !Data() || Data()->type != HotkeyType::Item) return {};
  if (const int32_t dataId = BaseGameData::MakeDataId(Data()->relateId); GameInstance::Items().Find(dataId)) {
    const int32_t index = CharacterDataExtension::IndexOfNonEquipItem(*character, dataId);
    if (index < 0) return {};
    return {character->NonEquipItems()[index], InventoryType::NonEquipItems, index};
  }
  CharacterDataExtension::FoundItem found;
  if (!CharacterDataExtension::FindItemById(*character, Data()->relateId, found)) return {};
  return {found.characterItem, found.inventoryType, found.itemIndex};
}

bool UICharacterHotkey::IsAssigned() {
  return (uiCharacterSkill && uiCharacterSkill->IsVisible()) || (uiCharacterItem && uiCharacterItem->IsVisible());
}

// ---------------------------------------------------------------- what it shows

void UICharacterHotkey::UpdateData() {
  const AssignedSkill skill = GetAssignedSkill();
  const AssignedItem item = GetAssignedItem();
  usingSkill_ = skill.skill;
  usingSkillLevel_ = skill.level;
  usingItem_ = item ? item.characterItem->GetUsableItem() : nullptr;
  EndAimOfOther();
  ShowSkill(skill);
  ShowItem(item);
}
void UICharacterHotkey::UpdateUI() { ShowWhen(!GetAssignedSkill() && !GetAssignedItem(), placeHolders); }

// Fills the slot, behind what the designer has put there.
template <class View>
static void MakeView(Ref<View>& view, const Ref<View>& prefab, GameObject& slot) {
  if (view || !prefab) return;
  view = &engine::Instantiate(*prefab, {.parent = &slot, .worldPose = false, .active = true});
  if (auto* rectangle = view->gameObject->template GetComponent<engine::Rectangle>())
    rectangle->SetAnchor(*engine::Anchor::Named("stretch"));
  view->gameObject->SetSiblingIndex(0);
}

void UICharacterHotkey::ShowSkill(const AssignedSkill& assigned) {
  if (bar_) MakeView(uiCharacterSkill, bar_->uiCharacterSkillPrefab, *gameObject);
  if (!uiCharacterSkill) return;
  if (assigned) {
    IPlayerCharacterData* character = PlayingCharacter();
    uiCharacterSkill->Setup({*assigned.skill, assigned.level}, character,
                            CharacterDataExtension::IndexOfSkill(*character, assigned.skill->DataId()));
    if (auto* drag = uiCharacterSkill->gameObject->GetComponentInChildren<UICharacterSkillDragHandler>(true))
      drag->SetupForHotkey(this);
  }
  uiCharacterSkill->SetVisible(static_cast<bool>(assigned));
}

void UICharacterHotkey::ShowItem(const AssignedItem& assigned) {
  if (bar_) MakeView(uiCharacterItem, bar_->uiCharacterItemPrefab, *gameObject);
  if (!uiCharacterItem) return;
  if (assigned) {
    uiCharacterItem->Setup({assigned.characterItem, assigned.inventoryType}, PlayingCharacter(), assigned.itemIndex);
    if (auto* drag = uiCharacterItem->gameObject->GetComponentInChildren<UICharacterItemDragHandler>(true))
      drag->SetupForHotkey(this);
  }
  uiCharacterItem->SetVisible(static_cast<bool>(assigned));
}

// ---------------------------------------------------------------- what may be put on it

bool UICharacterHotkey::CanAssignCharacterSkill(const CharacterSkillPtr& characterSkill) const {
  const BaseSkill* skill = IsEmpty(characterSkill) ? nullptr : characterSkill->GetSkill();
  const IPlayerCharacterData* character = PlayingCharacter();
  return bar_ && !bar_->doNotIncludeSkills && skill && character && skill->IsAvailable(*character) &&
         Allows(bar_->filterCategories, skill->category) && Allows(bar_->filterSkillTypes, skill->SkillType());
}
bool UICharacterHotkey::CanAssignCharacterItem(const CharacterItemPtr& characterItem) const {
  if (!bar_ || bar_->doNotIncludeItems || IsEmptySlot(characterItem)) return false;
  const BaseItem* item = characterItem->GetItem();
  return Allows(bar_->filterCategories, item->category) && Allows(bar_->filterItemTypes, item->ItemType());
}

// At most one thing for each change of the bag, and never in place of another.
void UICharacterHotkey::AssignPickedUpItem() {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!autoAssignItem || !player || GetAssignedSkill() || GetAssignedItem()) return;
  for (const CharacterItemPtr& item : player->NonEquipItems())
    if (CanAssignCharacterItem(item)) {
      player->AssignItemHotkey(HotkeyId(), *item);
      return;
    }
}

void UICharacterHotkey::OnEnable() {
  Described::OnEnable();
  if (BasePlayerCharacterEntity* player = PlayingCharacterEntity()) {
    followed_ = player;
    player->onNonEquipItemsOperation.Add(this, [this](engine::ListOperation, int) { AssignPickedUpItem(); });
  }
}
void UICharacterHotkey::OnDisable() {
  if (followed_) followed_->onNonEquipItemsOperation.RemoveAllOf(this);
  channeledActionStarted_ = false;
  if (Bar::UsingHotkey() == this) Bar::FinishHotkeyAimControls(true);
  FinishAimControls(true, {});  // itself: UsingHotkey() no longer finds a slot that is being destroyed
  Described::OnDisable();
}

// ---------------------------------------------------------------- what the player does

// Whether keys belong to a text field or to the window in front: in a talk, the numbers choose what the player says.
static bool KeysAreForOthers(const GameObject& slot) {
  const engine::Modal* modal = engine::Modal::Front();
  return GenericUtils::IsFocusInputField() || UIBlockController::IsBlockController() ||
         (modal && !slot.IsChildOf(*modal->gameObject));
}

void UICharacterHotkey::Update() {
  Described::Update();
  if (KeysAreForOthers(*gameObject)) return;
  const engine::Input& input = engine::Input::Current();
  if (!IsChanneledAbility()) {
    if (input.IsPressed(key)) OnClickUse();
    return;
  }
  const bool isHeld = input.IsHeld(key);
  if (std::exchange(channeledActionStarted_, isHeld) == isHeld) return;
  if (isHeld) Bar::SetUsingHotkey(this);
  else if (Bar::UsingHotkey() == this) Bar::FinishHotkeyAimControls(false);
}

void UICharacterHotkey::OnClickUse() {
  if (IsChanneledAbility()) return;
  const bool wasAimed = Bar::UsingHotkey() == this;
  if (Bar::UsingHotkey()) Bar::SetUsingHotkey(nullptr);
  if (wasAimed) return;
  if (usingSkill_ && !BasePlayerCharacterController::IsReadySoon(*usingSkill_)) return;  // it cools down
  if (HasCustomAimControls()) return Bar::SetUsingHotkey(this);
  Use({});
}

void UICharacterHotkey::OnClickAssign() {
  if (!uiCharacterHotkeyAssigner) return;
  uiCharacterHotkeyAssigner->Setup(this);
  uiCharacterHotkeyAssigner->Show();
}

// ---------------------------------------------------------------- aiming

ICustomAimController* UICharacterHotkey::AimController() const {
  if (!usingSkill_) return usingItem_;
  return usingSkillLevel_ > 0 && usingSkill_->IsActive() ? usingSkill_ : nullptr;
}
bool UICharacterHotkey::HasCustomAimControls() const {
  return AimController() && AimController()->HasCustomAimControls();
}
bool UICharacterHotkey::IsChanneledAbility() const { return AimController() && AimController()->IsChanneledAbility(); }

void UICharacterHotkey::StartAimControls() {
  aimed_ = AimController();
  aimedRecord_ = Data() ? *Data() : CharacterHotkey();
}
AimPosition UICharacterHotkey::UpdateAimControls(const Vector2& axes) const {
  return HasCustomAimControls() ? AimController()->UpdateAimControls(axes, usingSkillLevel_) : AimPosition();
}
void UICharacterHotkey::FinishAimControls(bool isCancel, const AimPosition& aimPosition) {
  if (ICustomAimController* controller = std::exchange(aimed_, nullptr)) {
    controller->FinishAimControls(isCancel);
    if (controller->IsChanneledAbility()) return;
  }
  if (!isCancel) Use(aimPosition);
}
void UICharacterHotkey::EndAimOfOther() {
  if (Bar::UsingHotkey() != this) return;
  const bool isSame = Data() && Data()->type == aimedRecord_.type && Data()->relateId == aimedRecord_.relateId;
  if (!isSame || AimController() != aimed_) Bar::FinishHotkeyAimControls(true);
}

void UICharacterHotkey::Use(const AimPosition& aimPosition) {
  BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  if (controller && Data() && !IsChanneledAbility()) {
    const CharacterHotkey used = *Data();  // using it may change the record
    controller->UseHotkey(used.type, used.relateId, aimPosition);
  }
}

}  // namespace Kalvora
