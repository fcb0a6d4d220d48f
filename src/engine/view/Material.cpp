#include "engine/view/Material.h"

#include <algorithm>

#include "engine/object/App.h"
#include "engine/view/Texture.h"

namespace engine {

static const Register<Material> registered;

void MaterialValue::Describe(ClassBuilder<MaterialValue>& value) {
  value.Fields<&MaterialValue::name, &MaterialValue::value>();
}
void MaterialTexture::Describe(ClassBuilder<MaterialTexture>& texture) {
  texture.Fields<&MaterialTexture::name, &MaterialTexture::texture>();
}
void Material::Describe(ClassBuilder<Material>& material) {
  material.Fields<&Material::color, &Material::emission, &Material::texture, &Material::blend, &Material::alphaCutoff,
                  &Material::doubleSided, &Material::sway, &Material::queue, &Material::shader, &Material::values,
                  &Material::textures, &Material::keywords>();
}

template <class T>
static auto FindNamed(T& list, std::string_view name) {
  return std::find_if(list.begin(), list.end(), [&](const auto& each) { return each.name == name; });
}

static void SetNamed(std::vector<MaterialTexture>& list, std::string_view name, Texture* texture) {
  if (const auto found = FindNamed(list, name); found != list.end()) found->texture = texture;
  else list.push_back({std::string(name), texture});
}

void Material::SetVector(std::string_view name, std::vector<float> value) {
  if (const auto found = FindNamed(values, name); found != values.end()) found->value = std::move(value);
  else values.push_back({std::string(name), std::move(value)});
}

void Material::SetTexture(std::string_view name, Texture* replacement) { SetNamed(textures, name, replacement); }

float Material::Float(std::string_view name) const {
  const auto found = FindNamed(values, name);
  return found == values.end() || found->value.empty() ? 0 : found->value[0];
}

const Texture* Material::TextureOf(std::string_view name) const {
  const auto found = FindNamed(textures, name);
  return found == textures.end() ? nullptr : found->texture;
}

void Material::EnableKeyword(std::string_view keyword) {
  if (!HasKeyword(keyword)) keywords.emplace_back(keyword);
}
void Material::DisableKeyword(std::string_view keyword) { std::erase(keywords, keyword); }
bool Material::HasKeyword(std::string_view keyword) const {
  return std::find(keywords.begin(), keywords.end(), keyword) != keywords.end();
}

// ---------------------------------------------------------------- what all share

struct GlobalMaterials {
  std::vector<MaterialTexture> textures;
  Material* common = nullptr;
};

void Material::SetGlobalTexture(std::string_view name, Texture* texture) {
  SetNamed(App::Current().Shared<GlobalMaterials>().textures, name, texture);
}
const std::vector<MaterialTexture>& Material::GlobalTextures() {
  return App::Current().Shared<GlobalMaterials>().textures;
}

Material& Material::Default() {
  Material*& common = App::Current().Shared<GlobalMaterials>().common;
  if (!common) common = &App::Current().assets.Create<Material>("Default");
  return *common;
}

}  // namespace engine
