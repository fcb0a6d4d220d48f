#include "core/AssetBundleManager.h"

#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

static const engine::Register<AssetBundleManager> registered;

void AssetBundleManager::AssetBundleSetting::Describe(ClassBuilder<AssetBundleManager::AssetBundleSetting>& setting) {
  setting.Fields<&AssetBundleManager::AssetBundleSetting::overrideServerUrl,
                 &AssetBundleManager::AssetBundleSetting::overrideLocalFolderPath,
                 &AssetBundleManager::AssetBundleSetting::overrideLoadMode,
                 &AssetBundleManager::AssetBundleSetting::platformFolderName>();
}
void AssetBundleManager::Describe(ClassBuilder<AssetBundleManager>& manager) {
  manager.Fields<&AssetBundleManager::serverUrl, &AssetBundleManager::localFolderPath,
                 &AssetBundleManager::initSceneName, &AssetBundleManager::loadMode, &AssetBundleManager::editorLoadMode,
                 &AssetBundleManager::loadAssetBundleOnStart, &AssetBundleManager::androidSetting,
                 &AssetBundleManager::iosSetting, &AssetBundleManager::windowsSetting, &AssetBundleManager::osxSetting,
                 &AssetBundleManager::linuxSetting, &AssetBundleManager::serverSetting,
                 &AssetBundleManager::onManifestLoaded, &AssetBundleManager::onManifestLoadedFail,
                 &AssetBundleManager::onAssetBundlesLoaded, &AssetBundleManager::onAssetBundlesLoadedFail>();
}

void AssetBundleManager::Awake() { Unbuilt(); }
void AssetBundleManager::Start() { Unbuilt(); }
AssetBundleManager* AssetBundleManager::Singleton() { return Unbuilt(); }
void AssetBundleManager::LoadAssetBundle() { Unbuilt(); }
void AssetBundleManager::LoadAssetBundleFromServer() { Unbuilt(); }
void AssetBundleManager::LoadAssetBundleFromLocalFolder() { Unbuilt(); }
const AssetBundleManager::AssetBundleSetting& AssetBundleManager::CurrentSetting() const {
  return Neutral<const AssetBundleManager::AssetBundleSetting>();
}
AssetBundleManager::LoadMode AssetBundleManager::CurrentLoadMode() const { return Unbuilt(); }
std::string AssetBundleManager::ServerUrl() const { return Unbuilt(); }
std::string AssetBundleManager::LocalFolderPath() const { return Unbuilt(); }
float AssetBundleManager::TotalLoadProgress() const { return Unbuilt(); }

}  // namespace Kalvora
