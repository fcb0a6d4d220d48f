#include "ui/framework/UIList.h"

#include "core/GenericUtils.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace Kalvora {

static const engine::Register<UIList> registered;

void UIList::Describe(ClassBuilder<UIList>& list) {
  list.Fields<&UIList::uiPrefab, &UIList::uiContainer, &UIList::doNotRemoveContainerChildren>();
}

void UIList::RemoveContainerChildren() {
  if (removedContainerChildren_ || doNotRemoveContainerChildren) return;
  removedContainerChildren_ = true;
  if (!uiContainer) return;
  if (uiPrefab && uiPrefab->Parent() == uiContainer.Get()) {  // the sample that all others are made from
    uiPrefab->SetActive(false);
    uiPrefab->SetParent(gameObject == uiContainer ? gameObject->Parent() : gameObject, false);
  }
  GenericUtils::RemoveChildren(*uiContainer);
}

void UIList::Prepare() {
  RemoveContainerChildren();
  std::erase_if(uis_, [](const auto& ui) { return !ui; });  // somebody has destroyed them
}

GameObject* UIList::ShowEntry(int index) {
  const auto at = static_cast<size_t>(index);
  if (at < uis_.size()) {
    if (uis_[at]) uis_[at]->SetActive(true);
    return uis_[at];
  }
  if (!uiPrefab || !uiContainer) {
    if (!std::exchange(warned_, true))
      engine::LogWarning("UIList", engine::Str(Name(), " has no template or no container for its entries"));
    return nullptr;
  }
  GameObject& made = engine::Instantiate(
      *uiPrefab,
      {.position = Vector3{}, .rotation = Quaternion{}, .parent = uiContainer, .worldPose = false, .active = true});
  made.transform.SetLocalScale({1, 1, 1});
  uis_.emplace_back(&made);
  return &made;
}

void UIList::HideFrom(int index) {
  for (size_t i = static_cast<size_t>(index); i < uis_.size(); ++i)
    if (uis_[i]) uis_[i]->SetActive(false);  // an entry may end others while it is filled
}

void UIList::HideAll() {
  RemoveContainerChildren();
  HideFrom(0);
}

}  // namespace Kalvora
