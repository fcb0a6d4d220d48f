#include "engine/view/SwingTrail.h"

#include "engine/object/App.h"

namespace engine {

static const Register<SwingTrail> registered;

static constexpr double SECONDS = 0.13;                 // how long it is seen
static constexpr float MIN_SPEED = 5, FULL_SWING = 12;  // metres a second
static constexpr int STEPS = 4;                         // between two frames: a swing is round

void SwingTrail::Describe(ClassBuilder<SwingTrail>& trail) {
  trail.Fields<&SwingTrail::from, &SwingTrail::to, &SwingTrail::color>();
}

Bounds SwingTrail::LocalBounds() const {
  const float reach = 2 * std::max(from.Magnitude(), to.Magnitude()) + 2;
  return {{}, {reach, reach, reach}};
}

void SwingTrail::Follow(const Vector3& holder, const Quaternion& facing) const {
  const double now = App::Current().time.time;
  if (!way_.empty() && now <= way_.back().time) return;  // another camera has looked already
  std::erase_if(way_, [now](const Edge& edge) { return now - edge.time > SECONDS; });
  Edge edge{
      .time = now, .from = transform->TransformPoint(from) - holder, .to = transform->TransformPoint(to) - holder};
  edge.reach = facing.Inverse() * edge.to;
  if (!way_.empty()) {
    const float speed = Distance(edge.reach, way_.back().reach) / static_cast<float>(now - way_.back().time);
    edge.strength = Clamp01((speed - MIN_SPEED) / (FULL_SWING - MIN_SPEED));
  }
  way_.push_back(edge);
}

// A smooth line through b and c, which comes from a and goes on to d.
static Vector3 Round(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d, float t) {
  return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) * 0.5f;
}

void SwingTrail::AddQuads(QuadList& quads, const RenderView&) const {
  const GameObject *top = gameObject, *body = nullptr;
  for (; top->Parent(); top = top->Parent())
    if (top != gameObject) body = top;
  const Vector3 holder = top->transform.Position();
  Follow(holder, (body ? body : top)->transform.Rotation());
  bool hasBegun = false;
  for (size_t i = 0; i + 1 < way_.size(); ++i) {
    const Edge &b = way_[i], &c = way_[i + 1];
    if (b.strength == 0 && c.strength == 0) continue;
    if (!std::exchange(hasBegun, true)) quads.Begin(nullptr), quads.isAdditive = true;
    const Edge &a = way_[i > 0 ? i - 1 : 0], &d = way_[std::min(i + 2, way_.size() - 1)];
    Vector3 lower = b.from, upper = b.to;
    for (int step = 1; step <= STEPS; ++step) {
      const float t = static_cast<float>(step) / STEPS;
      const Vector3 nextLower = Round(a.from, b.from, c.from, d.from, t), nextUpper = Round(a.to, b.to, c.to, d.to, t);
      const double age = way_.back().time - (b.time + (c.time - b.time) * static_cast<double>(t));
      Color light = color;
      light.a *= Lerp(b.strength, c.strength, t) * static_cast<float>(1 - age / SECONDS);
      quads.Add({holder + lower, holder + upper, holder + nextUpper, holder + nextLower}, {0, 0, 1, 1}, light);
      lower = nextLower, upper = nextUpper;
    }
  }
}

}  // namespace engine
