#include "engine/net/transports/TcpListener.h"

#include <algorithm>
#include <boost/asio/ip/v6_only.hpp>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace engine {

namespace asio = boost::asio;
using asio::ip::tcp;
using Error = boost::system::error_code;

// One address may be written in two ways.
static asio::ip::address Plain(const asio::ip::address& address) {
  if (!address.is_v6() || !address.to_v6().is_v4_mapped()) return address;
  return asio::ip::make_address_v4(asio::ip::v4_mapped, address.to_v6());
}

bool TcpListener::Open(uint16_t port, const std::vector<std::string>& onlyFrom) {
  for (const std::string& text : onlyFrom) {
    Error error;
    allowed_.push_back(Plain(asio::ip::make_address(text, error)));
    if (error) LogError("Network", Str("the port stays closed: \"", text, "\" is no address that may connect"));
    if (error) return false;
  }
  const bool isForThisMachine = !allowed_.empty() && std::ranges::all_of(allowed_, &Address::is_loopback);
  if (!isForThisMachine) return Listen({tcp::v6(), port}) || Listen({tcp::v4(), port});
  const bool isAnyV4 = std::ranges::any_of(allowed_, &Address::is_v4);
  return Listen({isAnyV4 ? Address(asio::ip::address_v4::loopback()) : allowed_.front(), port});
}

bool TcpListener::Listen(const tcp::endpoint& endpoint) {
  Error error, ignored;
  acceptor.close(ignored);
  acceptor.open(endpoint.protocol(), error);
  if (!error && endpoint.protocol() == tcp::v6()) acceptor.set_option(asio::ip::v6_only(false), error);
  if (!error) acceptor.set_option(tcp::acceptor::reuse_address(true), error);
  if (!error) acceptor.bind(endpoint, error);
  if (!error) acceptor.listen(asio::socket_base::max_listen_connections, error);
  if (!error) acceptor.non_blocking(true, error);
  return !error;
}

uint16_t TcpListener::Port() const {
  Error none;
  return acceptor.local_endpoint(none).port();
}

bool TcpListener::MayConnect(const Address& address) const {
  return allowed_.empty() || std::ranges::count(allowed_, Plain(address)) > 0;
}

}  // namespace engine
