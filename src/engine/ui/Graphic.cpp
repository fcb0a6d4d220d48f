#include "engine/ui/Graphic.h"

#include "engine/ui/Interface.h"

namespace engine {

static const Register<GroupAlpha, Mask> registered;
static const ObjectKeys<GroupAlpha> groupKeys({"alpha"});

Graphic::Graphic() = default;
Graphic::~Graphic() = default;

void Graphic::Describe(ClassBuilder<Graphic>& graphic) {
  graphic.Fields<&Graphic::color, &Graphic::takesPointer>().Needs<class Rectangle>();
}
void GroupAlpha::Describe(ClassBuilder<GroupAlpha>& group) {
  group.Fields<&GroupAlpha::alpha>().Methods<&GroupAlpha::SetAlpha>();
}

Rectangle& Graphic::Rectangle() const {
  if (!rectangle_) rectangle_ = &gameObject->GetOrAddComponent<class Rectangle>();
  return *rectangle_;
}

void Graphic::Changed() const {
  if (gameObject) Interface::Current().Changed(*gameObject);
}

void Graphic::SizeChanged() const {
  Changed();
  if (!gameObject) return;
  class Rectangle& rectangle = Rectangle();
  if (rectangle.size.x <= 0 || rectangle.size.y <= 0) rectangle.NeedsLayout();
}

void GroupAlpha::SetAlpha(float value) {
  if (std::exchange(alpha, value) != value) Interface::Current().Changed(*gameObject);
}
void GroupAlpha::OnEnable() { Interface::Current().Changed(*gameObject); }
void GroupAlpha::OnDisable() { Interface::Current().Changed(*gameObject); }
void Mask::OnEnable() { Interface::Current().Changed(*gameObject); }
void Mask::OnDisable() { Interface::Current().Changed(*gameObject); }

}  // namespace engine
