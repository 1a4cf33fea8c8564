/*
 * Makes a fresh P-256 key and a certificate signed with it, and puts both into a TLS server
 * context. The constructor creates the parts, SignItself fills in and signs the certificate, and
 * Pem later reads it back from the context. A failing OpenSSL call under RequireOfOpenSsl ends the
 * process, so the code after it can count on success.
 */
#include "sim/broker/link/certificate.h"

#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

namespace vexa {
namespace {

// The key ends with the process, so the dates need not be narrow, and any clock lies between them.
constexpr char kValidFrom[] = "20000101000000Z";
constexpr char kValidUntil[] = "20991231000000Z";
// Later than kValidFrom, so an expired certificate still has a well-formed span, of one year.
constexpr char kExpiredOn[] = "20010101000000Z";

void RequireOfOpenSsl(bool done) {
  if (!done) qFatal("OpenSSL cannot make the broker's certificate");
}

// The name goes in twice, as common name and as DNS name, because TLS clients match the host
// against the DNS entry when there is one.
void NameSubject(X509* certificate, const std::string& name) {
  X509_NAME* subject = X509_get_subject_name(certificate);
  RequireOfOpenSsl(X509_NAME_add_entry_by_txt(
      subject, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>(name.c_str()), -1, -1, 0));
  // Issuer and subject are the same, as a self-signed certificate needs.
  RequireOfOpenSsl(X509_set_issuer_name(certificate, subject));
  const std::unique_ptr<X509_EXTENSION, decltype(&X509_EXTENSION_free)> other_name(
      X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, ("DNS:" + name).c_str()),
      X509_EXTENSION_free);
  // The certificate takes a copy, so the extension is still freed here.
  RequireOfOpenSsl(other_name && X509_add_ext(certificate, other_name.get(), -1));
}

void SignItself(X509* certificate, EVP_PKEY* key, const CertificateTerms& terms) {
  NameSubject(certificate, terms.name);
  // Signing has to stay last, since the signature covers the fields set before it.
  RequireOfOpenSsl(X509_set_version(certificate, X509_VERSION_3) &&
                   ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1) &&
                   ASN1_TIME_set_string_X509(X509_getm_notBefore(certificate), kValidFrom) &&
                   ASN1_TIME_set_string_X509(X509_getm_notAfter(certificate),
                                             terms.expired ? kExpiredOn : kValidUntil) &&
                   X509_set_pubkey(certificate, key) && X509_sign(certificate, key, EVP_sha256()));
}

}  // namespace

BrokerCertificate::BrokerCertificate(const CertificateTerms& terms)
    : context_(SSL_CTX_new(TLS_server_method()), SSL_CTX_free) {
  const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
  const std::unique_ptr<X509, decltype(&X509_free)> certificate(X509_new(), X509_free);
  RequireOfOpenSsl(context_ && key && certificate);
  SignItself(certificate.get(), key.get(), terms);
  // The context takes its own references to certificate and key, so the local pointers may let go
  // of theirs.
  RequireOfOpenSsl(SSL_CTX_set_min_proto_version(context(), TLS1_2_VERSION) &&
                   SSL_CTX_set_num_tickets(context(), 0) &&
                   SSL_CTX_use_certificate(context(), certificate.get()) &&
                   SSL_CTX_use_PrivateKey(context(), key.get()));
}

Bytes BrokerCertificate::Pem() const {
  const std::unique_ptr<BIO, decltype(&BIO_free)> memory(BIO_new(BIO_s_mem()), BIO_free);
  RequireOfOpenSsl(PEM_write_bio_X509(memory.get(), SSL_CTX_get0_certificate(context())));
  char* text = nullptr;
  const long size = BIO_get_mem_data(memory.get(), &text);
  // The text lies in the BIO's own memory, so it is copied before the BIO is freed.
  return ByteView(text, size).ToBytes();
}

}  // namespace vexa
