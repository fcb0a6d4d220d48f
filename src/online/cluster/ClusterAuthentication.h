// Mutual challenge-response authentication between the servers of one game. Other users' programs on the same machines
// reach their ports, too, and may listen there while a server is down. So each end sends a challenge that only programs
// with the cluster's secret can answer, and ignores all else before. All packets afterwards carry a MAC made with that
// secret.
//
//   ClusterAuthentication door{server, ClusterAuthentication::DATABASE};                                        at the one that is called
//   if (co_await ClusterAuthentication::Pass(client, ClusterAuthentication::DATABASE) == AckCode::Success) ...    at the one that calls
#pragma once

#include "engine/net/NetworkLink.h"

namespace Kalvora::MMO {

struct ChallengeMessage {
  std::string challenge, answer;
  auto WireFields() { return std::tie(challenge, answer); }
};

class ClusterAuthentication : public engine::Object {
 public:
  // Each port has responses of its own: otherwise one could be used to answer another's challenge.
  static constexpr std::string_view DATABASE = "database service", CENTRAL = "central server";
  // Sent twice: first with a fresh challenge; then, authenticated, with the same challenge and the caller's response to
  // the server's one.
  static constexpr engine::Request<ChallengeMessage, ChallengeMessage> REQUEST_BELONG{
      engine::NetworkLink::FIRST_ENGINE_REQUEST + 1000};

  ClusterAuthentication(engine::NetworkLink& server, std::string_view name);
  // Error: the server there doesn't know the secret, or has refused this end. The connection can't be used then.
  static engine::Task<engine::AckCode> Pass(engine::NetworkLink& client, std::string_view name);
  static std::string AnswerOfCaller(std::string_view name, const std::string& challenge);

 private:
  void Answer(const engine::RequestHandlerData& data, const ChallengeMessage& asked,
              const engine::RequestResult<ChallengeMessage>& result);

  engine::NetworkLink& server_;
  const std::string_view name_;
  const std::string challenges_;  // this end's challenges are derived from it
};

}  // namespace Kalvora::MMO
