#include "engine/ui/Canvas.h"

#include "engine/input/Input.h"
#include "engine/ui/Interface.h"
#include "engine/ui/ScreenSafeArea.h"

namespace engine {

static const Register<Canvas, ScreenSafeArea> registered;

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

// How much of a phone's width stays free at each end, in pixels.
static float FreeAtEnds(const Input& input) {
  constexpr float CAMERA = 0.03f;  // less than it takes: windows have margins, too
  const bool isLongPhone = input.IsMobile() && input.screenWidth > 2 * input.screenHeight;
  return isLongPhone ? CAMERA * static_cast<float>(input.screenWidth) : 0;
}

void Canvas::FitScreen() {
  auto& rectangle = *gameObject->GetComponent<Rectangle>();
  if (space == CanvasSpace::World) return rectangle.SetActual(rectangle.size);
  const Input& input = Input::Current();
  const float end = gameObject->GetComponent<ScreenSafeArea>() ? FreeAtEnds(input) : 0;
  const Vector2 room{static_cast<float>(input.screenWidth) - 2 * end, static_cast<float>(input.screenHeight)};
  const float scale = ScaleFactor();
  transform->SetLocalScale({scale, scale, scale});
  transform->SetLocalPosition(Scale(room, rectangle.Pivot()) + Vector2{end, 0});
  rectangle.SetActual(room / scale);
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
