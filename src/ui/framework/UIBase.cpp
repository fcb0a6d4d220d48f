#include "ui/framework/UIBase.h"

#include "engine/object/Hooks.h"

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

void UIBase::Toggle() { SetVisible(!IsVisible()); }

// A panel that code has shown or hidden before it woke stays as it is.
void UIBase::Awake() {
  if (isAwaken_) return;
  isAwaken_ = true;
  if (hideOnAwake) Hide();
  else Show();
}

}  // namespace Kalvora
