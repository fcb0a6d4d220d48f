#include "ui/hud/UINetworkTime.h"

#include "engine/base/Text.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

static const engine::Register<UINetworkTime> registered;

void UINetworkTime::Describe(ClassBuilder<UINetworkTime>& view) {
  view.Fields<&UINetworkTime::textRtt, &UINetworkTime::textServerTimestamp, &UINetworkTime::hideWhileHosting>();
}

void UINetworkTime::Update() {
  const BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  const bool isOnline = manager && (manager->IsClientConnected() || manager->IsServer());
  const bool isHidden = hideWhileHosting && manager && manager->IsServer();
  const auto show = [&](const Ref<engine::BaseText>& text, std::string_view label, auto value) {
    if (!text) return;
    text->gameObject->SetActive(!isHidden);
    text->SetText(engine::Str(label, isOnline ? engine::FormatNumber(value(), "N0") : "N/A"));
  };
  show(textRtt, "RTT: ", [&] { return manager->client.RoundTripMs(engine::SERVER_CONNECTION); });
  show(textServerTimestamp, "ServerTimestamp: ", [&] { return manager->ServerTimestamp(); });
}

}  // namespace Kalvora
