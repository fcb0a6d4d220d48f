// What TCP and WebSocket have in common when they run over TLS: certificates, and how both ends begin.
#pragma once

#include <boost/asio/ssl.hpp>

#include "engine/net/transports/ByteStream.h"
#include "engine/net/transports/SecureTcp.h"

namespace engine {

using TlsSocket = boost::asio::ssl::stream<ByteStream::Socket>;

struct TlsTerms {
  std::shared_ptr<boost::asio::ssl::context> context;
  TrustsServer trusts = {};
};

// Makes the TLS context of each new connection; a server's with its latest certificate. Null, with the reason in the
// log, when the certificate can't be used.
std::function<TlsTerms()> MakeTlsTerms(const TlsOptions& tls, bool asServer, const TrustsServer& trusts);

// An error at a client means that it doesn't trust the server; nothing was sent then.
void BeginTls(TlsSocket& socket, const TlsTerms& terms, bool asServer, const std::string& host, ByteStream::Done done);

// Maps TLS's own end-of-stream error to the plain one.
boost::system::error_code WithoutTls(const boost::system::error_code& error);

template <class Stream>
StreamKind OverTls(TrustsServer trusts = {}) {
  return [trusts = std::move(trusts)](const TlsOptions& tls, bool asServer) -> StreamMaker {
    const auto terms = MakeTlsTerms(tls, asServer, trusts);
    if (!terms) return nullptr;
    return [terms](ByteStream::Socket::Plain socket) { return std::make_unique<Stream>(terms(), std::move(socket)); };
  };
}

}  // namespace engine
