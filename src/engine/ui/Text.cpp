#include "engine/ui/Text.h"

#include <cmath>

#include "engine/object/App.h"
#include "engine/ui/FittingSize.h"
#include "engine/ui/Theme.h"

namespace engine {

static const Register<Text, AdvancedText> registered;
static const ObjectKeys<BaseText, Text> keys({"text", "style", "fontSize"}, KeysOf::Below);

BaseText::BaseText() { takesPointer = false; }
BaseText::~BaseText() = default;

void BaseText::Describe(ClassBuilder<BaseText>& text) {
  text.Fields<&BaseText::text, &BaseText::style, &BaseText::fontSize, &BaseText::align, &BaseText::wrap,
              &BaseText::tags>()
      .Methods<&BaseText::SetText>();
}

const TextStyle& BaseText::Style() const {
  if (!found_) found_ = &Theme::Current().Text(style);
  return *found_;
}
Color BaseText::DefaultColor() const { return Style().color; }
float BaseText::FontSize() const { return fontSize > 0 ? fontSize : Style().size; }

void BaseText::ChangeText(std::string_view value) {
  text = value;
  shaped_ = false;
  SizeChanged();
}
void BaseText::SetStyle(std::string_view value) {
  if (style == value) return;
  style = value;
  found_ = nullptr;
  shaped_ = false;
  SizeChanged();
}
void BaseText::SetAlign(Align value) {
  if (std::exchange(align, value) != value) Changed();
}

void BaseText::Shape() {
  if (shaped_) return;
  shaped_ = true;
  painter_.Forget();
  // Truncates very long texts. A name of a million letters, sent by a hostile host, would take gigabytes and many
  // seconds at each guest.
  constexpr size_t MAX_BYTES = 64 << 10, MAX_LINE = 1000;  // bytes
  const auto shown = std::string_view(text).substr(0, wrap ? MAX_BYTES : MAX_LINE);
  const int family = Style().Family();
  if (tags) painter_.layout.SetMarked(family, shown, App::Current().assets.colors);
  else painter_.layout.SetPlain(family, shown);
}

// Rounded up, so that a text never wraps at its own preferred width.
float BaseText::NaturalWidth() {
  Shape();
  return std::ceil(painter_.layout.NaturalWidth() * FontSize());
}

float BaseText::NaturalHeight(float width) {
  Shape();
  if (painter_.layout.Break(wrap && width > 0 ? std::optional(width / FontSize()) : std::nullopt)) painter_.Forget();
  return std::ceil(painter_.layout.Height() * FontSize());
}

const TextLayout& BaseText::Layout() {
  NaturalHeight(Rectangle().Size().x);
  return painter_.layout;
}

void BaseText::Paint(class Painter& painter, const Rect& area) {
  Shape();
  if (painter_.layout.Break(wrap ? std::optional(area.width / FontSize()) : std::nullopt)) painter_.Forget();
  const bool slides = !tags;  // below its input field, whose caret relies on the letters' own size
  const float size = wrap || slides ? FontSize() : FittingSize(painter_.layout, FontSize(), area.width);
  painter_.Paint(painter, area, size, align, GetColor(), Style().shadow, Style().outlined);
}

}  // namespace engine
