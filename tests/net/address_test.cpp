// A name has two addresses, and the first one can't be reached. This happens in networks that have IPv6, but no way out
// by it.
#include <arpa/inet.h>
#include <dlfcn.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/object/guard.h"
#include "server_fixture.h"

namespace {

constexpr const char* kNowhere = "127.0.0.2";
std::atomic<bool> nowhereFirst = false;

// A port that accepts no connections, because its queue is full.
class ClosedDoor {
 public:
  explicit ClosedDoor(int port) {
    sockaddr_in place{.sin_family = AF_INET, .sin_port = htons(uint16_t(port)), .sin_addr = {inet_addr(kNowhere)}};
    auto* address = reinterpret_cast<sockaddr*>(&place);
    EXPECT_EQ(bind(door_, address, sizeof place) | listen(door_, 0), 0);
    for (int guest : guests_) connect(guest, address, sizeof place);
  }
  ~ClosedDoor() {
    for (int socket : {door_, guests_[0], guests_[1]}) close(socket);
  }

 private:
  static int Open() { return socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0); }
  int door_ = Open(), guests_[2] = {Open(), Open()};
};

}  // namespace

extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) {
  static auto* ask = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  if (!nowhereFirst) return ask(name, service, hints, found);
  if (int fault = ask(kNowhere, service, hints, found)) return fault;
  return ask(name, service, hints, &(*found)->ai_next);
}

TEST_F(ServerTest, ConnectsEvenIfTheFirstAddressIsUnreachable) {
  Login();
  int port = 0;
  engine::ParseNumber(std::string_view(server->Address()).substr(server->Address().rfind(':') + 1), port);
  ClosedDoor door(port);
  nowhereFirst = true;
  engine::Guard over([] { nowhereFirst = false; });
  OpenLines();
}
