#include "engine/ui/Dropdown.h"

#include <algorithm>

#include "engine/ui/Canvas.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Modal.h"
#include "engine/ui/Pointers.h"

namespace engine {

static const Register<Dropdown, AdvancedDropdown, DropdownItem, DropdownList> registered;
static const ObjectKeys<BaseDropdown, Dropdown> keys({"options"}, KeysOf::Below);

void DropdownOption::Describe(ClassBuilder<DropdownOption>& option) {
  option.Fields<&DropdownOption::text, &DropdownOption::image>();
}
void DropdownItem::Describe(ClassBuilder<DropdownItem>& item) {
  item.Fields<&DropdownItem::label, &DropdownItem::icon, &DropdownItem::mark>();
}
void DropdownList::Describe(ClassBuilder<DropdownList>& list) {
  list.Fields<&DropdownList::item, &DropdownList::view>();
}
void BaseDropdown::Describe(ClassBuilder<BaseDropdown>& dropdown) {
  dropdown
      .Fields<&BaseDropdown::options, &BaseDropdown::value, &BaseDropdown::label, &BaseDropdown::icon,
              &BaseDropdown::list, &BaseDropdown::longest, &BaseDropdown::onValueChanged>()
      .Methods<&BaseDropdown::SetValue, &BaseDropdown::Open, &BaseDropdown::Close>();
}

void BaseDropdown::Awake() { Show(); }
void BaseDropdown::OnDisable() {
  Close();
  Control::OnDisable();
}

void BaseDropdown::SetOptions(std::optional<std::vector<DropdownOption>> wanted) {
  options = std::move(wanted);
  Close();
  value = std::clamp(value, 0, std::max(0, static_cast<int32_t>(options ? options->size() : 0) - 1));
  Show();
}

void BaseDropdown::Change(int32_t wanted, bool tell) {
  wanted = std::clamp(wanted, 0, std::max(0, static_cast<int32_t>(options ? options->size() : 0) - 1));
  if (std::exchange(value, wanted) == wanted) return;
  Show();
  if (tell) onValueChanged.Raise(value);
}

void BaseDropdown::Show() {
  const auto index = static_cast<size_t>(value);
  const DropdownOption* chosen = options && index < options->size() ? &(*options)[index] : nullptr;
  if (label) label->SetText(chosen ? chosen->text : std::string());
  if (!icon) return;
  icon->SetSprite(chosen ? chosen->image : nullptr);
  icon->gameObject->SetActive(chosen && chosen->image);
}

// ---------------------------------------------------------------- the open list

// Covers the screen below the open list: a press beside the list, or escape, closes it.
class DropdownCover : public Described<DropdownCover, Button> {
 public:
  bool OnKey(const KeyPressed& key) override {
    if (key.key != KeyCode::Escape) return Button::OnKey(key);
    if (!key.repeated) Click();
    return true;
  }
};

void BaseDropdown::Open() {
  if (IsOpen() || !IsInteractable() || !list || !list->item || !options || options->empty()) return;
  Canvas* canvas = gameObject->GetComponentInParent<Canvas>(true);
  if (!canvas) return;
  GameObject& top = *canvas->RootCanvas().gameObject;

  GameObject& blocker = CreateObject("Dropdown list", &top);
  blocker_ = &blocker;
  auto& cover = blocker.AddComponent<Rectangle>();
  cover.SetAnchor({{0, 0}, {1, 1}});
  blocker.AddComponent<Image>().SetColor(Color::Clear());
  blocker.AddComponent<Modal>();
  auto& beside = blocker.AddComponent<DropdownCover>();
  beside.sound.clear();
  beside.onClick.Add(this, &BaseDropdown::Close);

  auto& made = *Instantiate(*list->gameObject, {.parent = &blocker, .worldPose = false, .active = true})
                    .GetComponent<DropdownList>();
  DropdownItem& pattern = *made.item;
  DropdownItem* chosen = nullptr;
  const bool havePictures =
      std::ranges::any_of(*options, [](const DropdownOption& option) { return option.image != nullptr; });
  for (int32_t i = 0; i < static_cast<int32_t>(options->size()); ++i) {
    const DropdownOption& option = (*options)[static_cast<size_t>(i)];
    DropdownItem& item =
        Instantiate(pattern, {.parent = pattern.gameObject->Parent(), .worldPose = false, .active = true});
    if (item.label) item.label->SetText(option.text);
    if (item.icon) {
      item.icon->SetSprite(option.image);
      item.icon->gameObject->SetActive(havePictures);  // so that all names begin in one line
    }
    if (item.mark) item.mark->SetActive(i == value);
    item.onClick.Add(this, [this, i] { Choose(i); });
    if (i == value) chosen = &item;
  }
  pattern.gameObject->SetActive(false);

  Interface::Current().ForceLayout();
  auto& area = *made.gameObject->GetComponent<Rectangle>();
  const float chrome = made.view ? area.Size().y - made.view->ViewSize().y : 0;
  PlaceList(area, cover, std::min(longest, (made.view ? made.view->ContentSize().y : area.Size().y) + chrome));
  Interface::Current().ForceLayout();
  if (!chosen) return;
  if (made.view) made.view->ScrollTo(*chosen->gameObject->GetComponent<Rectangle>());
  chosen->Select();
}

// Below the dropdown, or above it where there is more room.
void BaseDropdown::PlaceList(Rectangle& made, Rectangle& canvas, float height) {
  const Rectangle& own = *gameObject->GetComponent<Rectangle>();
  const Rect area = own.Area(), room = canvas.Area();
  const auto onCanvas = [&](Vector2 p) {
    return canvas.transform->InverseTransformPoint(own.transform->TransformPoint(p)).XY() - Vector2{room.x, room.y};
  };
  const Vector2 low = onCanvas({area.x, area.y}), high = onCanvas({area.x + area.width, area.y + area.height});
  const bool below = low.y >= height || low.y >= room.height - high.y;
  made.SetPivot({0, below ? 1.0f : 0.0f});
  made.SetSize({high.x - low.x, std::min(height, below ? low.y : room.height - high.y)});
  const Vector2 at{low.x / room.width, (below ? low.y : high.y) / room.height};
  made.SetAnchor({at, at});
}

void BaseDropdown::Close() {
  if (!IsOpen()) return;
  const bool hadSelection = Pointers::Current().Selected() && Pointers::Current().Selected()->IsChildOf(*blocker_);
  Destroy(*blocker_);
  blocker_ = nullptr;
  if (hadSelection && IsActiveAndEnabled()) Select();
}

void BaseDropdown::Choose(int32_t index) {
  Close();
  SetValue(index);
}

void BaseDropdown::OnPointerClick(const PointerEvent& event) {
  if (event.button != 0 || !IsInteractable()) return;
  PlaySound();
  Open();
}
bool BaseDropdown::OnKey(const KeyPressed& key) {
  if (!Confirms(key)) return false;
  Open();
  return true;
}

}  // namespace engine
