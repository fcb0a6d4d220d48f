#include "device/Shaders.h"

namespace device {

// Colours are kept as they look on the screen. Light is counted as it is in nature, so it multiplies a colour by its
// root.

const std::string_view SHADER_HEADER = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2DShadow;

layout(std140) uniform Pass {
  mat4 viewProjection;
  mat4 shadowMatrix;      // the world to the shadow map, 0..1
  vec4 eye;               // w: seconds, for what moves by itself
  vec4 sunWay;            // towards the sun; w: 1 with shadows
  vec4 sunLight;
  vec4 skyLight;          // from above
  vec4 groundLight;       // from below; w: how many lamps there are, below 0 when corners do for them
  vec4 zenith;
  vec4 horizon;           // w: 1 / how far one sees through the haze
  vec4 glow;              // around the sun; w: how bright the stars are
  vec4 pictureSize;       // width, height, and 1 / each
  vec4 lampPlaces[12];    // w: 1 / the square of its range
  vec4 lampLights[12];
};

// The sky that way, without the sun. It begins so softly that hazy hills melt into it.
vec3 Sky(vec3 way) { return mix(horizon.rgb, zenith.rgb, smoothstep(0., .7, way.y)); }

// What falls from lamps on a surface that looks that way, and a little on what looks away.
vec3 LampLight(vec3 place, vec3 normal, float lamps) {
  vec3 sum = vec3(0);
  for (int i = 0; i < int(lamps); i++) {
    vec3 way = lampPlaces[i].xyz - place;
    float square = dot(way, way), far = square * lampPlaces[i].w;
    if (far >= 1.) continue;
    float facing = dot(normal, way) * inversesqrt(square + .01);
    sum += lampLights[i].rgb * ((1. - far) * (1. - far) / (1. + far * 6.) * max(facing * .7 + .3, 0.));
  }
  return sum;
}

// Swings between -1 and 1 once in every whole turn, nearly as a sine and much cheaper.
float Wave(float turns) {
  turns = fract(turns) * 2. - 1.;
  return 4. * turns * (abs(turns) - 1.);
}
)";

// Before what calls it: while there are none, nothing is worked out.
const std::string_view WITHOUT_LAMPS = "#define LampLight(place, normal, lamps) vec3(0)\n";

// ---------------------------------------------------------------- things with a shape

const std::string_view SHAPE_COMMON = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 texCoordIn;
layout(location = 2) in vec4 normalIn;
layout(location = 3) in vec4 colorIn;
layout(location = 4) in uvec4 bones;
layout(location = 5) in vec4 weights;

uniform highp sampler2D boneMatrices;  // 512 in a row, three texels each; then the first bone of each copy, one in a texel
uniform int bonesPerVertex, firstPlace;
uniform float sway;

int FirstBone() {
  int at = firstPlace + gl_InstanceID;
  return int(texelFetch(boneMatrices, ivec2(at & 1023, at >> 10), 0).x);
}

// Skinning: a point moves with up to four bones.
mat4x3 BoneMatrix(int bone) {
  ivec2 place = ivec2((bone & 511) * 3, bone >> 9);
  vec4 x = texelFetch(boneMatrices, place, 0);
  vec4 y = texelFetch(boneMatrices, place + ivec2(1, 0), 0);
  vec4 z = texelFetch(boneMatrices, place + ivec2(2, 0), 0);
  return mat4x3(x.x, y.x, z.x, x.y, y.y, z.y, x.z, y.z, z.z, x.w, y.w, z.w);
}

// Loops instead of one line for each bone or sample: software drivers take as long to translate a program as it is long.
mat4x3 Place() {
  mat4x3 sum = mat4x3(0);
  ivec4 bone = ivec4(bones) + FirstBone();
  vec4 weight = weights;
  for (int i = 0; i < bonesPerVertex; i++) {
    sum += BoneMatrix(bone.x) * weight.x;
    bone = bone.yzwx;
    weight = weight.yzwx;
  }
  return sum;
}

// The wind bends tall things more than low ones.
vec3 Sway(vec3 world) {
  if (sway > 0.) {
    float phase = eye.w * .27 + world.x * .056 + world.z * .037;
    world.xz += vec2(.8, .6) * (Wave(phase) + .4 * Wave(phase * 2.7)) * sway * max(position.y, 0.);
  }
  return world;
}

// Light from above and below.
vec3 SkyShare(vec3 normal) { return mix(groundLight.rgb, skyLight.rgb, normal.y * .5 + .5); }

// Its colour and share. Thin where one fights, thick where the land ends; clouds stand above it.
vec4 Haze(vec3 world) {
  vec3 way = world - eye.xyz;
  float distance = length(way);
  float sun = max(dot(way / distance, sunWay.xyz), 0.);
  sun *= sun;
  sun *= sun;
  float up = max(way.y, 0.) / distance * 5., thick = distance * horizon.w / (1. + up * up);
  return vec4(horizon.rgb + glow.rgb * sun * sun, 1. - exp(-thick * thick));
}
)";

const std::string_view SURFACE_VERTEX = R"(
out vec3 world;
out vec3 normal;
out vec4 color;  // w: how much the light matters
out vec2 texCoord;
out vec3 onShadowMap;
out vec3 skyShare;
out vec4 haze;

void main() {
  mat4x3 place = Place();
  world = Sway(place * vec4(position, 1));
  normal = normalize(mat3(place) * normalIn.xyz);
  color = colorIn;
  texCoord = texCoordIn;
  // A little off the surface, so that it doesn't shade itself.
  onShadowMap = (shadowMatrix * vec4(world + normal * .04, 1)).xyz;
  skyShare = SkyShare(normal) + LampLight(world, normal, -groundLight.w);
  haze = Haze(world);
  gl_Position = viewProjection * vec4(world, 1);
}
)";

const std::string_view SURFACE_COMMON = R"(
in vec3 world;
in vec3 normal;
in vec4 color;
in vec2 texCoord;
in vec3 onShadowMap;
in vec3 skyShare;
in vec4 haze;
out vec4 result;

uniform vec4 materialColor;
uniform vec3 emission;
uniform float alphaCutoff;
uniform bool hasTexture;
uniform sampler2D mainTexture;
uniform sampler2DShadow shadowMap;
uniform float shadowSoftness;  // in texels; 0: hard edges
uniform int shadowSamples;
uniform float hazeLight;  // 0 for what only adds light: haze dims it

// 0 in full shadow, 1 in the sun.
float Sunshine() {
  if (sunWay.w == 0. || any(greaterThan(abs(onShadowMap - .5), vec3(.5)))) return 1.;
  vec2 reach = shadowSoftness / vec2(textureSize(shadowMap, 0));
  float sum = 0.;
  for (int i = 0; i < shadowSamples; i++)
    sum += textureLod(shadowMap, onShadowMap + vec3(reach * (vec2(i & 1, i >> 1) - .5), 0), 0.);
  // Far from the eye shadows end softly.
  vec2 edge = 1. - smoothstep(.42, .5, abs(onShadowMap.xy - .5));
  return mix(1., sum / float(shadowSamples), edge.x * edge.y);
}

vec3 Lit(vec3 own, float share) {
  float facing = max(dot(normal, sunWay.xyz), 0.);
  vec3 light = skyShare + LampLight(world, normal, groundLight.w) + (facing > 0. ? sunLight.rgb * facing * Sunshine() : vec3(0));
  return own * sqrt(mix(vec3(1), light, share));
}

vec3 Hazy(vec3 near) { return mix(near, haze.rgb * hazeLight, haze.w); }
)";

const std::string_view SURFACE_REFLECTION = R"(
uniform samplerCube surroundings;
uniform vec4 probe;  // where they were drawn, and how far away they are; w 0: there are none

// What a shiny surface shows of the world that way; with blur, of what lies around there too.
vec3 Reflection(vec3 way, float blur) {
  if (probe.w == 0.) {
    return mix(groundLight.rgb, Sky(way), smoothstep(-.2, 0., way.y));
  }
  vec3 from = (world - probe.xyz) / probe.w;
  from *= .95 / max(1., dot(from, from));  // beyond them, only the direction counts more and more
  float across = dot(from, way);
  vec3 to = from + way * (sqrt(across * across + 1. - dot(from, from)) - across);
  vec3 sum = vec3(0);
  int samples = blur > 0. ? 4 : 1;
  for (int i = 0; i < samples; i++)  // towards the corners of a tetrahedron
    sum += textureLod(surroundings, to + blur * (vec3(i & 1, i >> 1, (i ^ (i >> 1)) & 1) - .5), 0.).rgb;
  return sum / float(samples);
}
)";

const std::string_view SURFACE_FRAGMENT = R"(
void main() {
  vec4 own = vec4(color.rgb, 1) * materialColor;
  if (hasTexture) own *= texture(mainTexture, texCoord);
  if (own.a < alphaCutoff) discard;
  result = vec4(Hazy(Lit(own.rgb, color.a) + emission), own.a);
}
)";

// Without shadows and textures, the corners know all that there is to see.
const std::string_view PLAIN_VERTEX = R"(
uniform vec4 materialColor;
uniform vec3 emission;
out vec3 shade;

void main() {
  mat4x3 place = Place();
  vec3 world = Sway(place * vec4(position, 1));
  vec3 normal = normalize(mat3(place) * normalIn.xyz);
  vec3 light = SkyShare(normal) + LampLight(world, normal, abs(groundLight.w)) + sunLight.rgb * max(dot(normal, sunWay.xyz), 0.);
  vec4 haze = Haze(world);
  shade = mix(colorIn.rgb * materialColor.rgb * sqrt(mix(vec3(1), light, colorIn.a)) + emission, haze.rgb, haze.w);
  gl_Position = viewProjection * vec4(world, 1);
}
)";
const std::string_view PLAIN_FRAGMENT = R"(
in vec3 shade;
out vec4 result;
void main() {
  result = vec4(shade, 1);
}
)";

const std::string_view SHADOW_VERTEX = R"(
void main() { gl_Position = viewProjection * vec4(Sway(Place() * vec4(position, 1)), 1); }
)";
const std::string_view SHADOW_FRAGMENT = "void main() {}";

// ---------------------------------------------------------------- sky

const std::string_view SKY_VERTEX = R"(
uniform mat4 unproject;
out vec3 way;
void main() {
  vec2 corner = vec2(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1);
  gl_Position = vec4(corner, 1, 1);
  vec4 far = unproject * vec4(corner, 1, 1);
  way = far.xyz / far.w - eye.xyz;
}
)";
const std::string_view SKY_FRAGMENT = R"(
in vec3 way;
out vec4 result;

// The sky is a ball of small cells, and one in some hundred has a star in its middle.
vec3 Stars(vec3 to) {
  const float RADIUS = 90.;
  vec3 middle = floor(to * RADIUS) + .5;
  float luck = fract(sin(dot(middle, vec3(12.99, 78.23, 37.72))) * 43758.5);
  if (luck < .985) return vec3(0);
  float near = 1. - 5. * distance(normalize(middle), to) * RADIUS;
  float twinkle = .8 + .2 * Wave(eye.w * .3 + luck * 977.);
  return vec3(.9, .95, 1) * (max(near, 0.) * twinkle * smoothstep(0., .25, to.y) * (luck - .98) * 60.);
}

void main() {
  vec3 to = normalize(way);
  float sun = max(dot(to, sunWay.xyz), 0.);
  float disc = smoothstep(.9994, .9998, sun);
  sun *= sun;
  sun *= sun;
  float wide = sun * sun, narrow = wide * wide;
  narrow *= narrow;
  narrow *= narrow;
  result = vec4(Sky(to) + glow.rgb * (wide + narrow * 1.5 + disc * 4.), 1);
  // Not an if: software drivers work out both of its sides.
  for (float night = glow.w; night > 0.; night = 0.) result.rgb += Stars(to) * night;
}
)";

// ---------------------------------------------------------------- quads of windows, sprites and particles

const std::string_view QUAD_VERTEX = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 texel;
layout(location = 2) in vec4 colorIn;
uniform vec2 texelSize;  // given, not asked of the texture: software drivers translate that for each kind of texture
out vec2 texCoord;
out vec4 color;
void main() {
  gl_Position = viewProjection * vec4(position, 1);
  texCoord = texel * texelSize;
  color = colorIn;
}
)";
const std::string_view QUAD_FRAGMENT = R"(
in vec2 texCoord;
in vec4 color;
out vec4 result;
uniform sampler2D mainTexture;
uniform bool isMultiplied;  // the texture's colours are multiplied by its alpha already
void main() {
  vec4 texel = texture(mainTexture, texCoord);
  if (!isMultiplied) texel.rgb *= texel.a;
  result = texel * color;
}
)";
const std::string_view SOFT_QUAD_FRAGMENT = R"(
in vec2 texCoord;
in vec4 color;
out vec4 result;
uniform sampler2D mainTexture;
uniform highp sampler2D sceneDepth;
uniform vec4 depthToMetres;
uniform float softness;
float Metres(float depth) {
  return (depthToMetres.x + depthToMetres.y * depth) / (depthToMetres.z + depthToMetres.w * depth);
}
void main() {
  float behind = Metres(texelFetch(sceneDepth, ivec2(gl_FragCoord.xy), 0).r) - Metres(gl_FragCoord.z);
  vec4 texel = texture(mainTexture, texCoord);
  texel.rgb *= texel.a;
  result = texel * color * smoothstep(0., softness, behind);
}
)";

// ---------------------------------------------------------------- whole pictures

const std::string_view IMAGE_VERTEX = R"(
uniform bool isForWindow;  // which begins with its lower row
out vec2 texCoord;         // (0, 0) is the upper left corner
void main() {
  vec2 corner = vec2(gl_VertexID == 1 ? 2 : 0, gl_VertexID == 2 ? 2 : 0);
  texCoord = isForWindow ? vec2(corner.x, 1. - corner.y) : corner;
  gl_Position = vec4(corner.x * 2. - 1., corner.y * 2. - 1., 0, 1);
}
)";
const std::string_view IMAGE_FRAGMENT = R"(
in vec2 texCoord;
out vec4 result;
uniform sampler2D mainTexture;
void main() { result = texture(mainTexture, texCoord); }
)";

}  // namespace device
