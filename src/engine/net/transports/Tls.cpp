#include "engine/net/transports/Tls.h"

#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/x509v3.h>
#include <sys/stat.h>

#include <filesystem>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace engine {
namespace {

namespace ssl = boost::asio::ssl;
using Error = boost::system::error_code;
using Context = std::shared_ptr<ssl::context>;

template <class T, void (*FREE)(T*)>
struct Free {
  void operator()(T* value) const { FREE(value); }
};
using Key = std::unique_ptr<EVP_PKEY, Free<EVP_PKEY, EVP_PKEY_free>>;
using Certificate = std::unique_ptr<X509, Free<X509, X509_free>>;

// ---------------------------------------------------------------- protocols and ciphers

// Rejects handshakes that cost the server far more than the client, and that our own clients never send: renegotiation,
// and a ClientHello with long lists, one of which is searched for each entry of another.
void RejectCostlyHandshake(int isSent, int /*version*/, int type, const void* bytes, size_t size, SSL* tls, void*) {
  constexpr size_t MAX_HELLO_BYTES = 4096;  // ours has some hundred
  const std::span said(static_cast<const uint8_t*>(bytes), size);
  const bool isHeard = !isSent && type == SSL3_RT_HANDSHAKE && size > 0;
  const bool refusesNewStart = isSent && type == SSL3_RT_ALERT && size > 1 && said[1] == SSL_AD_NO_RENEGOTIATION;
  if (refusesNewStart || (isHeard && said[0] == SSL3_MT_KEY_UPDATE)) SSL_set_shutdown(tls, SSL_RECEIVED_SHUTDOWN);
  if (isHeard && said[0] == SSL3_MT_CLIENT_HELLO && size > MAX_HELLO_BYTES)
    SSL_set_options(tls, SSL_OP_NO_SSL_MASK);  // leaves no protocol to reply in
}

Context MakeContext(ssl::context::method method, uint32_t protocols) {
  if (!(protocols & (TLS_1_2 | TLS_1_3))) protocols = TlsOptions{}.protocols;  // with none, no client could connect
  auto context = std::make_shared<ssl::context>(method);
  SSL_CTX* const handle = context->native_handle();
  SSL_CTX_set_msg_callback(handle, &RejectCostlyHandshake);
  SSL_CTX_set1_groups_list(handle, "X25519:P-256:P-384");      // other groups take up to 0.1 s for each client
  SSL_CTX_set_session_cache_mode(handle, SSL_SESS_CACHE_OFF);  // sessions aren't resumed
  SSL_CTX_set_num_tickets(handle, 0);
  SSL_CTX_set_mode(handle, SSL_MODE_RELEASE_BUFFERS);  // most connections are idle most of the time
  context->set_options(ssl::context::default_workarounds | ssl::context::single_dh_use);
  SSL_CTX_set_min_proto_version(handle, protocols & TLS_1_2 ? TLS1_2_VERSION : TLS1_3_VERSION);
  SSL_CTX_set_max_proto_version(handle, protocols & TLS_1_3 ? TLS1_3_VERSION : TLS1_2_VERSION);
  return context;
}

// ---------------------------------------------------------------- a server's certificate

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
  const Key ownKey(key);
  const Certificate ownCertificate(certificate);
  const std::unique_ptr<STACK_OF(X509), Free<STACK_OF(X509), FreeCertificates>> ownChain(chain);
  return SSL_CTX_use_cert_and_key(context.native_handle(), certificate, key, chain, 1) == 1;
}

std::filesystem::file_time_type WrittenAt(const std::string& file) {
  std::error_code isAway;
  return std::filesystem::last_write_time(file, isAway);
}

Context ServerContext(const TlsOptions& tls) {
  Context context = MakeContext(ssl::context::tls_server, tls.protocols);
  const std::optional<std::string> bytes = ReadFile(tls.certificateFile);
  if (!bytes) {
    LogError("Tls", Str("the certificate file can't be read: ", tls.certificateFile));
    return nullptr;
  }
  if (UsePkcs12(*context, *bytes, tls.password)) return context;
  Error error;
  context->set_password_callback([&](size_t, ssl::context::password_purpose) { return tls.password; }, error);
  context->use_certificate_chain(boost::asio::buffer(*bytes), error);
  if (error) {
    LogError("Tls", Str("no certificate in ", tls.certificateFile, ", or another password: ", error.message()));
    return nullptr;
  }
  const std::string& keyFile = tls.keyFile.empty() ? tls.certificateFile : tls.keyFile;
  context->use_private_key_file(keyFile, ssl::context::pem, error);
  if (!error) return context;
  LogError("Tls", Str("the certificate's private key has to be in ", keyFile,
                      ", too, and isn't, or has another password: ", error.message()));
  return nullptr;
}

// ---------------------------------------------------------------- which servers a client trusts

// OpenSSL verifies the certificate, and continues whatever the result: BeginTls decides.
Context ClientContext(const TlsOptions& tls) {
  Context context = MakeContext(ssl::context::tls_client, tls.protocols);
  context->set_verify_mode(ssl::verify_none);
  Error error;
  context->set_default_verify_paths(error);
  if (!tls.authorityFile.empty()) context->load_verify_file(tls.authorityFile, error);
  if (!error) return context;
  LogError("Tls", Str("the authorities' certificates can't be read: ", error.message()));
  return nullptr;
}

// Whether an authority has certified this name, or address.
bool IsCertified(SSL* tls, const std::string& host) {
  X509* const certificate = SSL_get0_peer_certificate(tls);
  return certificate && SSL_get_verify_result(tls) == X509_V_OK &&
         (X509_check_host(certificate, host.data(), host.size(), 0, nullptr) == 1 ||
          X509_check_ip_asc(certificate, host.c_str(), 0) == 1);
}

std::string KeyOfServer(SSL* tls) {
  std::array<uint8_t, EVP_MAX_MD_SIZE> digest;
  unsigned size = 0;
  X509* const certificate = SSL_get0_peer_certificate(tls);
  if (!certificate || !X509_pubkey_digest(certificate, EVP_sha256(), digest.data(), &size)) return {};
  std::string text;
  for (const uint8_t byte : std::span(digest).first(size)) {
    constexpr std::string_view DIGITS = "0123456789abcdef";
    text += {DIGITS[byte >> 4], DIGITS[byte & 15]};
  }
  return text;
}

bool IsTrusted(SSL* tls, const TrustsServer& trusts, const std::string& host) {
  const bool isCertified = IsCertified(tls, host);
  if (!trusts) return isCertified;
  const std::string key = KeyOfServer(tls);
  return !key.empty() && trusts(key, isCertified);
}

}  // namespace

bool MakeCertificate(const std::string& file) {
  const Key key(EVP_EC_gen("P-256"));
  const Certificate certificate(X509_new());
  const std::unique_ptr<BIO, Free<BIO, BIO_free_all>> pem(BIO_new(BIO_s_mem()));
  X509_NAME* const name = certificate ? X509_get_subject_name(certificate.get()) : nullptr;
  const bool isMade = key && name && pem && X509_set_version(certificate.get(), X509_VERSION_3) &&
                      ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1) &&
                      X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                                                 reinterpret_cast<const unsigned char*>("server"), -1, -1, 0) &&
                      X509_set_issuer_name(certificate.get(), name) &&
                      ASN1_TIME_set_string_X509(X509_getm_notBefore(certificate.get()), "20000101000000Z") &&
                      ASN1_TIME_set_string_X509(X509_getm_notAfter(certificate.get()), "99991231235959Z") &&
                      X509_set_pubkey(certificate.get(), key.get()) &&
                      X509_sign(certificate.get(), key.get(), EVP_sha256()) &&
                      PEM_write_bio_X509(pem.get(), certificate.get()) &&
                      PEM_write_bio_PrivateKey(pem.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
  if (!isMade) return LogError("Tls", "no key can be made here"), false;
  char* text = nullptr;
  const long size = BIO_get_mem_data(pem.get(), &text);
  const mode_t before = umask(S_IRWXG | S_IRWXO);  // from the first byte on
  const bool isKept = ReplaceFile(file, {text, static_cast<size_t>(size)});
  umask(before);
  return isKept;
}

std::function<TlsTerms()> MakeTlsTerms(const TlsOptions& tls, bool asServer, const TrustsServer& trusts) {
  Context context = asServer ? ServerContext(tls) : ClientContext(tls);
  if (!context) return nullptr;
  if (!asServer) return [terms = TlsTerms{context, trusts}] { return terms; };
  // Certificates last for some months, and a server may go on for longer: new connections are shown the renewed one.
  return [tls, context, written = WrittenAt(tls.certificateFile)]() mutable {
    if (const auto latest = WrittenAt(tls.certificateFile); latest != written) {
      written = latest;
      if (Context renewed = ServerContext(tls)) context = std::move(renewed);
    }
    return TlsTerms{context, {}};
  };
}

void BeginTls(TlsSocket& socket, const TlsTerms& terms, bool asServer, const std::string& host, ByteStream::Done done) {
  if (asServer)
    return socket.async_handshake(TlsSocket::server,
                                  [done = std::move(done)](const Error& error) { done(WithoutTls(error), 0); });
  SSL* const tls = socket.native_handle();
  Error isName;
  boost::asio::ip::make_address(host, isName);
  if (isName) SSL_set_tlsext_host_name(tls, host.c_str());  // only names may be sent ahead
  socket.async_handshake(TlsSocket::client, [=, trusts = terms.trusts, done = std::move(done)](const Error& error) {
    if (error.category() == boost::asio::error::get_ssl_category())
      LogWarning("Tls", Str("no secure connection to ", host, ": ", error.message()));
    if (error || IsTrusted(tls, trusts, host)) return done(WithoutTls(error), 0);
    LogWarning("Tls", Str(host, " shows a key that isn't trusted"));
    done(boost::asio::error::access_denied, 0);
  });
}

Error WithoutTls(const Error& error) {
  return error == ssl::error::stream_truncated ? Error(boost::asio::error::eof) : error;
}

}  // namespace engine
