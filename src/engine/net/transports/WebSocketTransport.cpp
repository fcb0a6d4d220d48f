// WebSocket, plain and over TLS. The frames of StreamTransport run through its binary messages as one stream of bytes.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"  // Beast uses std::aligned_storage
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#pragma GCC diagnostic pop

#include "engine/net/transports/Tls.h"

namespace engine {

// Beast needs a teardown function for each socket type, and has one for the plain one only.
template <class Handler>
void async_teardown(boost::beast::role_type role, ThrottledSocket& socket, Handler&& handler) {
  boost::beast::websocket::async_teardown(role, static_cast<ThrottledSocket::Plain&>(socket),
                                          std::forward<Handler>(handler));
}

namespace {

namespace beast = boost::beast;
namespace websocket = boost::beast::websocket;
using Error = boost::system::error_code;

template <class Next>  // a plain socket or TLS
class WebSocketStream final : public ByteStream {
 public:
  explicit WebSocketStream(Socket::Plain socket)
    requires std::same_as<Next, Socket>
      : socket_(std::move(socket)) {
    Prepare();
  }
  WebSocketStream(TlsTerms terms, Socket::Plain socket)
    requires std::same_as<Next, TlsSocket>
      : terms_(std::move(terms)), socket_(std::move(socket), *terms_.context) {
    Prepare();
  }

  Socket& Tcp() override { return beast::get_lowest_layer(socket_); }

  void Handshake(bool asServer, const std::string& host, Done done) override {
    if constexpr (std::same_as<Next, TlsSocket>)
      BeginTls(socket_.next_layer(), terms_, asServer, host,
               [this, asServer, host, done = std::move(done)](const Error& error, size_t) {
                 if (error) done(error, 0);
                 else Upgrade(asServer, host, done);
               });
    else Upgrade(asServer, host, std::move(done));
  }

  void ReadSome(boost::asio::mutable_buffer buffer, Done done) override {
    socket_.async_read_some(buffer,
                            [done = std::move(done)](const Error& error, size_t size) { done(Plain(error), size); });
  }
  void WriteAll(boost::asio::const_buffer buffer, Done done) override {
    socket_.async_write(buffer,
                        [done = std::move(done)](const Error& error, size_t size) { done(Plain(error), size); });
  }

 private:
  void Prepare() {
    socket_.binary(true);
    socket_.auto_fragment(false);
    socket_.read_message_max(0);  // read in small parts, so a message may be of any length
    socket_.control_callback([this](websocket::frame_type, const auto&) { Tcp().Spend(PING_COST); });
  }

  void Upgrade(bool asServer, const std::string& host, Done done) {
    auto upgraded = [done = std::move(done)](const Error& error) { done(Plain(error), 0); };
    if (asServer) socket_.async_accept(std::move(upgraded));
    else socket_.async_handshake(host, "/", std::move(upgraded));
  }

  static constexpr size_t PING_COST = 4096;  // each gets a reply

  // Each layer has its own error for a closed connection.
  static Error Plain(const Error& error) {
    const bool ended = error == beast::http::error::end_of_stream || error == websocket::error::closed;
    return ended ? Error(boost::asio::error::eof) : WithoutTls(error);
  }

  TlsTerms terms_;  // empty for a plain one
  websocket::stream<Next> socket_;
};

}  // namespace

std::unique_ptr<Transport> MakeWebSocketTransport(const TransportOptions& options) {
  const StreamKind kind = [](const TlsOptions&, bool) -> StreamMaker {
    return [](ThrottledSocket::Plain socket) {
      return std::make_unique<WebSocketStream<ByteStream::Socket>>(std::move(socket));
    };
  };
  return MakeStreamTransport(kind, options);
}

std::unique_ptr<Transport> MakeSecureWebSocketTransport(const TransportOptions& options) {
  return MakeStreamTransport(OverTls<WebSocketStream<TlsSocket>>(), options);
}

}  // namespace engine
