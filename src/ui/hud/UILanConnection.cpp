#include "ui/hud/UILanConnection.h"

#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "net/manager/NetworkSetting.h"

namespace Kalvora {

static const engine::Register<UILanConnection> registered;

void UILanConnection::Describe(ClassBuilder<UILanConnection>& panel) {
  panel.Fields<&UILanConnection::inputNetworkAddress, &UILanConnection::listEmptyObject,
               &UILanConnection::discoveryEntryPrefab, &UILanConnection::discoveryEntryContainer>();
}

UIDiscoveryEntrySelectionManager& UILanConnection::CacheSelectionManager() {
  auto& manager = gameObject->GetOrAddComponent<UIDiscoveryEntrySelectionManager>();
  manager.selectionMode = UISelectionMode::Toggle;
  return manager;
}
engine::LanDiscovery* UILanConnection::CacheDiscovery() const {
  if (auto* network = DadEzuNetworkManager::Singleton()) return &network->discovery;
  engine::LogWarning("UILanConnection", "[UIDiscoveryConnection] networkManager or its discovery is empty");
  return nullptr;
}

// ---------------------------------------------------------------- the address

static const NetworkSetting* Setting() {
  const GameInstance* game = GameInstance::Singleton();
  return game ? game->networkSetting : nullptr;
}
std::string UILanConnection::DefaultNetworkAddress() { return Setting() ? Setting()->networkAddress : ""; }
int32_t UILanConnection::DefaultNetworkPort() { return Setting() ? Setting()->networkPort : 0; }
std::string UILanConnection::NetworkAddress() const {
  return inputNetworkAddress ? std::string(engine::Trim(inputNetworkAddress->GetText())) : DefaultNetworkAddress();
}

// ---------------------------------------------------------------- the games that are heard

void UILanConnection::OnEnable() {
  if (inputNetworkAddress) inputNetworkAddress->SetText(DefaultNetworkAddress());
  UpdateList();
  engine::LanDiscovery* discovery = CacheDiscovery();
  if (!discovery) return;
  discovery->onHeard = [panel = Ref<UILanConnection>(this)](const engine::EndPoint& from, const std::string& text) {
    if (panel) panel->OnReceivedBroadcast(from, text);
  };
  discovery->StartClient();
}
void UILanConnection::OnDisable() {
  auto* network = DadEzuNetworkManager::Singleton();
  if (!network) return;
  network->discovery.onHeard = nullptr;
  network->discovery.StopClient();
}

void UILanConnection::OnReceivedBroadcast(const engine::EndPoint& remoteEndPoint, const std::string& data) {
  constexpr size_t MAX_HOSTS = 100;  // any program on the network can announce one, or many
  const DiscoveryData heard = DiscoveryData::Read(data);
  if (heard.id.empty() || (discoveries_.Count() >= MAX_HOSTS && !discoveries_.Has(heard.id))) return;
  discoveries_[heard.id] = heard;
  remoteEndPoints_[heard.id] = remoteEndPoint;
  UpdateList();
}

void UILanConnection::UpdateList() {
  auto& manager = CacheSelectionManager();
  const UIDiscoveryEntry* selected = manager.SelectedUI();
  const std::string selectedId = selected ? selected->Data().id : "";
  manager.Clear();
  UIDiscoveryEntry* selectedAgain = nullptr;
  UIList::Cached(list_, *this, discoveryEntryPrefab, discoveryEntryContainer)
      .Generate<UIDiscoveryEntry>(discoveries_, [&](int, const auto& host, UIDiscoveryEntry& entry) {
        entry.SetData(host.second);
        manager.Add(&entry);
        if (host.first == selectedId) selectedAgain = &entry;
      });
  if (selectedAgain && !selectedAgain->IsSelected()) manager.Select(selectedAgain);
  if (listEmptyObject) listEmptyObject->SetActive(discoveries_.Empty());
}

std::optional<engine::EndPoint> UILanConnection::GetSelectedRemoteEndPoint() const {
  const auto* manager = gameObject->GetComponent<UIDiscoveryEntrySelectionManager>();
  const UIDiscoveryEntry* selected = manager ? manager->SelectedUI() : nullptr;
  const engine::EndPoint* from = selected ? remoteEndPoints_.Find(selected->Data().id) : nullptr;
  return from ? std::optional(*from) : std::nullopt;
}

}  // namespace Kalvora
