#include "online/cluster/SecretDoor.h"

#include "engine/base/Signatures.h"
#include "online/database/SaltedPasswords.h"
#include "online/lobby/LobbyRecords.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::SERVER_CONNECTION;
using engine::Str;

SecretDoor::SecretDoor(engine::NetworkLink& server, std::string_view name)
    : server_(server), name_(name), questions_(engine::NewSecret()) {
  server.admitsAtOnce = false;
  server.OnRequest(REQUEST_BELONG, this, &SecretDoor::Answer);
}

std::string SecretDoor::AnswerOfCaller(std::string_view name, const std::string& question) {
  return AnswerWithSecret(Str("who calls the ", name), question);
}

// Digests are compared, for how long that takes tells something. No secret is none.
void SecretDoor::Answer(const engine::RequestHandlerData& data, const BelongMessage& asked,
                        const engine::RequestResult<BelongMessage>& result) {
  const std::string question = DigestOf(Str(questions_, '/', server_.Session(), '/', data.connection));
  const bool isOurs = !ClusterSecret().empty() && DigestOf(asked.answer) == DigestOf(AnswerOfCaller(name_, question));
  if (isOurs) server_.Admit(data.connection);
  result(isOurs || asked.answer.empty() ? AckCode::Success : AckCode::Error,
         {question, AnswerWithSecret(name_, asked.question)});
}

engine::Task<AckCode> SecretDoor::Pass(engine::NetworkLink& client, std::string_view name) {
  const std::string question = engine::NewSecret();
  const auto first = co_await client.Ask(SERVER_CONNECTION, REQUEST_BELONG, {question, {}});
  if (first.code != AckCode::Success) co_return first.code;
  if (first.response.answer != AnswerWithSecret(name, question)) co_return AckCode::Error;
  const std::string answer = AnswerOfCaller(name, first.response.question);
  const auto second = co_await client.Ask(SERVER_CONNECTION, REQUEST_BELONG, {{}, answer});
  if (second.code == AckCode::Success) client.Admit(SERVER_CONNECTION);
  co_return second.code;
}

}  // namespace Kalvora::MMO
