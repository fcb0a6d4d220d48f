// How much one player may do to the others on a server: lines they read, questions they answer, things they see, work
// that the server does for him. Of each, a player may do many at once and then so many a second (PlayerRateLimits.cpp):
// more than friends ever do, and too little to bury a village. All players of one address together may do eight times
// as much, so an attacker gains little by another account.
#pragma once

#include "core/Names.h"
#include "engine/net/transports/Transport.h"

namespace Kalvora {

enum class Limit : uint8_t {
  Talk,  // a line of chat, a search among all names, a wish told to somebody who isn't here
  Ask,   // a question to one player, who has to answer it; counted for each player who is asked
  Do,    // what others see or hear, what is dropped or built, and requests that keep the server busy
  Come,  // somebody or something new that stays: a character, a party, a guild
  Letter,
  Instance,      // a map of one's own: a server is started for it
  WrongPassword  // at a lock; counted for each lock
};

// On the server: counts one more, or answers false when the player, or his address, has reached the limit. `asked` is
// the player who is asked, or the lock that is tried.
bool TryAcquire(const BaseGameEntity& player, Limit limit, const BaseGameEntity* asked = nullptr);
// Takes the last one back: the question was welcome, or the password was right.
void Refund(const BaseGameEntity& player, Limit limit, const BaseGameEntity* asked = nullptr);

// The same for an address alone. The host's own program has none, and is not limited by it.
bool TryAcquire(const std::string& address, Limit limit, uint32_t askedObjectId = 0);
void Refund(const std::string& address, Limit limit, uint32_t askedObjectId = 0);
std::string AddressOf(engine::ConnectionId connection);

// When a player has done something himself last, on the unscaled clock; 0: never. Whatever is counted for a player is a
// sign of life. What his program asks by itself is counted for his address alone, and is none.
void NoteActivity(const BaseGameEntity& player);
double LastActivityOf(const BaseGameEntity& player);

}  // namespace Kalvora
