#include "engine/net/LanDiscovery.h"

#include <ifaddrs.h>
#include <net/if.h>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>
#include <string_view>
#include <vector>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Utf8.h"
#include "engine/net/KeyedRateLimiter.h"
#include "engine/net/transports/Addresses.h"

namespace engine {
namespace {

using boost::asio::ip::udp;
using Error = boost::system::error_code;

constexpr std::string_view MARK = "KLVR\x01";  // begins each datagram; the text follows
constexpr double SAY_EVERY_SECONDS = 1;
constexpr int HEAR_AT_MOST = 10;  // in one step: the list of games is redrawn each time
constexpr int READ_AT_MOST = 500;
constexpr RateLimiter FROM_AN_ADDRESS{40, 4};  // otherwise one machine could hide all others

// The broadcast address of each network; without any, that of this machine alone.
std::vector<boost::asio::ip::address_v4> BroadcastAddresses() {
  std::vector<boost::asio::ip::address_v4> addresses;
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return {boost::asio::ip::address_v4::broadcast()};
  for (const ifaddrs* entry = all; entry; entry = entry->ifa_next) {
    const bool broadcasts = entry->ifa_flags & IFF_UP && entry->ifa_flags & IFF_BROADCAST;
    if (!broadcasts || !entry->ifa_broadaddr || entry->ifa_broadaddr->sa_family != AF_INET) continue;
    addresses.emplace_back(ntohl(reinterpret_cast<const sockaddr_in*>(entry->ifa_broadaddr)->sin_addr.s_addr));
  }
  freeifaddrs(all);
  if (addresses.empty()) addresses.push_back(boost::asio::ip::make_address_v4("127.255.255.255"));
  return addresses;
}

}  // namespace

bool LanDiscovery::IsAnotherMachine(const std::string& address) {
  Error error;
  const auto asked = boost::asio::ip::make_address_v4(address, error);
  ifaddrs* all = nullptr;
  if (error || asked.is_loopback() || getifaddrs(&all) != 0) return false;
  bool isNeighbour = false, isOwn = false;
  for (const ifaddrs* entry = all; entry; entry = entry->ifa_next) {
    if (!entry->ifa_addr || !entry->ifa_netmask || entry->ifa_addr->sa_family != AF_INET) continue;
    const auto numberOf = [](const sockaddr* at) {
      return ntohl(reinterpret_cast<const sockaddr_in*>(at)->sin_addr.s_addr);
    };
    const uint32_t own = numberOf(entry->ifa_addr), mask = numberOf(entry->ifa_netmask);
    isOwn |= own == asked.to_uint();
    isNeighbour |= ((own ^ asked.to_uint()) & mask) == 0;
  }
  freeifaddrs(all);
  return isNeighbour && !isOwn;
}

struct LanDiscovery::Sockets {
  boost::asio::io_context context{1};
  udp::socket server{context}, client{context};
  KeyedRateLimiter<uint64_t> heard{FROM_AN_ADDRESS};
};

LanDiscovery::LanDiscovery(uint16_t port, std::string broadcastAddress)
    : port_(port), broadcastAddress_(std::move(broadcastAddress)), sockets_(std::make_unique<Sockets>()) {}
LanDiscovery::~LanDiscovery() = default;

bool LanDiscovery::StartServer() {
  udp::socket& socket = sockets_->server;
  if (socket.is_open()) return true;
  Error error;
  socket.open(udp::v4(), error);
  if (!error) socket.set_option(boost::asio::socket_base::broadcast(true), error);
  if (!error) socket.non_blocking(true, error);
  saidAt_ = 0;
  if (error) StopServer();
  return !error;
}

bool LanDiscovery::StartClient() {
  udp::socket& socket = sockets_->client;
  if (socket.is_open()) return true;
  Error error;
  socket.open(udp::v4(), error);
  if (!error) socket.set_option(boost::asio::socket_base::reuse_address(true), error);  // several games on one machine
  if (!error) socket.bind(udp::endpoint(udp::v4(), port_), error);
  if (!error) socket.non_blocking(true, error);
  if (!error) return true;
  LogWarning("LanDiscovery", Str("can't listen on port ", port_, ": ", error.message()));
  StopClient();
  return false;
}

void LanDiscovery::StopServer() {
  Error ignored;
  sockets_->server.close(ignored);
}

void LanDiscovery::StopClient() {
  Error ignored;
  sockets_->client.close(ignored);
}

void LanDiscovery::Step() {
  Error error;
  if (sockets_->server.is_open() && Seconds() - saidAt_ >= SAY_EVERY_SECONDS) {
    saidAt_ = Seconds();
    const std::string datagram = Str(MARK, std::string_view(text).substr(0, MAX_TEXT_BYTES));
    const auto addresses = broadcastAddress_.empty() ? BroadcastAddresses()
                                                     : std::vector{boost::asio::ip::make_address_v4(broadcastAddress_)};
    for (const auto& address : addresses)
      sockets_->server.send_to(boost::asio::buffer(datagram), udp::endpoint(address, port_), 0, error);
  }
  int heard = 0;
  for (int i = 0; i < READ_AT_MOST && heard < HEAR_AT_MOST; ++i) {
    if (!sockets_->client.is_open()) return;  // onHeard may have called StopClient
    char datagram[MARK.size() + MAX_TEXT_BYTES];
    udp::endpoint from;
    const size_t size = sockets_->client.receive_from(boost::asio::buffer(datagram), from, 0, error);
    if (error == boost::asio::error::would_block) return;
    const std::string_view bytes(datagram, error ? 0 : size);
    if (!bytes.starts_with(MARK) || !onHeard) continue;
    if (!sockets_->heard.Of(NetworkOf(from.address()), Seconds()).TakeOne(Seconds())) continue;
    ++heard;
    onHeard({from.address().to_string(), from.port()}, MendUtf8(bytes.substr(MARK.size())));
  }
}

}  // namespace engine
