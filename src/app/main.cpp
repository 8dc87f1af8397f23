#include <algorithm>
#include <chrono>
#include <cstdio>
#include <thread>

#include "app/debug_window.h"
#include "app/options.h"
#include "app/preview.h"
#include "app/window.h"
#include "assets/asset_pack.h"
#include "assets/resources.h"
#include "core/debug_util.h"
#include "core/game.h"
#include "core/settings/check.h"
#include "core/settings/configuration_controller.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/draw/font.h"
#include "engine/draw/renderer.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/object/pace.h"
#include "engine/platform/platform.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/touch.h"
#include "launch/my_main.h"
#include "launch/privacy_model.h"
#include "sdk/sdk.h"
#include "ui/popup.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr double kFrame = 1.0 / 60;

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

bool InLobby() {
  auto game = Main::Game();
  return game && game->IsInDecoration() && CommonUtils::TryGetLobbyView();
}
// Accepts the privacy policy off screen, where no player can do it.
void AcceptPrivacy() {
  auto panel = UIRoot::Instance().mRootCanvas->node()->GetBelow<PrivacyPolicyController>();
  if (panel) panel->node()->Find<Button>("PrivacyPolicy/UI/AgreeButton")->Clicked();
}

// Returns true once the lobby has been without touches and open popups for a while. Half the frame rate is enough then
// and saves energy.
bool IsLobbyIdle(double now) {
  constexpr double kSeconds = 8;
  static double busy = 0;
  auto isWindow = [](auto& view) { return dynamic_cast<UIPopup*>(view.get()) != nullptr; };
  if (!Touches::Down().empty() || !InLobby() || std::ranges::any_of(UIViewSystem::Instance()->OpenViews(), isWindow))
    busy = now;
  return now - busy > kSeconds;
}

// Returns true if another game is using the folder: the two would overwrite each other's save. Waits for a moment
// first, because a game that was just closed may still be writing.
bool IsOpenAlready(const std::string& folder) {
  constexpr double kPatience = 2;  // seconds
  for (const double until = Now() + kPatience; !LockFolder(folder);) {
    if (Now() > until) return true;
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
  }
  return false;
}

// Runs frames until the player quits or the time is up. Off screen, each frame counts as 1/60 s of game time, however
// long it takes, so that a slow machine shows the same. Until the lobby appears, these frames take their real time,
// because the server answers in real time; after that, they follow each other without a pause.
void Run(const Options& options, double start) {
  if (!options.offScreen) LimitPhysicsTime();
  double last = Now();
  int pictures = 0;
  bool lobby = !options.view.empty();  // true: the lobby has been reported, or won't appear
  for (double played = 0; options.seconds == 0 || played < options.seconds;) {
    if (!HandleWindowEvents() || Platform::Get().QuitAsked()) break;
    double now = Now(), passed = options.offScreen ? kFrame : now - last;
    last = now;
    DrawDebugWindow();
    Step(passed);
    played += passed;
    if (!lobby && (lobby = InLobby())) std::printf("lobby after %.0f ms\n", (Now() - start) * 1000);
    if (options.offScreen && !lobby && played > 0.5) AcceptPrivacy();
    if (options.offScreen && played >= pictures + 1.0)
      Renderer::SavePicture(Format("{0}/{1:00}.png", options.pictures, pictures++));
    if (options.offScreen && lobby) continue;
    const double frame = 1.0 / Platform::Get().frameRate, left = frame - (Now() - now);
    if (left > 0) std::this_thread::sleep_for(std::chrono::duration<double>(left));
    if (IsLobbyIdle(now)) WaitForEvent(frame);
  }
}

void FetchFont(std::string_view address) {
  LoadResourceAsync<FontFile>(address, {&ResourcesManager::Instance(), [](std::shared_ptr<FontFile> font) {
                                          if (font) Label::LanguageChanged();
                                        }});
}

// Log sink for a game without --log: prints only faults.
void ShowFaultsOnly(std::string_view text, bool fault) {
  if (fault) std::fprintf(stderr, "FAULT %.*s\n", int(text.size()), text.data());
}

}  // namespace

int main(int count, char** words) {
  const double start = Now();
  Options options;
  std::string fault;
  if (!ReadOptions(count, words, options, fault))
    return std::fprintf(stderr, "play: %s. See ./play --help.\n", fault.c_str()), 2;

  DebugUtil::LogEnable = options.log;
  if (!options.log) SetLogSink(&ShowFaultsOnly);
  MakeFolder(options.dataFolder);
  if (IsOpenAlready(options.dataFolder))
    return std::fprintf(stderr, "play: the game is already running; use --data DIR for another player\n"), 1;
  Platform::Use(MakeDesktop(options.dataFolder, options.contentFolder));
  if (fault = FindSettingsFault(); !fault.empty()) return std::fprintf(stderr, "play: %s\n", fault.c_str()), 2;
  if (const std::string save = options.dataFolder + "/preferences"; !Preferences::Open(save))
    return std::fprintf(stderr, "play: can't read %s; another program may be using it\n", save.c_str()), 1;
  UseAssetPack(options.contentFolder + "/assetpack");
  Platform::Get().launchLink = options.link;
  for (auto word : Split(options.services, ' ', false)) {
    const size_t end = std::min(word.find('='), word.size());  // the first one: the value may contain others
    SDK::GetInstance().words[std::string(word.substr(0, end))] = word.substr(std::min(end + 1, word.size()));
  }
  if (!options.server.empty()) {
    ConfigurationController::Instance().API_Server_URL_Beta = options.server;
    ConfigurationController::Instance().Res_Server_URL_Beta = options.server + "/files/";
  }
  if (!Renderer::Open({.width = options.width, .height = options.height, .window = !options.offScreen}))
    return std::fprintf(stderr, "play: can't open a window; try --off-screen\n"), 1;

  if (!options.offScreen) FetchFontsBy(&FetchFont);  // off screen, fonts load at once, so that no picture lacks text
  if (options.view.empty()) {
    StartGame();
  } else {
    StartPreview();
    std::vector<std::string> views;
    for (auto view : Split(options.view, ',', false))
      view == "list" ? ShowScreenList() : (void)views.emplace_back(view);
    if (options.server.empty())
      for (auto& view : views) OpenScreen(view);
    else
      OpenScreensWithEvents(views).Detach();
  }
  UIRoot::Instance().CloseDebug = !kDebugWindow;
  Step(kFrame);
  std::printf("first screen after %.0f ms\n", (Now() - start) * 1000);
  Run(options, start);

  NotifyQuit();
  Shutdown();
  Renderer::Close();
  return FaultCount() ? 3 : 0;
}
