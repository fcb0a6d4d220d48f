// What TCP, WebSocket and WebSocket over TLS have in common: bytes that arrive in order. StreamTransport does the rest.
#pragma once

#include <boost/asio/buffer.hpp>
#include <functional>
#include <memory>
#include <string>

#include "engine/net/transports/ThrottledSocket.h"
#include "engine/net/transports/Transport.h"

namespace engine {

class ByteStream {
 public:
  using Socket = ThrottledSocket;
  using Done = std::function<void(boost::system::error_code, size_t)>;

  virtual ~ByteStream() = default;
  virtual Socket& Tcp() = 0;
  // The TLS or WebSocket handshake, after the TCP connection and before the first frame.
  virtual void Handshake(bool asServer, const std::string& host, Done done) = 0;
  virtual void ReadSome(boost::asio::mutable_buffer buffer, Done done) = 0;
  virtual void WriteAll(boost::asio::const_buffer buffer, Done done) = 0;
};

using StreamMaker = std::function<std::unique_ptr<ByteStream>(ThrottledSocket::Plain)>;

// Called at each start. Returns no maker when it can't start, for example without a certificate.
using StreamKind = std::function<StreamMaker(const TlsOptions& tls, bool asServer)>;

std::unique_ptr<Transport> MakeStreamTransport(StreamKind kind, const TransportOptions& options);

}  // namespace engine
