// What one player does, others have to bear: things he leaves in the world, lines they read, questions they must
// answer, errands that the server runs for him, gestures that all around him see and hear. He may do many at once, as
// who empties a bag or tells a story, and then only so many a second: more than a friend ever does, and not enough to
// bury a village or a screen. Who comes again as somebody else, or as several, has no more than a household of friends.
#pragma once

#include "core/Names.h"
#include "engine/net/transports/Transport.h"

namespace Kalvora {

constexpr int HOUSEHOLD = 4;  // friends who play from one address: together they may do so many times as much

enum class Burden : uint8_t {
  Thing,
  Line,   // for those who are with him, in his party or guild
  Shout,  // and for anybody else
  Question,
  Invitation,
  Errand,
  Gesture,
  Letter,
  NewCharacter,  // and the rest: only addresses are asked about them
  Guess,
  NewAccount,
  NewInstance
};

// On the server: whether he may, which counts it. Each one he asks, people and locks, has an own count of his
// questions.
bool MayBurden(const BaseGameEntity& player, Burden burden, const BaseGameEntity* asked = nullptr);
// What he has done last doesn't count: the other one has said yes, or nobody had to bear it.
void WasWelcome(const BaseGameEntity& player, Burden burden, const BaseGameEntity* asked = nullptr);

// Whether he is away: what others have to bear he does himself, and so what is noted here. Errands are no sign of him,
// for his program asks for some when he isn't there.
void NoteActivity(const BaseGameEntity& player);
double LastActivityOf(const BaseGameEntity& player);  // on the unscaled clock; 0: none yet

// The same for all who come from one address, which is empty for the host's own program.
bool MayBurden(const std::string& address, Burden burden, uint32_t askedObjectId = 0);
void WasWelcome(const std::string& address, Burden burden, uint32_t askedObjectId = 0);  // a guess that was none
std::string AddressOf(engine::ConnectionId connection);

}  // namespace Kalvora
