/*
 * Keeps one Rig for each distinct list of bones, and turns the names in clips and masks into
 * indices on it. A rig is looked up by hash first, then by its whole bone list. Both kinds of
 * fitting work out their answer at the first request and keep it under the address of the clip or
 * mask. Fitting a clip also makes the lists of moved bones grow.
 */
#include "engine/animation/Rig.h"

#include <algorithm>

#include "engine/object/App.h"

namespace engine {

std::shared_ptr<Rig> Rig::For(std::vector<Bone> bones) {
  struct Rigs {
    std::unordered_multimap<size_t, std::shared_ptr<Rig>> byHash;
  };
  size_t hash = bones.size();
  for (const Bone& bone : bones)
    hash = (hash ^ bone.name ^ static_cast<uint32_t>(bone.parent) * 31u) * 0x100000001B3ull;
  auto& known = App::Current().Shared<Rigs>().byHash;
  for (auto [at, end] = known.equal_range(hash); at != end; ++at)
    if (at->second->bones_ == bones) return at->second;
  auto rig = std::make_shared<Rig>();
  // Where two bones bear the same name, the first keeps it.
  for (size_t i = 0; i < bones.size(); ++i) rig->byName_.try_emplace(bones[i].name, static_cast<int32_t>(i));
  rig->bones_ = std::move(bones);
  known.emplace(hash, rig);
  return rig;
}

int32_t Rig::Find(uint32_t name) const {
  const auto found = byName_.find(name);
  return found == byName_.end() ? -1 : found->second;
}

uint16_t Rig::PlaceOf(uint16_t bone, ModelTrack::Target how) {
  if (bone == bones_.size()) return bone;
  std::vector<uint16_t>& moved = moved_[static_cast<size_t>(how)];
  const auto place = std::ranges::find(moved, bone);
  if (place != moved.end()) return static_cast<uint16_t>(place - moved.begin());
  // Places are only added at the end, so those in clips fitted earlier stay right.
  moved.push_back(bone);
  return static_cast<uint16_t>(moved.size() - 1);
}

const FittedClip* Rig::Fit(const AnimationClip* clip) {
  if (!clip) return nullptr;
  auto& fitted = clips_[clip];
  if (fitted) return fitted.get();
  // Held by pointer, so that the map can grow without moving it.
  fitted = std::make_unique<FittedClip>();
  fitted->clip = clip;
  fitted->length = clip->Length();
  fitted->loops = clip->Loops();
  const KeyTable* last = nullptr;
  for (const KeyTable& keys : clip->Tables()) {
    const bool hasTimesOfLast = last && last->stepped == keys.stepped && last->times == keys.times;
    auto& table = fitted->tables.emplace_back(&keys, hasTimesOfLast);
    last = &keys;
    for (const uint32_t name : keys.bones) {
      const int32_t found = Find(name);
      const auto bone = static_cast<uint16_t>(found < 0 ? bones_.size() : static_cast<size_t>(found));
      table.columns.push_back({bone, PlaceOf(bone, keys.target)});
    }
  }
  return fitted.get();
}

const uint8_t* Rig::Fit(const AvatarMask* mask) {
  if (!mask || mask->AllowsAll()) return nullptr;
  auto [entry, isNew] = masks_.try_emplace(mask);
  if (!isNew) return entry->second.data();
  std::vector<uint8_t>& allowed = entry->second;
  const auto named = [](const std::vector<std::string>& names, uint32_t bone) {
    for (const std::string& name : names)
      if (NameHash(name) == bone) return true;
    return false;
  };
  for (const Bone& bone : bones_) {
    // Parents stand before their children, so the parent's answer is ready. With Spine in bones
    // and Head in except, the root gets 0, Spine and what hangs on it 1, and Head with its
    // children 0 again.
    const uint8_t above = bone.parent < 0 ? mask->bones.empty() : allowed[static_cast<size_t>(bone.parent)];
    allowed.push_back(named(mask->except, bone.name) ? 0 : named(mask->bones, bone.name) ? 1 : above);
  }
  // Columns of bones that the figure lacks carry this index.
  allowed.push_back(0);
  return allowed.data();
}

}  // namespace engine
