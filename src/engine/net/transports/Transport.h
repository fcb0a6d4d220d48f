// Moves messages between programs and knows nothing of what they mean. UDP, TCP, WebSocket and the loop-back inside one
// process look alike from here; a network manager owns one and drives it from its own thread:
//
//   transport->Step();                                     network stage: gathers what has arrived
//   for (TransportEvent event; transport->Next(event);)    takes it, one by one
//     ...
//   transport->Send(connection, 0, Delivery::Sequenced, bytes);
//   transport->Flush();                                    end of the frame: what was sent leaves
//
// No call blocks, and the caller sees nothing happen outside these calls. Every connection gets one Connected, then
// Data, then one Disconnected; only Stop ends them silently. A client that can't connect gets only Disconnected.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace engine {

using ConnectionId = int64_t;
inline constexpr ConnectionId NO_CONNECTION = -1;
inline constexpr ConnectionId SERVER_CONNECTION = 0;  // a client's only one; a server's count from 1, never reused

inline constexpr int CHANNELS = 6;                         // 0..5, each with an order of its own
inline constexpr size_t MAX_UNRELIABLE_BYTES = 64 * 1024;  // of one sequenced or unreliable message

enum class Delivery : uint8_t {
  ReliableOrdered,    // arrives once, in the order sent on its channel
  ReliableUnordered,  // arrives once
  Sequenced,          // may be lost; never arrives after a later one of its channel
  Unreliable,         // may be lost, late or doubled
};

enum class DisconnectReason : uint8_t {
  ConnectionFailed,  // no reply
  Timeout,           // no packets for too long, or the peer could not keep up
  HostUnreachable,
  NetworkUnreachable,
  RemoteConnectionClose,  // the peer stopped
  DisconnectPeerCalled,   // one side called Disconnect
  ConnectionRejected,     // the server is full, or admits no more from this address
  Reconnect,
  InvalidProtocol,  // another protocol or version
  UnknownHost,
  PeerToPeerConnection,
};

struct TransportEvent {
  enum class Kind : uint8_t { Connected, Data, Disconnected };
  Kind kind = Kind::Connected;
  DisconnectReason reason = DisconnectReason::ConnectionFailed;  // of Disconnected
  int channel = 0;                                               // of Data
  ConnectionId connection = NO_CONNECTION;
  // Data: the message; Disconnected: the extra data; Connected to a server: from where. Valid until Next or Step.
  std::span<const uint8_t> bytes = {};
};

struct TransportCounters {
  uint64_t sentPackets = 0, sentBytes = 0;          // messages handed over by Send
  uint64_t receivedPackets = 0, receivedBytes = 0;  // messages handed out by Next
  uint64_t refused = 0;                             // messages beyond a budget, connections not admitted, junk
};

// The protocols allowed under a secure WebSocket, as a set of bits. Older ones are never spoken.
inline constexpr uint32_t TLS_1_2 = 3072, TLS_1_3 = 12288;

struct TlsOptions {
  uint32_t protocols = TLS_1_2 | TLS_1_3;
  // Server: PKCS#12, or PEM with the whole chain. The key lies in the same file unless keyFile names another.
  std::string certificateFile = {}, keyFile = {}, password = {};
  // Client: trusted beside the system's authorities. The host name is always checked.
  std::string authorityFile = {};
};

struct TransportOptions {
  // Slots of a server that one address can have; 0: a quarter of them, at least 16. Behind a proxy all players have its
  // address. An IPv6 network of 48 bits counts as one.
  int connectionsPerAddress = 0;
  int timeoutMs = 10'000;                       // of silence until a connection counts as lost, or an attempt as failed
  size_t maxMessageBytes = 4 << 20;             // a larger one is refused by Send; receiving one ends the connection
  size_t maxWaitingBytes = 16 << 20;            // reliable bytes in flight to one connection; more ends it as a Timeout
  size_t unreliableBytesPerSecond = 512 << 10;  // to one connection; what exceeds it is dropped
  // The sockets are served by a thread of the transport's own, and Step and Flush only swap lists with it. For servers:
  // a crowd costs the game less, and a long frame times out no connection. Nothing else changes for the caller.
  bool ownThread = false;
  // At a server, the addresses that may connect at all; empty: all. When only this machine's own are named, other
  // machines don't even see the port. TCP only: for servers that talk among themselves.
  std::vector<std::string> onlyFrom = {};
  TlsOptions tls = {};
};

class Transport {
 public:
  virtual ~Transport() = default;

  // Both stop first what runs, and answer whether it could begin. A client's Connected or Disconnected comes by Step.
  virtual bool StartServer(uint16_t port, int connectionLimit) = 0;  // port 0: any free one
  virtual bool StartClient(const std::string& address, uint16_t port) = 0;
  // Ends all connections; the other sides learn it. Events not yet taken are gone. May be called while taking events.
  virtual void Stop() = 0;
  virtual uint16_t Port() const = 0;  // where the server listens; 0 for none

  virtual void Step() = 0;
  virtual bool Next(TransportEvent& event) = 0;

  // False when it is refused: no such connection, too large, or beyond the connection's budget.
  virtual bool Send(ConnectionId connection, int channel, Delivery delivery, std::span<const uint8_t> bytes) = 0;
  virtual void Flush() = 0;
  // At a server: the game has authenticated this connection. Until then it has tight limits, and may lose its slot when
  // all are taken.
  virtual void Admit(ConnectionId /*connection*/) {}
  // Reliable messages sent before still arrive. The peer gets reason and data; here Disconnected follows by Step.
  virtual void Disconnect(ConnectionId connection, std::span<const uint8_t> data = {},
                          DisconnectReason reason = DisconnectReason::DisconnectPeerCalled) = 0;

  virtual int RoundTripMs(ConnectionId connection) const = 0;  // 0 while unknown
  // Backpressure: reliable bytes sent that haven't left yet. Many mean that the connection is congested.
  virtual size_t WaitingBytes(ConnectionId /*connection*/) const { return 0; }
  const TransportCounters& Counters() const { return counters_; }

 protected:
  TransportCounters counters_;
};

std::unique_ptr<Transport> MakeUdpTransport(const TransportOptions& options = {});
std::unique_ptr<Transport> MakeTcpTransport(const TransportOptions& options = {});
std::unique_ptr<Transport> MakeWebSocketTransport(const TransportOptions& options = {});
std::unique_ptr<Transport> MakeSecureWebSocketTransport(const TransportOptions& options = {});  // over TLS

}  // namespace engine
