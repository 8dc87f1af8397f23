#include "net/api_manager.h"
#include "tests/bench.h"

// A frame in which nothing arrives: both connections are down, and no request waits.
BENCH(
    frame_without_news,
    .ours =
        [](int times) {
          static auto api = [] {
            auto made = engine::New<APIManager>();
            made->Init({.url = "http://127.0.0.1", .secret = "secret", .socketIo = true, .notifications = true});
            return made;
          }();
          for (int i = 0; i < times; ++i) api->Update(1e-6f);
        },
    .mostMs = 0.01);
