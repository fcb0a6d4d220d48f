// The players' connections to a host: real ones over the loop-back address, in a process of their own, so that their
// time and memory don't count as the host's. The benchmark says what the players send; Flush sends it.
#pragma once

#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <memory>
#include <thread>
#include <vector>

#include "engine/data/Bytes.h"
#include "engine/net/Messages.h"
#include "engine/net/NetworkLink.h"
#include "engine/net/Outbox.h"
#include "net/GameNetworkingConsts.h"

class CrowdLines {
 public:
  CrowdLines() {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends) != 0) std::abort();
    process_ = fork();
    close(ends[process_ == 0 ? 0 : 1]);
    if (process_ == 0) Carry(ends[1]);
    toProcess_ = ends[0];
  }
  ~CrowdLines() {
    close(toProcess_);
    waitpid(process_, nullptr, 0);
  }
  CrowdLines(const CrowdLines&) = delete;

  // Players are numbered from 0, in the order in which they connect.
  void Connect(int32_t port) {
    said_.WritePackedUInt(0);
    said_.WritePackedUInt(static_cast<uint32_t>(port));
  }
  void Say(size_t player, uint32_t kind, const engine::PayloadWriter& write, int channel = 0) {
    const engine::ByteWriter frame = engine::WriteFrame(kind, write);
    said_.WritePackedUInt(static_cast<uint32_t>(frame.Size()));
    said_.WritePackedUInt(static_cast<uint32_t>(player));
    said_.WritePackedUInt(static_cast<uint32_t>(channel));
    said_.WriteBytes(frame.Bytes());
    if (said_.Size() > 50'000) Flush();  // more wouldn't fit into a socket
  }
  void Flush() {
    if (said_.Size() && send(toProcess_, said_.Bytes().data(), said_.Size(), MSG_NOSIGNAL) < 0) std::abort();
    said_.Clear();
  }
  // The challenge that the host has sent this player, who must sign it.
  std::string ChallengeFor(size_t player) {
    while (challenges_.size() <= player) {
      std::array<char, 100> asked;
      const ssize_t size = recv(toProcess_, asked.data(), asked.size(), 0);
      if (size <= 0) std::abort();
      challenges_.emplace_back(asked.data(), static_cast<size_t>(size));
    }
    return challenges_[player];
  }

 private:
  static std::string FindQuestion(std::span<const uint8_t> packet) {
    using Kalvora::GameNetworkingConsts;
    constexpr uint32_t QUESTION = engine::NetworkLink::FIRST_GAME_KIND + GameNetworkingConsts::PROVE_CHARACTER.type.id;
    for (engine::ByteReader reader(packet); reader.Left() && !reader.Failed();) {
      const uint32_t kind = reader.ReadPackedUInt();
      engine::ByteReader frame(reader.ReadBytes(reader.ReadPackedUInt()));
      if (kind == QUESTION) return frame.ReadText();
    }
    return {};
  }

  // message = size (packed; 0: another player connects)  port | player  channel  frame
  // The challenges are sent back in the order in which the players connect.
  [[noreturn]] static void Carry(int fromHost) {
    std::vector<std::unique_ptr<engine::Transport>> lines;
    size_t asked = 0;
    std::vector<uint8_t> said(256 << 10);
    for (;;) {
      ssize_t size;
      while ((size = recv(fromHost, said.data(), said.size(), MSG_DONTWAIT)) > 0) {
        engine::ByteReader reader({said.data(), static_cast<size_t>(size)});
        while (reader.Left()) {
          const uint32_t frameSize = reader.ReadPackedUInt(), which = reader.ReadPackedUInt();
          if (frameSize) {
            const auto channel = static_cast<int>(reader.ReadPackedUInt());
            lines[which]->Send(engine::SERVER_CONNECTION, channel, engine::Delivery::ReliableOrdered,
                               reader.ReadBytes(frameSize));
          } else {
            lines.push_back(engine::MakeUdpTransport());
            lines.back()->StartClient("127.0.0.1", static_cast<uint16_t>(which));
          }
        }
      }
      if (size == 0) _exit(0);  // the host's process has ended
      for (size_t i = 0; i < lines.size(); ++i) {
        lines[i]->Step();
        for (engine::TransportEvent event; lines[i]->Next(event);) {
          if (i != asked || event.kind != engine::TransportEvent::Kind::Data) continue;
          const std::string challenge = FindQuestion(event.bytes);
          if (!challenge.empty() && send(fromHost, challenge.data(), challenge.size(), MSG_NOSIGNAL) > 0) ++asked;
        }
        lines[i]->Flush();
      }
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
  }

  pid_t process_ = 0;
  int toProcess_ = -1;
  engine::ByteWriter said_;
  std::vector<std::string> challenges_;
};
