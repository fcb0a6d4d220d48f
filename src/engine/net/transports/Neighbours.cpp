#include "engine/net/transports/Neighbours.h"

#include <linux/sockios.h>
#include <net/if.h>
#include <net/if_arp.h>
#include <sys/ioctl.h>

#include <array>
#include <cstring>
#include <span>

namespace engine {

double ShareThatWaits(ENetSocket socket) {
  int waiting = 0, room = 1;
  socklen_t size = sizeof room;
  ioctl(socket, SIOCOUTQ, &waiting);
  getsockopt(socket, SOL_SOCKET, SO_SNDBUF, &room, &size);
  return static_cast<double>(waiting) / room;
}

bool IsLookedFor(ENetSocket socket, const ENetAddress& address) {
  std::array<ifreq, 32> devices;
  ifconf all{.ifc_len = sizeof devices, .ifc_ifcu = {.ifcu_req = devices.data()}};
  if (ioctl(socket, SIOCGIFCONF, &all) != 0) return false;
  const sockaddr_in wanted{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {address.host}, .sin_zero = {}};
  for (const ifreq& device : std::span(devices).first(static_cast<size_t>(all.ifc_len) / sizeof(ifreq))) {
    arpreq entry{};
    std::memcpy(&entry.arp_pa, &wanted, sizeof wanted);
    std::memcpy(entry.arp_dev, device.ifr_name, sizeof entry.arp_dev);
    if (ioctl(socket, SIOCGARP, &entry) == 0) return !(entry.arp_flags & ATF_COM);
  }
  return false;
}

}  // namespace engine
