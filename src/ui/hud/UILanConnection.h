// The window to join a LAN game: those discovered on the local network, and an address to type. The home screen takes
// the address from here.
#pragma once

#include <optional>

#include "ui/framework/UIList.h"
#include "ui/hud/UIDiscoveryEntry.h"

namespace Kalvora {

class UILanConnection : public Described<UILanConnection, UIBase> {
 public:
  static void Describe(ClassBuilder<UILanConnection>& panel);
  Ref<engine::InputField> inputNetworkAddress;
  Ref<GameObject> listEmptyObject;  // shown while no game is heard
  Ref<UIDiscoveryEntry> discoveryEntryPrefab;
  Ref<GameObject> discoveryEntryContainer;

  static std::string DefaultNetworkAddress();
  static int32_t DefaultNetworkPort();
  std::string NetworkAddress() const;  // as typed
  std::optional<engine::EndPoint> GetSelectedRemoteEndPoint() const;

  // Of the same host the last word counts. What isn't from a host of this game is passed over.
  void OnReceivedBroadcast(const engine::EndPoint& remoteEndPoint, const std::string& data);
  void UpdateList();

  void OnEnable() override;
  void OnDisable() override;

 private:
  UIDiscoveryEntrySelectionManager& CacheSelectionManager();
  engine::LanDiscovery* CacheDiscovery() const;

  OrderedMap<std::string, DiscoveryData> discoveries_;  // by the host's id
  OrderedMap<std::string, engine::EndPoint> remoteEndPoints_;
  Ref<UIList> list_;
};

}  // namespace Kalvora
