// 200 players connect to the lobby at once, as after a restart of the server: over TLS, against plain TCP.
#include <malloc.h>

#include <algorithm>
#include <climits>
#include <filesystem>
#include <memory>
#include <vector>

#include "bench/Bench.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/net/transports/SecureTcp.h"

using namespace engine;

namespace {

int CrowdSize() { return IsBrief() ? 10 : 200; }

struct Cost {
  double milliseconds, kilobytes;  // until all are connected; for each connection, both ends
};

Cost Measure(std::unique_ptr<Transport> (*make)(const TransportOptions&), const std::string& certificate) {
  const int crowd = CrowdSize();
  const auto server =
      make({.connectionsPerAddress = INT_MAX, .ownThread = true, .tls = {.certificateFile = certificate}});
  server->StartServer(0, crowd);
  std::vector<std::unique_ptr<Transport>> clients(static_cast<size_t>(crowd));
  for (auto& client : clients) {
    client = make({.timeoutMs = 60'000});
    client->StartClient("127.0.0.1", server->Port());  // loads the authorities first: 20 ms per player
  }
  const auto held = [] {
    const struct mallinfo2 info = mallinfo2();
    return static_cast<double>(info.uordblks + info.hblkhd);
  };
  const double before = held(), began = Seconds();
  for (int connected = 0; connected < crowd;) {
    server->Step();
    for (TransportEvent event; server->Next(event);) connected += event.kind == TransportEvent::Kind::Connected;
    for (auto& client : clients) {
      client->Step();
      client->Flush();
    }
  }
  return {(Seconds() - began) * 1000, (held() - before) / 1024 / crowd};
}

const Benchmark logins("logins", [] {
  const std::string certificate = std::filesystem::temp_directory_path() / "bench-logins.pem";
  MakeCertificate(certificate);
  Cost ours{1e300, 1e300}, plain = ours;
  for (int round = IsBrief() ? 4 : 0; round < 5; ++round) {
    const auto keepBest = [](Cost& best, const Cost& cost) {
      best = {std::min(best.milliseconds, cost.milliseconds), std::min(best.kilobytes, cost.kilobytes)};
    };
    keepBest(ours, Measure(
                       [](const TransportOptions& options) {
                         return MakeSecureTcpTransport(options, [](const std::string&, bool) { return true; });
                       },
                       certificate));
    keepBest(plain, Measure(&MakeTcpTransport, {}));
  }
  std::filesystem::remove(certificate);
  Report(Str(CrowdSize(), " logins"), ours.milliseconds, plain.milliseconds, "ms until all are in");
  Report("a connection", ours.kilobytes, plain.kilobytes, "KB, both ends");
});

}  // namespace
