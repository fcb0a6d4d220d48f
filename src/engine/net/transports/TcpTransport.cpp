#include <boost/asio/write.hpp>

#include "engine/net/transports/ByteStream.h"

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

}  // namespace

std::unique_ptr<Transport> MakeTcpTransport(const TransportOptions& options) {
  const StreamKind kind = [](const TlsOptions&, bool) -> StreamMaker {
    return [](PacedSocket::Plain socket) { return std::make_unique<TcpStream>(std::move(socket)); };
  };
  return MakeStreamTransport(kind, options);
}

}  // namespace engine
