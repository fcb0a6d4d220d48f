#include "ui/hud/StackedLabel.h"

#include <algorithm>
#include <cmath>

#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "engine/view/Camera.h"

namespace Kalvora {

static const engine::Register<StackedLabel> registered;

void StackedLabel::Describe(ClassBuilder<StackedLabel>& label) {
  label.Fields<&StackedLabel::lines, &StackedLabel::keepsPlace>();
}

// All labels of a program, arranged anew in each frame, from the lowest on the screen to the highest. The screen is cut
// into narrow columns, which remember how far they are taken: no name is compared with another.
class StackedLabels {
 public:
  static StackedLabels& Current() { return engine::App::Current().Shared<StackedLabels>(); }

  // The late updates have turned the labels towards the camera, and the windows are not laid out yet.
  StackedLabels() {
    engine::App::Current().At(engine::Stage::NetworkOut).Add(nullptr, [this] { Arrange(); });
  }
  std::vector<StackedLabel*> labels;

 private:
  static constexpr size_t COLUMNS = 160;
  static constexpr float MAX_RISE = 4;  // of its own height: so far a name goes up

  struct Seen {
    StackedLabel* label;
    float bottom, height;  // parts of the screen's height
    size_t left, right;    // columns
    float perUnit;         // of its canvas
    float order;
  };
  struct Column {
    float taken = -1e9f;                    // from below up to here
    float keptFrom = 1e9f, keptTo = -1e9f;  // by a name that keeps its place
  };

  void Arrange() {
    const engine::Camera* camera = engine::Camera::Main();
    if (!camera || labels.empty()) return;
    seen_.clear();
    columns_.assign(COLUMNS, {});
    for (StackedLabel* label : labels) Look(*label, *camera);
    // Hysteresis: a lifted label counts as a little higher than its head, or two heads side by side would swap all the
    // time.
    std::ranges::sort(seen_, {}, [](const Seen& each) { return std::pair(each.order, each.label); });
    const float easing = std::min(1.0f, 12 * engine::App::Current().time.deltaTime);
    for (const Seen& each : seen_) Place(each, easing);
  }

  void Look(StackedLabel& label, const engine::Camera& camera) {
    const auto* canvas = label.gameObject->GetComponent<engine::Canvas>();
    if (!label.lines || !canvas || !canvas->IsEnabled()) return;
    const Vector2 size = label.lines->Size();
    const float unlifted = label.lines->transform->LocalPosition().y - label.lift_;
    const Vector3 low = camera.WorldToViewportPoint(label.transform->TransformPoint({0, unlifted, 0}));
    const Vector3 high = camera.WorldToViewportPoint(label.transform->TransformPoint({0, unlifted + size.y, 0}));
    const float height = high.y - low.y, width = height / camera.Aspect() * size.x / size.y;
    if (!(low.z > 0) || !(height > 0) || low.x < 0 || low.x > 1) return;
    const auto column = [](float x) {
      return static_cast<size_t>(std::clamp(x * COLUMNS, 0.0f, static_cast<float>(COLUMNS - 1)));
    };
    Seen each{&label, low.y, height, column(low.x - width / 2), column(low.x + width / 2), height / size.y, low.y};
    if (label.lift_ > 0) each.order += height / 2;
    if (!label.keepsPlace) return seen_.push_back(each);
    for (size_t i = each.left; i <= each.right; ++i) {
      columns_[i].keptFrom = each.bottom;
      columns_[i].keptTo = each.bottom + height;
    }
  }

  void Place(const Seen& each, float easing) {
    float place = each.bottom;
    for (size_t i = each.left; i <= each.right; ++i) place = std::max(place, columns_[i].taken);
    for (size_t i = each.left; i <= each.right; ++i)
      if (place < columns_[i].keptTo && place + each.height > columns_[i].keptFrom) place = columns_[i].keptTo;
    if (place - each.bottom > MAX_RISE * each.height) place = each.bottom;
    for (size_t i = each.left; i <= each.right; ++i)
      columns_[i].taken = std::max(columns_[i].taken, place + each.height);

    StackedLabel& label = *each.label;
    const float wanted = (place - each.bottom) / each.perUnit;
    constexpr float UNSEEN = 0.25f;  // units: for less it isn't drawn anew
    if (std::abs(wanted - label.lift_) < UNSEEN && (wanted > 0 || label.lift_ == 0)) return;
    const float next = label.lift_ + (wanted - label.lift_) * easing, lift = next < UNSEEN ? 0 : next;
    label.lines->transform->SetLocalPosition(label.lines->transform->LocalPosition() +
                                             Vector3{0, lift - label.lift_, 0});
    label.lift_ = lift;
  }

  std::vector<Seen> seen_;
  std::vector<Column> columns_;
};

void StackedLabel::OnEnable() { StackedLabels::Current().labels.push_back(this); }
void StackedLabel::OnDisable() { std::erase(StackedLabels::Current().labels, this); }

}  // namespace Kalvora
