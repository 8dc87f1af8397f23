#include "net_fixture.h"

#include <chrono>
#include <thread>

#include "engine/net/http_client.h"
#include "engine/object/loop.h"

bool RunUntil(const std::function<bool()>& holds, const std::function<void()>& eachFrame) {
  for (int i = 0; i < 5000; ++i) {
    if (holds()) return true;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    engine::Step(0.001);
    if (eachFrame) eachFrame();
  }
  return false;
}

std::string Fetch(const std::string& address, int64_t from, int64_t to) {
  struct Reader : engine::Object {
    std::optional<std::string> body;
  };
  auto reader = engine::New<Reader>();
  engine::HttpRequest request{.address = address, .rangeFrom = from, .rangeTo = to};
  request.onEnd = {reader.get(), [&](const engine::HttpResponse& r) { reader->body = r.body; }};
  engine::SendHttp(std::move(request));
  RunUntil([&] { return reader->body.has_value(); });
  return reader->body.value_or("");
}
