// Widgets with a second look while something is on: a toggle, the mark of a selected entry. Whoever derives says what that is;
// the look follows in the next frame, and begins with the default one whenever the component is enabled.
#pragma once

#include "core/Names.h"
#include "engine/ui/Image.h"

namespace Kalvora {

struct TwoColors {
  Ref<engine::Graphic> graphic;
  Color defaultColor, selectedColor;
  static void Describe(ClassBuilder<TwoColors>& setting);
  void Show(bool selected) const;
};
struct TwoSprites {
  Ref<engine::Image> image;
  engine::Sprite *defaultSprite = nullptr, *selectedSprite = nullptr;
  static void Describe(ClassBuilder<TwoSprites>& setting);
  void Show(bool selected) const;
};
struct TwoObjects {  // one or the other is there
  Ref<GameObject> defaultObject, selectedObject;
  static void Describe(ClassBuilder<TwoObjects>& setting);
  void Show(bool selected) const;
};

template <class TSetting>
class TwoLooks : public Described<TwoLooks<TSetting>, Component> {
 public:
  using Setting = TSetting;
  static void Describe(ClassBuilder<TwoLooks>& looks) { looks.template Fields<&TwoLooks::settings>(); }
  std::vector<Setting> settings;

 protected:
  virtual bool IsOn() const = 0;
  void OnEnable() override { Show(false); }
  void Update() override {
    if (IsOn() != isShownOn_) Show(!isShownOn_);
  }

 private:
  void Show(bool on) {
    isShownOn_ = on;
    for (const Setting& setting : settings) setting.Show(on);
  }
  bool isShownOn_ = false;
};

}  // namespace Kalvora
