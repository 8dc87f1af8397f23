// Turns content/ into the bundles that the game reads, and all else that it needs to know of them.
#include <chrono>
#include <cstdio>
#include <exception>

#include "builder.h"
#include "manifest.h"
#include "picture.h"
#include "sheet.h"
#include "sources.h"

namespace {
constexpr const char* kHelp = R"(bundler CONTENT TARGET                     makes the bundles
bundler --sheet CONTENT FOLDER PNG [COLOUR] shows all pictures below a folder of the content side by side
)";
}  // namespace

int main(int count, char** arguments) {
  if (count >= 5 && std::string(arguments[1]) == "--sheet") {
    std::string content = arguments[2];
    LoadPalette(content + "/palette.txt");
    DrawSheet(content + "/" + arguments[3], arguments[4], count > 5 ? arguments[5] : "#FFF2D9");
    return 0;
  }
  if (count != 3) return std::fputs(kHelp, stderr), 2;
  const std::string content = arguments[1], target = arguments[2];
  auto start = std::chrono::steady_clock::now();
  try {
    Sources sources = FindSources(content);
    int made = sources.faults.empty() ? Builder(sources, content + "/palette.txt", target).Build(sources.faults) : 0;
    for (auto& fault : sources.faults) std::fprintf(stderr, "content/%s\n", fault.c_str());
    if (!sources.faults.empty()) return 1;
    WriteManifest(sources, target);
    std::printf("content: %zu bundles, %d made in %.1f s\n", sources.bundles.size(), made,
                std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    return 0;
  } catch (const std::exception& e) {
    return std::fprintf(stderr, "bundler: %s\n", e.what()), 1;
  }
}
