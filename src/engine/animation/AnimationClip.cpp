#include "engine/animation/AnimationClip.h"

#include <algorithm>

#include "engine/view/Sprite.h"

namespace engine {

static const Register<AnimationClip> registered;

void AnimationClip::Describe(ClassBuilder<AnimationClip>& clip) {
  clip.Fields<&AnimationClip::motion, &AnimationClip::events, &AnimationClip::loop, &AnimationClip::frames,
              &AnimationClip::framesPerSecond, &AnimationClip::hitTime, &AnimationClip::speed>();
}

bool ValueTraits<ClipMotion>::Read(ClipMotion& value, const Json& json, ValueReader& reader) {
  AnimationClip* named = nullptr;
  if (!ValueTraits<AnimationClip*>::Read(named, json, reader)) return false;
  for (const AnimationClip* clip = named; clip; clip = clip->motion)
    if (&clip->motion == &value) return reader.Problem(json, "this clip would move as itself"), false;
  return value = {named}, true;
}

KeyTable::Place KeyTable::Find(float time) const {
  const size_t last = times.size() - 1;
  if (keysPerSecond > 0 && !stepped) {
    const float place = (time - begin) * keysPerSecond;
    if (!(place > 0)) return {0, 0, 0};
    const auto row = static_cast<size_t>(static_cast<int32_t>(place));
    return row >= last ? Place{last, last, 0} : Place{row, row + 1, place - static_cast<float>(row)};
  }
  if (!(time > times[0])) return {0, 0, 0};
  if (time >= times[last]) return {last, last, 0};
  const auto next = static_cast<size_t>(std::ranges::upper_bound(times, time) - times.begin());
  return {next - 1, next, stepped ? 0 : (time - times[next - 1]) / (times[next] - times[next - 1])};
}

static float KeysPerSecond(const std::vector<float>& times) {
  const float rate = static_cast<float>(times.size() - 1) / (times.back() - times[0]);
  for (size_t i = 0; i < times.size(); ++i)
    if (!(std::abs((times[i] - times[0]) * rate - static_cast<float>(i)) < 1e-3f)) return 0;
  return rate;
}

float AnimationClip::Length() const {
  if (!frames.empty()) return framesPerSecond > 0 ? static_cast<float>(frames.size()) / framesPerSecond : 0;
  return motion ? motion->Length() : length_;
}

// The new bone becomes the last column of every row.
static void AddBone(KeyTable& table, const std::string& bone, const std::vector<Vector4>& keys) {
  const size_t columns = table.bones.size();
  std::vector<Vector4> values;
  values.reserve(keys.size() * (columns + 1));
  for (size_t row = 0; row < keys.size(); ++row) {
    const auto before = table.values.begin() + static_cast<ptrdiff_t>(row * columns);
    values.insert(values.end(), before, before + static_cast<ptrdiff_t>(columns));
    Vector4 value = keys[row];
    if (row > 0 && table.target == ModelTrack::Target::Rotation) {
      // There are two ways to write a rotation: neighbours use the same.
      const Vector4& last = values[values.size() - columns - 1];
      if (value.x * last.x + value.y * last.y + value.z * last.z + value.w * last.w < 0)
        value = {-value.x, -value.y, -value.z, -value.w};
    }
    values.push_back(value);
  }
  table.values = std::move(values);
  table.bones.push_back(NameHash(bone));
}

void AnimationClip::Read(const ModelFile& model, const ModelClip& clip) {
  length_ = clip.length;
  for (const ModelTrack& track : clip.tracks) {
    const std::string& bone = model.nodes[static_cast<size_t>(track.node)].name;
    std::vector<KeyTable>& tables = bone == "root" ? root_ : tables_;
    auto table = std::ranges::find_if(tables, [&](const KeyTable& t) {
      return t.target == track.target && t.stepped == track.stepped && t.times == track.times;
    });
    if (table == tables.end())
      table = tables.insert(
          table, {track.target, track.stepped, track.times, {}, {}, track.times[0], KeysPerSecond(track.times)});
    AddBone(*table, bone, track.values);
  }

  const auto number = [&](const char* name) {
    const Json* found = clip.extras.Find(name);
    return found ? static_cast<float>(found->Number()) : 0;
  };
  hitTime = number("hitTime");
  speed = number("speed");
  if (const Json* loops = clip.extras.Find("loop"); loops && loops->AsBool()) loop = *loops->AsBool();
  if (const Json* list = clip.extras.Find("events"); list && list->AsArray())
    for (const Json& event : *list->AsArray())
      if (const Json *at = event.Find("at"), *call = event.Find("call"); at && call && call->AsText())
        events.push_back({static_cast<float>(at->Number()), *call->AsText()});
}

// ---------------------------------------------------------------- root motion

AnimationClip::Step AnimationClip::RootAt(float time) const {
  Step pose;
  for (const KeyTable& table : root_) {
    const auto [row, next, between] = table.Find(time);
    const Vector4 &a = table.values[row], &b = table.values[next];
    if (table.target == ModelTrack::Target::Position)
      pose.position = Lerp(Vector3{a.x, a.y, a.z}, {b.x, b.y, b.z}, between);
    else if (table.target == ModelTrack::Target::Rotation)
      pose.rotation = Slerp({a.x, a.y, a.z, a.w}, {b.x, b.y, b.z, b.w}, between);
  }
  return pose;
}

AnimationClip::Step AnimationClip::RootMotion(float from, float to) const {
  if (motion) return motion->RootMotion(from, to);
  if (root_.empty()) return {Vector3::Forward() * (speed * (to - from)), {}};
  Step total;
  const auto walk = [&](float a, float b) {
    const Step start = RootAt(a), end = RootAt(b);
    const Quaternion back = start.rotation.Inverse();
    total.position += total.rotation * (back * (end.position - start.position));
    total.rotation = total.rotation * (back * end.rotation);
  };
  if (!Loops() || length_ <= 0) return walk(std::min(from, length_), std::min(to, length_)), total;
  const float round = std::floor(from / length_) * length_;
  from -= round;
  to -= round;
  // A figure that fell asleep for hours doesn't catch up round by round.
  for (int rounds = 0; to >= length_ && rounds < 100; ++rounds, from = 0, to -= length_) walk(from, length_);
  walk(from, std::min(to, length_));
  return total;
}

}  // namespace engine
