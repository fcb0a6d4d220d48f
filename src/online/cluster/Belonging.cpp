#include "online/cluster/Belonging.h"

#include "engine/base/Signatures.h"
#include "online/database/SaltedPasswords.h"
#include "online/lobby/LobbyRecords.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::SERVER_CONNECTION;

void HearOnlyWhoBelongs(engine::NetworkLink& server, LineEnds ends) {
  server.admitsAtOnce = false;
  server.OnRequest(REQUEST_BELONG, &server,
                   {[&server, ends, questions = engine::NewSecret()](
                        const engine::RequestHandlerData& data, const BelongMessage& asked,
                        const engine::RequestResult<BelongMessage>& result) {
                     const std::string question =
                         DigestOf(engine::Str(questions, server.Session(), ' ', data.connection));
                     // Digests are compared, for how long that takes tells something.
                     const bool isOurs = !ClusterSecret().empty() &&
                                         DigestOf(asked.Answer) == DigestOf(AnswerWithSecret(ends.asking, question));
                     if (isOurs) server.Admit(data.connection);
                     result(isOurs || asked.Answer.empty() ? AckCode::Success : AckCode::Error,
                            {question, AnswerWithSecret(ends.asked, asked.Question)});
                   }});
}

engine::Task<AckCode> ShowBelonging(engine::NetworkLink& client, LineEnds ends) {
  const std::string question = engine::NewSecret();
  const auto first = co_await client.Ask(SERVER_CONNECTION, REQUEST_BELONG, {question, {}});
  if (first.code == AckCode::Timeout) co_return first.code;
  if (first.code != AckCode::Success || first.response.Answer != AnswerWithSecret(ends.asked, question))
    co_return AckCode::Error;
  const std::string answer = AnswerWithSecret(ends.asking, first.response.Question);
  co_return (co_await client.Ask(SERVER_CONNECTION, REQUEST_BELONG, {{}, answer})).code;
}

}  // namespace Kalvora::MMO
