// What looks different while a toggle is on. The first three stand beside their toggle and follow it; at the moment they are
// enabled everything is as for off.
#pragma once

#include "core/Names.h"
#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"

namespace Kalvora {

class BaseToggleLook : public Described<BaseToggleLook, Component> {
 public:
  void Awake() override;
  void OnEnable() override;
  void Update() override;

 protected:
  virtual void Apply(bool isOn) = 0;

 private:
  Ref<engine::Toggle> toggle_;
  bool dirtyIsOn_ = false;
};

class ToggleActiveObject : public Described<ToggleActiveObject, BaseToggleLook> {
 public:
  static void Describe(ClassBuilder<ToggleActiveObject>& look);
  struct Setting {
    Ref<GameObject> defaultObject, selectedObject;
    static void Describe(ClassBuilder<Setting>& setting);
  };
  std::vector<Setting> settings;

  // For those who build windows.
  void SetActiveDefaultObject() { Apply(false); }
  void SwapDefaultObjectAndSelectedObject();

 protected:
  void Apply(bool isOn) override;
};

class ToggleGraphicColor : public Described<ToggleGraphicColor, BaseToggleLook> {
 public:
  static void Describe(ClassBuilder<ToggleGraphicColor>& look);
  struct Setting {
    Ref<engine::Graphic> graphic;
    Color defaultColor = Color::White(), selectedColor = Color::White();
    static void Describe(ClassBuilder<Setting>& setting);
  };
  std::vector<Setting> settings;

  void SetDefaultColorByGraphic();
  void SwapDefaultColorAndSelectedColor();

 protected:
  void Apply(bool isOn) override;
};

class ToggleImageSprite : public Described<ToggleImageSprite, BaseToggleLook> {
 public:
  static void Describe(ClassBuilder<ToggleImageSprite>& look);
  struct Setting {
    Ref<engine::Image> image;
    engine::Sprite* defaultSprite = nullptr;
    engine::Sprite* selectedSprite = nullptr;
    static void Describe(ClassBuilder<Setting>& setting);
  };
  std::vector<Setting> settings;

  void SetDefaultSpriteByImage();
  void SetImageByDefaultSprite() { Apply(false); }
  void SwapDefaultSpriteAndSelectedSprite();

 protected:
  void Apply(bool isOn) override;
};

// Switches objects when any toggle changes.
class ToggleActivator : public Described<ToggleActivator, Component> {
 public:
  static void Describe(ClassBuilder<ToggleActivator>& activator);
  Ref<engine::Toggle> toggle;
  std::vector<Ref<GameObject>> turnOnObjects, turnOffObjects;

  void OnToggle(bool isOn);
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Kalvora
