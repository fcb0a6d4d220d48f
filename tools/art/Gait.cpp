/*
 * Turns a Gait into a looping clip by working out a whole stance for any moment asked for. Walk
 * runs the two feet half a period apart through Step and derives hips, spine, head and arms from
 * the same angle, so the body stays in time with the feet. Step takes a foot's path from Tread and
 * adds tuck and roll.
 */
#include "Gait.h"

#include <cmath>

namespace art {
namespace {

Foot Step(const Gait& g, float phase, const Foot& base, float side) {
  Foot foot = base;
  phase -= std::floor(phase);
  const vec2 tread = Tread(phase, g.stand, g.speed * g.period, g.lift);
  float up = tread.y, roll = 0;
  if (phase < g.stand) {
    const float t = phase / g.stand;
    // The roll has to join up across the whole cycle: it lands at strikeRoll, is flat between 0.16
    // and 0.55, leaves at 0.92 of pushRoll where the swing takes over, and comes back to
    // strikeRoll at the end.
    if (t < 0.16f) roll = g.strikeRoll * (1 - Eased(t / 0.16f));
    else if (t > 0.55f) roll = g.pushRoll * Eased((t - 0.55f) / 0.45f) * 0.92f;
  } else {
    const float t = (phase - g.stand) / (1 - g.stand);
    up += g.tuck * std::pow(std::sin(PI * std::pow(t, 0.6f)), 2.f) * (1 - t);
    roll = t < 0.75f ? g.pushRoll * (0.92f + 0.5f * g.tuck * std::sin(PI * t / 0.75f)) * (1 - Eased(t / 0.75f))
                     : g.strikeRoll * Eased((t - 0.75f) / 0.25f);
  }
  foot.at += vec3((g.way.x * tread.x) * side, up, g.way.y * tread.x + g.ahead);
  foot.roll += roll * (g.way.y < 0 ? 0.5f : 1.f);
  return foot;
}
}  // namespace

vec2 Tread(float phase, float stand, float stride, float lift) {
  phase -= std::floor(phase);
  // With speed 1.5, period 0.9 and stand 0.6 the stride is 1.35, so a standing foot slides from
  // 0.405 to -0.405.
  const float half = stride * stand / 2;
  if (phase < stand) return {half - stride * phase, 0};
  // Leaves and meets the ground at the ground's own speed.
  const float t = (phase - stand) / (1 - stand), swing = stride * (1 - stand), t2 = t * t, t3 = t2 * t;
  // A cubic from -half to half whose slope at both ends is -stride per unit of phase, the same as
  // on the ground.
  const float along =
      -half * (2 * t3 - 3 * t2 + 1) - swing * (t3 - 2 * t2 + t) + half * (3 * t2 - 2 * t3) - swing * (t3 - t2);
  return {along, lift * std::pow(std::sin(PI * std::pow(t, 0.8f)), 1.3f)};
}

Clip Walk(const Gait& g) {
  Clip clip = Record(g.name, g.period, true, [&](float time) {
    const float p = time / g.period, w = 2 * PI * p;
    Stance s = g.base;
    s.leftFoot = Step(g, p, s.leftFoot, 1);
    s.rightFoot = Step(g, p + 0.5f, s.rightFoot, -1);
    // Highest over the standing leg when walking, lowest when running.
    const float middle = 2 * PI * g.stand / 2;
    // The cosine peaks at p = stand / 2, when the left foot is halfway through its stand, and
    // again half a period later for the right.
    const float rise = std::cos(2 * (w - middle)) * (g.stand > 0.5f ? 1.f : -1.f);
    s.hips += vec3(g.sway * std::cos(w - middle), -g.drop + g.bounce * rise, 0);
    const float ahead = g.way.y;  // a step to the side does not swing the body
    s.hipsTurn += vec3(g.lean * 0.6f, -g.turn * std::cos(w) * ahead, -g.tilt * std::cos(w - middle));
    s.spine += vec3(g.lean * 0.4f + 1.5f * std::cos(2 * w - 0.8f), 1.7f * g.turn * std::cos(w - 0.2f) * ahead,
                    1.2f * g.tilt * std::cos(w - middle));
    s.head += vec3(1.2f * std::cos(2 * w - 1.4f), 0, 0);
    const auto arm = [&](float side, const Hand& still) {
      const float swing = -side * std::cos(w - 0.15f), late = -side * std::cos(w - 0.55f);
      if (g.armSwing <= 0) return still;
      // The wrist gives way, so that a blade or bow keeps its direction while the arm swings.
      constexpr float DIP = 25, STEADY = 0.85f;
      Hand hand = Hang(g.armAhead + g.armSwing * swing, g.armOut, g.elbow + g.elbowSwing * late, DIP);
      const Hand middle = Hang(g.armAhead, g.armOut, g.elbow, DIP + g.elbow * 0.3f);
      hand.along = glm::mix(hand.along, middle.along, STEADY);
      hand.strike = glm::mix(hand.strike, middle.strike, STEADY);
      return hand;
    };
    // A carried hand replaces both the swing and the base stance's right hand.
    s.left = arm(1, s.left), s.right = g.carried ? *g.carried : arm(-1, s.right);
    if (g.carried) s.right.at += vec3(0, 0.015f * std::cos(2 * w - 0.6f), 0.0015f * g.armSwing * std::cos(w - 0.15f));
    return s;
  });
  clip.speed = g.speed;
  return clip;
}
}  // namespace art
