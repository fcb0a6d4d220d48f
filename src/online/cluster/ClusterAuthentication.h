// How the servers of one game know each other. Other people's programs on the same machines reach their ports, too, and
// may listen there while a server is away. So each end asks the other one what only programs with the cluster's secret
// can answer, and hears nothing else from it before. All that they say afterwards is sealed with that secret.
//
//   ClusterAuthentication door{server, ClusterAuthentication::DATABASE};                                        at the one that is called
//   if (co_await ClusterAuthentication::Pass(client, ClusterAuthentication::DATABASE) == AckCode::Success) ...    at the one that calls
#pragma once

#include "engine/net/NetworkLink.h"

namespace Kalvora::MMO {

struct ChallengeMessage {
  std::string question, answer;
  auto WireFields() { return std::tie(question, answer); }
};

class ClusterAuthentication : public engine::Object {
 public:
  // Each door has answers of its own: or one could be asked for another's.
  static constexpr std::string_view DATABASE = "database service", CENTRAL = "central server";
  // Asked twice: first with a question that nobody has heard before; then, under the seal, with the same question and
  // the caller's answer to the server's one.
  static constexpr engine::Request<ChallengeMessage, ChallengeMessage> REQUEST_BELONG{
      engine::NetworkLink::FIRST_ENGINE_REQUEST + 1000};

  ClusterAuthentication(engine::NetworkLink& server, std::string_view name);
  // Error: the server there doesn't belong to this game, or thinks so of this end. The connection is of no use then.
  static engine::Task<engine::AckCode> Pass(engine::NetworkLink& client, std::string_view name);
  static std::string AnswerOfCaller(std::string_view name, const std::string& question);

 private:
  void Answer(const engine::RequestHandlerData& data, const ChallengeMessage& asked,
              const engine::RequestResult<ChallengeMessage>& result);

  engine::NetworkLink& server_;
  const std::string_view name_;
  const std::string questions_;  // this end's questions are made of it
};

}  // namespace Kalvora::MMO
