// What a material says to a shader of its own: the shader's source, and the values it reads by name.
#pragma once

#include <string>

#include "device/Gl.h"
#include "device/Textures.h"
#include "engine/view/Material.h"

namespace device {

std::string ShaderName(const engine::Material& material);  // its file and keywords: one program for each
// With its keywords defined. Logs when there is no such file.
std::string ShaderSource(const engine::Material& material);

// Textures go to this unit and those after it.
void SetValues(const Program& program, const engine::Material& material, Textures& textures, int firstUnit);

}  // namespace device
