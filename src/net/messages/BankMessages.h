// Requests about the banks: the account's, and the guild's.
#pragma once

#include "net/messages/Responses.h"

namespace Kalvora {

// The four requests below share this layout, so only their types tell a deposit from a withdrawal
// and the user's gold from the guild's.
struct RequestGoldMessage {
  int32_t gold = 0;
  auto WireFields() { return WireTie(Packed(gold)); }
};
struct RequestDepositUserGoldMessage : RequestGoldMessage {};
struct RequestWithdrawUserGoldMessage : RequestGoldMessage {};
struct RequestDepositGuildGoldMessage : RequestGoldMessage {};
struct RequestWithdrawGuildGoldMessage : RequestGoldMessage {};

// These four add no fields: all that they can report is what ResponseMessage carries.
struct ResponseDepositUserGoldMessage : ResponseMessage {};
struct ResponseWithdrawUserGoldMessage : ResponseMessage {};
struct ResponseDepositGuildGoldMessage : ResponseMessage {};
struct ResponseWithdrawGuildGoldMessage : ResponseMessage {};

}  // namespace Kalvora
