#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/object/event.h"
#include "engine/scene/math.h"

namespace engine {

enum class Reach : uint8_t { None, Carrier, Local };  // the network connection: none, mobile, or a local network
enum class Orientation : uint8_t { Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

struct Notice {  // a notification that the device shows later, even if the game is closed by then
  int32_t id = 0;
  std::string title, text;
  int64_t atMs = 0;      // device time, UTC
  int64_t repeatMs = 0;  // 0: once
  Color color;           // for the app's name and icon, where the system shows them in color
};

// What the game knows about the device and the operating system, and what it can ask of them. A subclass for each
// system fills in the members; tests may set them freely.
class Platform : public Object {
 public:
  static Platform& Get();
  static void Use(Own<Platform> platform);  // before the game starts, or in tests

  // The app
  std::string package = "com.toybox.game";
  std::string product = "Toybox";
  std::string version = "1.0.0";
  std::string ownLinks = "brimwell";  // links that begin with this open the app
  int32_t versionCode = 1;
  std::string dataFolder;     // writable
  std::string contentFolder;  // the files that are installed with the app

  // The device
  std::string system;  // "Linux 6.1"
  std::string model;
  std::string cpu;
  int32_t cpuMhz = 0;
  int32_t memoryMb = 0;  // 0: unknown
  std::string deviceId;  // stays the same as long as the data folder does
  std::string advertisingId;
  std::string language = "en";  // the language of the system, as a code
  std::string timeZone;
  bool tablet = false;

  // The screen. ScreenSize() returns its current size.
  Rect safeArea{0, 0, 1, 1};  // the part without notches and system bars, as fractions of the screen
  float density = 160;
  Orientation orientation = Orientation::Portrait;
  int32_t frameRate = 60;  // frames per second that the game aims at

  Reach reach = Reach::Local;
  bool noticesAllowed = true;
  std::string launchLink;  // the address that started the game

  Event<bool> Paused, Focused;
  Event<> MemoryLow, BackPressed, Quitting;
  Event<> Leaving;  // raised last when the game is paused or quits, so that the save is written after all other changes
  Event<std::string> LinkOpened;

  virtual int64_t NowMs() const;                           // device time, UTC
  virtual int32_t ZoneOffsetMinutes(int64_t utcMs) const;  // of the device's time zone at that time
  virtual int64_t FreeBytes() const;                       // free space on the data folder's disk; -1: unknown
  virtual std::string Clipboard() const { return clipboard_; }
  virtual void SetClipboard(const std::string& text) { clipboard_ = text; }
  bool IsOwnLink(const std::string& address) const { return address.starts_with(ownLinks); }
  // Opens one of the app's own links in the game, or a web page in the browser. Returns false if the address is
  // anything else or can't be opened.
  virtual bool OpenAddress(const std::string& address);
  // Lets the player choose an app to share a text and a file with. Returns false if the system has no such dialog.
  struct Shared {
    std::string text, file, title, subject;
  };
  virtual bool Share(const Shared&) { return false; }
  virtual void OpenNoticeSettings() {}
  virtual void ShowLater(const Notice& notice);  // replaces a pending one with the same id
  virtual void CancelNotice(int32_t id);         // also removes one that is already shown
  const std::vector<Notice>& PendingNotices() const { return notices_; }
  virtual void Quit() { quitting_ = true; }
  bool QuitAsked() const { return quitting_; }

 protected:
  virtual bool Open(const std::string&) { return false; }  // opens an address that OpenAddress has checked

 private:
  std::string clipboard_;
  std::vector<Notice> notices_;
  bool quitting_ = false;
};

Own<Platform> MakeDesktop(std::string dataFolder, std::string contentFolder);

}  // namespace engine
