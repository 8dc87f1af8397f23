// Turns content/ into the bundles that the game reads, and into everything that it needs to know about them.
#include <malloc.h>

#include <chrono>
#include <climits>
#include <csignal>
#include <cstdio>
#include <exception>

#include "builder.h"
#include "check.h"
#include "manifest.h"
#include "picture.h"
#include "sheet.h"
#include "sources.h"
#include "texts.h"

namespace {
constexpr const char* kHelp = R"(bundler CONTENT TARGET                      builds the bundles
bundler --check CONTENT CODE                lists references to missing content
bundler --sheet CONTENT FOLDER PNG [COLOUR] draws all pictures below a folder of the content side by side into one PNG
)";
}  // namespace

int main(int count, char** arguments) {
  signal(SIGPIPE, SIG_IGN);  // otherwise a program that stops reading its input would end the build
  // Makes all threads reuse the memory that earlier pictures have freed. Getting new pages for each picture would take
  // longer than drawing it.
  mallopt(M_ARENA_MAX, 1);
  mallopt(M_MMAP_MAX, 0);
  mallopt(M_TRIM_THRESHOLD, INT_MAX);
  try {
    if (count >= 5 && std::string(arguments[1]) == "--sheet") {
      std::string content = arguments[2];
      LoadPalette(content + "/palette.txt");
      DrawSheet(content, arguments[3], arguments[4], count > 5 ? arguments[5] : "#FFF2D9");
      return 0;
    }
    if (count == 4 && std::string(arguments[1]) == "--check") return CheckContent(arguments[2], arguments[3]) > 0;
    if (count != 3) return std::fputs(kHelp, stderr), 2;
    const std::string content = arguments[1], target = arguments[2];
    auto start = std::chrono::steady_clock::now();
    Sources sources = FindSources(content);
    JoinTexts(sources, target);
    int made = sources.faults.empty() ? Builder(sources, content + "/palette.txt", target).Build(sources.faults) : 0;
    for (auto& fault : sources.faults) std::fprintf(stderr, "%s\n", fault.c_str());
    if (!sources.faults.empty()) return 1;
    WriteManifest(sources, target);
    std::printf("content: %zu bundles, %d of them rebuilt in %.1f s\n", sources.bundles.size(), made,
                std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    return 0;
  } catch (const std::exception& e) {
    return std::fprintf(stderr, "bundler: %s\n", e.what()), 1;
  }
}
