// How much work pictures may be. The player picks one of the levels of assets/Quality.json, and may then change its
// parts:
//
//   { "class": "QualityLevels", "levels": [ { "name": "Low", "shadows": "Off", "multisampling": 0 }, ... ] }
//
//   Quality::Current().shadowDistance = 60;        seen in the next frame
//   Quality::SetLevel(2);                          all parts of a level at once
#pragma once

#include <string>
#include <vector>

#include "engine/object/Assets.h"

namespace engine {

enum class Anisotropy : int32_t { Off, On, ForcedOn };
enum class ShadowQuality : int32_t { Off, Hard, Soft };

struct Quality {
  static Quality& Current();

  static int32_t Level();               // the one last set; the project's default at first
  static void SetLevel(int32_t level);  // beyond either end: the nearest
  static const std::vector<Quality>& Levels();

  std::string name;
  Anisotropy anisotropy = Anisotropy::On;
  int32_t multisampling = 4;  // samples for each pixel: 0, 2, 4 or 8
  int32_t textureLimit = 0;   // how often the size of textures is halved
  ShadowQuality shadows = ShadowQuality::Soft;
  float shadowDistance = 50;  // from the camera
  bool softParticles = true;
  bool reflectionProbes = false;  // drawn anew while the game runs
  float resolutionFactor = 1;     // of the scene, not of the windows: 0.5 draws a quarter of the pixels
  float detail = 1;               // below it, grass thins out with the distance, and land is coarse from afar

  static void Describe(ClassBuilder<Quality>& quality);
};

class QualityLevels : public Described<QualityLevels, Asset> {
 public:
  static void Describe(ClassBuilder<QualityLevels>& levels);
  std::vector<Quality> levels;
  int32_t first = 0;  // which one the game begins with
};

}  // namespace engine
