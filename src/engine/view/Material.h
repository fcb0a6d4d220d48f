// What a surface looks like. Renderers share materials; one that is to look different gets another material.
//
//   { "class": "Material", "color": "#8fd0ff", "texture": "art/textures/ice" }
//   { "class": "Material", "shader": "shaders/ColorGrading", "values": [ { "name": "_Contrast", "value": [1.2] } ] }
//
// The colour multiplies the texture and the colours of the shape. A shader of its own (assets/shaders/....frag) reads
// the material's values, textures and keywords by name; those that a material lacks come from the global ones.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/object/Assets.h"

namespace engine {

class Texture;

enum class MaterialBlend : uint8_t { Opaque, Alpha, Additive };

struct MaterialValue {
  std::string name;
  std::vector<float> value;  // one to four numbers
  static void Describe(ClassBuilder<MaterialValue>& value);
};
struct MaterialTexture {
  std::string name;
  Texture* texture = nullptr;
  static void Describe(ClassBuilder<MaterialTexture>& texture);
};

class Material : public Described<Material, Asset> {
 public:
  static void Describe(ClassBuilder<Material>& material);

  Color color = Color::White();
  Color emission = Color::Black();  // shines by itself, whatever the light
  Texture* texture = nullptr;
  MaterialBlend blend = MaterialBlend::Opaque;
  float alphaCutoff = 0;  // above 0: what is less opaque isn't drawn at all
  bool doubleSided = false;
  float sway = 0;      // how far the wind bends it, for each metre of height
  int32_t queue = 0;   // smaller ones are drawn earlier, within opaque and within blended ones
  std::string shader;  // none: the one that all surfaces share

  // ---- by name, for its own shader
  void SetFloat(std::string_view name, float value) { SetVector(name, {value}); }
  void SetVector(std::string_view name, std::vector<float> value);
  void SetColor(std::string_view name, const Color& value) { SetVector(name, {value.r, value.g, value.b, value.a}); }
  void SetTexture(std::string_view name, Texture* texture);
  float Float(std::string_view name) const;  // 0 for one it lacks
  const Texture* TextureOf(std::string_view name) const;
  void EnableKeyword(std::string_view keyword);  // its shader is compiled with that word defined
  void DisableKeyword(std::string_view keyword);
  bool HasKeyword(std::string_view keyword) const;

  const std::vector<MaterialValue>& Values() const { return values; }
  const std::vector<MaterialTexture>& Textures() const { return textures; }
  const std::vector<std::string>& Keywords() const { return keywords; }

  // For every material that has no texture of that name.
  static void SetGlobalTexture(std::string_view name, Texture* texture);
  static const std::vector<MaterialTexture>& GlobalTextures();

  // What renderers without a material of their own have.
  static Material& Default();

 private:
  std::vector<MaterialValue> values;
  std::vector<MaterialTexture> textures;
  std::vector<std::string> keywords;
};

}  // namespace engine
