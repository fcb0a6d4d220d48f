// How designer data names a scene, a layer and a tag.
#pragma once

#include "core/Names.h"

namespace Kalvora {

struct SceneReference {
  std::string sceneName;
  static void Describe(ClassBuilder<SceneReference>& scene) { scene.Fields<&SceneReference::sceneName>(); }
  bool IsSet() const { return !sceneName.empty(); }
  operator const std::string&() const { return sceneName; }  // NOLINT: a scene is loaded and compared by its name
};

struct LayerReference {
  int32_t layerIndex = 0;
  static void Describe(ClassBuilder<LayerReference>& layer) { layer.Fields<&LayerReference::layerIndex>(); }
  operator int32_t() const { return layerIndex; }  // NOLINT
  void Set(int32_t index) {
    if (index >= 1 && index <= 31) layerIndex = index;
  }
  int32_t Mask() const { return static_cast<int32_t>(1u << (layerIndex & 31)); }
};

struct TagReference {
  std::string tag;
  static void Describe(ClassBuilder<TagReference>& tag) { tag.Fields<&TagReference::tag>(); }
  operator const std::string&() const { return tag; }  // NOLINT
};

}  // namespace Kalvora
