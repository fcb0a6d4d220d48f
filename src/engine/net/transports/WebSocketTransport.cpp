// WebSocket, plain and over TLS. The frames of StreamTransport run through its binary messages as one stream of bytes.
// Both stand in this one file because Beast and TLS together take long to compile.
#include <openssl/pkcs12.h>

#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <filesystem>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/net/transports/ByteStream.h"

namespace engine {

// Beast asks every socket how it says goodbye. It knows the plain one's way.
template <class Handler>
void async_teardown(boost::beast::role_type role, PacedSocket& socket, Handler&& handler) {
  boost::beast::websocket::async_teardown(role, static_cast<PacedSocket::Plain&>(socket),
                                          std::forward<Handler>(handler));
}

namespace {

namespace beast = boost::beast;
namespace websocket = boost::beast::websocket;
namespace ssl = boost::asio::ssl;
using Error = boost::system::error_code;
using TlsSocket = ssl::stream<ByteStream::Socket>;

template <class Next>  // a plain socket or TLS
class WebSocketStream final : public ByteStream {
 public:
  template <class... Args>
  explicit WebSocketStream(std::shared_ptr<ssl::context> context, Args&&... args)
      : context_(std::move(context)), socket_(std::forward<Args>(args)...) {
    socket_.binary(true);
    socket_.auto_fragment(false);
    socket_.read_message_max(0);  // read in small parts, so a message may be of any length
    socket_.control_callback([this](websocket::frame_type, const auto&) { Tcp().Spend(PING_COST); });
  }

  Socket& Tcp() override { return beast::get_lowest_layer(socket_); }

  void Handshake(bool asServer, const std::string& host, Done done) override {
    if constexpr (std::is_same_v<Next, TlsSocket>) {
      TlsSocket& tls = socket_.next_layer();
      if (!asServer) {
        Error numeric;
        boost::asio::ip::make_address(host, numeric);
        if (numeric) SSL_set_tlsext_host_name(tls.native_handle(), host.c_str());  // only names may be sent ahead
        tls.set_verify_callback(ssl::host_name_verification(host));
      }
      tls.async_handshake(asServer ? TlsSocket::server : TlsSocket::client,
                          [this, asServer, host, done = std::move(done)](const Error& error) {
                            if (!error) return Upgrade(asServer, host, done);
                            if (!asServer)
                              LogWarning("WebSocket", Str("no secure connection to ", host, ": ", error.message()));
                            done(Plain(error), 0);
                          });
    } else {
      Upgrade(asServer, host, std::move(done));
    }
  }

  void ReadSome(boost::asio::mutable_buffer buffer, Done done) override {
    socket_.async_read_some(buffer,
                            [done = std::move(done)](const Error& error, size_t size) { done(Plain(error), size); });
  }
  void WriteAll(boost::asio::const_buffer buffer, Done done) override {
    socket_.async_write(buffer,
                        [done = std::move(done)](const Error& error, size_t size) { done(Plain(error), size); });
  }

 private:
  void Upgrade(bool asServer, const std::string& host, Done done) {
    auto upgraded = [done = std::move(done)](const Error& error) { done(Plain(error), 0); };
    if (asServer) socket_.async_accept(std::move(upgraded));
    else socket_.async_handshake(host, "/", std::move(upgraded));
  }

  static constexpr size_t PING_COST = 4096;  // each is answered

  // Each layer has its own word for a connection that ended.
  static Error Plain(const Error& error) {
    const bool ended = error == beast::http::error::end_of_stream || error == ssl::error::stream_truncated ||
                       error == websocket::error::closed;
    return ended ? Error(boost::asio::error::eof) : error;
  }

  std::shared_ptr<ssl::context> context_;  // none for a plain one
  websocket::stream<Next> socket_;
};

// ---------------------------------------------------------------- certificates

// What costs us far more than who asks for it, and our own side never asks for: new keys, in the middle or all over
// again, and a hello with long lists, one of which is searched for each entry of another. Whoever does isn't heard
// again.
void HangUpOnWhatCostsMuch(int isSent, int /*version*/, int type, const void* bytes, size_t size, SSL* tls, void*) {
  constexpr size_t LONGEST_HELLO = 4096;  // ours has some hundred
  const std::span said(static_cast<const uint8_t*>(bytes), size);
  const bool isHeard = !isSent && type == SSL3_RT_HANDSHAKE && size > 0;
  const bool refusesNewStart = isSent && type == SSL3_RT_ALERT && size > 1 && said[1] == SSL_AD_NO_RENEGOTIATION;
  if (refusesNewStart || (isHeard && said[0] == SSL3_MT_KEY_UPDATE)) SSL_set_shutdown(tls, SSL_RECEIVED_SHUTDOWN);
  if (isHeard && said[0] == SSL3_MT_CLIENT_HELLO && size > LONGEST_HELLO)
    SSL_set_options(tls, SSL_OP_NO_SSL_MASK);  // no protocol is left to answer in
}

void AllowProtocols(ssl::context& context, uint32_t protocols) {
  SSL_CTX_set_msg_callback(context.native_handle(), &HangUpOnWhatCostsMuch);
  SSL_CTX_set1_groups_list(context.native_handle(), "X25519:P-256:P-384");  // others take up to 0.1 s for each who asks
  SSL_CTX_set_session_cache_mode(context.native_handle(), SSL_SESS_CACHE_OFF);  // nobody comes back to one
  context.set_options(ssl::context::default_workarounds | ssl::context::single_dh_use);
  SSL_CTX_set_min_proto_version(context.native_handle(), protocols & TLS_1_2 ? TLS1_2_VERSION : TLS1_3_VERSION);
  SSL_CTX_set_max_proto_version(context.native_handle(), protocols & TLS_1_3 ? TLS1_3_VERSION : TLS1_2_VERSION);
}

template <class T, void (*FREE)(T*)>
struct Free {
  void operator()(T* value) const { FREE(value); }
};

void FreeCertificates(STACK_OF(X509) * chain) { sk_X509_pop_free(chain, X509_free); }

// PKCS#12 holds key, certificate and chain in one file. False: it is none, or the password is wrong.
bool UsePkcs12(ssl::context& context, const std::string& bytes, const std::string& password) {
  const auto* at = reinterpret_cast<const unsigned char*>(bytes.data());
  const std::unique_ptr<PKCS12, Free<PKCS12, PKCS12_free>> file(
      d2i_PKCS12(nullptr, &at, static_cast<long>(bytes.size())));
  EVP_PKEY* key = nullptr;
  X509* certificate = nullptr;
  STACK_OF(X509)* chain = nullptr;
  if (!file || !PKCS12_parse(file.get(), password.c_str(), &key, &certificate, &chain)) return false;
  const std::unique_ptr<EVP_PKEY, Free<EVP_PKEY, EVP_PKEY_free>> ownKey(key);
  const std::unique_ptr<X509, Free<X509, X509_free>> ownCertificate(certificate);
  const std::unique_ptr<STACK_OF(X509), Free<STACK_OF(X509), FreeCertificates>> ownChain(chain);
  return SSL_CTX_use_cert_and_key(context.native_handle(), certificate, key, chain, 1) == 1;
}

std::filesystem::file_time_type WrittenAt(const std::string& file) {
  std::error_code isAway;
  return std::filesystem::last_write_time(file, isAway);
}

std::shared_ptr<ssl::context> ServerContext(const TlsOptions& tls) {
  auto context = std::make_shared<ssl::context>(ssl::context::tls_server);
  AllowProtocols(*context, tls.protocols);
  const std::optional<std::string> bytes = ReadFile(tls.certificateFile);
  if (!bytes) {
    LogError("WebSocket", Str("the certificate file can't be read: ", tls.certificateFile));
    return nullptr;
  }
  if (UsePkcs12(*context, *bytes, tls.password)) return context;
  Error error;
  context->set_password_callback([&](size_t, ssl::context::password_purpose) { return tls.password; }, error);
  context->use_certificate_chain(boost::asio::buffer(*bytes), error);
  if (error) {
    LogError("WebSocket", Str("no certificate in ", tls.certificateFile, ", or another password: ", error.message()));
    return nullptr;
  }
  const std::string& keyFile = tls.keyFile.empty() ? tls.certificateFile : tls.keyFile;
  context->use_private_key_file(keyFile, ssl::context::pem, error);
  if (!error) return context;
  LogError("WebSocket", Str("the certificate's private key has to be in ", keyFile,
                            ", too, and isn't, or has another password: ", error.message()));
  return nullptr;
}

std::shared_ptr<ssl::context> ClientContext(const TlsOptions& tls) {
  auto context = std::make_shared<ssl::context>(ssl::context::tls_client);
  AllowProtocols(*context, tls.protocols);
  context->set_verify_mode(ssl::verify_peer);
  Error error;
  context->set_default_verify_paths(error);
  if (!tls.authorityFile.empty()) context->load_verify_file(tls.authorityFile, error);
  if (!error) return context;
  LogError("WebSocket", Str("the authorities' certificates can't be read: ", error.message()));
  return nullptr;
}

}  // namespace

std::unique_ptr<Transport> MakeWebSocketTransport(const TransportOptions& options) {
  const StreamKind kind = [](const TlsOptions&, bool) -> StreamMaker {
    return [](PacedSocket::Plain socket) {
      return std::make_unique<WebSocketStream<ByteStream::Socket>>(nullptr, std::move(socket));
    };
  };
  return MakeStreamTransport(kind, options);
}

std::unique_ptr<Transport> MakeSecureWebSocketTransport(const TransportOptions& options) {
  const StreamKind kind = [](const TlsOptions& tls, bool asServer) -> StreamMaker {
    auto written = WrittenAt(tls.certificateFile);
    auto context = asServer ? ServerContext(tls) : ClientContext(tls);
    if (!context) return nullptr;
    // Certificates last for some months, and a server may go on for longer: whoever comes is shown a renewed one.
    return [tls, asServer, context, written](PacedSocket::Plain socket) mutable {
      if (const auto latest = WrittenAt(tls.certificateFile); asServer && latest != written) {
        written = latest;
        if (auto renewed = ServerContext(tls)) context = std::move(renewed);
      }
      return std::make_unique<WebSocketStream<TlsSocket>>(context, std::move(socket), *context);
    };
  };
  return MakeStreamTransport(kind, options);
}

}  // namespace engine
