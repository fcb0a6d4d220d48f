#include "ui/framework/UIBase.h"

#include "engine/object/Hooks.h"

namespace Kalvora {

static const engine::Register<UIBase> registered;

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
  if (IsVisible()) return;
  isAwaken_ = true;
  GameObject& shown = CacheRoot();
  shown.SetActive(true);
  onShow.Raise();
  onShowWithObject.Raise(*this);
  OnShow();
  if (moveToLastSiblingOnShow) shown.SetSiblingIndex(INT32_MAX);
  engine::RunHooks(*this, "Show");
}

void UIBase::Hide() {
  if (!IsVisible()) return;
  isAwaken_ = true;
  CacheRoot().SetActive(false);
  onHide.Raise();
  onHideWithObject.Raise(*this);
  OnHide();
  engine::RunHooks(*this, "Hide");
}

void UIBase::SetVisible(bool isVisible) {
  if (isVisible == IsVisible()) return;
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
