// The base of everything in a scene that can be seen. What it shows is plain data; servers have it too and ask for its
// bounds.
#pragma once

#include <memory>
#include <vector>

#include "engine/object/GameObject.h"
#include "engine/view/Look.h"

namespace engine {

class Renderer : public Described<Renderer, Component> {
 public:
  static void Describe(ClassBuilder<Renderer>& renderer);

  // One for each part of the shape. At first those the shape itself brings; parts beyond the end of a list keep theirs.
  const std::vector<Material*>& Materials() const { return materials.empty() ? ShapeMaterials() : materials; }
  void SetMaterials(std::vector<Material*> replacement);
  const Material* MaterialOf(size_t part) const;  // never none

  // Not seen, whatever its own switch says: for code that hides a figure for a while, and for clothes, each of which
  // covers a part by itself.
  bool IsForcedOff() const { return forcedOff_ || covers_ > 0; }
  void SetForcedOff(bool off) { Hide(off, covers_); }
  void AddCover() { Hide(forcedOff_, covers_ + 1); }
  void RemoveCover() { Hide(forcedOff_, covers_ - 1); }
  bool IsShown() const { return IsActiveAndEnabled() && !IsForcedOff(); }

  bool castsShadows = true;

  // How much of it the player sees, from 1 to 0; none: all of it. What shares one fades as one thing: nothing shows
  // through the rest of it. Shadows, mirrors and maps take no notice.
  std::shared_ptr<const float> visibility;

  virtual Bounds LocalBounds() const = 0;
  virtual Bounds WorldBounds() const;  // of a box around it

 protected:
  virtual const std::vector<Material*>& ShapeMaterials() const { return materials; }
  virtual void LooksChanged() {}  // materials, or whether it is shown

 private:
  void Hide(bool forcedOff, int32_t covers);

  std::vector<Material*> materials;
  bool forcedOff_ = false;
  int32_t covers_ = 0;
};

// The parts of a renderer's shape with the materials it gives them.
void AddPieces(std::vector<DressedPiece>& pieces, const Renderer& renderer, const Mesh* mesh);

// A box around a box that has been turned and moved.
Bounds Transformed(const Bounds& bounds, const Matrix4x4& by);

}  // namespace engine
