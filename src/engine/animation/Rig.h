// The skeleton of a figure, with the mapping of clips and masks to it. Figures whose bones have the same names share
// one Rig, so that fitting a clip happens once for all of them.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AvatarMask.h"

namespace engine {

// A clip that has found its bones.
struct FittedClip {
  struct Column {
    uint16_t bone;   // both are one past the last bone when the figure lacks it
    uint16_t place;  // among the bones that are moved in this way
  };
  struct Table {
    const KeyTable* keys;
    bool hasTimesOfLast;  // its keys stand at the same times as those of the table before it
    std::vector<Column> columns;
  };
  const AnimationClip* clip = nullptr;
  std::vector<Table> tables;
  float length = 0;
  bool loops = false;
};

class Rig {
 public:
  struct Bone {
    uint32_t name;   // NameHash
    int32_t parent;  // before it, or -1
    bool operator==(const Bone&) const = default;
  };
  static std::shared_ptr<Rig> For(std::vector<Bone> bones);

  size_t Count() const { return bones_.size(); }
  int32_t Find(uint32_t name) const;
  // The bones that a clip turns, shifts or scales, as far as clips have been fitted: most bones never are. Each keeps
  // its place in the list.
  const std::vector<uint16_t>& Moved(ModelTrack::Target how) const { return moved_[static_cast<size_t>(how)]; }

  // These stay where they are while the rig lives. None for no clip; for no mask, and for one that allows everything.
  const FittedClip* Fit(const AnimationClip* clip);
  const uint8_t* Fit(const AvatarMask* mask);  // for each bone, and one past the last: 1 when it may move

 private:
  uint16_t PlaceOf(uint16_t bone, ModelTrack::Target how);

  std::vector<Bone> bones_;
  std::vector<uint16_t> moved_[3];
  std::unordered_map<uint32_t, int32_t> byName_;
  std::unordered_map<const AnimationClip*, std::unique_ptr<FittedClip>> clips_;
  std::unordered_map<const AvatarMask*, std::vector<uint8_t>> masks_;
};

}  // namespace engine
