// Rate limits of what one player may cause on a server: chat lines, invitations, new objects, work. Each has a burst
// and a rate per second (PlayerRateLimits.cpp): more than players ever need, too little to disturb a village. All
// players of one address together may do eight times as much, so an attacker gains little by more accounts.
#pragma once

#include "core/Names.h"
#include "engine/net/transports/Transport.h"

namespace Kalvora {

enum class Limit : uint8_t {
  Chat,    // a chat line, a search among all names, a friend request to an absent player
  Invite,  // an invitation that the other player has to answer; counted per receiver
  Act,     // what others see or hear, what is dropped or built, and requests that keep the server busy
  Create,  // something new that stays: a character, a party, a guild
  Mail,
  Instance,      // a map of one's own: a server is started for it
  WrongPassword  // at a lock; counted for each lock
};

// On the server: takes one, or returns false when the player or the address has reached the limit. `asked`: the
// receiver of an invitation, or the lock that is tried.
bool TryAcquire(const BaseGameEntity& player, Limit limit, const BaseGameEntity* asked = nullptr);
// Takes the last one back: the question was welcome, or the password was right.
void Refund(const BaseGameEntity& player, Limit limit, const BaseGameEntity* asked = nullptr);

// The same for an address alone. The host's own program has none, and is not limited by it.
bool TryAcquire(const std::string& address, Limit limit, uint32_t askedObjectId = 0);
void Refund(const std::string& address, Limit limit, uint32_t askedObjectId = 0);
std::string AddressOf(engine::ConnectionId connection);

// The time of the player's last action, on the unscaled clock; 0: never. All that is counted for a player is an action.
// Automatic requests of the client are counted for the address only.
void NoteActivity(const BaseGameEntity& player);
double LastActivityOf(const BaseGameEntity& player);

}  // namespace Kalvora
