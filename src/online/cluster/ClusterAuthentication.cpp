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
    : server_(server), name_(name), challenges_(engine::NewSecret()) {
  server.door = engine::NetworkLink::Door::Guarded;
  server.OnRequest(REQUEST_BELONG, this, &ClusterAuthentication::Answer);
}

std::string ClusterAuthentication::AnswerOfCaller(std::string_view name, const std::string& challenge) {
  return AnswerWithSecret(Str("who calls the ", name), challenge);
}

// Authenticates all packets after the handshake. Without that, a man in the middle could relay the challenges and
// responses, and then impersonate one end.
static void AuthenticatePackets(engine::NetworkLink& link, engine::ConnectionId to, const std::string& challenges,
                                bool isCaller) {
  engine::Outbox* line = link.FindOutbox(to);
  if (!line || line->authenticator) return;  // a reset sequence number would allow replays
  line->Flush();
  const std::string caller = AnswerWithSecret("said by who calls", challenges),
                    called = AnswerWithSecret("said by who is called", challenges);
  line->authenticator =
      std::make_unique<engine::PacketAuthenticator>(isCaller ? caller : called, isCaller ? called : caller);
}

// Responds to a caller's challenge, and admits the caller when its own response is right. Compares digests, against
// timing attacks. Without a secret all callers are refused.
void ClusterAuthentication::Answer(const engine::RequestHandlerData& data, const ChallengeMessage& asked,
                                   const engine::RequestResult<ChallengeMessage>& result) {
  const std::string challenge = DigestOf(Str(challenges_, '/', server_.Session(), '/', data.connection));
  const bool isOurs = !ClusterSecret().empty() && DigestOf(asked.answer) == DigestOf(AnswerOfCaller(name_, challenge));
  if (isOurs) server_.Admit(data.connection);
  result(isOurs || asked.answer.empty() ? AckCode::Success : AckCode::Error,
         {challenge, AnswerWithSecret(name_, asked.challenge)});
  // After this challenge, the caller has to authenticate its packets.
  AuthenticatePackets(server_, data.connection, asked.challenge + challenge, false);
}

engine::Task<AckCode> ClusterAuthentication::Pass(engine::NetworkLink& client, std::string_view name) {
  const std::string challenge = engine::NewSecret();
  const auto first = co_await client.Ask(SERVER_CONNECTION, REQUEST_BELONG, {challenge, {}});
  if (first.code != AckCode::Success) co_return first.code;
  if (ClusterSecret().empty() || first.response.answer != AnswerWithSecret(name, challenge)) co_return AckCode::Error;
  AuthenticatePackets(client, SERVER_CONNECTION, challenge + first.response.challenge, true);
  const std::string answer = AnswerOfCaller(name, first.response.challenge);
  const AckCode code = (co_await client.Ask(SERVER_CONNECTION, REQUEST_BELONG, {challenge, answer})).code;
  if (code == AckCode::Success) client.Admit(SERVER_CONNECTION);
  co_return code;
}

}  // namespace Kalvora::MMO
