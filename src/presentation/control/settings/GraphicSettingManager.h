// Stands above the controls of a settings panel whose changes wait for an "apply" button: { "onClick": "#Panel.Apply" }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora::GraphicSettings {

class IGraphicSetting {
 public:
  virtual ~IGraphicSetting() = default;
  virtual bool ApplyImmediately() const = 0;  // or with the whole panel
  virtual void SetApplyImmediately(bool value) = 0;
  virtual void Apply() = 0;
};

class GraphicSettingManager : public Described<GraphicSettingManager, Component> {
 public:
  static void Describe(ClassBuilder<GraphicSettingManager>& manager);
  void Apply();  // all that the player has changed, in the panel's order

  void Start() override;

 private:
  std::vector<Ref<IGraphicSetting>> graphicSettings;  // hidden ones too
};

}  // namespace Kalvora::GraphicSettings
