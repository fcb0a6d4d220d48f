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
  constexpr size_t MOST_HOSTS = 100;  // anybody on the network can claim to be one, or many
  constexpr ptrdiff_t MOST_ON_A_MACHINE = 4;
  const DiscoveryData heard = DiscoveryData::Read(data);
  const auto isThere = [&](const auto& each) { return each.second.address == remoteEndPoint.address; };
  const bool hasRoom =
      (discoveries_.Count() < MOST_HOSTS && std::ranges::count_if(remoteEndPoints_, isThere) < MOST_ON_A_MACHINE) ||
      DadEzuNetworkManager::HasBeenGuestOf(heard.id);
  if (heard.id.empty() || (!hasRoom && !discoveries_.Has(heard.id))) return;
  // He himself can prove where he is, unless his program or character is an old one, and his last word counts. Else
  // whoever has not been this host when he was asked may be it today, and the host himself may have had no place. Of
  // two who say so it is the other one's turn, however loud the first one shouts.
  const DadEzuNetworkManager* network = DadEzuNetworkManager::Singleton();
  const auto askedInVainAt = [&](const engine::EndPoint& there) {
    return network ? network->AskedInVainAt(there.address, heard.id) : 0;
  };
  const engine::EndPoint* known = remoteEndPoints_.Find(heard.id);
  // A key that is only known may be a stranger's, who called himself by a friend's id when this player was his guest.
  using Proof = std::pair<bool, int64_t>;
  const auto proofOf = [](const DiscoveryData& host, const engine::EndPoint& there) {
    return host.IsSaidFrom(there.address) ? Proof(host.HasKeyOfId(), host.signedAt) : Proof();
  };
  const Proof proof = proofOf(heard, remoteEndPoint),
              earlier = known ? proofOf(discoveries_[heard.id], *known) : Proof();
  if (proof < earlier) return;
  if (known && proof == earlier && askedInVainAt(remoteEndPoint) > askedInVainAt(*known)) return;
  const bool isNews = !discoveries_.Has(heard.id);
  discoveries_[heard.id] = heard;
  remoteEndPoints_[heard.id] = remoteEndPoint;
  UpdateList();
  // The first one heard is selected by itself. Who clicks on without looking shall come to a friend, not to a stranger
  // who can do with his hero what he likes.
  if (!isNews || !DadEzuNetworkManager::HasBeenGuestOf(heard.id) ||
      DadEzuNetworkManager::HasBeenGuestOf(SelectedHostId()))
    return;
  auto& manager = CacheSelectionManager();
  manager.Select(manager.Get(manager.Count() - 1));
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

std::string UILanConnection::SelectedHostId() const {
  const auto* manager = gameObject->GetComponent<UIDiscoveryEntrySelectionManager>();
  const UIDiscoveryEntry* selected = manager ? manager->SelectedUI() : nullptr;
  return selected ? selected->Data().id : std::string();
}
std::optional<engine::EndPoint> UILanConnection::GetSelectedRemoteEndPoint() const {
  const engine::EndPoint* from = remoteEndPoints_.Find(SelectedHostId());
  return from ? std::optional(*from) : std::nullopt;
}

}  // namespace Kalvora
