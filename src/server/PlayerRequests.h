// Serves the requests of players. What all have in common is here: finding the player's character, checking that it is
// in the game and may act now, and sending the response or refusal; a group of requests adds its rules, one line each:
//
//   void DefaultServerInventoryMessageHandlers::RegisterRequests(engine::NetworkLink& server) {
//     Answer(server, GameNetworkingConsts::EQUIP_ARMOR, EquipArmor, PlayerMay::Act);
//   }
//   bool EquipArmor(BasePlayerCharacterEntity& player, const RequestEquipArmorMessage& asked,
//                   ResponseMessage& answer);                              false: refused, answer.message says why
//
// A rule is a function, or a method of the group (&Self::EquipArmor); several requests may share one that takes what
// their records have in common. One that has to wait returns engine::Task<bool> and gets a
// Ref<BasePlayerCharacterEntity>, for its player may be gone after each wait.
#pragma once

#include "core/Names.h"
#include "engine/net/NetworkLink.h"
#include "net/server/ServerMessageHandlers.h"

namespace Kalvora {

// When a player may ask. Ask: at any time, also when dead. Act: only while the character could do something else
// instead. Look: at any time, and the player's program does so by itself, also while the player is away.
enum class PlayerMay : uint8_t { Ask, Act, Look };

class PlayerRequests : public Described<PlayerRequests, ServerMessageHandlers> {
 protected:
  using Player = BasePlayerCharacterEntity;

  template <class Asked, class Answered, class Rule>
  void Answer(engine::NetworkLink& server, const engine::Request<Asked, Answered>& request, Rule rule,
              PlayerMay may = PlayerMay::Ask) {
    server.OnRequest(request, this,
                     {[this, rule = Bound(rule), may](const engine::RequestHandlerData& data, const Asked& asked,
                                                      const engine::RequestResult<Answered>& result) {
                       Answered answer{};
                       UITextKeys refusal{};
                       constexpr bool WAITS = std::invocable<decltype(rule), Ref<Player>, const Asked&, Answered&>;
                       Player* player = FindAsker(data.connection, may, WAITS, refusal);
                       if constexpr (requires { answer.message; }) answer.message = refusal;
                       if (!player) Finish(false, answer, result);
                       else if constexpr (WAITS) AnswerLater(rule, player, asked, answer, result).Forget();
                       else Finish(rule(*player, asked, answer), answer, result);
                     }});
  }

 private:
  // The character of that connection. None, with the code to answer, when it has no character, or one that may not act
  // now or has asked for too much. `waits`: the answer takes the server some time.
  Player* FindAsker(engine::ConnectionId connection, PlayerMay may, bool waits, UITextKeys& refusal) const;

  template <class Rule>
  static Rule Bound(Rule rule) {
    return rule;
  }
  template <class Self, class Result, class... Parameters>
  auto Bound(Result (Self::*rule)(Parameters...)) {
    return std::bind_front(rule, static_cast<Self*>(this));
  }

  template <class Answered>
  static void Finish(bool isDone, const Answered& answer, const engine::RequestResult<Answered>& result) {
    result(isDone ? engine::AckCode::Success : engine::AckCode::Error, answer);
  }
  template <class Rule, class Asked, class Answered>
  engine::Task<> AnswerLater(Rule rule, Ref<Player> player, Asked asked, Answered answer,
                             engine::RequestResult<Answered> result) {
    const bool isDone = co_await rule(player, asked, answer);
    Finish(isDone, answer, result);
  }
};

}  // namespace Kalvora
