/*
 * Switches between numbered texts or pages, hides list entries that are out of view and aligns a
 * layout group. An index outside its list changes nothing. ScrollHider needs its calls in order:
 * Setup stores the visible range of a scroll view, then HideObject tests entries against it. That
 * range is shared by the whole app, so each list needs its own Setup just before its entries.
 */
#include "ui/framework/utils/Pages.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<SimpleNextPreviousTextManager, SimplePageManager, SetLayoutChildElement> registered;

template <class T>
static bool Has(const std::vector<T>& list, int32_t index) {
  // The size is unsigned: cmp_less compares by value, without converting the index. An empty list
  // has no valid index.
  return index >= 0 && std::cmp_less(index, list.size());
}

// ---------------------------------------------------------------- texts

void SimpleNextPreviousTextManager::Describe(ClassBuilder<SimpleNextPreviousTextManager>& manager) {
  using Manager = SimpleNextPreviousTextManager;
  manager.Fields<&Manager::textComponent, &Manager::settings, &Manager::index>()
      .Methods<&Manager::SetIndex, &Manager::Next, &Manager::Previous>();
}
void SimpleNextPreviousTextManager::Settings::Describe(ClassBuilder<Settings>& settings) {
  settings.Fields<&Settings::text, &Settings::onEnter>();
}
SimpleNextPreviousTextManager::Settings& SimpleNextPreviousTextManager::Settings::operator=(const Settings& other) {
  text = other.text;
  // Of the event, only its FileCalls are carried over.
  onEnter.SetFileCalls(other.onEnter.FileCalls());
  return *this;
}

void SimpleNextPreviousTextManager::SetIndex(int32_t wanted) {
  if (!Has(settings, wanted)) return;
  // Index and text are set before the event is raised, so its listeners find the new state.
  // Entering the same index again raises it again.
  index = wanted;
  const Settings& entered = settings[static_cast<size_t>(index)];
  if (textComponent) textComponent->SetText(entered.text);
  entered.onEnter.Raise();
}

// ---------------------------------------------------------------- panels

void SimplePageManager::Describe(ClassBuilder<SimplePageManager>& manager) {
  manager.Fields<&SimplePageManager::pages, &SimplePageManager::previousIndex>()
      .Methods<&SimplePageManager::HideAll, &SimplePageManager::GoTo, &SimplePageManager::GoBack>();
}
void SimplePageManager::HideAll() {
  for (const auto& page : pages)
    if (page) page->Hide();
}
void SimplePageManager::GoTo(int32_t index) {
  if (!Has(pages, index)) return;
  // The wanted page is hidden too and then shown anew; if its entry is null, all stay hidden.
  HideAll();
  previousIndex = index;
  if (UIBase* page = pages[static_cast<size_t>(index)]) page->Show();
}

// ---------------------------------------------------------------- entries in view

struct ScrolledContent {
  float contentTop = 0, contentBottom = 0;
};
static ScrolledContent& InView() { return engine::App::Current().Shared<ScrolledContent>(); }

void ScrollHider::Setup(const engine::ScrollView& scrollView) {
  const float whole = scrollView.ContentSize().y, view = scrollView.ViewSize().y;
  // VerticalPosition is 1 at the top and 0 at the end. With content of 1000, a view of 300 and
  // position 0.75, the range is 175 to 475.
  const float top = (1 - scrollView.VerticalPosition()) * (whole - view);
  InView() = {top, top + view};
}

bool ScrollHider::HideObject(GameObject* object, engine::GroupAlpha* canvasGroup, float position, float height) {
  const auto [contentTop, contentBottom] = InView();
  const auto isInView = [&](float at) { return contentTop < at && at < contentBottom; };
  const float top = std::abs(position);
  // One edge within the range is enough: with 175 to 475 in view, an entry from 150 to 200 is
  // seen, one from 475 to 525 is not.
  const bool seen = isInView(top) || isInView(top + height);
  if (!canvasGroup && object) canvasGroup = object->GetComponent<engine::GroupAlpha>();
  // Without a group nothing is hidden, but the caller still gets the answer.
  if (canvasGroup) canvasGroup->SetAlpha(seen ? 1 : 0);
  return seen;
}

// ---------------------------------------------------------------- groups

void SetLayoutChildElement::Describe(ClassBuilder<SetLayoutChildElement>& component) {
  using Setter = SetLayoutChildElement;
  component.Fields<&Setter::layoutGroup>()
      .Methods<&Setter::SetChildElement, &Setter::SetUpperLeft, &Setter::SetUpperCenter, &Setter::SetUpperRight,
               &Setter::SetMiddleLeft, &Setter::SetMiddleCenter, &Setter::SetMiddleRight, &Setter::SetLowerLeft,
               &Setter::SetLowerCenter, &Setter::SetLowerRight>();
}
void SetLayoutChildElement::SetChildElement(int32_t value) {
  // The cast checks nothing itself, so other values must be stopped before it.
  if (layoutGroup && value >= 0 && value <= 8) layoutGroup->SetAlign(static_cast<engine::Align>(value));
}

}  // namespace Kalvora
