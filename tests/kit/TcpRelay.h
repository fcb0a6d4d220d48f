// Sits between a client and its server, passes on all bytes and keeps a copy of them.
//
//   TcpRelay relay;
//   relay.server = server.Port();
//   client.StartClient("127.0.0.1", relay.Port());
//   Until([&] { relay.Step(); return ...; });
#pragma once

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <deque>
#include <string>

class TcpRelay {
 public:
  uint16_t server = 0;  // the server's port, for clients that connect from now on
  std::string said;     // the bytes of both sides

  TcpRelay() : door_(context_, {boost::asio::ip::address_v4::loopback(), 0}) { door_.non_blocking(true); }
  uint16_t Port() const { return door_.local_endpoint().port(); }

  void Step() {
    boost::system::error_code isNobody;
    if (Socket client = door_.accept(isNobody); !isNobody) {
      Socket& ahead = lines_.emplace_back(std::move(client), Socket(context_)).second;
      ahead.connect({boost::asio::ip::address_v4::loopback(), server}, isNobody);
    }
    for (auto& [client, ahead] : lines_) {
      Pass(client, ahead);
      Pass(ahead, client);
    }
  }

 private:
  using Socket = boost::asio::ip::tcp::socket;
  void Pass(Socket& from, Socket& to) {
    if (!from.is_open() || !to.is_open()) return;
    boost::system::error_code error;
    from.non_blocking(true, error);
    std::string bytes(1 << 16, 0);
    bytes.resize(from.read_some(boost::asio::buffer(bytes), error));
    said += bytes;
    if (error == boost::asio::error::would_block) return;
    to.non_blocking(false, error);
    if (!bytes.empty()) boost::asio::write(to, boost::asio::buffer(bytes), error);
    if (!error && !bytes.empty()) return;
    from.close(error);
    to.close(error);
  }

  boost::asio::io_context context_;
  boost::asio::ip::tcp::acceptor door_;
  std::deque<std::pair<Socket, Socket>> lines_;
};
