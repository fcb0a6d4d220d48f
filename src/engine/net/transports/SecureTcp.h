// TLS over TCP, also for servers without a certificate from an authority. Such a server has a self-signed one, whose
// key clients remember from the first connection (trust on first use).
//
//   MakeCertificate(file)                                            the first time
//   MakeSecureTcpTransport({.tls = {.certificateFile = file}})       a server
//   MakeSecureTcpTransport({}, [](const std::string& key, bool isCertified) { return isCertified || key == known; })
#pragma once

#include <functional>

#include "engine/net/transports/Transport.h"

namespace engine {

// Called at a client before it sends anything. key: the fingerprint of the server's public key; isCertified: a trusted
// authority has signed the certificate for this address.
using TrustsServer = std::function<bool(const std::string& key, bool isCertified)>;

// Without `trusts`, only certified servers are trusted.
std::unique_ptr<Transport> MakeSecureTcpTransport(const TransportOptions& options, TrustsServer trusts = {});

// A new key, with a certificate that only it has signed and that never ends. Only its owner may read the file.
bool MakeCertificate(const std::string& file);

}  // namespace engine
