#include "tests/kit/Misfits.h"

#include <algorithm>
#include <map>

#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Control.h"
#include "engine/ui/FittingSize.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

struct Box {
  float left, bottom, right, top;  // pixels
  float Width() const { return right - left; }
  float Height() const { return top - bottom; }
  Box In(const Box& other) const {
    return {std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right),
            std::min(top, other.top)};
  }
  Box Middle(float share) const {
    const float x = Width() * (1 - share) / 2, y = Height() * (1 - share) / 2;
    return {left + x, bottom + y, right - x, top - y};
  }
  bool IsSeen(float least = 0) const { return Width() > least && Height() > least; }
  bool Covers(const Box& other, float but) const {
    return left <= other.left + but && bottom <= other.bottom + but && right >= other.right - but &&
           top >= other.top - but;
  }
};

Box On(const GameObject& object, const Rect& area) {
  const Vector2 low = object.transform.TransformPoint({area.x, area.y}).XY(),
                high = object.transform.TransformPoint({area.x + area.width, area.y + area.height}).XY();
  return {low.x, low.y, high.x, high.y};
}
Box On(const GameObject& object) { return On(object, object.GetComponent<Rectangle>()->Area()); }

enum class Kind : uint8_t { Text, Button, Picture };
struct Shown {
  Kind kind;
  const GameObject* object;
  Box whole, seen;  // seen: the part that no list or mask cuts off
  bool isSolid = false, takesPointer = false;
};

struct Look {
  Look(App& app, const std::vector<const GameObject*>& opened)
      : opened(opened),
        pixel(std::min(static_cast<float>(app.Shared<Input>().screenWidth) / 1280,
                       static_cast<float>(app.Shared<Input>().screenHeight) / 720)),
        screen{0, 0, static_cast<float>(app.Shared<Input>().screenWidth),
               static_cast<float>(app.Shared<Input>().screenHeight)} {
    std::multimap<int32_t, Canvas*> canvases;  // by their order
    for (Canvas* canvas : app.scenes.FindAll<Canvas>())
      if (canvas->space == CanvasSpace::Screen && &canvas->RootCanvas() == canvas)
        canvases.emplace(canvas->order, canvas);
    constexpr float FAR = 1e6f;
    for (const auto& [order, canvas] : canvases) See(*canvas->gameObject, {-FAR, -FAR, FAR, FAR}, 1);
    for (size_t i = 0; i < shown.size(); ++i) Judge(i);
  }

  // ---- what there is, from the back to the front
  void See(const GameObject& object, const Box& hole, float alpha) {
    if (!object.IsActive() || !object.IsAlive()) return;
    Box below = hole;
    if (object.GetComponent<Rectangle>()) {
      const Box area = On(object), seen = area.In(hole);
      for (const auto& component : object.Components()) {
        if (!component->IsActiveAndEnabled()) continue;
        if (const auto* group = Cast<GroupAlpha>(component.get())) alpha *= group->alpha;
        if (Cast<Mask>(component.get())) below = below.In(area);
        auto* graphic = Cast<Graphic>(component.get());
        if (!graphic) continue;
        if (auto* text = Cast<BaseText>(graphic)) {
          if (alpha * text->GetColor().a > 0.1f) SeeLines(*text, hole);
          continue;
        }
        const auto* image = Cast<Image>(graphic);
        const bool isSolid = image && !image->keepAspect && image->fill > 0.99f && alpha * image->GetColor().a > 0.6f;
        shown.push_back({Kind::Picture, &object, area, seen, isSolid, graphic->takesPointer});
      }
      const auto* control = object.GetComponent<Control>();
      if (control ? control->IsInteractable() : object.GetComponent<IPointerDown>() && !area.Covers(screen, 0))
        shown.push_back({Kind::Button, &object, area, seen});
    }
    for (const auto& child : object.Children()) See(*child, below, alpha);
  }
  void SeeLines(BaseText& text, const Box& hole) {
    const Rect area = text.Rectangle().Area();
    const TextLayout& layout = text.Layout();
    const float size = text.wrap ? text.FontSize() : FittingSize(layout, text.FontSize(), area.width);
    for (size_t i = 0; i < layout.Lines().size(); ++i) {
      if (layout.Lines()[i].width <= 0) continue;
      const Vector2 start = text.Painter().LineStart(i, area, size, text.align);
      // From the line that letters stand on to the top of capitals.
      const float foot = (layout.LineHeight() - layout.Ascent()) * size, height = 0.7f * size;
      const Box line = On(*text.gameObject, {start.x, start.y + foot, layout.Lines()[i].width * size, height});
      const Box seen = line.In(hole);
      if (seen.Height() > line.Height() / 2 && seen.Width() > 0)
        shown.push_back({Kind::Text, text.gameObject, line, seen});
    }
  }

  // ---- what is wrong with it
  void Judge(size_t index) {
    const Shown& one = shown[index];
    if (!one.seen.IsSeen()) return;
    const float slack = 3 * pixel;
    if (!one.seen.In(screen).IsSeen() || !screen.Covers(one.seen, slack)) {
      const bool isGround = one.seen.Covers(screen, slack);
      if (!isGround && (one.kind != Kind::Picture || one.isSolid)) Complain(one, "leaves the screen");
      return;
    }
    const GameObject* group = one.object->Parent();
    const bool isGrouped =
        group && group->GetComponent<LayoutGroup>() && !one.object->GetComponent<Rectangle>()->outsideGroup;
    if (one.kind == Kind::Text || (one.isSolid && isGrouped)) LookAtPaper(one, slack);
    if (one.kind == Kind::Picture) return;
    const Box wanted = one.kind == Kind::Button ? one.seen.Middle(0.5f) : one.seen;
    for (size_t i = index + 1; i < shown.size(); ++i) {
      const Shown& other = shown[i];
      const Box common = wanted.In(other.seen);
      if (!common.IsSeen(slack) || other.object->IsChildOf(*one.object)) continue;
      if (other.kind == Kind::Text && one.kind == Kind::Text) {
        if (!IsHidden(common, index, i)) Complain(one, "lies under the text", &other);
      } else if (other.kind == Kind::Picture && (other.isSolid || (one.kind == Kind::Button && other.takesPointer)) &&
                 !MayCover(other, one)) {
        Complain(one, "lies under", &other);
      }
    }
  }
  void LookAtPaper(const Shown& one, float slack) {
    for (const GameObject* at = one.object; at; at = at->Parent()) {
      const auto* image = at->GetComponent<Image>();
      const bool isPaper = image && image->IsActiveAndEnabled() && !image->keepAspect && image->GetColor().a >= 0.3f;
      if (isPaper && (one.kind == Kind::Text || at != one.object)) {
        if (!On(*at).Covers(one.seen, slack)) Complain(one, "leaves", &*std::ranges::find(shown, at, &Shown::object));
        return;
      }
      const auto* place = at->GetComponent<Rectangle>();
      if (one.kind == Kind::Picture && place && place->outsideGroup) return;  // it stands beside its window on purpose
    }
  }
  bool IsHidden(const Box& place, size_t from, size_t to) const {
    for (size_t i = from + 1; i < to; ++i)
      if (shown[i].isSolid && shown[i].seen.Covers(place, pixel)) return true;
    return false;
  }
  // Whether `front` was opened after what it covers, or is meant to cover it.
  bool MayCover(const Shown& front, const Shown& back) const {
    const GameObject *above = front.object, *below = back.object;
    while (above->Parent() && !below->IsChildOf(*above->Parent())) above = above->Parent();
    if (!above->Parent()) return true;  // dialogs lie on a canvas of their own
    const GameObject& both = *above->Parent();
    const auto isOpened = [this](const GameObject& object) {
      return std::ranges::any_of(opened, [&](const GameObject* each) { return object.IsChildOf(*each); });
    };
    if (!isOpened(both) && On(both).Covers(screen, pixel))  // two permanent parts of the screen
      return !isOpened(*back.object) && (isOpened(*front.object) || !opened.empty());
    if (!both.GetComponent<LayoutGroup>()) return true;
    return above->GetComponent<Rectangle>()->outsideGroup && (isOpened(both) || !front.isSolid);
  }

  static std::string NameOf(const Shown& one) {
    std::string path;
    const GameObject* at = one.object;
    for (int i = 0; at && i < 4; ++i, at = at->Parent()) path = at->Name() + (i ? "/" : "") + path;
    const auto* text = one.object->GetComponent<BaseText>();
    return text ? Str(path, " \"", text->GetText().substr(0, 40), '"') : path;
  }
  void Complain(const Shown& one, const char* what, const Shown* other = nullptr) {
    std::string words = Str(NameOf(one), ' ', what);
    if (other) words += ' ' + NameOf(*other);
    if (std::ranges::find(complaints, words) == complaints.end()) complaints.push_back(std::move(words));
  }

  const std::vector<const GameObject*>& opened;
  const float pixel;  // size in pixels of one unit of the 1280 x 720 layout
  const Box screen;
  std::vector<Shown> shown;
  std::vector<std::string> complaints;
};

}  // namespace

std::vector<std::string> Misfits(App& app, const std::vector<const GameObject*>& opened) {
  return Look(app, opened).complaints;
}
