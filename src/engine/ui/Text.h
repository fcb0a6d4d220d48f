// A text on the screen. Views write theirs in every frame: writing what is there already costs one comparison.
//
// There are two kinds, the standard and the advanced one, so that a template may be built with either; they do the
// same.
#pragma once

#include <string>

#include "engine/ui/Graphic.h"
#include "engine/ui/TextPainter.h"

namespace engine {

struct TextStyle;

class BaseText : public Described<BaseText, Graphic> {
 public:
  static void Describe(ClassBuilder<BaseText>& text);
  BaseText();
  ~BaseText() override;

  std::string text;    // with colour tags; words of other players go through PlainText first
  std::string style;   // of the theme: font, size, colour and shadow
  float fontSize = 0;  // 0: its style's
  Align align = Align::UpperLeft;
  bool wrap = true;  // breaks lines that are too long
  bool tags = true;  // reads colour tags; else all of it is shown as it stands

  const std::string& GetText() const { return text; }
  void SetText(std::string_view value) {
    if (text != value) ChangeText(value);
  }
  void SetStyle(std::string_view value);
  void SetAlign(Align value);

  float FontSize() const;
  float NaturalWidth() override;
  float NaturalHeight(float width) override;
  // As it is shown: where each of its characters is.
  const TextLayout& Layout();
  TextPainter& Painter() { return painter_; }

 protected:
  Color DefaultColor() const override;
  void Paint(class Painter& painter, const Rect& area) override;

 private:
  void ChangeText(std::string_view value);
  void Shape();
  const TextStyle& Style() const;

  TextPainter painter_;
  mutable const TextStyle* found_ = nullptr;
  bool shaped_ = false;
};

class Text : public Described<Text, BaseText> {};
class AdvancedText : public Described<AdvancedText, BaseText> {};

}  // namespace engine
