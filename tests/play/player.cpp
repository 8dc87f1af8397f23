#include "tests/play/player.h"
#include "tests/built_content.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <thread>

#include "config/game_config_manager.h"
#include "config/hub/modules.h"
#include "config/localization_manager.h"
#include "core/composition.h"
#include "core/game.h"
#include "core/place_list.h"
#include "core/settings/configuration_controller.h"
#include "engine/data/preferences.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/draw/renderer.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/label.h"
#include "engine/ui/touch.h"
#include "launch/account/account_manager.h"
#include "launch/back_key.h"
#include "launch/launching.h"
#include "launch/my_main.h"
#include "liveops/framework/activity_model.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/guide/guide_view.h"
#include "net/protocol/error_code.pb.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "storage/storage_sub_system.h"
#include "tests/scripted_platform.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr double kFrame = 1.0 / 30;

// The whole game without its launch.
class PlayedGame : public Framework::Game {
  void OnInit() override {
    AddSubSystems(SubSystems());
    [[maybe_unused]] static const bool joined = (JoinHub(), true);
    LocalizationManager::Instance();
    ReadStartTables();
  }
};
class PlayedMain : public Main {
  Own<Framework::Game> createGame() override {
    node()->Add<BackKeyHandler>();
    return New<PlayedGame>();
  }
};

const char* Pictures() { return std::getenv("GAME_PICTURES"); }
// GAME_SIZE="1536 2048" plays on another screen.
Vec2 ScreenToPlayOn() {
  Vec2 size{540, 960};
  if (const char* asked = std::getenv("GAME_SIZE")) ParseSetting(asked, size);
  return size;
}

// The scenario's tables, templates and animations replace those of the content.
std::vector<Scenario::Rows> givenTables;
std::string_view KindOf(std::string_view file) {
  return file.starts_with("<Animator") ? "animator" : file.starts_with('<') ? "template" : "text";
}
AssetReader content;
void GiveTables(std::vector<Scenario::Rows> tables) {
  givenTables = std::move(tables);
  if (givenTables.empty()) return;
  auto read = [](std::string_view kind, std::string_view address, std::string& bytes) {
    for (auto& table : givenTables)
      if (kind == KindOf(table.json) && EqualNoCase(table.address, address)) return bytes = table.json, true;
    return content.read && content.read(kind, address, bytes);
  };
  content = SetAssetReader(read);
  SetAssetReader(read, content.complete);
}

auto AnswersFrom(std::vector<ServerAnswer> answers) {
  return [answers = std::move(answers)](const PendingRequest& request, Message& answer) {
    for (auto& known : answers)
      if (known.request == request.name) return wire::ErrorCode(known.fill(request.body, answer));
    return wire::NETWORK_ERROR;
  };
}

using Nodes = std::vector<Ref<Node>>;
void FindPath(Node& from, std::string_view path, Nodes& found) {
  if (path.empty()) return;
  if (auto node = from.Find(path); node && node->Active()) found.push_back(node);
  for (auto& child : from.Children())
    if (child->Active()) FindPath(*child, path, found);
}
void FindText(Node& from, std::string_view text, Nodes& found) {
  // The topmost comes last.
  for (size_t i = from.ChildCount(); i-- > 0;)
    if (Node* child = from.Child(i); child->Active()) FindText(*child, text, found);
  if (auto label = from.Get<Label>(); label && label->Text() == text) found.push_back(&from);
}
// Returns true if a touch on `hit` counts for the node. A label doesn't take touches, but the button around it does. If
// nothing takes the touch, it is enough that both are close to each other in the tree.
bool Takes(const Node& node, const Node* hit) {
  if (!hit || hit->IsBelow(&node)) return hit;
  for (const Node* at = hit; at; at = at->Parent())
    for (auto& part : at->Components())
      if (auto* hears = dynamic_cast<TouchHandler*>(part.get()); hears && hears->Wants() & TouchHandler::kClick)
        return node.IsBelow(at);
  return node.IsBelow(hit) || (hit->Parent() && node.IsBelow(hit->Parent()));
}

}  // namespace

void FinishLessons() {
  for (auto& lesson : GameConfigManager::Instance()->GuideList())
    GetStorage<StorageGlobal>().guide.guideFinished.Set(lesson.GuideId, lesson.GuideId);
}

Player::Player(Scenario scenario) : scenario_(std::move(scenario)) {
  Chance().Seed(1);
  auto made = New<ScriptedPlatform>();
  ScriptedPlatform* device = made.get();
  device->startMs = scenario_.nowMs;
  if (scenario_.online) device->sleeps = scenario_.online->sleeps;
  Platform::Use(std::move(made));
  StorageManager::Instance().Release();
  Preferences::Open(scenario_.preferences);
  UseBuiltContent();
  GiveTables(scenario_.tables);
  const Vec2 screen = ScreenToPlayOn();
  if (Pictures())
    Renderer::Open({.width = int(screen.x), .height = int(screen.y), .window = false, .samples = 0});
  else
    Renderer::ExpectNone();
  Renderer::SkipFrames(true);  // draws only for Picture()
  SetScreenSize(screen);
  if (float notch = 0; const char* asked = std::getenv("GAME_NOTCH"))
    if (ParseSetting(asked, notch)) Platform::Get().safeArea.height -= notch / screen.y;
  game_ = Node::Make("Main");
  if (const auto* online = scenario_.online) {
    device->deviceId = online->phone;
    auto& build = ConfigurationController::Instance();
    build.API_Server_URL_Beta = online->address;
    build.API_Server_Secret_Beta = online->secret;
    build.Res_Server_URL_Beta = online->address + "/files/";
    game_->Add<APIManager>()->Init(
        {.url = online->address, .secret = online->secret, .timeout = 15, .socketIo = true, .notifications = true});
    game_->Add<MyMain>();
  } else {
    game_->Add<APIManager>()->Init({.standIn = AnswersFrom(scenario_.answers)});
    game_->Add<PlayedMain>();
  }
  [[maybe_unused]] static const bool told = [] {
    for (auto& fault : PlaceListBase::Faults()) LogFault(fault);
    return true;
  }();
  if (scenario_.eventsKnown) ActivityModel::Instance().Take({});
  if (const char* language = std::getenv("GAME_LANGUAGE")) LocalizationManager::Instance().SetCurrentLocale(language);
  if (scenario_.save) scenario_.save();
  canvas_ = UIRoot::Instance().mRootCanvas->node();
  Frame();
}
Player::~Player() {
  EXPECT_EQ(TakeFaults(), 0) << "see the lines of the log that begin with FAULT";
  DestroyNow(game_);
  // The next player gets new ones.
  if (AccountManager::Exists()) DestroyNow(AccountManager::Instance().node());
  if (APIManager::Exists()) DestroyNow(APIManager::Instance().node());  // created again by what went after it
  if (ActivityModel::Exists()) DestroyNow(ActivityModel::Instance().node());
  Step(0.5);  // otherwise the next player's first tap could be the second of a double tap
  DestroyChildren(UIRoot::Instance().ViewRoot());  // also what was about to open
}

// Online, time passes no faster than on the server.
void Player::Frame() {
  using namespace std::chrono;
  if (scenario_.online) {
    const duration<double> now = steady_clock::now().time_since_epoch();
    if (due_ > now.count()) std::this_thread::sleep_for(duration<double>(due_ - now.count()));
    due_ = std::max(due_, now.count() - 0.05) + kFrame / scenario_.online->pace;
  }
  Step(kFrame);
}

Ref<Node> Player::Open(std::string_view address) {
  auto screen = Instantiate(address, UIRoot::Instance().ViewRoot());
  EXPECT_TRUE(screen) << "no screen at " << address;
  Frame();
  return screen;
}
Ref<Node> Player::Find(std::string_view what) const {
  Nodes found;
  FindPath(*canvas_, what, found);
  if (found.empty()) FindText(*canvas_, what, found);
  for (auto& node : found) {
    const Vec2 at = PixelsOf(*node), screen = ScreenSize();
    const bool onScreen = at.x >= 0 && at.y >= 0 && at.x < screen.x && at.y < screen.y;
    if (auto hit = Touches::Topmost(at); onScreen && (!hit || Takes(*node, hit.get()))) return node;
  }
  return found.empty() ? nullptr : found[0];
}
std::string Player::Text(std::string_view what) const {
  auto node = Find(what);
  auto label = node ? node->GetBelow<Label>(false) : nullptr;
  return label ? label->Text() : "";
}
Vec2 Player::PixelsOf(const Node& node) const {
  auto camera = Canvas::CameraOf(node);
  Vec2 middle = node.Rectangle() ? node.Rectangle()->Area().Center() : Vec2();
  return camera ? camera->WorldToScreen(node.ToWorld(Vec3(middle))).xy() : Vec2();
}

bool Player::Tap(std::string_view what) {
  auto node = Find(what);
  if (!node) return ADD_FAILURE() << "there is no " << what << " to tap", false;
  Vec2 at = PixelsOf(*node);
  Node* hit = Touches::Topmost(at).get();
  if (!Takes(*node, hit))
    return ADD_FAILURE() << what << " lies below " << (hit ? hit->Name() : "nothing that takes touches"), false;
  return TapAt(at);
}
bool Player::TapSoon(std::string_view what) {
  Waits(
      [&] {
        auto node = Find(what);
        return node && Takes(*node, Touches::Topmost(PixelsOf(*node)).get());
      },
      3);
  return Tap(what);
}
bool Player::TapAt(Vec2 at) {
  Touches::Feed({0, TouchPhase::Began, at});
  Frame();
  Touches::Feed({0, TouchPhase::Ended, at});
  Frame();
  return true;
}
bool Player::Drag(std::string_view what, Vec2 by, double seconds) {
  auto node = Find(what);
  if (!node) return ADD_FAILURE() << "there is no " << what << " to drag", false;
  Vec2 from = PixelsOf(*node);
  auto canvas = Canvas::TopOf(*node);
  Vec2 to = from + by * (canvas ? 1 / canvas->UnitsPerPixel() : 1);
  Touches::Feed({0, TouchPhase::Began, from});
  Frame();
  for (double t = kFrame; t < seconds; t += kFrame) {
    Touches::Feed({0, TouchPhase::Moved, Lerp(from, to, float(t / seconds))});
    Frame();
  }
  Touches::Feed({0, TouchPhase::Ended, to});
  Frame();
  return true;
}
void Player::Type(std::string_view text) {
  Touches::FeedText(std::string(text));
  Frame();
}

void Player::Play(double seconds) {
  for (double t = 0; t < seconds; t += kFrame) Frame();
}
std::vector<std::string> Player::LeaveWindows() {
  std::vector<std::string> left;
  for (int steps = 0, quiet = 0; quiet < 4; ++steps) {
    if (steps > 60) return ADD_FAILURE() << left.back() << " doesn't close", left;
    Play(0.5);
    if (Sees("Test ad")) Tap("Close");
    Ref<UIView> top;
    for (auto& view : UIViewSystem::Instance()->OpenViews())
      if (view->Kind().name.find("Lobby") == std::string_view::npos) top = view;
    if (!top || !UIViewSystem::Instance()->HasPopup()) {
      ++quiet;
      continue;
    }
    quiet = 0;
    const std::string name(top->Kind().name);
    if (left.empty() || left.back() != name) {
      left.push_back(name);
      Picture(name);
    }
    Vec2 out = PixelsOf(*canvas_);  // "tap to continue"
    for (auto* way : {"ExitButton", "QuitButton", "CloseButton", "Got it!", "ClaimButton", "Collect", "OKButton"})
      if (auto node = Find(way); node && Takes(*node, Touches::Topmost(PixelsOf(*node)).get())) {
        out = PixelsOf(*node);
        break;
      }
    TapAt(out);
    Play(0.5);
  }
  return left;
}
bool Player::FollowsLesson() {
  auto lesson = GuideSubSystem::Instance()->IsShowingGuide() ? UIViewSystem::Instance()->Get<GuideView>() : nullptr;
  auto mask = lesson ? lesson->SceneObject()->FindDeep("Mask") : nullptr;
  if (!mask || !mask->Get<TutorialMask>()->Shows()) return false;
  const Rect hole = mask->Get<TutorialMask>()->Hole();
  TapAt(Canvas::CameraOf(*mask)->WorldToScreen(mask->ToWorld(Vec3(hole.Center()))).xy());
  return true;
}
bool Player::Waits(const std::function<bool()>& until, double most) {
  for (double t = 0; t < most; t += kFrame) {
    if (until()) return true;
    Frame();
  }
  return until();
}
int Player::TakeFaults() { return FaultCount() - std::exchange(faults_, FaultCount()); }
void Player::Picture(const std::string& name) {
  if (!Pictures()) return;
  Renderer::SkipFrames(false);
  Step(0);
  EXPECT_TRUE(Renderer::SavePicture(std::string(Pictures()) + "/" + name + ".png"));
  Renderer::SkipFrames(true);
}
