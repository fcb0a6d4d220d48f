/*
 * Keeps the network manager, its lag compensation and the map that is played in one LiveNetwork,
 * shared within the current App, and describes the two settings assets. Awake enters the manager
 * there, and the static getters read from it, so they have no manager to give before that. Warps
 * are sorted by type here and carried out by what derived managers override.
 */
#include "net/GameNetwork.h"

#include "engine/object/App.h"
#include "entities/DefaultLagCompensationManager.h"

namespace Kalvora {

static const engine::Register<BaseGameNetworkManager, NetworkSetting, SocialSystemSetting> registered;

void NetworkSetting::Describe(ClassBuilder<NetworkSetting>& setting) {
  setting.Fields<&NetworkSetting::networkAddress, &NetworkSetting::networkPort, &NetworkSetting::maxConnections>();
}
void SocialSystemSetting::Describe(ClassBuilder<SocialSystemSetting>& setting) {
  setting.Fields<&SocialSystemSetting::createGuildRequiredGold>();
}

struct LiveNetwork {
  Ref<BaseGameNetworkManager> manager;
  Ref<ILagCompensationManager> lagCompensationManager;
  BaseMapInfo* map = nullptr;
};
static LiveNetwork& Live() { return engine::App::Current().Shared<LiveNetwork>(); }
BaseGameNetworkManager* BaseGameNetworkManager::Singleton() { return Live().manager; }
BaseMapInfo* BaseGameNetworkManager::CurrentMapInfo() { return Live().map; }
void BaseGameNetworkManager::SetCurrentMapInfo(BaseMapInfo* map) { Live().map = map; }
ILagCompensationManager* BaseGameNetworkManager::LagCompensationManager() { return Live().lagCompensationManager; }

void BaseGameNetworkManager::WarpCharacter(WarpPortalType type, BasePlayerCharacterEntity& character,
                                           const std::string& mapName, const Vector3& position, bool overrideRotation,
                                           const Vector3& rotation) {
  // These calls go to the overloads without a type. Any other type does nothing.
  if (type == WarpPortalType::Default) WarpCharacter(character, mapName, position, overrideRotation, rotation);
  if (type == WarpPortalType::EnterInstance)
    WarpCharacterToInstance(character, mapName, position, overrideRotation, rotation);
}
void BaseGameNetworkManager::Awake() {
  // A manager that awakes later takes the place of the earlier one.
  Live().manager = this;
  auto* lag = gameObject->GetComponent<ILagCompensationManager>();
  // A component already on the manager's object is preferred; the default one is added only if
  // there is none.
  Live().lagCompensationManager = lag ? lag : &gameObject->AddComponent<DefaultLagCompensationManager>();
}

}  // namespace Kalvora
