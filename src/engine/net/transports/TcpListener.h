// The listening sockets of a TCP or WebSocket server, and its address filter. StreamTransport gives out the slots.
#pragma once

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <string>
#include <vector>

namespace engine {

class TcpListener {
 public:
  using Acceptor = boost::asio::ip::tcp::acceptor;
  using Address = boost::asio::ip::address;

  explicit TcpListener(boost::asio::io_context& context) : acceptor(context) {}

  // onlyFrom: as in TransportOptions. False when one of them is no address, or the port can't be listened on.
  bool Open(uint16_t port, const std::vector<std::string>& onlyFrom);
  uint16_t Port() const;
  bool IsOpenToAll() const { return allowed_.empty(); }
  bool MayConnect(const Address& address) const;

  Acceptor acceptor;

 private:
  bool Listen(const Acceptor::endpoint_type& endpoint);

  std::vector<Address> allowed_;  // empty: all addresses
};

}  // namespace engine
