// A server with 1,000 clients, who each send and get 20 packets of 200 bytes a second, against plain ENet with the same
// buffers and throttle. Only the server's time counts, with the kernel's.
#include <enet/enet.h>
#include <sys/resource.h>
#include <time.h>

#include <algorithm>
#include <array>
#include <memory>
#include <vector>

#include "bench/Bench.h"
#include "engine/net/transports/Transport.h"

using namespace engine;

namespace {

constexpr int CLIENTS = 1000, TICKS_A_ROUND = 20, ROUNDS = 12;
constexpr std::array<uint8_t, 200> PACKET{};

double CpuMicroseconds() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1e6 + static_cast<double>(time.tv_nsec) / 1e3;
}

class Ours {
 public:
  Ours() {
    server_->StartServer(0, CLIENTS);
    for (auto& client : clients_) {
      client = MakeUdpTransport();
      client->StartClient("127.0.0.1", server_->Port());
    }
    while (connected_ < CLIENTS) ClientsTick(), ServerTick();
  }
  void ClientsTick() {
    for (auto& client : clients_) {
      client->Step();
      for (TransportEvent event; client->Next(event);) {
      }
      client->Send(SERVER_CONNECTION, 1, Delivery::Sequenced, PACKET);
      client->Flush();
    }
  }
  int ServerTick() {  // returns the number of packets, both ways
    int packets = 0;
    server_->Step();
    for (TransportEvent event; server_->Next(event);)
      event.kind == TransportEvent::Kind::Data ? ++packets : ++connected_;
    for (ConnectionId id = 1; id <= connected_; ++id) packets += server_->Send(id, 1, Delivery::Sequenced, PACKET);
    server_->Flush();
    return packets;
  }

 private:
  std::unique_ptr<Transport> server_ = MakeUdpTransport({.connectionsPerAddress = 2 * CLIENTS});
  std::array<std::unique_ptr<Transport>, CLIENTS> clients_;
  int connected_ = 0;
};

class Plain {
 public:
  Plain() {
    const ENetAddress any{.host = ENET_HOST_ANY, .port = 0};
    server_ = MakeHost(&any, CLIENTS, 4 << 20);
    ENetAddress address{.port = server_->address.port};
    enet_address_set_host_ip(&address, "127.0.0.1");
    for (auto& client : clients_) {
      client = MakeHost(nullptr, 1, 512 << 10);
      enet_host_connect(client.get(), &address, 2, 0);
    }
    while (peers_.size() < CLIENTS) ClientsTick(), ServerTick();
  }
  void ClientsTick() {
    for (auto& client : clients_) {
      Take(*client, [](const ENetEvent& event) { Calm(event.peer); });
      Send(&client->peers[0]);
      enet_host_flush(client.get());
    }
  }
  int ServerTick() {
    int packets = Take(*server_, [&](const ENetEvent& event) {
      Calm(event.peer);
      peers_.push_back(event.peer);
    });
    for (ENetPeer* peer : peers_) packets += Send(peer);
    enet_host_flush(server_.get());
    return packets;
  }

 private:
  struct Destroy {
    void operator()(ENetHost* host) const { enet_host_destroy(host); }
  };
  using Host = std::unique_ptr<ENetHost, Destroy>;

  static Host MakeHost(const ENetAddress* address, size_t peers, int socketBytes) {
    Host host(enet_host_create(address, peers, 2, 0, 0));
    host->mtu = 1300;
    enet_socket_set_option(host->socket, ENET_SOCKOPT_RCVBUF, socketBytes);
    enet_socket_set_option(host->socket, ENET_SOCKOPT_SNDBUF, socketBytes);
    return host;
  }
  static void Calm(ENetPeer* peer) {
    enet_peer_throttle_configure(peer, ENET_PEER_PACKET_THROTTLE_INTERVAL, ENET_PEER_PACKET_THROTTLE_SCALE, 0);
  }
  static int Take(ENetHost& host, const auto& connected) {
    int packets = 0;
    for (ENetEvent event; enet_host_service(&host, &event, 0) > 0;) {
      if (event.type == ENET_EVENT_TYPE_CONNECT) connected(event);
      if (event.type != ENET_EVENT_TYPE_RECEIVE) continue;
      enet_packet_destroy(event.packet);
      ++packets;
    }
    return packets;
  }
  static bool Send(ENetPeer* peer) {
    ENetPacket* packet = enet_packet_create(PACKET.data(), PACKET.size(), ENET_PACKET_FLAG_UNSEQUENCED);
    if (enet_peer_send(peer, 1, packet) == 0) return true;
    enet_packet_destroy(packet);
    return false;
  }

  Host server_;
  std::array<Host, CLIENTS> clients_;
  std::vector<ENetPeer*> peers_;
};

// Microseconds of the server for each delivered packet, over one second.
double Round(auto& world) {
  double microseconds = 0;
  int packets = 0;
  for (int tick = 0; tick < TICKS_A_ROUND; ++tick) {
    world.ClientsTick();
    const double start = CpuMicroseconds();
    packets += world.ServerTick();
    microseconds += CpuMicroseconds() - start;
  }
  return microseconds / packets;
}

const Benchmark transport("transport", [] {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;  // each client has its own socket
  setrlimit(RLIMIT_NOFILE, &files);

  Ours ours;
  Plain plain;
  Pair best{1e300, 1e300};
  for (int round = 0; round < ROUNDS; ++round) {
    best.ours = std::min(best.ours, Round(ours));
    best.plain = std::min(best.plain, Round(plain));
  }
  Report("transport", best, "µs a packet");
});

}  // namespace
