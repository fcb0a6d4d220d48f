/*
 * Draws guild emblems and lets one be chosen from a list of all of them. UIGuildIconEditing fills
 * the list and selects the wanted entry; a selection reaches OnSelect, which can copy the emblem
 * to other widgets and pass it to UIGuildIconUpdater. The updater writes it into the options of
 * the joined guild and sends these to the server. While the list is being filled, isFilling_ holds
 * that request back.
 */
#include "ui/hud/social/UIGuildIcon.h"

#include "core/GameInstance.h"
#include "gamedata/GuildRecords.h"
#include "gamedata/GuildSkill.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/GuildMessages.h"
#include "net/social/SocialGroups.h"
#include "ui/framework/FillWidgets.h"

namespace Kalvora {

static const engine::Register<UIGuildIcon, UIGuildIconUpdater, UIGuildIconEditingSelectionManager, UIGuildIconEditing>
    registered;

// ---------------------------------------------------------------- one emblem

void UIGuildIcon::Describe(ClassBuilder<UIGuildIcon>& entry) { entry.Fields<&UIGuildIcon::imageIcon>(); }

void UIGuildIcon::SetDataByDataId(int32_t dataId) { SetData(GameInstance::GuildIcons().Get(dataId)); }

void UIGuildIcon::OnEnable() {
  UISelectionEntry::OnEnable();
  UpdateData();
}
void UIGuildIcon::UpdateData() {
  const auto& icons = GameInstance::GuildIcons();
  // With no emblem set, the first of the table is put in, and this call ends without drawing: it
  // relies on SetData to bring the entry back here. If the table is empty too, the image gets no
  // icon.
  if (!Data() && !icons.Empty()) return SetData(icons.begin()->second);
  ShowIcon(imageIcon, Data() ? Data()->icon : nullptr);
}

// ---------------------------------------------------------------- the guild's

void UIGuildIconUpdater::Describe(ClassBuilder<UIGuildIconUpdater>& updater) {
  // UpdateData has two overloads; the cast picks the one without arguments.
  updater.Fields<&UIGuildIconUpdater::uiGuildIcon>()
      .Methods<static_cast<void (UIGuildIconUpdater::*)()>(&UIGuildIconUpdater::UpdateData)>();
}
void UIGuildIconUpdater::UpdateData() {
  if (uiGuildIcon) UpdateData(uiGuildIcon->Data());
}
void UIGuildIconUpdater::UpdateData(const GuildIcon* icon) {
  if (!GameInstance::JoinedGuild() || !icon) return;
  // The options travel as one piece of text. They are read, changed in one value and written back
  // whole, so that the other options the guild has are sent along with the new emblem.
  GuildOptions options = GuildOptions::Read(GameInstance::JoinedGuild()->options);
  options.iconDataId = icon->DataId();
  GameInstance::ClientGuildHandlers()->RequestChangeGuildOptions({.options = options.Write()});
}

// ---------------------------------------------------------------- the choice

void UIGuildIconEditing::Describe(ClassBuilder<UIGuildIconEditing>& picker) {
  using Self = UIGuildIconEditing;
  picker
      .Fields<&Self::selectedIcons, &Self::setSelectedIconByOptions, &Self::updateSelectedIconsOnSelectIcon,
              &Self::updateGuildOptionsOnSelectIcon>()
      .Methods<&Self::UpdateSelectedIcons, &Self::UpdateGuildOptions>();
}

// Added on demand, so the picker works without one being placed beside it. The icon is handed over
// directly, so the updater's own uiGuildIcon may stay unset.
UIGuildIconUpdater& UIGuildIconEditing::GuildIconUpdater() {
  return gameObject->GetOrAddComponent<UIGuildIconUpdater>();
}

void UIGuildIconEditing::OnEnable() {
  CacheSelectionManager().selectionMode = UISelectionMode::Toggle;
  UIListWindow::OnEnable();
  const auto& guild = GameInstance::JoinedGuild();
  // Otherwise the last choice is taken up again, which is possible because OnDisable leaves the
  // selection alone.
  if (setSelectedIconByOptions && guild) UpdateData(GuildOptions::Read(guild->options).iconDataId);
  else UpdateData();
}

GuildIcon* UIGuildIconEditing::SelectedIcon() {
  const UIGuildIcon* selected = CacheSelectionManager().SelectedUI();
  return selected ? selected->Data() : nullptr;
}
void UIGuildIconEditing::UpdateData() {
  const GuildIcon* selected = SelectedIcon();
  // With nothing selected, 0 is looked for; if no emblem has that id, the list opens without a
  // selection.
  UpdateData(selected ? selected->DataId() : 0);
}
void UIGuildIconEditing::UpdateData(int32_t selectedId) {
  // Selecting an entry below leads to OnSelect just as a click of the player does. If the guild's
  // emblem is 7, entry 7 is selected on opening, and without this flag the unchanged 7 would be
  // sent to the server.
  isFilling_ = true;
  // From here SelectedIcon() no longer knows the old choice, which is why the id to restore comes
  // in as an argument.
  ForgetSelection();
  UIGuildIcon* wanted = nullptr;
  GenerateList(GameInstance::GuildIcons(), [&](int /*index*/, const auto& icon, UIGuildIcon& entry) {
    entry.SetData(icon.second);
    if (icon.first == selectedId) wanted = &entry;
  });
  // Done after the whole list is generated, not from within the loop that fills it.
  if (wanted) wanted->OnClickSelect();
  isFilling_ = false;
}

void UIGuildIconEditing::OnSelect(UIGuildIcon& /*entry*/) {
  if (updateSelectedIconsOnSelectIcon) UpdateSelectedIcons();
  if (updateGuildOptionsOnSelectIcon && !isFilling_) UpdateGuildOptions();
}
// Without a selection the widgets are given null, and each then falls back to the first emblem.
void UIGuildIconEditing::UpdateSelectedIcons() {
  for (const Ref<UIGuildIcon>& each : selectedIcons)
    if (each) each->SetData(SelectedIcon());
}
// Without a selection the updater receives null and sends nothing.
void UIGuildIconEditing::UpdateGuildOptions() { GuildIconUpdater().UpdateData(SelectedIcon()); }

}  // namespace Kalvora
