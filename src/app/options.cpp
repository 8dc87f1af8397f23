#include "app/options.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "engine/data/text.h"

using engine::Format;
using engine::ParseNumber;

namespace {

struct Option {
  std::string_view name, value, help;  // `value` names its argument; empty: it takes none
  bool (*read)(Options& options, const std::string& value);
};
constexpr Option kOptions[] = {
    {"--size", "WxH", "window size, 540x960 by default",
     [](Options& o, const std::string& v) {
       auto x = v.find('x');
       return x != v.npos && ParseNumber(v.substr(0, x), o.width) && ParseNumber(v.substr(x + 1), o.height) &&
              o.width > 0 && o.height > 0;
     }},
    {"--off-screen", "DIR", "runs without a window, for 10 seconds by default, and saves a picture to DIR each second",
     [](Options& o, const std::string& v) { return o.pictures = v, o.off_screen = true; }},
    {"--seconds", "N", "quits after N seconds",
     [](Options& o, const std::string& v) { return ParseNumber(v, o.seconds) && o.seconds > 0; }},
    {"--data", "DIR", "folder for the player's files",
     [](Options& o, const std::string& v) { return o.data_folder = v, true; }},
    {"--content", "DIR", "folder of the built content, instead of the game's own",
     [](Options& o, const std::string& v) { return o.content_folder = v, true; }},
    {"--server", "ADDRESS", "address of the game server; by default, ./play starts one",
     [](Options& o, const std::string& v) { return o.server = v, true; }},
    {"--offline", "", "plays without a server", [](Options& o, const std::string&) { return o.server.clear(), true; }},
    {"--view", "NAME",
     "opens a view class or a template address; \"list\" shows them all, \"screws12\" plays screw level 12",
     [](Options& o, const std::string& v) { return o.view = v, o.log = true; }},
    {"--link", "ADDRESS", "starts the game as if through this link, such as \"brimwell://?route=shop\"",
     [](Options& o, const std::string& v) { return o.link = v, true; }},
    {"--services", "WORDS", "how the simulated ads, store and so on behave, such as \"ads=fail store=later\"",
     [](Options& o, const std::string& v) { return o.services = v, true; }},
    {"--log", "", "prints the whole log, not only faults; --view does this, too",
     [](Options& o, const std::string&) { return o.log = true; }},
    {"--help", "", "prints this help", [](Options& o, const std::string&) { return o.help = true; }},
};

void ReadSurroundings(Options& options) {
  const char* home = std::getenv("HOME");
  const char* data = std::getenv("XDG_DATA_HOME");
  options.data_folder = data ? std::string(data) + "/toybox" : std::string(home ? home : ".") + "/.local/share/toybox";
  if (const char* content = std::getenv("GAME_CONTENT")) options.content_folder = content;
}

}  // namespace

std::string OptionsHelp() {
  std::string text = "Usage: ./play [OPTIONS]\n";
  for (auto& option : kOptions) {
    std::string left = Format("  {0} {1}", option.name, option.value);
    left.resize(21, ' ');
    text += Format("{0}{1}\n", left, option.help);
  }
  return text;
}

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
  if (!options.help && !options.off_screen && !set("DISPLAY") && !set("WAYLAND_DISPLAY") && !set("SDL_VIDEODRIVER")) {
    options.off_screen = true;
    options.pictures = "pictures";
    std::printf("No display found: running off screen and saving pictures to the folder 'pictures'.\n");
  }
  if (options.off_screen && options.seconds == 0) options.seconds = 10;
  return true;
}
