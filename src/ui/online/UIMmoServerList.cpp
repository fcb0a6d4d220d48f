#include "ui/online/UIMmoServerList.h"

#include "core/localisation/LanguageManager.h"
#include "engine/object/App.h"
#include "online/lobby/MMOClientInstance.h"
#include "ui/framework/OlderLayouts.h"
#include "ui/online/LobbyAnswer.h"

namespace Kalvora::MMO {

static const engine::Register<UIMmoServerEntry, UIMmoServerEntrySelectionManager, UIMmoServerList> registered;

void UIMmoServerEntry::Describe(ClassBuilder<UIMmoServerEntry>& entry) {
  entry.Fields<&UIMmoServerEntry::uiTextTitle, &UIMmoServerEntry::textTitle>();
}
void UIMmoServerEntry::Awake() {
  OlderLayouts::Migrate(textTitle, uiTextTitle);
  BaseUISelectionEntry::Awake();
}
void UIMmoServerEntry::UpdateData() {
  if (uiTextTitle) uiTextTitle->SetText(Data() ? LanguageManager::Translate(Data()->title) : "");
}

void UIMmoServerList::Describe(ClassBuilder<UIMmoServerList>& panel) {
  panel
      .Fields<&UIMmoServerList::uiServerEntryPrefab, &UIMmoServerList::uiServerEntryContainer,
              &UIMmoServerList::uiInputAddress>()
      .Methods<&UIMmoServerList::OnClickConnect, &UIMmoServerList::OnClickConnectAddress>();
}

UIMmoServerEntrySelectionManager& UIMmoServerList::SelectionManager() {
  auto& manager = gameObject->GetOrAddComponent<UIMmoServerEntrySelectionManager>();
  manager.selectionMode = UISelectionMode::Toggle;
  return manager;
}

static constexpr std::string_view LAST_ADDRESS = "_SERVER_ADDRESS_";

void UIMmoServerList::OnEnable() {
  engine::Preferences& preferences = engine::App::Current().preferences;
  if (uiInputAddress) uiInputAddress->SetText(preferences.GetText(LAST_ADDRESS));
  UIMmoServerEntrySelectionManager& manager = SelectionManager();
  manager.DeselectSelectedUI();
  manager.Clear();
  const MMOClientInstance* online = MMOClientInstance::Singleton();
  if (!online) return;
  UIList::Cached(list_, *this, uiServerEntryPrefab, uiServerEntryContainer)
      .Generate<UIMmoServerEntry>(online->networkSettings,
                                  [&](int index, MmoNetworkSetting* setting, UIMmoServerEntry& entry) {
                                    entry.SetData(setting);
                                    entry.Show();
                                    manager.Add(&entry);
                                    if (index == 0) entry.OnClickSelect();
                                  });
}

void UIMmoServerList::OnClickConnect() {
  const UIMmoServerEntry* selected = SelectionManager().SelectedUI();
  const MmoNetworkSetting* server = selected ? selected->Data() : nullptr;
  MMOClientInstance* lobby = server ? Lobby() : nullptr;
  if (lobby) lobby->StartCentralClient(server->networkAddress, server->networkPort);
}

void UIMmoServerList::OnClickConnectAddress() {
  const std::string typed(engine::Trim(uiInputAddress ? uiInputAddress->GetText() : ""));
  engine::App::Current().preferences.SetText(LAST_ADDRESS, typed);
  if (typed.empty()) return OnClickConnect();
  // An IPv6 address has several colons; only a single one begins a port.
  const size_t colon = typed.find(':') == typed.rfind(':') ? typed.find(':') : std::string::npos;
  const auto port = colon == std::string::npos ? std::nullopt : engine::ParseNumber<uint16_t>(typed.substr(colon + 1));
  if (MMOClientInstance* lobby = Lobby())
    lobby->StartCentralClient(port ? typed.substr(0, colon) : typed, port.value_or(MmoNetworkSetting().networkPort));
}

}  // namespace Kalvora::MMO
