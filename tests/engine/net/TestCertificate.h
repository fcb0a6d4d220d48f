// A self-signed certificate for "localhost", made when a test needs it.
#pragma once

#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/x509v3.h>

#include "engine/net/transports/Transport.h"
#include "tests/kit/TestApp.h"

class TestCertificate {
 public:
  explicit TestCertificate(const char* name = "localhost", const char* password = "open sesame") {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_set_version(certificate, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -60);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* subject = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(subject, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>(name), -1, -1, 0);
    X509_set_issuer_name(certificate, subject);
    for (const auto& [id, value] :
         {std::pair{NID_subject_alt_name, engine::Str("DNS:", name)}, {NID_basic_constraints, "critical,CA:TRUE"}}) {
      X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, id, value.c_str());
      X509_add_ext(certificate, extension, -1);
      X509_EXTENSION_free(extension);
    }
    X509_sign(certificate, key, EVP_sha256());

    BIO* pem = BIO_new_file(Path("server.pem").c_str(), "w");
    PEM_write_bio_X509(pem, certificate);
    PEM_write_bio_PrivateKey(pem, key, EVP_aes_256_cbc(), nullptr, 0, nullptr, const_cast<char*>(password));
    BIO_free(pem);
    PKCS12* both = PKCS12_create(password, nullptr, key, certificate, nullptr, 0, 0, 0, 0, 0);
    BIO* pfx = BIO_new_file(Path("server.pfx").c_str(), "w");
    i2d_PKCS12_bio(pfx, both);
    BIO_free(pfx);
    PKCS12_free(both);
    X509_free(certificate);
    EVP_PKEY_free(key);
  }
  std::string Path(const char* file) const { return folder_.path / file; }

 private:
  TestFolder folder_;
};

// The options for both server and client.
inline engine::TransportOptions WithCertificate(engine::TransportOptions options) {
  static const TestCertificate certificate;
  options.tls.certificateFile = certificate.Path("server.pfx");
  options.tls.password = "open sesame";
  options.tls.authorityFile = certificate.Path("server.pem");
  return options;
}
