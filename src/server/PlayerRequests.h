// Answers what players ask of the server. Who asks, whether he is in the game and may act now, how a refusal becomes a
// code and how the answer leaves, is the same for every request and stands here; a group of requests brings its rules.
//
//   class DefaultServerInventoryMessageHandlers : public Described<DefaultServerInventoryMessageHandlers, PlayerRequests> {
//     void RegisterRequests(engine::NetworkLink& server) override {
//       Answer(server, GameNetworkingConsts::EQUIP_WEAPON, &Self::EquipWeapon, PlayerMay::Act);
//     }
//     bool EquipWeapon(BasePlayerCharacterEntity& player, const RequestEquipWeaponMessage& asked,
//                      ResponseEquipWeaponMessage& answer);                   false: refused, answer.message says why
//
// A rule that has to wait returns engine::Task<bool>. Its player may be gone after each wait: it keeps a Ref.
#pragma once

#include "core/Names.h"
#include "core/localisation/UITextKeys.h"
#include "engine/net/NetworkLink.h"
#include "net/server/ServerMessageHandlers.h"

namespace Kalvora {

// When a player may ask: at any time, also when dead, or only while the character could do something else instead.
enum class PlayerMay : uint8_t { Ask, Act };

class PlayerRequests : public Described<PlayerRequests, ServerMessageHandlers> {
 protected:
  // The character of that connection. None, with the code to answer: nobody, or somebody who may not act now.
  static BasePlayerCharacterEntity* FindAsker(engine::ConnectionId connection, PlayerMay may, UITextKeys& refusal);

  template <class Self, class Asked, class Answered, class Result>
  void Answer(engine::NetworkLink& server, const engine::Request<Asked, Answered>& request,
              Result (Self::*rule)(BasePlayerCharacterEntity& player, const Asked& asked, Answered& answer),
              PlayerMay may = PlayerMay::Ask) {
    server.OnRequest(request, this,
                     [this, rule, may](const engine::RequestHandlerData& data, const Asked& asked,
                                       const engine::RequestResult<Answered>& result) {
                       (void)static_cast<Self*>(this)->template AnswerOne<Self>(rule, may, data.connection, asked,
                                                                                result);
                     });
  }

 private:
  template <class Self, class Asked, class Answered, class Result>
  engine::Task<> AnswerOne(Result (Self::*rule)(BasePlayerCharacterEntity&, const Asked&, Answered&), PlayerMay may,
                           engine::ConnectionId connection, Asked asked, engine::RequestResult<Answered> result) {
    Answered answer{};
    bool isDone = false;
    if (BasePlayerCharacterEntity* player = FindAsker(connection, may, answer.message)) {
      if constexpr (std::same_as<Result, bool>) isDone = (static_cast<Self*>(this)->*rule)(*player, asked, answer);
      else isDone = co_await (static_cast<Self*>(this)->*rule)(*player, asked, answer);
    }
    result(isDone ? engine::AckCode::Success : engine::AckCode::Error, answer);
    co_return;
  }
};

}  // namespace Kalvora
