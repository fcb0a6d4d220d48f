#include "engine/ui/Control.h"

#include <algorithm>
#include <cmath>

#include "engine/object/App.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Theme.h"

namespace engine {

static const ObjectKeys<Control> keys({"interactable", "sound"}, KeysOf::Below);

// ---------------------------------------------------------------- all of them

namespace {
struct ShownControls {
  std::vector<Control*> list;
};
}  // namespace

const std::vector<Control*>& Control::All() { return App::Current().Shared<ShownControls>().list; }

Control::Control() = default;
Control::~Control() = default;

void Control::Describe(ClassBuilder<Control>& control) {
  control
      .Fields<&Control::interactable, &Control::face, &Control::hoverSprite, &Control::pressedSprite,
              &Control::disabledSprite, &Control::sound>()
      .Methods<&Control::SetInteractable>();
}

void Control::OnEnable() {
  App::Current().Shared<ShownControls>().list.push_back(this);
  hovered_ = pressed_ = false;
  ShowState();
  if (IsSelected()) OnSelect();  // when it was selected, it couldn't hear of it
}
void Control::OnDisable() {
  std::erase(App::Current().Shared<ShownControls>().list, this);
  const bool lit = hovered_ || pressed_;
  hovered_ = pressed_ = false;
  if (lit) ShowState();
  if (IsSelected()) Pointers::Current().Select(nullptr);
}

void Control::SetInteractable(bool wanted) {
  if (std::exchange(interactable, wanted) == wanted) return;
  ShowState();
}
bool Control::IsSelected() const { return Pointers::Current().Selected() == gameObject; }
void Control::Select() { Pointers::Current().Select(gameObject); }

void Control::OnPointerEnter(const PointerEvent&) {
  hovered_ = true;
  ShowState();
}
void Control::OnPointerLeave(const PointerEvent&) {
  hovered_ = false;
  ShowState();
}
void Control::OnPointerDown(const PointerEvent& event) {
  pressed_ = event.button == 0;
  ShowState();
}
void Control::OnPointerUp(const PointerEvent&) {
  pressed_ = false;
  ShowState();
}

void Control::ShowState() {
  Image* image = face ? face.Get() : gameObject->GetComponent<Image>();
  if (!image) return;
  if (!interactable)
    return image->ShowInstead(disabledSprite, disabledSprite ? Color::White() : Color{0.55f, 0.55f, 0.55f, 0.8f});
  if (pressed_)
    return image->ShowInstead(pressedSprite, pressedSprite ? Color::White() : Color{0.78f, 0.78f, 0.78f, 1});
  if (IsLit()) return image->ShowInstead(hoverSprite, Color::White());
  image->ShowInstead(nullptr, Color::White());
}

bool Control::IsLit() const { return hovered_ || (IsSelected() && Pointers::Current().SelectedByKeys()); }

void Control::PlaySound() const {
  if (const NamedSound* named = Theme::Current().Sound(sound)) Interface::Current().onSound.Raise(*named);
}

bool Control::Confirms(const KeyPressed& key) {
  return (key.key == KeyCode::Return || key.key == KeyCode::KeypadEnter || key.key == KeyCode::Space) &&
         !key.repeated && Pointers::Current().Navigates();
}

}  // namespace engine
