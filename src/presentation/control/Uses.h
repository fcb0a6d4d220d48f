// What a player can do with something in the world, from how near, and which of several things a press means that isn't
// aimed at one. The same for the pointer, the crosshair, keys and touch.
#pragma once

#include <concepts>
#include <optional>

#include "core/Names.h"

namespace Kalvora {

enum class Use : uint8_t {
  None,     // nothing, or nothing now
  Strike,   // a foe, a tree, a rock
  Talk,     // to an NPC
  Operate,  // a door, a chest, a workbench
  Ride,     // on a free seat
  Travel,   // through a portal
  Loot,     // a bag, a corpse
  Meet,     // another player
  PickUp,   // what lies on the ground
  Manage,   // what players have built: tear it down, lock it
};
using UseSet = uint16_t;
constexpr UseSet Uses(std::same_as<Use> auto... uses) { return static_cast<UseSet>((0 | ... | (1 << int(uses)))); }
constexpr UseSet ANYTHING = 0xffff;
constexpr UseSet ACTIVATIONS = Uses(Use::Talk, Use::Operate, Use::Ride, Use::Travel, Use::Loot, Use::Meet);

// What the player's hero can do with it now. Where it is several things, the first of the enum's order.
Use UseOf(const BaseGameEntity* entity, UseSet among);
float ReachFor(Use use, const BaseGameEntity* entity = nullptr);  // metres; the server allows one more

bool IsInReach(const BaseGameEntity& entity, Use use);
// Whether a wall stands before it, so that the server refuses.
bool IsBehindWall(const BaseGameEntity& entity, Use use);

// A tree or a rock that nothing in the hero's hands works on.
bool LacksToolFor(const BaseGameEntity* entity);

// The rule that forbids the hero to fight it, whatever the weapon; NONE: there is none.
UITextKeys AttackErrorOf(const BaseGameEntity* entity);

// The hero, or what the hero rides.
bool IsOwn(const GameObject& part);
// The entity that is pointed at with a part of it. A rider is within the collider of the vehicle: pointing at a full
// one means the rider.
BaseGameEntity* EntityAt(const GameObject& part);

// Where something is, seen from the hero.
struct Bearing {
  float metres = 0;
  std::optional<float> degrees;  // off the view, on the ground; none by pointer, which says nothing about directions
  bool isPointed = false;        // by the crosshair, or by the last click
  bool isTried = false;          // earlier presses have reached for it
};
// Of several things at hand, the one with the lowest cost is meant. Infinite: never.
float CostOf(Use use, const Bearing& where);

}  // namespace Kalvora
