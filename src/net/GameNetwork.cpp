#include "net/GameNetwork.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<BaseGameNetworkManager, NetworkSetting, SocialSystemSetting> registered;

void NetworkSetting::Describe(ClassBuilder<NetworkSetting>& setting) {
  setting.Fields<&NetworkSetting::networkAddress, &NetworkSetting::networkPort, &NetworkSetting::maxConnections>();
}
void SocialSystemSetting::Describe(ClassBuilder<SocialSystemSetting>& setting) {
  setting.Fields<&SocialSystemSetting::createGuildRequiredGold>();
}

struct LiveManager {
  Ref<BaseGameNetworkManager> manager;
};
BaseGameNetworkManager* BaseGameNetworkManager::Singleton() {
  return engine::App::Current().Shared<LiveManager>().manager;
}
int64_t BaseGameNetworkManager::ServerTimestamp() const { return engine::App::Current().time.UnixMilliseconds(); }
void BaseGameNetworkManager::WarpCharacter(WarpPortalType type, BasePlayerCharacterEntity& character,
                                           const std::string& mapName, const Vector3& position, bool overrideRotation,
                                           const Vector3& rotation) {
  if (type == WarpPortalType::Default) WarpCharacter(character, mapName, position, overrideRotation, rotation);
  if (type == WarpPortalType::EnterInstance) WarpCharacterToInstance(character, mapName, position, overrideRotation, rotation);
}
void BaseGameNetworkManager::Awake() { engine::App::Current().Shared<LiveManager>().manager = this; }

}  // namespace Kalvora
