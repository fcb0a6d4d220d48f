#include "ui/hud/UIAssetBundleLoading.h"

#include "core/AssetBundleManager.h"
#include "engine/base/Text.h"

namespace Kalvora {

static const engine::Register<UIAssetBundleLoading, UIAssetBundleErrorHandler> registered;

void UIAssetBundleLoading::Describe(ClassBuilder<UIAssetBundleLoading>& view) {
  view.Fields<&UIAssetBundleLoading::formatLoadingAssetBundleFileName, &UIAssetBundleLoading::formatLoadedAssetBundles,
              &UIAssetBundleLoading::rootObject, &UIAssetBundleLoading::uiTextProgress,
              &UIAssetBundleLoading::imageGage, &UIAssetBundleLoading::totalRootObject,
              &UIAssetBundleLoading::uiTextTotalProgress, &UIAssetBundleLoading::imageGageTotal,
              &UIAssetBundleLoading::textLoadingAssetBundleFileName,
              &UIAssetBundleLoading::textLoadedAssetBundlesCount>();
}
void UIAssetBundleErrorHandler::Describe(ClassBuilder<UIAssetBundleErrorHandler>& handler) {
  handler
      .Fields<&UIAssetBundleErrorHandler::onManifestLoadedFail, &UIAssetBundleErrorHandler::onAssetBundlesLoadedFail>();
}

static void Write(const Ref<engine::Text>& widget, std::string_view text) {
  if (widget) widget->SetText(text);
}
static void ShowProgress(const Ref<engine::Text>& text, const Ref<engine::Image>& gage, float progress) {
  Write(text, engine::FormatNumber(progress * 100, "N2") + "%");
  if (gage) gage->SetFill(progress);
}

void UIAssetBundleLoading::Show(bool isShown) {
  for (const Ref<GameObject>& root : {rootObject, totalRootObject})
    if (root) root->SetActive(isShown);
}

void UIAssetBundleLoading::Update() {
  const AssetBundleManager* manager = AssetBundleManager::Singleton();
  if (!manager || manager->CurrentLoadState() != AssetBundleManager::LoadState::LoadAssetBundles) {
    Show(false);
    Write(textLoadingAssetBundleFileName, "");
    return Write(textLoadedAssetBundlesCount, "");
  }
  if (manager->LoadedAssetBundlesCount() < 1) return;
  Show(true);
  const auto& request = manager->CurrentWebRequest();
  ShowProgress(uiTextProgress, imageGage, request ? request->Progress() : 0);
  ShowProgress(uiTextTotalProgress, imageGageTotal, manager->TotalLoadProgress());
  Write(textLoadingAssetBundleFileName,
        engine::Format(formatLoadingAssetBundleFileName, manager->LoadingAssetBundleFileName()));
  Write(textLoadedAssetBundlesCount, engine::Format(formatLoadedAssetBundles, manager->LoadedAssetBundlesCount(),
                                                    manager->LoadingAssetBundlesCount()));
}

void UIAssetBundleErrorHandler::Start() {
  AssetBundleManager* manager = AssetBundleManager::Singleton();
  if (!manager) return;
  manager->onManifestLoadedFail.Add(this, &UIAssetBundleErrorHandler::OnManifestLoadedFail);
  manager->onAssetBundlesLoadedFail.Add(this, &UIAssetBundleErrorHandler::OnAssetBundlesLoadedFail);
}

}  // namespace Kalvora
