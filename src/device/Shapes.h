// Draws everything that has a shape: a RenderQueue's calls, one after the other.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "device/Gl.h"
#include "device/Textures.h"
#include "engine/view/RenderQueue.h"

namespace device {

class Shapes {
 public:
  Shapes();

  void Upload(const engine::RenderQueue& queue);  // once a frame, after all passes are gathered
  void Draw(std::span<const engine::DrawCall> calls, engine::DrawPass pass, Textures& textures, float visibility = 1);
  void DrawFading(std::span<const engine::DrawCall> calls, Textures& textures);

  float shadowSoftness = 1.5f;  // in texels of the map at SHADOW_UNIT
  engine::Vector4 probe;   // where the surroundings at REFLECTION_UNIT were drawn, and their range; 0: there are none
  bool isHurried = false;  // solid surfaces do without shaders of their own, which take long to translate
  bool hasShadows = true;  // or else most surfaces take the quickest way
  bool hasLamps = false;   // or else shaders take no time to look for them
  bool hasOwnShaders = false;  // something with a shader of its own has been drawn; that may be shiny

 private:
  struct Shape {  // a look on the card
    std::weak_ptr<const engine::Look> look;
    GlVertexArray array;
    GlBuffer vertices, indices;
    GLsizei indexCount = 0;
    int bonesPerVertex = 1;
  };
  const Shape& ShapeOf(const engine::Look& look);
  const Program& ProgramFor(const engine::Material& material);
  void Prepare(const Program& program, const engine::Material& material, Textures& textures, float visibility);
  void ForgetUnused();

  Program shadows_;
  bool hasTranslated_ = false;                         // a program, in this frame
  std::unordered_map<std::string, Program> surfaces_;  // by their own shader and its keywords, and by lamplight
  std::unordered_map<const engine::Look*, Shape> shapes_;
  size_t shapesToSweepAt_ = 64;
  GlTexture bones_;  // and, in further rows, the first bone of each copy to draw
  std::vector<engine::Vector4> places_;
  int rows_ = 0, firstPlace_ = 0;
};

}  // namespace device
