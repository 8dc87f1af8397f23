#include "app/options.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "engine/data/text.h"

using engine::Format;
using engine::ParseNumber;

namespace {

struct Option {
  std::string_view name, value, help;  // the value's name; empty: it takes none
  bool (*read)(Options& options, const std::string& value);
};
constexpr Option kOptions[] = {
    {"--size", "WxH", "the window's size, 540x960 without it",
     [](Options& o, const std::string& v) {
       auto x = v.find('x');
       return x != v.npos && ParseNumber(v.substr(0, x), o.width) && ParseNumber(v.substr(x + 1), o.height) &&
              o.width > 0 && o.height > 0;
     }},
    {"--off-screen", "DIR", "no window: plays for a while and saves pictures of what it showed",
     [](Options& o, const std::string& v) { return o.pictures = v, o.off_screen = true; }},
    {"--seconds", "N", "ends after so long",
     [](Options& o, const std::string& v) { return ParseNumber(v, o.seconds) && o.seconds > 0; }},
    {"--data", "DIR", "where the player's files are kept",
     [](Options& o, const std::string& v) { return o.data_folder = v, true; }},
    {"--content", "DIR", "the built content, in place of the game's own",
     [](Options& o, const std::string& v) { return o.content_folder = v, true; }},
    {"--server", "ADDRESS", "the game server; ./play starts one of its own without this",
     [](Options& o, const std::string& v) { return o.server = v, true; }},
    {"--offline", "", "without any server", [](Options& o, const std::string&) { return o.server.clear(), true; }},
    {"--view", "NAME",
     "opens this screen: a view's class or a template's address; \"list\" shows all, \"screws12\" plays",
     [](Options& o, const std::string& v) { return o.view = v, o.log = true; }},
    {"--link", "ADDRESS", "starts the game as this link would: \"brimwell://?route=shop\"",
     [](Options& o, const std::string& v) { return o.link = v, true; }},
    {"--services", "WORDS", "how advertisements, store and so on behave: \"ads=fail store=later\"",
     [](Options& o, const std::string& v) { return o.services = v, true; }},
    {"--log", "", "shows the game's own log, not only its faults; --view does so, too",
     [](Options& o, const std::string&) { return o.log = true; }},
    {"--help", "", "this", [](Options& o, const std::string&) { return o.help = true; }},
};

void ReadSurroundings(Options& options) {
  const char* home = std::getenv("HOME");
  const char* data = std::getenv("XDG_DATA_HOME");
  options.data_folder = data ? std::string(data) + "/toybox" : std::string(home ? home : ".") + "/.local/share/toybox";
  if (const char* content = std::getenv("GAME_CONTENT")) options.content_folder = content;
}

}  // namespace

std::string OptionsHelp() {
  std::string text = "play [OPTIONS]\n";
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
    if (!option->read(options, value)) return fault = Format("{0}: '{1}' is no {2}", word, value, option->value), false;
  }
  // Without a display there is still something to see.
  auto set = [](const char* name) { return std::getenv(name) != nullptr; };
  if (!options.help && !options.off_screen && !set("DISPLAY") && !set("WAYLAND_DISPLAY") && !set("SDL_VIDEODRIVER")) {
    options.off_screen = true;
    options.pictures = "pictures";
    std::printf("There is no display here: playing off screen, with pictures in the folder 'pictures'.\n");
  }
  if (options.off_screen && options.seconds == 0) options.seconds = 10;
  return true;
}
