#include "app/options.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "engine/data/text.h"

using engine::Format;
using engine::ParseNumber;

namespace {

struct Option {
  std::string_view name, value;  // `value` names its argument; empty: it takes none
  bool (*read)(Options& options, const std::string& value);
};
// The comment at the top of ./play, which ./play --help prints, explains them.
constexpr Option kOptions[] = {
    {"--size", "WxH",
     [](Options& o, const std::string& v) {
       auto x = v.find('x');
       return x != v.npos && ParseNumber(v.substr(0, x), o.width) && ParseNumber(v.substr(x + 1), o.height) &&
              o.width > 0 && o.height > 0;
     }},
    {"--off-screen", "DIR", [](Options& o, const std::string& v) { return o.pictures = v, o.offScreen = true; }},
    {"--seconds", "N", [](Options& o, const std::string& v) { return ParseNumber(v, o.seconds) && o.seconds > 0; }},
    {"--data", "DIR", [](Options& o, const std::string& v) { return o.dataFolder = v, true; }},
    {"--content", "DIR", [](Options& o, const std::string& v) { return o.contentFolder = v, true; }},
    {"--server", "ADDRESS", [](Options& o, const std::string& v) { return o.server = v, true; }},
    {"--offline", "", [](Options& o, const std::string&) { return o.server.clear(), true; }},
    {"--view", "NAME", [](Options& o, const std::string& v) { return o.view = v, o.log = true; }},
    {"--link", "ADDRESS", [](Options& o, const std::string& v) { return o.link = v, true; }},
    {"--services", "WORDS", [](Options& o, const std::string& v) { return o.services = v, true; }},
    {"--log", "", [](Options& o, const std::string&) { return o.log = true; }},
};

void ReadSurroundings(Options& options) {
  const char* home = std::getenv("HOME");
  const char* data = std::getenv("XDG_DATA_HOME");
  options.dataFolder = data ? std::string(data) + "/toybox" : std::string(home ? home : ".") + "/.local/share/toybox";
  if (const char* content = std::getenv("GAME_CONTENT")) options.contentFolder = content;
}

}  // namespace

bool ReadOptions(int count, char** words, Options& options, std::string& fault) {
  ReadSurroundings(options);
  for (int i = 1; i < count; ++i) {
    std::string_view word = words[i];
    const Option* option = nullptr;
    for (auto& known : kOptions)
      if (known.name == word) option = &known;
    if (!option) return fault = Format("unknown option {0}", word), false;
    bool takes = !option->value.empty();
    if (takes && i + 1 == count) return fault = Format("{0} needs {1}", word, option->value), false;
    std::string value = takes ? words[++i] : "";
    if (!option->read(options, value))
      return fault = Format("'{0}' is not a valid value for {1} {2}", value, word, option->value), false;
  }
  // Without a display, play off screen, so that there are at least pictures to look at.
  auto set = [](const char* name) { return std::getenv(name) != nullptr; };
  if (!options.offScreen && !set("DISPLAY") && !set("WAYLAND_DISPLAY") && !set("SDL_VIDEODRIVER")) {
    options.offScreen = true;
    options.pictures = "pictures";
    std::printf("No display found: running off screen and saving pictures to the folder 'pictures'.\n");
  }
  if (options.offScreen && options.seconds == 0) options.seconds = 10;
  return true;
}
