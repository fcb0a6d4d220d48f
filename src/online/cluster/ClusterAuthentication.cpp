#include "online/cluster/ClusterAuthentication.h"

#include "engine/base/Signatures.h"
#include "engine/net/Outbox.h"
#include "online/database/SaltedPasswords.h"
#include "online/lobby/LobbyRecords.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::SERVER_CONNECTION;
using engine::Str;

ClusterAuthentication::ClusterAuthentication(engine::NetworkLink& server, std::string_view name)
    : server_(server), name_(name), questions_(engine::NewSecret()) {
  server.door = engine::NetworkLink::Door::Guarded;
  server.OnRequest(REQUEST_BELONG, this, &ClusterAuthentication::Answer);
}

std::string ClusterAuthentication::AnswerOfCaller(std::string_view name, const std::string& question) {
  return AnswerWithSecret(Str("who calls the ", name), question);
}

// Seals what both ends say once they have asked each other. Without that, a program between them could pass on their
// questions and answers, and then speak for one of them.
static void Seal(engine::NetworkLink& link, engine::ConnectionId to, const std::string& questions, bool isCaller) {
  engine::Outbox* line = link.FindOutbox(to);
  if (!line || line->seal) return;  // a seal that begins anew would let through what was said before
  line->Flush();
  const std::string caller = AnswerWithSecret("said by who calls", questions),
                    called = AnswerWithSecret("said by who is called", questions);
  line->seal = std::make_unique<engine::PacketAuthenticator>(isCaller ? caller : called, isCaller ? called : caller);
}

// Answers a caller's question, and lets the caller in when its own answer is right. Compares digests: the time that it
// takes to compare the answers themselves would tell how much of one is right. Without a secret nobody is let in.
void ClusterAuthentication::Answer(const engine::RequestHandlerData& data, const ChallengeMessage& asked,
                                   const engine::RequestResult<ChallengeMessage>& result) {
  const std::string question = DigestOf(Str(questions_, '/', server_.Session(), '/', data.connection));
  const bool isOurs = !ClusterSecret().empty() && DigestOf(asked.answer) == DigestOf(AnswerOfCaller(name_, question));
  if (isOurs) server_.Admit(data.connection);
  result(isOurs || asked.answer.empty() ? AckCode::Success : AckCode::Error,
         {question, AnswerWithSecret(name_, asked.question)});
  // After this question, the caller has to speak under the seal.
  Seal(server_, data.connection, asked.question + question, false);
}

engine::Task<AckCode> ClusterAuthentication::Pass(engine::NetworkLink& client, std::string_view name) {
  const std::string question = engine::NewSecret();
  const auto first = co_await client.Ask(SERVER_CONNECTION, REQUEST_BELONG, {question, {}});
  if (first.code != AckCode::Success) co_return first.code;
  if (ClusterSecret().empty() || first.response.answer != AnswerWithSecret(name, question)) co_return AckCode::Error;
  Seal(client, SERVER_CONNECTION, question + first.response.question, true);
  const std::string answer = AnswerOfCaller(name, first.response.question);
  const AckCode code = (co_await client.Ask(SERVER_CONNECTION, REQUEST_BELONG, {question, answer})).code;
  if (code == AckCode::Success) client.Admit(SERVER_CONNECTION);
  co_return code;
}

}  // namespace Kalvora::MMO
