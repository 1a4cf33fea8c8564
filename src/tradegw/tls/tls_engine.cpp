/*
 * Runs the client's side of TLS between two memory buffers and touches no socket itself. Create
 * sets up an engine with the server name and the authorities from the settings, or returns a text
 * that tells why it could not. Received bytes then go in through Feed, and Handshake is called
 * again after each until it no longer waits; after that Write and Read carry the plain bytes. Each
 * of these steps may leave bytes for the peer, which TakeOutput collects.
 */
#include "tradegw/tls/tls_engine.h"

#include <openssl/err.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <QFile>

#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "platform/os/network/socket.h"

namespace vexa::gateway {
namespace {

using TlsContext = std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)>;

// A TLS record holds at most 16 KiB of plain bytes, so one read can take a whole one.
constexpr size_t kLargestTlsRecord = 16 << 10;

TlsContext VerifyingContext() {
  TlsContext context(SSL_CTX_new(TLS_client_method()), SSL_CTX_free);
  if (!context) return context;
  SSL_CTX_set_min_proto_version(context.get(), TLS1_2_VERSION);
  SSL_CTX_set_options(context.get(), SSL_OP_NO_COMPRESSION | SSL_OP_NO_RENEGOTIATION);
  // Makes the handshake fail on a bad certificate; a client that does not ask for this would carry
  // on.
  SSL_CTX_set_verify(context.get(), SSL_VERIFY_PEER, nullptr);
  return context;
}

// A named file is used instead of the system's authorities, not in addition to them.
bool LoadAuthorities(SSL_CTX* context, const Path& file) {
  if (file.empty()) return SSL_CTX_set_default_verify_paths(context) == 1;
  const QByteArray name = QFile::encodeName(file.Resolve());
  return SSL_CTX_load_verify_locations(context, name.constData(), nullptr) == 1;
}

bool ExpectName(SSL* ssl, const Gbk& name) {
  const char* text = name.bytes().c_str();
  if (*text == '\0') return false;  // Which would switch the check off.
  // An address is compared with the addresses in the certificate, and is not sent as a server
  // name, which TLS allows for host names only.
  if (Ipv4Address::Parse(name))
    return X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(ssl), text) == 1;
  SSL_set_hostflags(ssl, X509_CHECK_FLAG_NO_PARTIAL_WILDCARDS);
  // The first call sets the name that the certificate must bear, the second tells the server which
  // name is wanted.
  return SSL_set1_host(ssl, text) == 1 && SSL_set_tlsext_host_name(ssl, text) == 1;
}

}  // namespace

TlsEngine::TlsEngine(SSL* ssl) : ssl_(ssl, SSL_free) {
  // The first buffer is read from and the second written to. Both now belong to the SSL object and
  // are freed with it.
  SSL_set_bio(ssl, BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
  SSL_set_connect_state(ssl);
}

std::variant<TlsEngine, Gbk> TlsEngine::Create() {
  const auto settings = LoadProfile(kGatewaySettings);
  const Gbk name = settings->GetString("Gateway", "ServerName");
  const Gbk authorities = settings->GetString("Gateway", "CAFile");

  const TlsContext context = VerifyingContext();
  SSL* ssl = context ? SSL_new(context.get()) : nullptr;
  if (!ssl) return Gbk("无法建立加密连接。");
  // From here on the engine owns ssl, so the early returns below free it.
  TlsEngine engine(ssl);
  if (!ExpectName(ssl, name)) {
    return Gbk("无法验证交易服务器：Gateway.ini 中没有有效的 ServerName。");
  }
  // Loading after SSL_new is in time, because ssl keeps a reference to the context and looks the
  // authorities up there. The same reference lets the context outlive this function.
  if (!LoadAuthorities(context.get(), authorities)) {
    return FormatGbk("无法验证交易服务器：不能读取证书文件 %s。", authorities);
  }
  return engine;
}

// Only stores the bytes; they are worked on by the next Handshake or Read.
void TlsEngine::Feed(ByteView encrypted) {
  BIO_write(SSL_get_rbio(ssl_.get()), encrypted.data(), static_cast<int>(encrypted.size()));
}

void TlsEngine::TakeOutput(Bytes& encrypted) {
  BIO* output = SSL_get_wbio(ssl_.get());
  const size_t size = BIO_ctrl_pending(output);
  if (size == 0) return;
  // Adds to what the caller already has: 100 bytes there and 40 pending make 140, the new ones
  // from offset 100.
  encrypted.resize(encrypted.size() + size);
  BIO_read(output, &encrypted[encrypted.size() - size], static_cast<int>(size));
}

// SSL_get_error also looks at the thread's older errors, hence the clearing here and below.
TlsEngine::Progress TlsEngine::Handshake() {
  ERR_clear_error();
  const int result = SSL_do_handshake(ssl_.get());
  if (result != 1) {
    // An empty input buffer shows up as SSL_ERROR_WANT_READ, which means that the peer's next
    // bytes are needed. Nothing else is worth waiting for.
    const bool waiting = SSL_get_error(ssl_.get(), result) == SSL_ERROR_WANT_READ;
    return waiting ? Progress::kWaiting : Progress::kFailed;
  }
  // An anonymous cipher, should the system allow one, verifies nothing.
  return SSL_get0_peer_certificate(ssl_.get()) ? Progress::kDone : Progress::kFailed;
}

Gbk TlsEngine::VerificationFailure() const {
  const auto because = [](const char* reason) {
    return FormatGbk("交易服务器的证书未能通过验证：%s。", reason);
  };
  switch (SSL_get_verify_result(ssl_.get())) {
    case X509_V_OK:
      // The certificate was not the cause, so the caller has to find other words.
      return {};
    case X509_V_ERR_HOSTNAME_MISMATCH:
    case X509_V_ERR_IP_ADDRESS_MISMATCH:
      return because("名称不符");
    case X509_V_ERR_CERT_HAS_EXPIRED:
    case X509_V_ERR_CERT_NOT_YET_VALID:
      return because("不在有效期内");
    default:
      return because("签发者不受信任");
  }
}

// The encrypted bytes wait in the output buffer until TakeOutput is called.
bool TlsEngine::Write(ByteView plain) {
  ERR_clear_error();
  size_t written = 0;
  return SSL_write_ex(ssl_.get(), plain.data(), plain.size(), &written) == 1;
}

// Takes every record that is complete by now. Bytes read before an error stay in plain, even when
// the result is false.
bool TlsEngine::Read(Bytes& plain) {
  ERR_clear_error();
  uint8_t record[kLargestTlsRecord];
  for (size_t size = 0; SSL_read_ex(ssl_.get(), record, sizeof record, &size) == 1;) {
    Append(plain, {record, size});
  }
  // True means that all is well and more input is needed; an error or the peer's closing of the
  // connection gives false.
  return SSL_get_error(ssl_.get(), 0) == SSL_ERROR_WANT_READ;
}

}  // namespace vexa::gateway
