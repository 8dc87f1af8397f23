#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/object/event.h"
#include "engine/scene/math.h"

namespace engine {

enum class Reach : uint8_t { None, Carrier, Local };  // how the network is reached
enum class Orientation : uint8_t { Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

struct Notice {  // a notification that the device shows later, also when the game is closed
  int32_t id = 0;
  std::string title, text;
  int64_t at_ms = 0;      // device time, UTC
  int64_t repeat_ms = 0;  // 0: once
};

// What the device and the system tell and do. The members are facts: a form for another system fills them, tests set
// them as they like.
class Platform : public Object {
 public:
  static Platform& Get();
  static void Use(Own<Platform> platform);  // before the game starts, or in tests

  // The app
  std::string package = "com.toybox.game";
  std::string product = "Toybox";
  std::string version = "1.0.0";
  std::string own_links = "brimwell";  // how the addresses begin that the system hands to this app
  int32_t version_code = 1;
  std::string data_folder;     // may be written
  std::string content_folder;  // what came with the app

  // The device
  std::string system;  // "Linux 6.1"
  std::string model;
  std::string cpu;
  int32_t cpu_mhz = 0;
  int32_t memory_mb = 0;  // 0: unknown
  std::string device_id;  // stays the same as long as the data folder does
  std::string advertising_id;
  std::string language = "en";  // the system's, as a code
  std::string time_zone;
  bool tablet = false;

  // The screen. How large it is now, ScreenSize() tells.
  Rect safe_area{0, 0, 1, 1};  // what neither a notch nor the strip at the lower edge covers, as parts of it
  float density = 160;
  Orientation orientation = Orientation::Portrait;
  int32_t frame_rate = 60;  // that the game asks for

  Reach reach = Reach::Local;
  bool notices_allowed = true;
  std::string launch_link;  // the address that started the game

  Event<bool> Paused, Focused;
  Event<> MemoryLow, BackPressed, Quitting;
  Event<> Leaving;  // after all have heard of a pause or the end: the store's last word
  Event<std::string> LinkOpened;

  virtual int64_t NowMs() const;                            // device time, UTC
  virtual int32_t ZoneOffsetMinutes(int64_t utc_ms) const;  // of the device's time zone, then
  virtual int64_t FreeBytes() const;                        // where the data folder lies; -1: unknown
  virtual std::string Clipboard() const { return clipboard_; }
  virtual void SetClipboard(const std::string& text) { clipboard_ = text; }
  bool IsOwnLink(const std::string& address) const { return address.starts_with(own_links); }
  // The app's own links and http(s) only; false: refused or nobody takes it.
  virtual bool OpenAddress(const std::string& address);
  // Hands a text and a file to another app of the player's choice. False: there is no such window here.
  struct Shared {
    std::string text, file, title, subject;
  };
  virtual bool Share(const Shared&) { return false; }
  virtual void OpenNoticeSettings() {}
  virtual void ShowLater(const Notice& notice);  // replaces the one with its id
  virtual void CancelNotice(int32_t id);
  const std::vector<Notice>& PendingNotices() const { return notices_; }
  virtual void Quit() { quitting_ = true; }
  bool QuitAsked() const { return quitting_; }

 protected:
  virtual bool Open(const std::string&) { return false; }  // an address that was found harmless

 private:
  std::string clipboard_;
  std::vector<Notice> notices_;
  bool quitting_ = false;
};

// A desktop computer with this data folder.
Own<Platform> MakeDesktop(std::string data_folder, std::string content_folder);

}  // namespace engine
