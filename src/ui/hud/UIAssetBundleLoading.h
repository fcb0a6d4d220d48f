// While the game's bundles are fetched, before its first scene: how far the one under way is, and how many there are.
// The second class lets a file say what happens when they can't be had.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace Kalvora {

class UIAssetBundleLoading : public Described<UIAssetBundleLoading, Component> {
 public:
  static void Describe(ClassBuilder<UIAssetBundleLoading>& view);
  std::string formatLoadingAssetBundleFileName = "{0}";
  std::string formatLoadedAssetBundles = "{0}/{1}";
  // The bundle under way.
  Ref<GameObject> rootObject;
  Ref<engine::Text> uiTextProgress;
  Ref<engine::Image> imageGage;
  // All of them.
  Ref<GameObject> totalRootObject;
  Ref<engine::Text> uiTextTotalProgress;
  Ref<engine::Image> imageGageTotal;
  Ref<engine::Text> textLoadingAssetBundleFileName, textLoadedAssetBundlesCount;

  void Awake() override { Show(false); }
  void Update() override;

 private:
  void Show(bool isShown);
};

class UIAssetBundleErrorHandler : public Described<UIAssetBundleErrorHandler, Component> {
 public:
  static void Describe(ClassBuilder<UIAssetBundleErrorHandler>& handler);
  Event<> onManifestLoadedFail, onAssetBundlesLoadedFail;

  void OnManifestLoadedFail() { onManifestLoadedFail.Raise(); }
  void OnAssetBundlesLoadedFail() { onAssetBundlesLoadedFail.Raise(); }
  void Start() override;
};

}  // namespace Kalvora
