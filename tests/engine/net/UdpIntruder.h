// A hostile client that connects as usual, and then writes its own datagrams.
#pragma once

#include <enet/enet.h>

#include <array>
#include <cstring>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>

#include "engine/net/transports/EnetInsides.h"

class UdpIntruder {
 public:
  using Step = std::function<void()>;  // steps the server

  explicit UdpIntruder(uint16_t port, size_t lanes = LANES, uint32_t datagramBytes = 1300,
                       uint32_t address = INADDR_ANY)
      : lanes_(lanes) {
    const ENetAddress from{.host = htonl(address), .port = 0};
    host_ = enet_host_create(&from, PEERS, LANES, 0, 0);
    const int anySender = 1;  // it can still send when its address is gone
    setsockopt(host_->socket, SOL_IP, IP_TRANSPARENT, &anySender, sizeof anySender);
    for (size_t i = 0; i < PEERS; ++i) host_->peers[i].mtu = datagramBytes;
    engine::enet::NameConnections(*host_);
    enet_address_set_host_ip(&server_, "127.0.0.1");
    server_.port = port;
  }
  ~UdpIntruder() { enet_host_destroy(host_); }
  UdpIntruder(const UdpIntruder&) = delete;

  // Asks for connections without finishing any.
  void BeginConnects(int count, const Step& step) {
    Knock(step);
    while (count-- > 0) peer_ = enet_host_connect(host_, &server_, lanes_, cookie_);
    enet_host_flush(host_);
  }
  bool Connect(const Step& step) {
    BeginConnects(1, step);
    for (int tries = 0; tries < PATIENCE; ++tries) {
      step();
      ENetEvent event;
      if (enet_host_service(host_, &event, 1) <= 0 || event.type != ENET_EVENT_TYPE_CONNECT) continue;
      enet_host_flush(host_);
      return true;
    }
    return false;
  }
  // Whether the next message comes as states do: sent once and never repeated.
  bool HearsState(const Step& step) {
    for (int tries = 0; tries < PATIENCE; ++tries) {
      step();
      ENetEvent event;
      if (enet_host_service(host_, &event, 1) <= 0 || event.type != ENET_EVENT_TYPE_RECEIVE) continue;
      const bool isState = event.packet->flags & ENET_PACKET_FLAG_UNSEQUENCED;
      enet_packet_destroy(event.packet);
      return isState;
    }
    return false;
  }
  // Sends commands of ENet's protocol; this adds the header.
  void Say(std::string_view commands) {
    const int number = peer_->outgoingPeerID | peer_->outgoingSessionID << 12 | 0x8000;
    std::string datagram{static_cast<char>(number >> 8), static_cast<char>(number), 0, 0};
    datagram.append(reinterpret_cast<const char*>(&peer_->connectID), sizeof peer_->connectID);
    Send(datagram.append(commands));
  }
  static std::string Command(std::initializer_list<int> bytes, std::string_view message = {}) {
    std::string command;
    for (const int byte : bytes) command += static_cast<char>(byte);
    return command.append(message);
  }

 private:
  static constexpr size_t PEERS = 256, LANES = 9;
  static constexpr int PATIENCE = 5000;

  void Send(std::string_view datagram) {
    std::string copy(datagram);
    const ENetBuffer buffer{.data = copy.data(), .dataLength = copy.size()};
    enet_socket_send(host_->socket, &server_, &buffer, 1);
  }
  void Knock(const Step& step) {
    std::string knock = "\xFF\xFFK\x03";
    knock.resize(32);
    std::array<char, 100> answer;
    for (int tries = 0; tries < PATIENCE && cookie_ == 0; ++tries) {
      if (tries % 100 == 0) Send(knock);
      step();
      ENetBuffer buffer{.data = answer.data(), .dataLength = answer.size()};
      ENetAddress from;
      if (enet_socket_receive(host_->socket, &from, &buffer, 1) == 11)
        std::memcpy(&cookie_, &answer[7], sizeof cookie_);
    }
  }

  ENetHost* host_;
  size_t lanes_;
  ENetPeer* peer_ = nullptr;
  ENetAddress server_{};
  uint32_t cookie_ = 0;
};
