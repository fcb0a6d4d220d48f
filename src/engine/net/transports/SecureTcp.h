// TCP over TLS, also for servers without a certificate from an authority, as friends host them. Such a server makes a
// key of its own, and its clients know it again.
//
//   MakeCertificate(file)                                            the first time
//   MakeSecureTcpTransport({.tls = {.certificateFile = file}})       a server
//   MakeSecureTcpTransport({}, [](const std::string& key, bool isCertified) { return isCertified || key == known; })
#pragma once

#include <functional>

#include "engine/net/transports/Transport.h"

namespace engine {

// A client is asked before it says anything. The key is a digest of the server's; certified: an authority that this
// machine trusts says that it belongs to the address.
using TrustsServer = std::function<bool(const std::string& key, bool isCertified)>;

// Without `trusts`, only certified servers are trusted.
std::unique_ptr<Transport> MakeSecureTcpTransport(const TransportOptions& options, TrustsServer trusts = {});

// A new key, with a certificate that only it has signed and that never ends. Only its owner may read the file.
bool MakeCertificate(const std::string& file);

}  // namespace engine
