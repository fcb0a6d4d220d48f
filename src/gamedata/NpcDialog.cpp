#include "gamedata/NpcDialog.h"

#include "character/IPlayerCharacterData.h"
#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "engine/view/Sprite.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemCraft.h"
#include "gamedata/MapInfo.h"
#include "gamedata/Placements.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "ui/framework/localisation/LanguageManager.h"

namespace Kalvora {

static const engine::Register<NpcDialog, NpcDialogGraph> registered;

void BaseNpcDialog::Describe(ClassBuilder<BaseNpcDialog>& dialog) {
  dialog.Fields<&BaseNpcDialog::title, &BaseNpcDialog::titles, &BaseNpcDialog::description,
                &BaseNpcDialog::descriptions, &BaseNpcDialog::icon>();
}
void NpcDialogCondition::Describe(ClassBuilder<NpcDialogCondition>& condition) {
  condition
      .Fields<&NpcDialogCondition::conditionType, &NpcDialogCondition::playerCharacter, &NpcDialogCondition::faction,
              &NpcDialogCondition::quest, &NpcDialogCondition::level, &NpcDialogCondition::conditionData>();
}
void NpcDialogMenu::Describe(ClassBuilder<NpcDialogMenu>& menu) {
  menu.Fields<&NpcDialogMenu::title, &NpcDialogMenu::titles, &NpcDialogMenu::showConditions,
              &NpcDialogMenu::isCloseMenu, &NpcDialogMenu::dialog>();
}
void NpcSellItem::Describe(ClassBuilder<NpcSellItem>& item) {
  item.Fields<&NpcSellItem::item, &NpcSellItem::sellPrice, &NpcSellItem::sellPrices>();
}
void NpcDialog::Describe(ClassBuilder<NpcDialog>& dialog) {
  dialog
      .Fields<&NpcDialog::type, &NpcDialog::menus, &NpcDialog::quest, &NpcDialog::questAcceptedDialog,
              &NpcDialog::questDeclinedDialog, &NpcDialog::questAbandonedDialog, &NpcDialog::questCompletedDialog,
              &NpcDialog::sellItems, &NpcDialog::itemCraft, &NpcDialog::craftDoneDialog,
              &NpcDialog::craftItemWillOverwhelmingDialog, &NpcDialog::craftNotMeetRequirementsDialog,
              &NpcDialog::craftCancelDialog, &NpcDialog::saveRespawnMap, &NpcDialog::saveRespawnPosition,
              &NpcDialog::saveRespawnConfirmDialog, &NpcDialog::saveRespawnCancelDialog, &NpcDialog::warpPortalType,
              &NpcDialog::warpMap, &NpcDialog::warpPosition, &NpcDialog::warpOverrideRotation, &NpcDialog::warpRotation,
              &NpcDialog::warpCancelDialog, &NpcDialog::refineItemCancelDialog, &NpcDialog::dismantleItemCancelDialog,
              &NpcDialog::storageCancelDialog, &NpcDialog::repairItemCancelDialog>();
}
void NpcDialogGraph::Describe(ClassBuilder<NpcDialogGraph>& graph) { graph.Fields<&NpcDialogGraph::nodes>(); }

int32_t BaseNpcDialog::DataId() const { return Unbuilt(); }
std::string BaseNpcDialog::Title() const { return Unbuilt(); }
std::string BaseNpcDialog::Description() const { return Unbuilt(); }
BaseNpcDialog* BaseNpcDialog::GetValidatedDialogOrNull(BaseNpcDialog* dialog, BasePlayerCharacterEntity& character) {
  return Unbuilt();
}
bool NpcDialogCondition::IsPass(IPlayerCharacterData& character) const { return Unbuilt(); }
std::string NpcDialogMenu::Title() const { return Unbuilt(); }
bool NpcDialogMenu::IsPassConditions(IPlayerCharacterData& character) const { return Unbuilt(); }
bool NpcDialog::IsPassMenuCondition(const IPlayerCharacterData& character) const { return Unbuilt(); }
bool NpcDialog::ValidateDialog(BasePlayerCharacterEntity& character) const { return Unbuilt(); }
void NpcDialog::PrepareRelatesData() { Unbuilt(); }
std::vector<BaseNpcDialog*> NpcDialogGraph::GetDialogs() { return Unbuilt(); }

}  // namespace Kalvora
