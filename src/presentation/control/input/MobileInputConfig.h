// Where the player wants a control on the screen to be, how large and how clear. Stands on the control's own object and
// brings back what was kept whenever that is shown. While the layout is edited (MobileInputConfigManager) it can be
// dragged about.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/PointerEvent.h"

namespace Kalvora {

class MobileInputConfig : public Described<MobileInputConfig, Component>,
                          public virtual engine::IPointerDown,
                          public virtual engine::IBeginDrag,
                          public virtual engine::IDrag,
                          public virtual engine::IEndDrag {
 public:
  static void Describe(ClassBuilder<MobileInputConfig>& config);

  std::string saveKey = "_ANY_KEY_NAME_";  // each control has its own
  Vector2 defaultPosition;                 // in units, from where the layout holds it
  float defaultScale = 1, minScale = 0.1f, maxScale = 2;
  float defaultAlpha = 1, minAlpha = 0.1f, maxAlpha = 1;
  bool isEditMode = false;
  bool autoSave = false;  // the place, when a drag ends

  Event<Vector3> onLoadPosition, onSavePosition;
  Event<float> onLoadScale, onSaveScale;
  Event<float> onLoadAlpha, onSaveAlpha;

  // ---- what is kept
  static constexpr std::string_view KEY_X = "_X", KEY_Y = "_Y", KEY_SCALE = "_SCALE", KEY_ALPHA = "_ALPHA";
  std::string SaveKeyX() const { return saveKey + std::string(KEY_X); }
  std::string SaveKeyY() const { return saveKey + std::string(KEY_Y); }
  std::string SaveKeyScale() const { return saveKey + std::string(KEY_SCALE); }
  std::string SaveKeyAlpha() const { return saveKey + std::string(KEY_ALPHA); }
  Vector2 SavedPosition() const;
  float SavedScale() const;
  float SavedAlpha() const;
  void SetSavedPosition(Vector2 position);
  void SetSavedScale(float scale);
  void SetSavedAlpha(float alpha);

  // ---- as it is now
  Vector2 CurrentPosition() const;
  float CurrentScale() const;
  float CurrentAlpha() const;
  void SetCurrentPosition(Vector2 position);
  void SetCurrentScale(float scale);
  void SetCurrentAlpha(float alpha);
  void SetScale(float amount);  // within its bounds, as the next
  void SetAlpha(float amount);

  void LoadPosition();
  void LoadScale();
  void LoadAlpha();
  // Only while it is edited, like the resets, which keep nothing.
  void SavePosition();
  void SaveScale();
  void SaveAlpha();
  void ResetPosition();
  void ResetScale();
  void ResetAlpha();

  void OnPointerDown(const engine::PointerEvent& event) override;
  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnEndDrag(const engine::PointerEvent& event) override;

 protected:
  void OnEnable() override;

 private:
  engine::Rectangle& Place() const;
  engine::GroupAlpha& Group() const;
  Vector2 lastMousePosition_;
  float chosenAlpha_ = 1;  // a control beside it shows a part of that while it is idle
};

}  // namespace Kalvora
