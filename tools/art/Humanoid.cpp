/*
 * Builds the skeleton that two-legged figures share, once, and answers questions about its rest
 * pose. Places are written down in the model's space, stored as offsets from the parent, and
 * summed up again by RestAt. Bones are found by their number, so the order in which they are
 * pushed must stay that of HumanoidBone.
 */
#include "Humanoid.h"

namespace art {
// An arm's bones lie 4 apart from their partners and a leg's 3: UPPER_ARM_L, 8, gives 12. Anything
// else comes back unchanged, which includes the sockets of the hands.
int OtherSide(int bone) {
  if (bone >= SHOULDER_L && bone <= HAND_L) return bone + (SHOULDER_R - SHOULDER_L);
  if (bone >= SHOULDER_R && bone <= HAND_R) return bone - (SHOULDER_R - SHOULDER_L);
  if (bone >= UPPER_LEG_L && bone <= FOOT_L) return bone + 3;
  if (bone >= UPPER_LEG_R && bone <= FOOT_R) return bone - 3;
  return bone;
}

const Skeleton& HumanoidSkeleton() {
  // Made at the first call and kept. RestAt must not be used inside, because it would ask for this
  // skeleton while it is still being made.
  static const Skeleton skeleton = [] {
    const vec3 arm = ArmDirection();
    // The arm hangs straight, so its joints follow from one direction: the elbow comes to (0.341,
    // 1.152) and the wrist to (0.485, 0.96).
    const vec3 shoulder{0.185f, 1.36f, -0.01f}, elbow = shoulder + arm * 0.26f, wrist = elbow + arm * 0.24f;
    struct Line {
      const char* name;
      int parent;
      vec3 at;
    };
    const auto other = [](vec3 p) { return vec3(-p.x, p.y, p.z); };
    const vec3 hip{0.095f, 0.88f, 0}, knee{0.105f, 0.48f, 0.012f}, ankle{0.11f, 0.09f, -0.02f},
        clavicle{0.05f, 1.37f, 0};
    Skeleton s;
    std::vector<vec3> at;
    for (const Line& l : std::initializer_list<Line>{{"root", -1, {0, 0, 0}},
                                                     {"hips", ROOT, {0, 0.90f, 0}},
                                                     {"spine", HIPS, {0, 1.02f, 0}},
                                                     {"chest", SPINE, {0, 1.18f, 0}},
                                                     {"upper_chest", CHEST, {0, 1.18f, 0}},
                                                     {"neck", UPPER_CHEST, {0, 1.42f, -0.015f}},
                                                     {"head", NECK, {0, 1.50f, 0}},
                                                     {"shoulder_l", UPPER_CHEST, clavicle},
                                                     {"upper_arm_l", SHOULDER_L, shoulder},
                                                     {"lower_arm_l", UPPER_ARM_L, elbow},
                                                     {"hand_l", LOWER_ARM_L, wrist},
                                                     {"shoulder_r", UPPER_CHEST, other(clavicle)},
                                                     {"upper_arm_r", SHOULDER_R, other(shoulder)},
                                                     {"lower_arm_r", UPPER_ARM_R, other(elbow)},
                                                     {"hand_r", LOWER_ARM_R, other(wrist)},
                                                     {"upper_leg_l", HIPS, hip},
                                                     {"lower_leg_l", UPPER_LEG_L, knee},
                                                     {"foot_l", LOWER_LEG_L, ankle},
                                                     {"upper_leg_r", HIPS, other(hip)},
                                                     {"lower_leg_r", UPPER_LEG_R, other(knee)},
                                                     {"foot_r", LOWER_LEG_R, other(ankle)}}) {
      at.push_back(l.at);
      // Needs the parent's place already in `at`, so parents are listed first. The spine at 1.02
      // and the chest at 1.18 give an offset of 0.16.
      s.push_back({l.name, l.parent, l.parent < 0 ? l.at : l.at - at[l.parent]});
    }
    // Where a bow in the left hand has its string. The arrow hides in the fist.
    const vec3 string = wrist + arm * (0.07f - BOW_STRING_DEPTH);
    s.push_back({"bow_string", HAND_L, string - wrist, {1, 0, 0, 0}, 1, false, true});
    s.push_back({"bow_arrow", HAND_L, arm * 0.05f - vec3(0, 0, 0.042f), {1, 0, 0, 0}, 0.1f, false, true});
    at.resize(s.size());
    const auto socket = [&](const char* name, int bone, vec3 place, vec3 along, vec3 strike) {
      // The three directions become the socket's x, y and z. `along` and `strike` must be of
      // length 1 and at right angles, or the matrix is no pure turn and the quaternion comes out
      // wrong.
      const vec3 side = glm::cross(along, strike);
      s.push_back(
          {name, bone, place - at[bone], glm::normalize(glm::quat_cast(glm::mat3(side, along, strike))), 1, true});
    };
    const vec3 front{0, 0, 1}, up{0, 1, 0}, out = -glm::cross(arm, front);
    socket("hand_l_socket", HAND_L, wrist + arm * 0.07f, front, arm);
    socket("hand_r_socket", HAND_R, other(wrist + arm * 0.07f), front, other(arm));
    socket("shield_socket", LOWER_ARM_L, wrist - arm * 0.06f + out * 0.05f, front, out);
    // A sword on the back hangs with its grip over the right shoulder.
    socket("back_socket", UPPER_CHEST, {0, 1.25f, -0.17f}, glm::normalize(vec3(0.55f, -0.83f, 0)), -front);
    socket("head_socket", HEAD, {0, 1.82f, 0}, up, front);
    // The strike is a cross product with `along`, which makes it square to it; it is normalized
    // because x and `along` are not at right angles.
    socket("hip_socket", HIPS, {0.19f, 0.95f, 0.02f}, glm::normalize(vec3(0.12f, -0.85f, -0.5f)),
           glm::normalize(glm::cross(vec3(1, 0, 0), glm::normalize(vec3(0.12f, -0.85f, -0.5f)))));
    return s;
  }();
  return skeleton;
}

// Adds up the offsets as far as the root, whose parent of -1 ends the loop. Turns and scales are
// left out.
vec3 RestAt(int bone) {
  vec3 at{0};
  for (int b = bone; b >= 0; b = HumanoidSkeleton()[b].parent) at += HumanoidSkeleton()[b].at;
  return at;
}
}  // namespace art
