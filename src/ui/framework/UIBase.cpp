#include "ui/framework/UIBase.h"

#include <algorithm>

#include "engine/object/Hooks.h"
#include "engine/ui/Rectangle.h"

namespace Kalvora {

static const engine::Register<UIBase> registered;

UIBase::UIBase() = default;
UIBase::~UIBase() = default;

void UIBase::Describe(ClassBuilder<UIBase>& panel) {
  panel
      .Fields<&UIBase::hideOnAwake, &UIBase::moveToLastSiblingOnShow, &UIBase::root, &UIBase::onShow, &UIBase::onHide,
              &UIBase::onShowWithObject, &UIBase::onHideWithObject>()
      .Methods<&UIBase::Show, &UIBase::Hide, &UIBase::Toggle, &UIBase::SetVisible>();
}

GameObject& UIBase::CacheRoot() {
  if (!root) root = gameObject;
  return root ? *root : *gameObject;  // its object may be on its way out
}

void UIBase::CacheComponents() {
  CacheRoot();
  alreadyCachedComponents_ = true;
}

bool UIBase::IsVisible() {
  if (!alreadyCachedComponents_) CacheComponents();
  return CacheRoot().IsActive();
}

void UIBase::Show() {
  isAwaken_ = true;  // also when only what lies above it is hidden yet
  if (IsVisible()) return;
  GameObject& shown = CacheRoot();
  shown.SetActive(true);
  onShow.Raise();
  if (!IsVisible()) return;  // a listener has hidden it again
  onShowWithObject.Raise(*this);
  OnShow();
  if (moveToLastSiblingOnShow) shown.SetSiblingIndex(INT32_MAX);
  engine::RunHooks(*this, "Show");
}

void UIBase::Hide() {
  isAwaken_ = true;
  if (!IsVisible()) return;
  CacheRoot().SetActive(false);
  onHide.Raise();
  onHideWithObject.Raise(*this);
  OnHide();
  engine::RunHooks(*this, "Hide");
}

void UIBase::SetVisible(bool isVisible) {
  if (isVisible) Show();
  else Hide();
}

// By a window that was opened later, so that the player doesn't see that this one is still open.
static bool IsCovered(const GameObject& panel) {
  const auto* place = panel.GetComponent<engine::Rectangle>();
  if (!place || !panel.Parent()) return false;
  const engine::Rect area = place->Area();
  const Vector2 middle = panel.transform.TransformPoint({area.x + area.width / 2, area.y + area.height / 2}).XY();
  return std::ranges::any_of(panel.Parent()->Children(), [&](const auto& other) {
    const auto* front = other->template GetComponent<engine::Rectangle>();
    return front && other->IsActive() && other->SiblingIndex() > panel.SiblingIndex() && front->Contains(middle);
  });
}
void UIBase::Toggle() {
  if (moveToLastSiblingOnShow && IsVisible() && IsCovered(CacheRoot())) CacheRoot().SetSiblingIndex(INT32_MAX);
  else SetVisible(!IsVisible());
}

// A panel that code has shown or hidden before it woke stays as it is.
void UIBase::Awake() {
  if (isAwaken_) return;
  isAwaken_ = true;
  if (hideOnAwake) Hide();
  else Show();
}

}  // namespace Kalvora
