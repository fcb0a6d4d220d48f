// Widgets with a second look while something is on: a toggle, the mark of a selected entry. A subclass says what
// that is. The look follows in the next frame; whenever the component is enabled it begins with the default one.
#pragma once

#include "core/Names.h"
#include "engine/ui/Image.h"

namespace Kalvora {

class TwoLooks : public Described<TwoLooks, Component> {
 protected:
  virtual bool IsOn() const = 0;
  virtual void Show(bool on) = 0;
  void OnEnable() override { Show(isShownOn_ = false); }
  void Update() override {
    if (IsOn() != isShownOn_) Show(isShownOn_ = !isShownOn_);
  }

 private:
  bool isShownOn_ = false;
};

class TwoColors : public Described<TwoColors, TwoLooks> {
 public:
  static void Describe(ClassBuilder<TwoColors>& looks);
  struct Setting {
    Ref<engine::Graphic> graphic;
    Color defaultColor = Color::White(), selectedColor = Color::White();
    static void Describe(ClassBuilder<Setting>& setting);
  };
  std::vector<Setting> settings;

  // For code that builds windows, as are those of the other kinds.
  void SetDefaultColorByGraphic();
  void SwapDefaultColorAndSelectedColor();

 protected:
  void Show(bool on) override;
};

class TwoSprites : public Described<TwoSprites, TwoLooks> {
 public:
  static void Describe(ClassBuilder<TwoSprites>& looks);
  struct Setting {
    Ref<engine::Image> image;
    engine::Sprite *defaultSprite = nullptr, *selectedSprite = nullptr;
    static void Describe(ClassBuilder<Setting>& setting);
  };
  std::vector<Setting> settings;

  void SetDefaultSpriteByImage();
  void SetImageByDefaultSprite() { Show(false); }
  void SwapDefaultSpriteAndSelectedSprite();

 protected:
  void Show(bool on) override;
};

// One object or the other is there.
class TwoObjects : public Described<TwoObjects, TwoLooks> {
 public:
  static void Describe(ClassBuilder<TwoObjects>& looks);
  struct Setting {
    Ref<GameObject> defaultObject, selectedObject;
    static void Describe(ClassBuilder<Setting>& setting);
  };
  std::vector<Setting> settings;

  void SetActiveDefaultObject() { Show(false); }
  void SwapDefaultObjectAndSelectedObject();

 protected:
  void Show(bool on) override;
};

}  // namespace Kalvora
