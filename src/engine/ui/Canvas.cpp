#include "engine/ui/Canvas.h"

#include "engine/input/Input.h"
#include "engine/ui/Interface.h"

namespace engine {

static const Register<Canvas> registered;

void Canvas::Describe(ClassBuilder<Canvas>& canvas) {
  canvas.Fields<&Canvas::space, &Canvas::order, &Canvas::designSize, &Canvas::largerOnPhones, &Canvas::pixelsPerUnit>()
      .Needs<Rectangle>();
}

Canvas& Canvas::RootCanvas() {
  Canvas* root = this;
  for (GameObject* at = gameObject->Parent(); at; at = at->Parent())
    if (auto* canvas = at->GetComponent<Canvas>()) root = canvas;
  return *root;
}

float Canvas::ScaleFactor() const {
  if (space == CanvasSpace::World) return pixelsPerUnit;
  const Input& input = Input::Current();
  if (designSize.x <= 0 || designSize.y <= 0) return 1;
  const float fits = std::min(static_cast<float>(input.screenWidth) / designSize.x,
                              static_cast<float>(input.screenHeight) / designSize.y);
  return input.IsMobile() ? fits * largerOnPhones : fits;
}

void Canvas::FitScreen() {
  auto& rectangle = *gameObject->GetComponent<Rectangle>();
  if (space == CanvasSpace::World) return rectangle.SetActual(rectangle.size);
  const Input& input = Input::Current();
  const Vector2 screen{static_cast<float>(input.screenWidth), static_cast<float>(input.screenHeight)};
  const float scale = ScaleFactor();
  transform->SetLocalScale({scale, scale, scale});
  transform->SetLocalPosition(Scale(screen, rectangle.Pivot()));
  rectangle.SetActual(screen / scale);
}

void Canvas::Awake() {
  if (&RootCanvas() == this) return FitScreen();
  auto& rectangle = *gameObject->GetComponent<Rectangle>();
  if (rectangle.anchor == Anchor{} && rectangle.size == Vector2{})
    rectangle.SetAnchor({{0, 0}, {1, 1}});  // a canvas on a canvas covers it
}
void Canvas::OnEnable() { Interface::Current().Add(*this); }
void Canvas::OnDisable() { Interface::Current().Remove(*this); }

}  // namespace engine
