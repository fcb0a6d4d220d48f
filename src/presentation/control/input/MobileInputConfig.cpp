#include "presentation/control/input/MobileInputConfig.h"

#include <algorithm>
#include <cmath>

#include "engine/object/App.h"
#include "presentation/control/input/MobileInputConfigManager.h"

namespace Kalvora {

static const engine::Register<MobileInputConfig> registered;

void MobileInputConfig::Describe(ClassBuilder<MobileInputConfig>& config) {
  config
      .Fields<&MobileInputConfig::saveKey, &MobileInputConfig::defaultPosition, &MobileInputConfig::defaultScale,
              &MobileInputConfig::minScale, &MobileInputConfig::maxScale, &MobileInputConfig::defaultAlpha,
              &MobileInputConfig::minAlpha, &MobileInputConfig::maxAlpha, &MobileInputConfig::isEditMode,
              &MobileInputConfig::autoSave>()
      .Needs<engine::Rectangle>()
      .Needs<engine::GroupAlpha>();
}

void MobileInputConfig::OnEnable() {
  LoadPosition();
  LoadScale();
  LoadAlpha();
}

// ---------------------------------------------------------------- what is kept

static engine::Preferences& Kept() { return engine::App::Current().preferences; }
static void Keep(const std::string& key, float value) {
  Kept().SetFloat(key, value);
  Kept().Flush();
}

// The file may say anything: what can't have been chosen here is as good as nothing.
static float Kept(const std::string& key, float otherwise, float minimum, float maximum) {
  const float kept = Kept().GetFloat(key, otherwise);
  return kept >= minimum && kept <= maximum ? kept : otherwise;
}

Vector2 MobileInputConfig::SavedPosition() const {
  const Vector2 kept{Kept().GetFloat(SaveKeyX(), defaultPosition.x), Kept().GetFloat(SaveKeyY(), defaultPosition.y)};
  return std::isfinite(kept.x) && std::isfinite(kept.y) ? kept : defaultPosition;
}
float MobileInputConfig::SavedScale() const { return Kept(SaveKeyScale(), defaultScale, minScale, maxScale); }
float MobileInputConfig::SavedAlpha() const { return Kept(SaveKeyAlpha(), defaultAlpha, minAlpha, maxAlpha); }
void MobileInputConfig::SetSavedPosition(Vector2 position) {
  Kept().SetFloat(SaveKeyX(), position.x);
  Keep(SaveKeyY(), position.y);
}
void MobileInputConfig::SetSavedScale(float scale) { Keep(SaveKeyScale(), scale); }
void MobileInputConfig::SetSavedAlpha(float alpha) { Keep(SaveKeyAlpha(), alpha); }

// ---------------------------------------------------------------- as it is now

engine::Rectangle& MobileInputConfig::Place() const { return gameObject->GetOrAddComponent<engine::Rectangle>(); }
engine::GroupAlpha& MobileInputConfig::Group() const { return gameObject->GetOrAddComponent<engine::GroupAlpha>(); }

Vector2 MobileInputConfig::CurrentPosition() const { return Place().AnchoredPosition(); }
float MobileInputConfig::CurrentScale() const { return transform->LocalScale().x; }
float MobileInputConfig::CurrentAlpha() const { return Group().alpha; }
void MobileInputConfig::SetCurrentPosition(Vector2 position) { Place().SetAnchoredPosition(position); }
void MobileInputConfig::SetCurrentScale(float scale) { transform->SetLocalScale({scale, scale, scale}); }
void MobileInputConfig::SetCurrentAlpha(float alpha) { Group().SetAlpha(chosenAlpha_ = alpha); }
void MobileInputConfig::SetScale(float amount) { SetCurrentScale(std::max(minScale, std::min(amount, maxScale))); }
void MobileInputConfig::SetAlpha(float amount) { SetCurrentAlpha(std::max(minAlpha, std::min(amount, maxAlpha))); }

void MobileInputConfig::LoadPosition() {
  const Vector2 position = SavedPosition();
  SetCurrentPosition(position);
  onLoadPosition.Raise({position.x, position.y, 0});
}
void MobileInputConfig::LoadScale() {
  SetCurrentScale(SavedScale());
  onLoadScale.Raise(CurrentScale());
}
void MobileInputConfig::LoadAlpha() {
  SetCurrentAlpha(SavedAlpha());
  onLoadAlpha.Raise(CurrentAlpha());
}

void MobileInputConfig::SavePosition() {
  if (!isEditMode) return;
  const Vector2 position = CurrentPosition();
  SetSavedPosition(position);
  onSavePosition.Raise({position.x, position.y, 0});
}
void MobileInputConfig::SaveScale() {
  if (!isEditMode) return;
  SetSavedScale(CurrentScale());
  onSaveScale.Raise(CurrentScale());
}
void MobileInputConfig::SaveAlpha() {
  if (!isEditMode) return;
  SetSavedAlpha(chosenAlpha_);
  onSaveAlpha.Raise(chosenAlpha_);
}

void MobileInputConfig::ResetPosition() {
  if (isEditMode) SetCurrentPosition(defaultPosition);
}
void MobileInputConfig::ResetScale() {
  if (isEditMode) SetCurrentScale(defaultScale);
}
void MobileInputConfig::ResetAlpha() {
  if (isEditMode) SetCurrentAlpha(defaultAlpha);
}

// ---------------------------------------------------------------- moved by hand

void MobileInputConfig::OnPointerDown(const engine::PointerEvent&) {
  if (!isEditMode) return;
  if (MobileInputConfigManager* manager = MobileInputConfigManager::Instance()) manager->SelectMobileInput(this);
}
void MobileInputConfig::OnBeginDrag(const engine::PointerEvent& event) {
  if (isEditMode) lastMousePosition_ = event.position;
}
void MobileInputConfig::OnDrag(const engine::PointerEvent& event) {
  if (!isEditMode) return;
  const Vector2 way = event.position - lastMousePosition_;
  lastMousePosition_ = event.position;
  transform->Translate({way.x, way.y, 0});
}
void MobileInputConfig::OnEndDrag(const engine::PointerEvent&) {
  if (autoSave) SavePosition();
}

}  // namespace Kalvora
