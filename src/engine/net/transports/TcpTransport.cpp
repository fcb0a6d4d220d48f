// TCP, plain and over TLS.
#include <boost/asio/write.hpp>

#include "engine/net/transports/Tls.h"

namespace engine {
namespace {

class TcpStream final : public ByteStream {
 public:
  explicit TcpStream(Socket::Plain socket) : socket_(std::move(socket)) {}
  Socket& Tcp() override { return socket_; }
  void Handshake(bool, const std::string&, Done done) override {
    boost::asio::post(socket_.get_executor(), [done = std::move(done)] { done({}, 0); });
  }
  void ReadSome(boost::asio::mutable_buffer buffer, Done done) override {
    socket_.async_read_some(buffer, std::move(done));
  }
  void WriteAll(boost::asio::const_buffer buffer, Done done) override {
    boost::asio::async_write(socket_, buffer, std::move(done));
  }

 private:
  Socket socket_;
};

class TlsStream final : public ByteStream {
 public:
  TlsStream(TlsTerms terms, Socket::Plain socket)
      : terms_(std::move(terms)), socket_(std::move(socket), *terms_.context) {}
  Socket& Tcp() override { return socket_.next_layer(); }
  void Handshake(bool asServer, const std::string& host, Done done) override {
    BeginTls(socket_, terms_, asServer, host, std::move(done));
  }
  void ReadSome(boost::asio::mutable_buffer buffer, Done done) override {
    socket_.async_read_some(
        buffer, [done = std::move(done)](const auto& error, size_t size) { done(WithoutTls(error), size); });
  }
  void WriteAll(boost::asio::const_buffer buffer, Done done) override {
    boost::asio::async_write(socket_, buffer, std::move(done));
  }

 private:
  TlsTerms terms_;
  TlsSocket socket_;
};

}  // namespace

std::unique_ptr<Transport> MakeTcpTransport(const TransportOptions& options) {
  const StreamKind kind = [](const TlsOptions&, bool) -> StreamMaker {
    return [](ThrottledSocket::Plain socket) { return std::make_unique<TcpStream>(std::move(socket)); };
  };
  return MakeStreamTransport(kind, options);
}

std::unique_ptr<Transport> MakeSecureTcpTransport(const TransportOptions& options, TrustsServer trusts) {
  return MakeStreamTransport(OverTls<TlsStream>(std::move(trusts)), options);
}

}  // namespace engine
