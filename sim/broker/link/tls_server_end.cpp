/*
 * Runs OpenSSL's server side on two memory buffers in place of a socket. Both Decrypt and Encrypt
 * can leave bytes to send, so TakeOutput should follow either, even when Decrypt gave no plain
 * text, as during the handshake.
 */
#include "sim/broker/link/tls_server_end.h"

#include <openssl/err.h>
#include <openssl/ssl.h>

namespace vexa {

TlsServerEnd::TlsServerEnd(const BrokerCertificate& certificate)
    : ssl_(SSL_new(certificate.context()), SSL_free) {
  // The SSL object owns both buffers and frees them.
  SSL_set_bio(ssl_.get(), BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
  SSL_set_accept_state(ssl_.get());
}

std::optional<Bytes> TlsServerEnd::Decrypt(ByteView received) {
  // SSL_get_error also looks at the thread's error queue, where a leftover would pass for a
  // failure here.
  ERR_clear_error();
  BIO_write(SSL_get_rbio(ssl_.get()), received.data(), static_cast<int>(received.size()));
  Bytes plain;
  uint8_t record[SSL3_RT_MAX_PLAIN_LENGTH];
  size_t size = 0;
  while (SSL_read_ex(ssl_.get(), record, sizeof record, &size)) Append(plain, {record, size});
  // A request still counts when the peer's farewell comes in the same breath.
  if (plain.empty() && SSL_get_error(ssl_.get(), 0) != SSL_ERROR_WANT_READ) return std::nullopt;
  return plain;
}

void TlsServerEnd::Encrypt(ByteView plain) {
  SSL_write(ssl_.get(), plain.data(), static_cast<int>(plain.size()));
}

Bytes TlsServerEnd::TakeOutput() {
  BIO* memory = SSL_get_wbio(ssl_.get());
  Bytes output(BIO_ctrl_pending(memory));
  BIO_read(memory, output.data(), static_cast<int>(output.size()));
  return output;
}

}  // namespace vexa
