#include "ui/hud/UIQuestRewardItemSelection.h"

#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/input/Input.h"
#include "engine/ui/Modal.h"
#include "gamedata/IItem.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIQuestRewardItemSelection> registered;

void UIQuestRewardItemSelection::Describe(ClassBuilder<UIQuestRewardItemSelection>& list) {
  list.Methods<&UIQuestRewardItemSelection::OnClickSelectRewardItem>();
}

void UIQuestRewardItemSelection::OnEnable() {
  UICharacterItems::OnEnable();
  CacheSelectionManager().selectionMode = UISelectionMode::Toggle;
}
// It was filled before it was shown. Preselects the kind of weapon that the player uses.
void UIQuestRewardItemSelection::OnShow() {
  auto& rewards = CacheSelectionManager();
  const IPlayerCharacterData* player = PlayingCharacter();
  const EquipWeaponsPtr hands = player ? player->EquipWeapons() : nullptr;
  const auto typeOf = [](const CharacterItemPtr& item) {
    return item && item->GetWeaponItem() ? item->GetWeaponItem()->WeaponType() : nullptr;
  };
  const WeaponType* held = hands ? typeOf(hands->rightHand) : nullptr;
  int chosen = 0;
  for (int i = rewards.Count(); held && i-- > 0;)
    if (typeOf(rewards.Get(i)->CharacterItem()) == held) chosen = i;
  rewards.Select(chosen);
}

void UIQuestRewardItemSelection::UpdateData(int32_t questDataId) {
  UpdateData(GameInstance::Quests().Get(questDataId));
}
void UIQuestRewardItemSelection::UpdateData(const Quest* quest) {
  if (!quest) return;
  inventoryType = InventoryType::Unknow;
  doNotShowEmptySlots = true;
  std::vector<CharacterItemPtr> items;  // each in its place: that is what the server is told
  for (const ItemAmount& each : quest->selectableRewardItems)
    items.push_back(each.item ? SampleOf(*each.item, 1, each.amount) : CharacterItem::CreateEmptySlot());
  UpdateData(PlayingCharacter(), items);
}

// The number keys select a reward, as they choose answers in the talk before. Only a click takes it for good.
void UIQuestRewardItemSelection::Update() {
  UICharacterItems::Update();
  if (GenericUtils::IsFocusInputField() || engine::Modal::Front()) return;
  for (int i = 0; i < std::min(CacheSelectionManager().Count(), 9); ++i)
    if (engine::Input::Current().IsPressed(static_cast<engine::KeyCode>(static_cast<int>(engine::KeyCode::Alpha1) + i)))
      return CacheSelectionManager().Select(i);
}

void UIQuestRewardItemSelection::OnClickSelectRewardItem() {
  const UICharacterItem* selected = CacheSelectionManager().SelectedUI();
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!selected || !player) return;
  player->NpcAction().CallServerSelectQuestRewardItem(static_cast<uint8_t>(selected->IndexOfData()));
  Hide();
}

}  // namespace Kalvora
