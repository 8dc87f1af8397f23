// Opens every class of screens that the game has. New ones are included automatically by their GAME_VIEW.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#include "config/localization_manager.h"
#include "core/services/server_time_service.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/draw/texture_use.h"
#include "engine/files/files.h"
#include "engine/object/guard.h"
#include "engine/object/log.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/sound/sound.h"
#include "engine/ui/label.h"
#include "engine/ui/touch.h"
#include "liveops/framework/activity_model.h"
#include "liveops/framework/ending_popup.h"
#include "liveops/offers/crazy_box/crazy_box.h"
#include "tests/economy/late_store.h"
#include "tests/liveops/calendar.h"
#include "tests/play/nap.h"
#include "tests/play/player.h"
#include "tests/scripted_platform.h"
#include "ui/notices/help_popup.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

std::string& Said() {
  static std::string said;
  return said;
}
// Records everything that is logged: faults as well as missing pictures, sounds and texts.
struct Listening {
  LogSink before =
      (Said().clear(), SetLogSink([](std::string_view text, bool) {
         // These messages are normal: the game asks its server for the time every minute, modules read their settings
         // when they are first used, events begin new records, and there are no advertisements here.
         for (auto* usual : {"heart beat", "ConfigHub -> InitConfig", "deleting some of the contents", "[AD]"})
           if (text.find(usual) != text.npos) return;
         Said().append(text) += '\n';
       }));
  ~Listening() { SetLogSink(before); }
};

std::vector<const ViewKind*> Screens() {
  std::vector<const ViewKind*> screens;
  for (auto* kind : AllViewKinds())
    if (*kind->address) screens.push_back(kind);
  return screens;
}
// All live events run, so that their lists, long texts and countdowns are seen.
const std::vector<ListedEvent>& AllEvents() {
  static const std::vector<ListedEvent> events = [] {
    std::vector<ListedEvent> all;
    for (auto& name : CalendarNames()) all.push_back(FromCalendar(name));
    return all;
  }();
  return events;
}
constexpr int64_t kHour = 3600'000;
void StartEvents(std::vector<ListedEvent> runs = AllEvents()) {
  ActivityModel::Instance().Take(std::move(runs));
  CrazyBoxController::Instance()->AddTime(kHour);
}
ViewParam Sample(const ViewKind& kind) { return kind.sample ? kind.sample() : nullptr; }

void CheckParts(const UIView& view) {
  std::string name(view.Kind().name);
  for (auto* bound = view.FirstBound(); bound; bound = bound->Next())
    EXPECT_TRUE(bound->Found() || bound->Optional()) << name << " finds no " << bound->Path() << " of its kind";
  if (auto* popup = dynamic_cast<const UIPopup*>(&view))
    if (auto animator = popup->Animator())
      for (std::string state : {popup->OpenAnimStateName(), popup->CloseAnimStateName()})
        EXPECT_TRUE(state.empty() || animator->ClipLength(state, 0) > 0)
            << name << " has no animation called " << state;
  for (auto& child : view.ChildViews()) CheckParts(*child);
}

class EveryView : public testing::TestWithParam<const ViewKind*> {};

TEST_P(EveryView, OpensAndCloses) {
  const ViewKind& kind = *GetParam();
  Player player;
  StartEvents();
  auto views = UIViewSystem::Instance();
  if (std::getenv("GAME_PICTURES")) player.Open("Prefabs/UI/Sample/Home");  // something behind it
  MuteSound(false);  // a machine without a sound device says so once, and not because of this view
  Listening listening;

  auto view = views->Open(kind, Sample(kind));
  ASSERT_TRUE(view) << Said();
  player.Play(0.1);
  if (view) CheckParts(*view);
  player.Play(0.9);
  player.Picture(std::string(kind.name));
  EXPECT_EQ(Said(), "");
  EXPECT_EQ(ChangedByANap(player), "");

  // Opened while it is open already, and again while the one before is still closing.
  views->Open(kind, Sample(kind));
  Said().clear();
  Ref<Node> first = view ? view->SceneObject() : nullptr;
  views->Close(kind);
  EXPECT_FALSE(views->Get(kind));
  EXPECT_TRUE(views->Open(kind, Sample(kind)));
  // Closed again while it is still appearing.
  Ref<Node> second = views->Get(kind) ? views->Get(kind)->SceneObject() : nullptr;
  views->Close(kind);
  player.Play(2);
  EXPECT_FALSE(first);
  EXPECT_FALSE(second);
  EXPECT_FALSE(TouchLock::Locked());
  EXPECT_EQ(Said(), "");
}
// Texts that code fills in stay in the language in which the window was opened: the one that GAME_LANGUAGE names, else
// one with long texts. Opening the window in every language would take too long.
TEST_P(EveryView, HasRoomForItsTextsInEveryLanguage) {
  const ViewKind& kind = *GetParam();
  const char* named = std::getenv("GAME_LANGUAGE");
  Player player;
  StartEvents();
  auto& texts = LocalizationManager::Instance();
  const std::string before = texts.GetCurrentLocale();
  texts.SetCurrentLocale(named ? named : "de");
  auto view = UIViewSystem::Instance()->Open(kind, Sample(kind));
  ASSERT_TRUE(view);
  player.Play(0.5);
  std::vector<Ref<Label>> labels;
  if (auto root = view ? view->SceneObject() : nullptr) root->CollectBelow(labels, false);
  for (std::string_view language : LocalizationManager::supportedLocale) {
    if (named && language != named) continue;
    texts.SetCurrentLocale(language);
    for (auto& label : labels) {
      if (!label || !label->Running() || label->Text().empty()) continue;
      EXPECT_FALSE(label->Text().starts_with("&key.")) << label->Text() << " needs SetKey instead of SetText";
      Vec2 room = label->node()->Rectangle()->Size(), size = label->Block().Size();
      // There is some space between lines. Below the last one it may be missing.
      EXPECT_TRUE(size.x <= room.x + 1 && size.y <= room.y * 1.15f + 4)
          << label->node()->Name() << " takes " << size.x << " by " << size.y << " of " << room.x << " by " << room.y
          << " in " << language << ": " << label->Text();
      constexpr float kReadable = 29.5f, kShown = 0.5f;  // what is smaller is still growing
      const float scale = label->node()->WorldScale().x / view->SceneObject()->WorldScale().x;
      if (scale > kShown && !std::string_view(kind.address).starts_with("UIDebug/"))
        EXPECT_GE(label->Block().UsedSize() * scale, kReadable)
            << "the letter size of " << label->node()->Name() << " in " << language << ": " << label->Text();
      // If each child takes the space that it needs, all of them together may be too long.
      Node& row = *label->node()->Parent();
      if (auto flow = row.Get<Flow>(); flow && !flow->column && !row.Get<SizeFitter>())
        EXPECT_LE(flow->PreferredSize().x, row.Rectangle()->Size().x + 1)
            << row.Name() << " in " << language << ", with " << label->Text();
    }
  }
  texts.SetCurrentLocale(before);
}

// What these show was already granted, belongs to a duel that is being played, or never ends.
constexpr std::string_view kOutlive[] = {"BoxingDuelWinPopup",
                                         "UIScrewWaveDuelCollectPopup",
                                         "CrazyBoxGiftRewardView",
                                         "KittenWheelRewardView",
                                         "UIScrewGoldenPassPurchaseSuccessPopUp",
                                         "PVPLoadingView",
                                         "UIPVPCountdownView",
                                         "UIPVPResultPopup",
                                         "UIPVPLoseNotify",
                                         "UIPVPLeavePopup"};

// Windows that belong to an event or to a limited offer must close when that is over, so that nobody pays for nothing.
// Pictures ending in "claim" show them while only rewards can still be claimed.
TEST_P(EveryView, ClosesWhenItsEventEnds) {
  const ViewKind& kind = *GetParam();
  Player player;
  std::vector<ListedEvent> runs = AllEvents();
  const uint64_t now = ServerTime::Get().NowMs();
  for (auto& run : runs) run.end = now + kHour, run.rewardEnd = now + 2 * kHour;
  StartEvents(runs);
  auto view = UIViewSystem::Instance()->Open(kind, Sample(kind));
  const bool ofEvent = std::string_view(kind.address).starts_with("Activities/") &&
                       dynamic_cast<UIPopup*>(view.get()) && !dynamic_cast<HelpPopup*>(view.get()) &&
                       !std::ranges::count(kOutlive, kind.name);
  if (!ofEvent) return;
  EXPECT_TRUE(dynamic_cast<EndingPopup*>(view.get())) << "a window of an event has to be an EndingPopup";
  auto& clock = static_cast<ScriptedPlatform&>(Platform::Get());
  player.Play(1);
  clock.startMs += kHour;
  player.Play(2);
  if (UIViewSystem::Instance()->Get(kind)) player.Picture(std::string(kind.name) + "_claim");
  clock.startMs += kHour;
  player.Play(2);
  EXPECT_FALSE(UIViewSystem::Instance()->Get(kind)) << "the window is still open after its event has ended";
}

// Screens open and close in any order while somebody taps at random.
TEST(EveryViewTogether, LeavesNothingOpenAfterRandomTaps) {
  const auto kinds = Screens();
  for (unsigned seed : {1, 2, 3}) {
    Player player;
    StartEvents();
    Random chance(seed);
    auto views = UIViewSystem::Instance();
    Said().clear();
    LogSink before = SetLogSink([](std::string_view text, bool fault) {
      if (fault) Said().append(text) += '\n';
    });
    for (int i = 0; i < 400; ++i) {
      const ViewKind& kind = *kinds[size_t(chance.Range(0, int(kinds.size())))];
      switch (chance.Range(0, 6)) {
        case 0:
          views->Open(kind, Sample(kind));
          break;
        case 1:
          views->Close(kind);
          break;
        default:
          player.TapAt({chance.Range(0.f, ScreenSize().x), chance.Range(0.f, ScreenSize().y)});
      }
      player.Play(chance.Range(0.f, 0.2f));
    }
    views->CloseAll({});
    player.Play(5);
    EXPECT_TRUE(views->OpenViews().empty());
    EXPECT_EQ(UIRoot::Instance().ViewRoot()->ChildCount(), 0u);
    EXPECT_FALSE(TouchLock::Locked());
    EXPECT_EQ(Said(), "") << "with seed " << seed;
    SetLogSink(before);
  }
}

// While the store is closed, prices are shown in dollars. They must change once it is open.
TEST(EveryViewTogether, ShowsTheStoresPricesOnceItIsOpen) {
  constexpr std::string_view kPrice = R"("Price":")", kDollars = "77.77";  // a price that no template contains
  std::string rows;
  ReadFile("content/Configs/Game/shop.json", rows);
  for (size_t at = 0; (at = rows.find(kPrice, at)) != rows.npos;) {
    at += kPrice.size();
    rows.replace(at, rows.find('"', at) - at, kDollars);
  }
  std::vector<Own<LateStore>> stores;
  Player player({.tables = {{"Configs/Game/shop", rows}}});
  StartEvents();
  auto views = UIViewSystem::Instance();
  int32_t selling = 0;
  for (auto* kind : Screens()) {
    stores.push_back(LateStore::Take());
    auto view = views->Open(*kind, Sample(*kind));
    player.Play(0.1);
    const auto dollars = [&] {
      std::vector<Ref<Label>> labels;
      if (auto root = view ? view->SceneObject() : nullptr) root->CollectBelow(labels);
      std::string found;
      for (auto& label : labels)
        if (label->Text().find(kDollars) != label->Text().npos) found += label->node()->Parent()->Name() + " ";
      return found;
    };
    selling += !dollars().empty();
    stores.back()->opens.Set(true);
    player.Play(0.1);
    EXPECT_EQ(dollars(), "") << kind->name;
    views->CloseAll({});
    player.Play(0.5);
  }
  EXPECT_GT(selling, 50);
}

TEST(EveryViewTogether, OpenWindowAdaptsWhenAPhoneIsUnfolded) {
  Player player;
  SetScreenSize({520, 1200});
  player.Play(0.1);
  UIViewSystem::Instance()->Open<ShopWholePopup>();
  player.Play(1);
  SetScreenSize({1104, 1200});
  player.Play(0.1);
  EXPECT_LT(player.PixelsOf(*player.Find("Root/CloseButton")).y, ScreenSize().y)
      << "the close button is outside the screen";
}

// Templates are kept for the next time, and their atlases with them.
TEST(EveryViewTogether, OldTemplatesAreFreedWhenTexturesFillTheMemory) {
  Player player;
  auto at = [](size_t i) { return Format("Prefabs/UI/{0}", Screens()[i]->address); };
  auto known = [&](size_t i) { return bool(FindLoadedAsset(Template::kKind, at(i))); };
  auto show = [&](size_t from, size_t to) {
    for (; from < to; ++from)
      if (auto screen = Instantiate(at(from), player.Root())) DestroyNow(screen);
  };
  ForgetTemplates();  // those of other tests
  show(0, 30);
  EXPECT_TRUE(known(0));
  Textures().bytes += 2 * TextureUse::kPlenty;
  Guard undo([] { Textures().bytes -= 2 * TextureUse::kPlenty; });
  show(30, 50);
  EXPECT_FALSE(known(0));
  EXPECT_TRUE(known(49));
}

INSTANTIATE_TEST_SUITE_P(Game, EveryView, testing::ValuesIn(Screens()),
                         [](auto& info) { return std::string(info.param->name); });

}  // namespace
