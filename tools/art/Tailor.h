// What clothes are cut from: shapes that fit the human body and go along with it in every move.
#pragma once
#include "Body.h"

namespace art {
const Color GOLD = Rgb(0xE2B04A), STEEL = Rgb(0xB9C5D3), BRIGHT = Rgb(0xE3EAF2), DARK_STEEL = Rgb(0x7C8899),
            LEATHER = Rgb(0x9A6238), DARK_LEATHER = Rgb(0x63402A), RED = Rgb(0xC2463A), RUST = Rgb(0xA8452F);

Ring Above(Ring ring, Color above);   // the ring, with another colour just after it
Mesh Lining(Mesh mesh, Color color);  // the inner side of the same surface
Ring Girdle(float y, float width, float depth, Color color, Skin skin);
Mesh ShoulderCap(float size, float flare, Color low, Color rim, Color high);  // over the left shoulder
Mesh Cuff(float from, float to, float wide, Color color, Color rim);

// The body's own shirt without what a jerkin or breast plate covers.
Mesh Undershirt(const Body& body);
void Uncover(Mesh& mesh, const std::function<bool(vec3)>& covered);  // removes the faces that lie beneath plates

Mesh Jerkin(Color hem, Color leather);  // worn over it

// Robes
struct Dye {
  Color color, deep, lining, trim = GOLD;
};
Mesh WideSleeves(const Dye& dye, float width = 1);  // width: at the hands
Mesh Skirt(const Dye& dye, float width = 1);        // down to the ankles; width: of its hem

// Shapes of the head are built small, and grow with it in the end.
Mesh Hood(Color color, Color dark);                             // with a point behind, open at the face
Mesh Helmet(Color low, Color shell, Color rim, Color highest);  // open at the face
Mesh Feather(Color quill, Color vane);                          // on the left side of a hood
Mesh OnHead(Mesh mesh);
}  // namespace art
