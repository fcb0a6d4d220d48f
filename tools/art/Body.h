// Bodies on the humanoid skeleton, and the shapes that clothes and creatures are cut from.
#pragma once
#include "Humanoid.h"

namespace art {
// What makes one body differ from another.
struct Body {
  float shoulders = 1, chest = 1, waist = 1, hips = 1, limbs = 1.12f, hands = 1.25f, head = 1.2f, jaw = 1;
  Color skin, forearm, hair, eyes, brows, top, trim, trousers, shoes;
  bool woman = false;
};
Body Man();
Body Woman();

Mesh HeadOf(const Body& body);
Mesh HairOf(const Body& body);
Mesh TorsoOf(const Body& body);
Mesh LegsOf(const Body& body);
Mesh HandsOf(const Body& body);
Mesh FeetOf(const Body& body);
Model HumanModel(const Body& body);
std::vector<Part> OwnHands(const Body& body);  // as their owner sees them

// ---- shapes that fit the body
Mesh BothSides(const Mesh& left);
// A cross-section of the left arm, this far along it from the shoulder (elbow 0.26, wrist 0.50).
Ring ArmRing(float along, float palm, float front, Color color, Skin skin, int corners = 6);
// Of the head: how wide the face and how far ahead it is, the sides from cheek to ear, the nape and how far back it is.
Ring HeadRing(float y, float face, float front, float side, float cheek, float ear, float nape, float back,
              Color color);
Ring LegRing(float y, float x, float z, float wide, float deep, Color color, Skin skin);
vec3 Grow(vec3 p, const Body& body);  // friendly figures have large heads: shapes of the head are built small and grown
}  // namespace art
