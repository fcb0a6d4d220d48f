// A picture as renderers and windows show it: read from a file, made in memory, or what a camera draws into:
//
//   { "class": "Texture", "cameraSize": [256, 256] }
#pragma once

#include <cstdint>
#include <vector>

#include "engine/object/Assets.h"

namespace engine {

class Texture : public Described<Texture, Asset> {
 public:
  static void Describe(ClassBuilder<Texture>& texture);

  // In pixels. Of a picture from a file, only the first bytes are read for this.
  int32_t Width() const { return Measured().width_; }
  int32_t Height() const { return Measured().height_; }

  // Red, green, blue, alpha, a byte each, rows from the top; alpha is not multiplied in. Empty for a camera's target
  // and for a picture that can't be read. A file is decoded when its pixels are first asked for.
  const std::vector<uint8_t>& Pixels() const;
  void SetPixels(int32_t width, int32_t height, std::vector<uint8_t> pixels);
  bool SetFile(std::string_view content);  // the bytes of a PNG or JPEG file; false when they are none

  // A camera may draw into it: the device keeps the pixels.
  void MakeTarget(int32_t width, int32_t height);
  bool IsTarget() const { return cameraSize.x > 0; }

  // Another one after every change, and no two textures have the same: by it a graphics card's copy is found.
  uint32_t Version() const { return version_; }

 private:
  const Texture& Measured() const {
    if (!measured_) Measure();
    return *this;
  }
  void Measure() const;

  mutable int32_t width_ = 0, height_ = 0;
  mutable std::vector<uint8_t> pixels_;
  mutable bool measured_ = false, decoded_ = false;
  static uint32_t NextVersion();
  uint32_t version_ = NextVersion();
  Vector2Int cameraSize;
};

}  // namespace engine
