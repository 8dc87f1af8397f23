// Checks that no token is sent to a server that only claims to be the game's own.
#include <gtest/gtest.h>
#include <openssl/ssl.h>
#include <signal.h>

#include <atomic>
#include <thread>

#include "engine/net/http_client.h"
#include "net/socket_io.h"
#include "net_fixture.h"
#include "tests/engine/net/loopback_server.h"

namespace {

// A TLS server with an untrusted certificate.
class Stranger {
 public:
  Stranger() {
    signal(SIGPIPE, SIG_IGN);  // clients close the connection early
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("localhost"), -1, -1, 0);
    X509_set_issuer_name(certificate, name);
    X509_sign(certificate, key, EVP_sha256());
    SSL_CTX_use_certificate(context_, certificate);
    SSL_CTX_use_PrivateKey(context_, key);
    X509_free(certificate);
    EVP_PKEY_free(key);
    thread_ = std::thread([this] { Listen(); });
  }
  ~Stranger() {
    shutdown(socket_, SHUT_RDWR);
    thread_.join();
    close(socket_);
    SSL_CTX_free(context_);
  }
  std::string Address(const std::string& scheme) const {
    return scheme + "://localhost:" + std::to_string(port_) + "/";
  }
  std::atomic<int> heard = 0;  // bytes

 private:
  void Listen() {
    for (int line = 0; (line = accept(socket_, nullptr, nullptr)) >= 0; close(line)) {
      SSL* tls = SSL_new(context_);
      SSL_set_fd(tls, line);
      char text[1000];
      if (SSL_accept(tls) == 1) heard += std::max(SSL_read(tls, text, sizeof text), 0);
      SSL_free(tls);
    }
  }
  SSL_CTX* context_ = SSL_CTX_new(TLS_server_method());
  int port_ = 0, socket_ = ListenOnLoopback(port_);
  std::thread thread_;
};

TEST(Certificates, SendNoTokenToAnUntrustedServer) {
  struct Listener : engine::Object {
    std::string line, request;
  };
  auto listener = engine::New<Listener>();
  {
    Stranger stranger;
    auto line = OpenSocket({.address = stranger.Address("wss"), .query = {{"x-token", "secret"}}});
    line->onConnect = {listener.get(), [&] { listener->line = "connected"; }};
    line->onError = {listener.get(), [&](const std::string& why) { listener->line = why; }};
    EXPECT_TRUE(RunUntil([&] { return !listener->line.empty(); }));
    engine::HttpRequest request{.address = stranger.Address("https"), .headers = {{"x-token", "secret"}}};
    request.onEnd = {listener.get(), [&](const engine::HttpResponse& response) {
                       listener->request = response.end == engine::HttpEnd::Error ? "error" : "an answer";
                     }};
    engine::SendHttp(std::move(request));
    EXPECT_TRUE(RunUntil([&] { return !listener->request.empty(); }));
    EXPECT_EQ(stranger.heard, 0);
  }
  EXPECT_TRUE(listener->line.starts_with("certificate verify failed")) << listener->line;
  EXPECT_EQ(listener->request, "error");
}

}  // namespace
