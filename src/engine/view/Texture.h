// A picture as renderers and windows show it: read from a file, made in memory, or what a camera draws into.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/object/Assets.h"

namespace engine {

class Texture : public Described<Texture, Asset> {
 public:
  int32_t Width() const { return width_; }
  int32_t Height() const { return height_; }

  // Red, green, blue, alpha, a byte each, rows from the top; alpha is not multiplied in. Empty for a camera's target. A
  // picture from a file is decoded when its pixels are first asked for; before that only its size is known.
  const std::vector<uint8_t>& Pixels() const {
    if (decode_) Decode();
    return pixels_;
  }
  void SetPixels(int32_t width, int32_t height, std::vector<uint8_t> pixels);

  // A camera may draw into it: the device keeps the pixels.
  void MakeTarget(int32_t width, int32_t height);
  bool IsTarget() const { return target_; }

  // Grows with every change: who keeps a copy on a graphics card compares it.
  uint32_t Version() const { return version_; }

 protected:
  virtual void Decode() const {}
  int32_t width_ = 0, height_ = 0;
  mutable std::vector<uint8_t> pixels_;
  mutable bool decode_ = false;

 private:
  uint32_t version_ = 1;
  bool target_ = false;
};

}  // namespace engine
