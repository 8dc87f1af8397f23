#include "engine/platform/platform.h"

#include <SDL.h>
#include <sys/utsname.h>

#include <chrono>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <random>

#include "engine/data/text.h"
#include "engine/files/files.h"
#include "engine/platform/program.h"

namespace engine {
namespace {
Own<Platform>& Current() {
  static auto* current = new Own<Platform>;
  return *current;
}
}  // namespace

Platform& Platform::Get() {
  if (!Current()) Current() = New<Platform>();
  return *Current();
}
void Platform::Use(Own<Platform> platform) { Current() = std::move(platform); }

int64_t Platform::NowMs() const {
  return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
      .count();
}
int32_t Platform::ZoneOffsetMinutes(int64_t utcMs) const {
  time_t seconds = time_t(utcMs / 1000);
  tm local{};
  return localtime_r(&seconds, &local) ? int32_t(local.tm_gmtoff / 60) : 0;
}
int64_t Platform::FreeBytes() const {
  std::error_code error;
  const auto room = std::filesystem::space(dataFolder, error);
  return error || !room.capacity ? -1 : int64_t(room.available);
}
bool Platform::OpenAddress(const std::string& address) {
  const bool own = IsOwnLink(address);
  // The last one is the page of an app in the device's store.
  const bool known = own || address.starts_with("https://") || address.starts_with("http://") ||
                     address.starts_with("market://details?");
  if (!known) return false;
  for (char c : address)
    if (uint8_t(c) <= 32 || c == 127) return false;
  return own ? (LinkOpened(address), true) : Open(address);
}
void Platform::ShowLater(const Notice& notice) {
  CancelNotice(notice.id);
  notices_.push_back(notice);
}
void Platform::CancelNotice(int32_t id) {
  std::erase_if(notices_, [id](auto& n) { return n.id == id; });
}

namespace {

// Returns the value in the file's first line that begins with `start`: what follows the colon or, without one, `start`.
std::string LineOf(const char* path, std::string_view start) {
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);)
    if (line.starts_with(start)) {
      auto colon = line.find(':');
      return std::string(Trim(std::string_view(line).substr(colon == line.npos ? start.size() : colon + 1)));
    }
  return "";
}

class Desktop : public Platform {
 public:
  Desktop(std::string data, std::string content) {
    dataFolder = std::move(data);
    contentFolder = std::move(content);
    utsname name{};
    if (uname(&name) == 0) system = Format("{0} {1}", name.sysname, name.release), model = name.machine;
    cpu = LineOf("/proc/cpuinfo", "model name");
    double mhz = 0;
    if (ParseNumber(LineOf("/proc/cpuinfo", "cpu MHz"), mhz)) cpuMhz = int32_t(mhz);
    memoryMb = SDL_GetSystemRAM();
    if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
      if (locales->language) language = locales->language;
      if (locales->country) language += std::string("-") + locales->country;
      SDL_free(locales);
    }
    time_t now = time(nullptr);
    tm local{};
    if (localtime_r(&now, &local)) timeZone = local.tm_zone;
    ReadDeviceId();
  }
  std::string Clipboard() const override {
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
  }
  void SetClipboard(const std::string& text) override { SDL_SetClipboardText(text.c_str()); }

 protected:
  bool Open(const std::string& address) override { return StartProgram({"xdg-open", address}); }

 private:
  void ReadDeviceId() {
    std::string path = dataFolder + "/device";
    if (ReadFile(path, deviceId) == FileResult::Done && deviceId.size() == 32) return;
    std::random_device random;
    deviceId.clear();
    for (int i = 0; i < 4; ++i) deviceId += Format("{0:x8}", uint32_t(random()));
    ReplaceFile(path, deviceId);
  }
};

}  // namespace

Own<Platform> MakeDesktop(std::string data, std::string content) {
  return New<Desktop>(std::move(data), std::move(content));
}

}  // namespace engine
