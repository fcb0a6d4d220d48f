// Fetches the game's bundles from a server or a folder before the game proper starts, keeps them loaded, and then opens
// the first scene. One for the whole program; the loading screen listens to it.
#pragma once

#include "core/Names.h"
#include "engine/object/Bundle.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/task/Task.h"

namespace Kalvora {

class AssetBundleManager : public Described<AssetBundleManager, Component> {
 public:
  enum class LoadMode : uint8_t { None, FromServerUrl, FromLocalPath };
  enum class LoadState : uint8_t { None, LoadManifest, LoadAssetBundles, Done };

  // What is different on one platform.
  struct AssetBundleSetting {
    std::string overrideServerUrl;
    std::string overrideLocalFolderPath;
    LoadMode overrideLoadMode = LoadMode::None;
    std::string platformFolderName;
    static void Describe(ClassBuilder<AssetBundleSetting>& setting);
  };

  static void Describe(ClassBuilder<AssetBundleManager>& manager);
  std::string serverUrl = "http://localhost/AssetBundles";
  std::string localFolderPath = "AssetBundles/";
  std::string initSceneName = "init";
  LoadMode loadMode = LoadMode::FromServerUrl;
  LoadMode editorLoadMode = LoadMode::FromLocalPath;
  bool loadAssetBundleOnStart = true;
  AssetBundleSetting androidSetting{.platformFolderName = "Android"};
  AssetBundleSetting iosSetting{.platformFolderName = "iOS"};
  AssetBundleSetting windowsSetting{.platformFolderName = "StandaloneWindows64"};
  AssetBundleSetting osxSetting{.platformFolderName = "StandaloneOSXIntel64"};
  AssetBundleSetting linuxSetting{.platformFolderName = "StandaloneLinux64"};
  AssetBundleSetting serverSetting{.overrideLoadMode = LoadMode::FromLocalPath,
                                   .platformFolderName = "StandaloneLinux64"};
  Event<> onManifestLoaded;
  Event<> onManifestLoadedFail;
  Event<> onAssetBundlesLoaded;  // after each bundle
  Event<> onAssetBundlesLoadedFail;

  void Awake() override;
  void Start() override;
  static AssetBundleManager* Singleton();

  void LoadAssetBundle();
  void LoadAssetBundleFromServer();
  void LoadAssetBundleFromLocalFolder();

  const AssetBundleSetting& CurrentSetting() const;  // of the platform it runs on
  LoadMode CurrentLoadMode() const;
  std::string ServerUrl() const;
  std::string LocalFolderPath() const;
  LoadState CurrentLoadState() const { return state_; }
  int32_t LoadingAssetBundlesCount() const { return loadingCount_; }  // those that must be downloaded
  int32_t LoadedAssetBundlesCount() const { return loadedCount_; }
  const std::string& LoadingAssetBundleFileName() const { return loadingFileName_; }
  float TotalLoadProgress() const;
  // All that is loaded.
  const OrderedMap<std::string, std::shared_ptr<engine::Bundle>>& Dependencies() const { return bundles_; }
  const std::shared_ptr<engine::BundleRequest>& CurrentWebRequest() const { return request_; }

 private:
  // One bundle to be loaded, as the manifest has it.
  struct AssetBundleInfo {
    std::string url, hash;
    bool cached = false;
  };
  using BundlePtr = std::shared_ptr<engine::Bundle>;

  engine::Task<> LoadFrom(std::string url);
  engine::Task<BundlePtr> LoadOne(std::string address, std::string hash, std::string key, Event<>& onLoaded,
                                  Event<>& onFail);
  void Fail(const std::string& key, const std::string& reason, const Event<>& onFail);
  static std::filesystem::path CacheFolder();

  LoadState state_ = LoadState::None;
  int32_t loadingCount_ = 0, loadedCount_ = 0;
  std::string loadingFileName_;
  OrderedMap<std::string, BundlePtr> bundles_;
  std::shared_ptr<engine::BundleRequest> request_;
};

}  // namespace Kalvora
