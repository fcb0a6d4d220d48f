#include "presentation/control/settings/GraphicSettingManager.h"

#include "engine/object/GameObject.h"

namespace Kalvora::GraphicSettings {

static const engine::Register<GraphicSettingManager> registered;

void GraphicSettingManager::Describe(ClassBuilder<GraphicSettingManager>& manager) {
  manager.Methods<&GraphicSettingManager::Apply>();
}

void GraphicSettingManager::Start() {
  for (IGraphicSetting* setting : gameObject->GetComponentsInChildren<IGraphicSetting>(true))
    graphicSettings.emplace_back(setting);
}

void GraphicSettingManager::Apply() {
  for (const Ref<IGraphicSetting>& setting : graphicSettings)
    if (setting) setting->Apply();
}

}  // namespace Kalvora::GraphicSettings
