// What one player does, others have to bear: things he leaves in the world, lines they read, questions they answer,
// errands that the server runs for him. Of each he may do many at once, and then so many a second (Burden.cpp): more
// than a friend ever does, and too little to bury a village. All who come from one address share a measure of their
// own, so coming again as somebody else gains nothing.
#pragma once

#include "core/Names.h"
#include "engine/net/transports/Transport.h"

namespace Kalvora {

constexpr int HOUSEHOLD = 4;  // friends who play from one address: together they may do so many times as much

enum class Burden : uint8_t {
  // ---- measured for each player, and for his household
  Thing,       // dropped or built
  Line,        // said to those who are with him, in his party or guild; or names looked through for him
  Shout,       // said to anybody else
  Question,    // to one player, who must answer it; or a password tried at one lock
  Invitation,  // to trade, or into a party or guild: a window opens at the other one's
  Errand,      // what only the server has to do for him
  Gesture,     // what all around him see and hear
  Letter,

  // ---- measured for each address alone
  NewCharacter,
  NewInstance,
  NewGuild  // in a LAN game, whose host keeps it for ever
};

// On the server: counts it, or answers false when he has done too much of it. Questions and invitations are counted
// for each player, or lock, that he asks.
bool MayBurden(const BaseGameEntity& player, Burden burden, const BaseGameEntity* asked = nullptr);
// Takes the last one back: the other one has said yes, or nobody had to bear it.
void WasWelcome(const BaseGameEntity& player, Burden burden, const BaseGameEntity* asked = nullptr);

// The same for an address. The host's own program has none, and may do what it likes.
bool MayBurden(const std::string& address, Burden burden, uint32_t askedObjectId = 0);
void WasWelcome(const std::string& address, Burden burden, uint32_t askedObjectId = 0);
std::string AddressOf(engine::ConnectionId connection);

// When a player has done something himself last, on the unscaled clock; 0: never. Whatever burdens others counts, but
// no errand: his program asks for some when he isn't there.
void NoteActivity(const BaseGameEntity& player);
double LastActivityOf(const BaseGameEntity& player);

}  // namespace Kalvora
