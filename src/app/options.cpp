#include "app/options.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "engine/data/text.h"

const char* const kHelp = R"(play [OPTIONS]
  --size WxH         the window's size, 540x960 without it
  --off-screen DIR   no window: plays for a while and saves pictures of what it showed
  --seconds N        ends after so long
  --data DIR         where the player's files are kept
  --server ADDRESS   the game server; ./play starts one of its own without this
  --offline          without any server
  --view NAME        opens this screen: a view's class or a template's address
)";

bool ReadOptions(int count, char** words, Options& options, std::string& fault) {
  const char* home = std::getenv("HOME");
  const char* data = std::getenv("XDG_DATA_HOME");
  options.data_folder = data ? std::string(data) + "/toybox" : std::string(home ? home : ".") + "/.local/share/toybox";
  if (const char* content = std::getenv("GAME_CONTENT")) options.content_folder = content;
  for (int i = 1; i < count; ++i) {
    std::string_view word = words[i];
    if (word == "--help" || word == "-h") return options.help = true;
    if (word == "--offline") {
      options.server.clear();
      continue;
    }
    if (i + 1 == count) return fault = engine::Format("{0} needs a value, or is unknown", word), false;
    std::string value = words[++i];
    if (word == "--size") {
      auto x = value.find('x');
      bool fine = x != value.npos && engine::ParseNumber(value.substr(0, x), options.width) &&
                  engine::ParseNumber(value.substr(x + 1), options.height) && options.width > 0 && options.height > 0;
      if (!fine) return fault = "a size looks like 540x960", false;
    } else if (word == "--off-screen") {
      options.off_screen = true;
      options.pictures = value;
    } else if (word == "--seconds") {
      if (!engine::ParseNumber(value, options.seconds)) return fault = "--seconds takes a number", false;
    } else if (word == "--data") {
      options.data_folder = value;
    } else if (word == "--content") {
      options.content_folder = value;
    } else if (word == "--server") {
      options.server = value;
    } else if (word == "--view") {
      options.view = value;
    } else {
      return fault = engine::Format("unknown option {0}", word), false;
    }
  }
  // Without a display there is still something to see.
  auto set = [](const char* name) { return std::getenv(name) != nullptr; };
  if (!options.off_screen && !set("DISPLAY") && !set("WAYLAND_DISPLAY") && !set("SDL_VIDEODRIVER")) {
    options.off_screen = true;
    options.pictures = "pictures";
    std::printf("There is no display here: playing off screen, with pictures in the folder 'pictures'.\n");
  }
  if (options.off_screen && options.seconds == 0) options.seconds = 10;
  return true;
}
