// Hands as their owner sees them, from as near as his own eyes are: with fingers, and sleeves that lead out of the
// picture.
#include "Body.h"

namespace art {
std::vector<Part> OwnHands(const Body& b) {
  const vec3 d = ArmDirection(), in = glm::cross(d, vec3(0, 0, 1)), front(0, 0, 1), wrist = RestAt(HAND_L);
  const Color low = Bright(b.skin, 0.9f);
  // Along the arm, towards the palm, towards the thumb.
  const auto at = [&](float along, float palm, float thumb) { return wrist + d * along + in * palm + front * thumb; };
  const auto ring = [&](float along, float thick, float wide) {
    return Ring{Oval(at(along, -0.004f, 0), in * thick, front * wide, 6, 0.5f), b.skin};
  };
  Mesh hand = Loft({ring(-0.03f, 0.026f, 0.031f), ring(0.03f, 0.027f, 0.045f), ring(0.082f, 0.024f, 0.053f)}, BOTH, 50);
  // Fingers close round what the hand holds, which goes through it 7 cm from the wrist.
  for (int i = 0; i < 4; ++i) {
    const float thumb = 0.039f - 0.026f * float(i), far = i == 3 ? 0.9f : 1;
    hand.Join(Tube({{at(0.066f, -0.012f, thumb), 0.0150f, b.skin},
                    {at(0.103f * far, -0.004f, thumb), 0.0158f, b.skin},
                    {at(0.108f * far, 0.030f, thumb), 0.0150f, b.skin},
                    {at(0.078f * far, 0.046f, thumb), 0.0135f, low}},
                   5, BOTH, 50));
  }
  hand.Join(Tube({{at(0.010f, 0.012f, 0.030f), 0.019f, b.skin},
                  {at(0.050f, 0.030f, 0.058f), 0.018f, b.skin},
                  {at(0.088f, 0.046f, 0.052f), 0.015f, low}},
                 5, BOTH, 50));

  const auto round = [](float along, float radius, Color color) {
    return ArmRing(along, radius, radius * 1.08f, color, {LOWER_ARM_L}, 8);
  };
  const Color linen = Rgb(0xE8D9B5), leather = Rgb(0x7E5232), seam = Rgb(0x5A3A24);
  Ring cuff = round(0.470f, 0.043f, seam), edge = round(0.340f, 0.052f, seam);
  cuff.above = seam, edge.above = leather;
  Mesh sleeve = Loft({round(0.20f, 0.068f, linen), round(0.325f, 0.062f, linen), edge, round(0.455f, 0.042f, leather),
                      cuff, round(0.485f, 0.042f, seam), round(0.480f, 0.030f, Bright(seam, 0.6f))},
                     OPEN, 50);
  return {{"hands", BothSides(hand.Bones({HAND_L}))}, {"sleeves", BothSides(sleeve)}};
}
}  // namespace art
