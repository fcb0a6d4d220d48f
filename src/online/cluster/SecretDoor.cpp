#include "online/cluster/SecretDoor.h"

#include "engine/base/Signatures.h"
#include "engine/net/Outbox.h"
#include "online/database/SaltedPasswords.h"
#include "online/lobby/LobbyRecords.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::SERVER_CONNECTION;
using engine::Str;

SecretDoor::SecretDoor(engine::NetworkLink& server, std::string_view name)
    : server_(server), name_(name), questions_(engine::NewSecret()) {
  server.door = engine::NetworkLink::Door::Guarded;
  server.OnRequest(REQUEST_BELONG, this, &SecretDoor::Answer);
}

std::string SecretDoor::AnswerOfCaller(std::string_view name, const std::string& question) {
  return AnswerWithSecret(Str("who calls the ", name), question);
}

// Somebody between the two can pass on what they ask and answer. From then on each hears the other one alone.
static void Seal(engine::NetworkLink& link, engine::ConnectionId to, const std::string& questions, bool isCaller) {
  engine::Outbox* line = link.FindOutbox(to);
  if (!line || line->hearsUnder) return;  // once: seals that begin anew let through what was said before
  line->Flush();
  const auto sealOf = [&](std::string_view end) {
    return std::make_unique<engine::PacketSeal>(AnswerWithSecret(Str("said by who ", end), questions));
  };
  line->saysUnder = sealOf(isCaller ? "calls" : "is called");
  line->hearsUnder = sealOf(isCaller ? "is called" : "calls");
}

// Digests are compared, for how long that takes tells something. No secret is none.
void SecretDoor::Answer(const engine::RequestHandlerData& data, const BelongMessage& asked,
                        const engine::RequestResult<BelongMessage>& result) {
  const std::string question = DigestOf(Str(questions_, '/', server_.Session(), '/', data.connection));
  const bool isOurs = !ClusterSecret().empty() && DigestOf(asked.answer) == DigestOf(AnswerOfCaller(name_, question));
  if (isOurs) {
    server_.Admit(data.connection);
    Seal(server_, data.connection, asked.question + question, false);
  }
  result(isOurs || asked.answer.empty() ? AckCode::Success : AckCode::Error,
         {question, AnswerWithSecret(name_, asked.question)});
}

engine::Task<AckCode> SecretDoor::Pass(engine::NetworkLink& client, std::string_view name) {
  const std::string question = engine::NewSecret();
  const auto first = co_await client.Ask(SERVER_CONNECTION, REQUEST_BELONG, {question, {}});
  if (first.code != AckCode::Success) co_return first.code;
  if (ClusterSecret().empty() || first.response.answer != AnswerWithSecret(name, question)) co_return AckCode::Error;
  const std::string answer = AnswerOfCaller(name, first.response.question);
  const auto second = client.Ask(SERVER_CONNECTION, REQUEST_BELONG, {question, answer});
  Seal(client, SERVER_CONNECTION, question + first.response.question, true);
  const AckCode code = (co_await second).code;
  if (code == AckCode::Success) client.Admit(SERVER_CONNECTION);
  co_return code;
}

}  // namespace Kalvora::MMO
