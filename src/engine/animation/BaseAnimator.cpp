#include "engine/animation/BaseAnimator.h"

#include <cstring>

#include "engine/animation/AnimationWorld.h"
#include "engine/object/App.h"

namespace engine {

static const Register<BaseAnimator> registered;

void BaseAnimator::Describe(ClassBuilder<BaseAnimator>& animator) {
  animator.Fields<&BaseAnimator::clock, &BaseAnimator::speed>();
}

void BaseAnimator::OnEnable() {
  if (!rig_) FindBones();  // before swords are hung on them
  AnimationWorld::Current().Join(*this);
}
void BaseAnimator::OnDisable() { AnimationWorld::Current().Leave(*this); }

void BaseAnimator::FindBones() {
  bones_.clear();
  rest_.clear();
  std::vector<Rig::Bone> names;
  std::vector<std::pair<GameObject*, int32_t>> open{{gameObject, -1}};
  for (size_t i = 0; i < open.size(); ++i) {  // parents first
    const auto [object, parent] = open[i];
    for (const auto& child : object->Children()) {
      open.emplace_back(child.get(), static_cast<int32_t>(bones_.size()));
      names.push_back({NameHash(child->name), parent});
      bones_.emplace_back(child.get());
      const class Transform& place = child->transform;
      const auto &p = place.LocalPosition(), &s = place.LocalScale();
      const auto& r = place.LocalRotation();
      rest_.push_back({Float4{p.x, p.y, p.z, 0}, Float4{r.x, r.y, r.z, r.w}, Float4{s.x, s.y, s.z, 0}});
    }
  }
  moved_.assign(bones_.size(), 0);
  rig_ = Rig::For(std::move(names));
  BonesFound();
}

GameObject* BaseAnimator::FindBone(std::string_view name) {
  const int32_t bone = GetRig().Find(NameHash(name));
  return bone < 0 ? nullptr : bones_[static_cast<size_t>(bone)].Get();
}
GameObject* BaseAnimator::FindBone(HumanBone bone) {
  for (const std::string_view name : NamesOf(bone))
    if (GameObject* found = FindBone(name)) return found;
  return nullptr;
}

// ---------------------------------------------------------------- a step

void BaseAnimator::Step(float seconds) {
  StepPose(seconds);
  AnimationWorld::Current().MakeCalls();
}

void BaseAnimator::StepPose(float seconds) {
  const int64_t frame = App::Current().time.frameCount;
  if (std::exchange(steppedFrame_, frame) != frame) BeforeFrame();  // a frame may have several physics steps, or none
  if (!Advance(seconds * speed)) return;
  const AnimationWorld::Scratch pose(GetRig());
  MakePose(*pose);
  Apply(*pose);
}

void BaseAnimator::Fetch(int stepsAhead) const {
  if (!rig_) return;
  if (stepsAhead > 1) {
    Prefetch(bones_.data(), bones_.size() * sizeof bones_[0]);
    return Prefetch(moved_.data(), moved_.size());
  }
  for (const uint16_t bone : rig_->Moved(ModelTrack::Target::Rotation))
    if (const GameObject* object = bones_[bone]) {
      const Quaternion& rotation = object->transform.LocalRotation();
      Prefetch(&rotation.x, 1);
      Prefetch(&rotation.w, 1);                                                // which may lie in the next line
      Prefetch(reinterpret_cast<const char*>(&object->transform + 1) - 1, 1);  // where stale_ is
    }
}

// In one piece: the processor waits long for what it must read in one and was written in several.
static Quaternion ToQuaternion(Float4 v) {
  Quaternion rotation;
  std::memcpy(&rotation, &v, sizeof rotation);
  return rotation;
}
static Vector3 ToVector(Float4 v) { return {v[0], v[1], v[2]}; }

static Float4 Between(ModelTrack::Target how, Float4 rest, Float4 value, float weight) {
  if (how != ModelTrack::Target::Rotation) return rest + (value - rest) * weight;
  const Quaternion between = Slerp(ToQuaternion(rest), ToQuaternion(value), weight);
  return {between.x, between.y, between.z, between.w};
}

void BaseAnimator::Apply(const Pose& pose) {
  using Target = ModelTrack::Target;
  const Ref<GameObject>* objects = bones_.data();
  const BoneRest* rest = rest_.data();
  uint8_t* moved = moved_.data();
  const auto each = [=, this, &pose](Target how, auto set) {
    const auto part = static_cast<size_t>(how);
    const auto bit = static_cast<uint8_t>(1 << part);
    const size_t count = rig_->Moved(how).size();
    const uint16_t* bones = rig_->Moved(how).data();
    const Float4* values = pose[how].values.data();
    const float* weights = pose[how].weights.data();
    for (size_t i = 0; i < count; ++i) {
      const uint16_t bone = bones[i];
      const float weight = weights[i];
      if (!(moved[bone] & bit)) {
        if (weight <= 0) continue;
        moved[bone] |= bit;
      }
      GameObject* object = objects[bone].Get();
      if (!object) continue;
      if (weight >= 1) set(object->transform, values[i]);
      else if (weight > 0) set(object->transform, Between(how, rest[bone][part], values[i], weight));
      else set(object->transform, rest[bone][part]);
    }
  };
  each(Target::Rotation, [](class Transform& bone, Float4 value) { bone.SetLocalRotation(ToQuaternion(value)); });
  each(Target::Position, [](class Transform& bone, Float4 value) { bone.SetLocalPosition(ToVector(value)); });
  each(Target::Scale, [](class Transform& bone, Float4 value) { bone.SetLocalScale(ToVector(value)); });
}

AnimationClip::Step BaseAnimator::RootMotion() const {
  return steppedFrame_ == App::Current().time.frameCount ? MotionSinceFrameBegan() : AnimationClip::Step{};
}

void BaseAnimator::ApplyRootMotion(class Transform& who) const {
  const auto [position, rotation] = RootMotion();
  const Quaternion facing = who.Rotation();
  who.SetPose(who.Position() + facing * position, facing * rotation);
}

// ---------------------------------------------------------------- events and pictures

void BaseAnimator::PassEvents(const AnimationClip& clip, double from, double to, bool loops) {
  const std::vector<AnimationEvent>& events = clip.Events();
  if (events.empty() || to <= from) return;
  for (const AnimationEvent& event : events) {
    const auto at = static_cast<double>(event.at);
    // The end of a clip that doesn't loop belongs to it, as its beginning does.
    const bool passed = loops ? std::ceil(to - at) > std::max(0.0, std::ceil(from - at))
                              : at >= from && (at < to || (to >= 1 && from < 1 && at <= 1));
    if (passed) AnimationWorld::Current().Ask(*this, event.call);
  }
}

void BaseAnimator::ShowFrame(const AnimationClip& clip, double at, bool loops) {
  if (!std::exchange(lookedForSprites_, true)) sprites_ = gameObject->GetComponentInChildren<ISpriteTarget>(true);
  if (!sprites_) return;
  const double place = loops ? at - std::floor(at) : std::clamp(at, 0.0, 1.0);
  const size_t count = clip.frames.size();
  sprites_->SetSprite(clip.frames[std::min(count - 1, static_cast<size_t>(place * static_cast<double>(count)))]);
}

// ---------------------------------------------------------------- bones of people

std::span<const std::string_view> NamesOf(HumanBone bone) {
  struct Names {
    std::string_view names[2];
    size_t count = 1;
  };
  static constexpr Names NAMES[] = {
      {{"hips"}},        {{"spine"}},       {{"chest"}},       {{"upper_chest", "chest"}, 2},
      {{"neck"}},        {{"head"}},        {{"shoulder_l"}},  {{"upper_arm_l"}},
      {{"lower_arm_l"}}, {{"hand_l"}},      {{"shoulder_r"}},  {{"upper_arm_r"}},
      {{"lower_arm_r"}}, {{"hand_r"}},      {{"upper_leg_l"}}, {{"lower_leg_l"}},
      {{"foot_l"}},      {{"upper_leg_r"}}, {{"lower_leg_r"}}, {{"foot_r"}}};
  const Names& found = NAMES[static_cast<size_t>(bone)];
  return {found.names, found.count};
}

}  // namespace engine
