#include "core/AssetBundleManager.h"

#include "core/GenericUtils.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"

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

// ---------------------------------------------------------------- one for the program

AssetBundleManager* AssetBundleManager::Singleton() { return engine::Live<AssetBundleManager>(); }

void AssetBundleManager::Awake() {
  if (engine::Live<AssetBundleManager>()) return engine::Destroy(*gameObject);
  gameObject->SurviveSceneLoads();
  engine::Live<AssetBundleManager>() = this;
}
void AssetBundleManager::Start() {
  if (loadAssetBundleOnStart) LoadAssetBundle();
}

// ---------------------------------------------------------------- where from

const AssetBundleManager::AssetBundleSetting& AssetBundleManager::CurrentSetting() const {
  if (!engine::App::Current().hasGraphicsDevice) return serverSetting;
#if defined(__ANDROID__)
  return androidSetting;
#elif defined(__APPLE__)
  return engine::Input::Current().IsMobile() ? iosSetting : osxSetting;
#elif defined(_WIN32)
  return windowsSetting;
#else
  return linuxSetting;
#endif
}

AssetBundleManager::LoadMode AssetBundleManager::CurrentLoadMode() const {
  if (engine::Input::Current().platform == engine::Platform::Editor) return editorLoadMode;
  const LoadMode own = CurrentSetting().overrideLoadMode;
  return own != LoadMode::None ? own : loadMode;
}
std::string AssetBundleManager::ServerUrl() const {
  const std::string& own = CurrentSetting().overrideServerUrl;
  return own.empty() ? serverUrl : own;
}
std::string AssetBundleManager::LocalFolderPath() const {
  const std::string& own = CurrentSetting().overrideLocalFolderPath;
  return own.empty() ? localFolderPath : own;
}

void AssetBundleManager::LoadAssetBundle() {
  if (CurrentLoadMode() == LoadMode::FromLocalPath) LoadAssetBundleFromLocalFolder();
  if (CurrentLoadMode() == LoadMode::FromServerUrl) LoadAssetBundleFromServer();
}
void AssetBundleManager::LoadAssetBundleFromServer() { LoadFrom(ServerUrl()).Forget(); }
void AssetBundleManager::LoadAssetBundleFromLocalFolder() {
  LoadFrom((std::filesystem::current_path() / LocalFolderPath()).string()).Forget();
}

// ---------------------------------------------------------------- loading

float AssetBundleManager::TotalLoadProgress() const {
  return loadedCount_ == loadingCount_ ? 1 : static_cast<float>(loadedCount_) / static_cast<float>(loadingCount_);
}

std::filesystem::path AssetBundleManager::CacheFolder() {
  const std::filesystem::path& data = engine::App::Current().options.data;
  return data.empty() ? data : data / "bundles";
}

engine::Task<> AssetBundleManager::LoadFrom(std::string url) {
  bundles_.Clear();
  loadingCount_ = loadedCount_ = 0;
  state_ = LoadState::LoadManifest;
  const std::string folder = CurrentSetting().platformFolderName;
  const BundlePtr list = co_await LoadOne(GenericUtils::Append(url, {folder, folder}), "", "manifest", onManifestLoaded,
                                          onManifestLoadedFail);
  if (!list) co_return;
  const auto manifest = engine::BundleManifest::Read(*list);
  if (!manifest) co_return Fail("manifest", manifest.error(), onManifestLoadedFail);

  // What others depend on comes first, and everything once.
  OrderedMap<std::string, std::string> versions;
  for (const auto& entry : manifest->bundles) versions[entry.name] = entry.version;
  OrderedMap<std::string, AssetBundleInfo> loading;
  const auto add = [&](const std::string& name) {
    const std::string* version = versions.Find(name);
    if (!version)
      return engine::LogWarning("AssetBundleManager",
                                engine::Str("the manifest lacks ", name, ", which others depend on"));
    const std::string address = GenericUtils::Append(url, {folder, name});
    const bool cached = engine::BundleRequest::IsCached(address, *version, CacheFolder());
    if (loading.TryAdd(name, {address, *version, cached}) && !cached) ++loadingCount_;
  };
  for (const auto& entry : manifest->bundles) {
    for (const std::string& dependency : entry.dependencies) add(dependency);
    add(entry.name);
  }

  state_ = LoadState::LoadAssetBundles;
  for (const auto& [name, info] : loading) {
    if (!info.cached) loadingFileName_ = name;
    BundlePtr bundle =
        co_await LoadOne(info.url, info.hash, "dependency: " + name, onAssetBundlesLoaded, onAssetBundlesLoadedFail);
    if (!bundle) co_return;
    bundles_[name] = std::move(bundle);
    if (!info.cached) ++loadedCount_;
  }
  for (const auto& [name, bundle] : bundles_) engine::App::Current().assets.Mount(bundle);
  state_ = LoadState::Done;
  co_await engine::App::Current().scenes.Load(initSceneName);
}

engine::Task<AssetBundleManager::BundlePtr> AssetBundleManager::LoadOne(std::string address, std::string hash,
                                                                        std::string key, Event<>& onLoaded,
                                                                        Event<>& onFail) {
  engine::LogInfo("AssetBundleManager", "Load " + key);
  request_ = std::make_shared<engine::BundleRequest>(std::move(address), std::move(hash), CacheFolder());
  co_await engine::BundleRequest::Run(request_);
  if (!request_->Get()) {
    Fail(key, request_->Error().empty() ? "No Asset Bundle" : request_->Error(), onFail);
    co_return nullptr;
  }
  onLoaded.Raise();
  engine::LogInfo("AssetBundleManager", engine::Str("Load ", key, " done"));
  co_return request_->Get();
}

void AssetBundleManager::Fail(const std::string& key, const std::string& reason, const Event<>& onFail) {
  onFail.Raise();
  state_ = LoadState::None;
  engine::LogError("AssetBundleManager", engine::Str("Load ", key, " from ", request_->Address(), ", error: ", reason));
}

}  // namespace Kalvora
