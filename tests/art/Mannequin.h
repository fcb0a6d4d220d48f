// A dressed figure of the starter game at any moment of any clip, and what is visible of it. Works on plain data,
// without a scene or a graphics card.
//
//   Mannequin mage("human_female");
//   mage.Wear("WayfarerRobe");                   a template of assets/equipment
//   mage.Stand(*mage.Clip("run"), 0.2f);
//   Sight sight = mage.LookFrom({0, 0.2f, -1});  from behind, a little from above
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/animation/ModelFile.h"
#include "engine/base/Math.h"

// A view of the figure from one direction, without perspective. It keeps the nearest surface of each pixel.
struct Sight {
  static constexpr int SIZE = 112;
  static constexpr float SCALE = SIZE / 2.4f;  // pixels per metre
  static constexpr uint32_t LOUD = 0xFFFF00FF;
  engine::Vector3 right, up, back;  // back points towards the viewer
  engine::Vector3 middle;
  std::vector<float> nearest = std::vector<float>(SIZE * SIZE, -1e9f);
  std::vector<float> inside = nearest;  // nearest back face, which the game doesn't draw
  std::vector<uint32_t> color = std::vector<uint32_t>(SIZE * SIZE, 0xFFC4DC9F);

  explicit Sight(const engine::Vector3& from, const engine::Vector3& middle);
  engine::Vector3 Place(
      const engine::Vector3& point) const;  // pixels from the left and from the top, nearness in metres
  void Draw(const engine::Vector3& a, const engine::Vector3& b, const engine::Vector3& c, uint32_t rgba);  // placed
  bool Sees(const engine::Vector3& point) const;
  void Mark(const engine::Vector3& point);  // in pink
  float Hollow();  // the area, in square metres, where one looks into the figure; marks it pink
  void Save(const std::string& file) const;
};

class Mannequin {
 public:
  struct Part {
    std::string name;  // "legs", "WayfarerRobe"
    const engine::ModelMesh* mesh;
    std::vector<int32_t> bones;               // the figure's bone for each joint of the skin
    std::vector<engine::Matrix4x4> bindings;  // the skin's
    int32_t socket = -1;                      // the socket of a held thing, which has no skin
    std::vector<engine::Vector3> points{};    // its corners in the current pose
    engine::Vector3 Corner(size_t index) const { return points[mesh->indices[index]]; }
  };

  explicit Mannequin(const std::string& figure);
  void Wear(const std::string& equipment);
  void Hold(const std::string& model, const std::string& socket);
  void Stand(const engine::ModelClip& clip, float seconds);
  Sight LookFrom(const engine::Vector3& direction) const;

  const std::vector<Part>& Parts() const { return parts_; }
  engine::Vector3 At(const std::string& bone) const;  // the bone's place in the current pose
  static const std::vector<engine::ModelClip>& Clips();
  static const engine::ModelClip* Clip(const std::string& name);

 private:
  void Add(const engine::ModelFile& model, const std::string& part, const std::string& name);

  const engine::ModelFile& figure_;
  std::vector<engine::Matrix4x4> bones_;
  std::vector<Part> parts_;
};
