#include "ui/items/UICharacterHotkeyAssigner.h"

#include "character/CharacterDataCache.h"
#include "gamedata/BaseSkill.h"
#include "inventory/ItemStacks.h"
#include "ui/character/PlayingCharacter.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterHotkeyAssigner> registered;

void UICharacterHotkeyAssigner::Describe(ClassBuilder<UICharacterHotkeyAssigner>& window) {
  using Self = UICharacterHotkeyAssigner;
  window
      .Fields<&Self::uiCharacterHotkey, &Self::uiCharacterSkillPrefab, &Self::uiCharacterItemPrefab,
              &Self::uiCharacterSkillContainer, &Self::uiCharacterItemContainer, &Self::autoHideIfNothingToAssign>()
      .Methods<&Self::OnClickUnAssign>();
}

// ---------------------------------------------------------------- shown for a slot

void UICharacterHotkeyAssigner::Show() {
  if (!PlayingCharacterEntity()) {
    if (skillList_) skillList_->HideAll();
    if (itemList_) itemList_->HideAll();
    return;
  }
  const bool wasVisible = IsVisible();
  Described::Show();
  if (wasVisible) Generate();  // another slot has asked for it, and may take other things
}
void UICharacterHotkeyAssigner::OnShow() { Generate(); }

void UICharacterHotkeyAssigner::OnHide() {
  if (skillSelectionManager_) skillSelectionManager_->DeselectSelectedUI();
  if (itemSelectionManager_) itemSelectionManager_->DeselectSelectedUI();
}

// ---------------------------------------------------------------- what could be put there

UIList& UICharacterHotkeyAssigner::MakeList(Ref<UIList>& list, const Ref<GameObject>& prefab,
                                            const Ref<GameObject>& container) {
  if (!list) list = &gameObject->AddComponent<UIList>();
  list->uiPrefab = prefab;
  list->uiContainer = container;
  list->doNotRemoveContainerChildren = true;
  return *list;
}

void UICharacterHotkeyAssigner::Generate() {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!player) return;
  if (!skillSelectionManager_) {
    skillSelectionManager_ = &gameObject->GetOrAddComponent<UICharacterSkillSelectionManager>();
    skillSelectionManager_->eventOnSelected.Add(this, &UICharacterHotkeyAssigner::OnSelectCharacterSkill);
    itemSelectionManager_ = &gameObject->GetOrAddComponent<UICharacterItemSelectionManager>();
    itemSelectionManager_->eventOnSelected.Add(this, &UICharacterHotkeyAssigner::OnSelectCharacterItem);
  }
  skillSelectionManager_->Clear();
  itemSelectionManager_->Clear();

  const auto objectOf = [](const auto& prefab) { return prefab ? prefab->gameObject : nullptr; };
  const SkillMap skills = CharacterDataCacheManager::GetCaches(*player).skills;
  MakeList(skillList_, objectOf(uiCharacterSkillPrefab), uiCharacterSkillContainer)
      .Generate<UICharacterSkill>(skills, [&](int, const auto& record, UICharacterSkill& entry) {
        const auto& [skill, level] = record;
        const CharacterSkillPtr characterSkill = CharacterSkill::Create(*skill, level);
        if (!uiCharacterHotkey || !uiCharacterHotkey->CanAssignCharacterSkill(characterSkill)) return entry.Hide();
        entry.Setup(UICharacterSkillData(characterSkill), player,
                    CharacterDataExtension::IndexOfSkill(*player, skill->DataId()));
        entry.Show();
        skillSelectionManager_->Add(&entry);
      });
  const std::vector<CharacterItemPtr> items = player->NonEquipItems().Items();
  MakeList(itemList_, objectOf(uiCharacterItemPrefab), uiCharacterItemContainer)
      .Generate<UICharacterItem>(items, [&](int index, const CharacterItemPtr& item, UICharacterItem& entry) {
        if (!uiCharacterHotkey || !uiCharacterHotkey->CanAssignCharacterItem(item)) return entry.Hide();
        entry.Setup({item, InventoryType::NonEquipItems}, player, index);
        entry.Show();
        itemSelectionManager_->Add(&entry);
      });
  if (autoHideIfNothingToAssign && skillSelectionManager_->Count() + itemSelectionManager_->Count() == 0) Hide();
}

// ---------------------------------------------------------------- picked: it is put there at once

void UICharacterHotkeyAssigner::OnSelectCharacterSkill(UICharacterSkill& ui) {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (player && uiCharacterHotkey && ui.Skill()) player->AssignSkillHotkey(uiCharacterHotkey->HotkeyId(), *ui.Skill());
  Hide();
}
void UICharacterHotkeyAssigner::OnSelectCharacterItem(UICharacterItem& ui) {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (player && uiCharacterHotkey && ui.Item())
    player->AssignItemHotkey(uiCharacterHotkey->HotkeyId(), *ui.CharacterItem());
  Hide();
}
void UICharacterHotkeyAssigner::OnClickUnAssign() {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (player && uiCharacterHotkey) player->UnAssignHotkey(uiCharacterHotkey->HotkeyId());
  Hide();
}

}  // namespace Kalvora
