#include "device/MaterialValues.h"

#include "engine/base/Log.h"
#include "engine/object/App.h"

namespace device {

using namespace engine;

std::string ShaderName(const Material& material) {
  std::string name = material.shader;
  for (const std::string& keyword : material.Keywords()) name += " " + keyword;
  return name;
}

std::string ShaderSource(const Material& material) {
  std::string source;
  for (const std::string& keyword : material.Keywords()) source += "#define " + keyword + "\n";
  const auto content = App::Current().assets.ReadContent(material.shader + ".frag");
  if (!content) LogError("Material", Str(material.Name(), ": there is no file ", material.shader, ".frag"));
  return source + content.value_or("");
}

void SetValues(const Program& program, const Material& material, Textures& textures, int firstUnit) {
  for (const MaterialValue& value : material.Values()) {
    const GLint at = program.Uniform(value.name);
    const float* v = value.value.data();
    switch (value.value.size()) {
      case 1:
        glUniform1fv(at, 1, v);
        break;
      case 2:
        glUniform2fv(at, 1, v);
        break;
      case 3:
        glUniform3fv(at, 1, v);
        break;
      case 4:
        glUniform4fv(at, 1, v);
        break;
      default:
        break;
    }
  }
  int unit = firstUnit;
  const auto bind = [&](const MaterialTexture& texture) {
    if (program.Uniform(texture.name) < 0) return;
    textures.Bind(unit, texture.texture);
    program.Set(texture.name, unit++);
  };
  for (const MaterialTexture& texture : Material::GlobalTextures())
    if (!material.TextureOf(texture.name)) bind(texture);
  for (const MaterialTexture& texture : material.Textures()) bind(texture);
}

}  // namespace device
