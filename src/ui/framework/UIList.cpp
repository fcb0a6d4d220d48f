#include "ui/framework/UIList.h"

#include <algorithm>

#include "core/GenericUtils.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/ui/ScrollView.h"
#include "ui/framework/UIDragHandler.h"

namespace Kalvora {

static const engine::Register<UIList> registered;

void UIList::Describe(ClassBuilder<UIList>& list) {
  list.Fields<&UIList::uiPrefab, &UIList::uiContainer, &UIList::doNotRemoveContainerChildren>();
}

void UIList::RemoveContainerChildren() {
  if (removedContainerChildren_ || doNotRemoveContainerChildren) return;
  removedContainerChildren_ = true;
  if (!uiContainer) return;
  if (uiContainer->GetComponentInChildren<engine::ScrollView>(true)) {  // no sample, and not to be had again
    engine::LogError("UIList", engine::Str(uiContainer->name, ", where ", Name(),
                                           " puts its entries, holds a whole list: is that list's Entries meant?"));
    return;
  }
  if (uiPrefab && uiPrefab->Parent() == uiContainer.Get()) {  // the sample that all others are made from
    uiPrefab->SetActive(false);
    uiPrefab->SetParent(gameObject == uiContainer ? gameObject->Parent() : gameObject, false);
  }
  GenericUtils::RemoveChildren(*uiContainer);
}

void UIList::Prepare() {
  RemoveContainerChildren();
  const bool isDragging = !UIDragHandler::DraggingObjects().empty();
  std::erase_if(uis_, [&](const Entry& entry) {
    if (!entry.ui) return true;  // destroyed from outside
    if (!isDragging || !UIDragHandler::DraggingFrom(*entry.ui)) return false;
    dragged_.push_back(entry);
    return true;
  });
}

GameObject* UIList::ShowEntry(int index, uint64_t key) {
  const auto at = static_cast<size_t>(index);
  if (at >= maxEntries) return nullptr;
  const auto dragged =
      std::ranges::find_if(dragged_, [&](const Entry& entry) { return entry.ui && key != 0 && entry.key == key; });
  if (dragged != dragged_.end()) {
    uis_.insert(uis_.begin() + std::min(index, static_cast<int>(uis_.size())), *dragged);
    dragged_.erase(dragged);
    PutInOrder();
  }
  if (at < uis_.size()) {
    uis_[at].key = key;
    if (uis_[at].ui) uis_[at].ui->SetActive(true);
    return uis_[at].ui;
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
  uis_.push_back({&made, key});
  return &made;
}

// Entries lie in the container as they serve the records.
void UIList::PutInOrder() {
  for (const Entry& entry : uis_)
    if (entry.ui) UIDragHandler::PlaceOf(*entry.ui).SetSiblingIndex(INT32_MAX);
}

void UIList::HideFrom(int index) {
  const std::vector<Entry> gone = std::exchange(dragged_, {});
  uis_.insert(uis_.end(), gone.begin(), gone.end());
  for (size_t i = static_cast<size_t>(index); i < uis_.size(); ++i)
    if (uis_[i].ui) uis_[i].ui->SetActive(false);  // an entry may end others while it is filled
  if (!gone.empty()) PutInOrder();
}

uint64_t UIList::KeyOf(const GameObject& entry) const {
  const auto found = std::ranges::find_if(uis_, [&](const Entry& each) { return each.ui == &entry; });
  return found == uis_.end() ? 0 : found->key;
}

void UIList::HideAll() {
  RemoveContainerChildren();
  HideFrom(0);
}

}  // namespace Kalvora
