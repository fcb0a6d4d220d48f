// Low-poly geometry as the art program builds it: points that know their bones, and triangles whose corners are
// coloured. Everything is in metres, +y up, +z forward; a model's right hand is on its -x side.
#pragma once
#include <array>
#include <functional>
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>
#include <numbers>
#include <vector>

namespace art {
using glm::mat4;
using glm::quat;
using glm::vec2;
using glm::vec3;
using glm::vec4;

constexpr float PI = std::numbers::pi_v<float>;

// A colour as it appears on the screen, each part from 0 to 1. w is 1 if light falls on it, 0 if it shines by itself.
using Color = vec4;
Color Rgb(unsigned hex, float lit = 1);
Color Mix(Color a, Color b, float t);
inline Color Bright(Color c, float factor) { return {glm::min(vec3(c) * factor, vec3(1)), c.w}; }

// The bones that move a point: at most two.
struct Skin {
  int bone = 0, other = 0;
  float share = 0;  // of the other bone
};

constexpr float AS_GROUND = -1;

struct Mesh {
  struct Point {
    vec3 at;
    Skin skin;
  };
  struct Face {
    std::array<int, 3> point;  // counter-clockwise seen from outside
    std::array<Color, 3> color;
    float crease;  // neighbours at a smaller angle are shaded as one round surface; AS_GROUND:
                   // thin things, lit as the ground that they grow from
  };
  std::vector<Point> points;
  std::vector<Face> faces;

  void Triangle(int a, int b, int c, Color color, float crease = 40);
  void Quad(int a, int b, int c, int d, Color color, float crease = 40);
  int Add(vec3 at, Skin skin = {});

  // Each of these changes the mesh and returns it, so that calls can be chained.
  Mesh& Join(const Mesh& other);
  Mesh& Move(vec3 by);
  Mesh& Scale(vec3 by);
  Mesh& Turn(float degrees, vec3 axis);
  Mesh& Place(const mat4& matrix);
  Mesh& Bend(const std::function<vec3(vec3)>& change);  // moves every point
  Mesh& Paint(const std::function<Color(vec3, Color)>& change);
  Mesh& Tint(Color color);
  Mesh& Flip();  // the inside becomes the outside
  Mesh& Crease(float degrees);
  Mesh& Bones(Skin skin);
  Mesh& Jitter(float amount, unsigned seed);  // moves every point a little, for a hand-made look
};

// One cross-section of a body: points in a closed line, counter-clockwise seen from the end the body grows to.
struct Ring {
  std::vector<vec3> at;
  Color color{1};
  Skin skin{};
  Color above{-1};  // the colour just after this ring, where it changes at once
};

std::vector<vec3> Oval(vec3 center, vec3 side, vec3 front, int corners, float turn = 0, float square = 0);
std::vector<vec3> Flat(vec3 center, float width, float depth, int corners, float turn = 0, float square = 0);

enum Caps { OPEN = 0, START = 1, END = 2, BOTH = 3 };
Mesh Loft(const std::vector<Ring>& rings, Caps caps = BOTH, float crease = 40);
// A loft along y: {height, radius} and colour for each ring.
struct Turned {
  float y, radius;
  Color color;
};
Mesh Lathe(const std::vector<Turned>& rings, int corners, Caps caps = BOTH, float crease = 40, float turn = 0);
// A round bar through the given middle points.
struct Joint {
  vec3 at;
  float radius;
  Color color;
};
Mesh Tube(const std::vector<Joint>& joints, int corners, Caps caps = BOTH, float crease = 40);

Mesh Box(vec3 center, vec3 size, Color color, vec2 top = {1, 1});  // top: how wide the upper end is
Mesh Chunk(vec3 center, vec3 size, Color color, float edge);       // a box with cut edges
Mesh Ball(vec3 center, vec3 radius, int corners, int rings, Color low, Color high);
Mesh Rock(vec3 radius, int detail, Color low, Color high, unsigned seed, float rough);
// A flat outline (counter-clockwise in x, y) given thickness along z; edge 1 leaves a full side, 0 a sharp blade.
Mesh Plate(const std::vector<vec2>& outline, float thickness, Color color, float edge = 1, float inset = 0.02f);
Mesh Mirrored(const Mesh& mesh, const std::function<int(int)>& bone = {});  // across x

// What a drawing program needs: corners with their shading, each once.
struct Corner {
  vec3 at, normal;
  Color color;
  Skin skin;
};
struct Surface {
  std::vector<Corner> corners;
  std::vector<unsigned short> indices;
};
Surface Finish(const Mesh& mesh);

// Darkens corners that face other surfaces. Meshes that stand together shade each other.
struct Shade {
  float strength = 0.75f;
  float reach = 0.6f;  // metres
  bool ground = true;
};
void Occlude(std::vector<Mesh*> meshes, Shade shade = {});

// Removes triangles that can't be seen from anywhere, because the rest of the mesh surrounds them.
void DropHidden(Mesh& mesh, bool ground);

// Numbers that look random and are the same in every run.
float Noise(unsigned seed, unsigned n);  // 0..1
float Noise(vec3 at, unsigned seed);     // -1..1, smooth
}  // namespace art
