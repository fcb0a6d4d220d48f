// Servers of one game show each other that they belong together before either says anything else: each end asks the
// other something new, and only who knows the cluster's secret can answer. For whoever else uses a server's machine
// reaches its ports, too, and may have listened there while it was away.
#pragma once

#include "engine/net/NetworkLink.h"

namespace Kalvora::MMO {

struct BelongMessage {
  std::string Question, Answer;  // to the question of the other end
  auto WireFields() { return std::tie(Question, Answer); }
};
inline constexpr engine::Request<BelongMessage, BelongMessage> REQUEST_BELONG{
    engine::NetworkLink::FIRST_ENGINE_REQUEST + 1000};

// What the two ends of a line call themselves in their answers, so that none serves elsewhere.
struct LineEnds {
  std::string_view asked, asking;
};
inline constexpr LineEnds DATABASE_LINE{"service", "server"}, CLUSTER_LINE{"central server", "app server"};

// The server's end: nobody else is heard.
void HearOnlyWhoBelongs(engine::NetworkLink& server, LineEnds ends);
// The other one. Success: both may speak now. Error: one of them doesn't know this secret.
engine::Task<engine::AckCode> ShowBelonging(engine::NetworkLink& client, LineEnds ends);

}  // namespace Kalvora::MMO
