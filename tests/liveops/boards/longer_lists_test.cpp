#include <gtest/gtest.h>

#include "engine/ui/ui_rect.h"
#include "liveops/boards/dice/dice.h"
#include "liveops/boards/eggs/eggs.h"
#include "liveops/boards/marbles/marbles.h"
#include "liveops/boards/partner/partner.h"
#include "liveops/framework/activity_model.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "tests/liveops/calendar.h"
#include "tests/play/player.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

// An operator may list more than the calendar does, and more than a screen has room for.
TEST(Boards, LongListsScrollInsteadOfOverflowing) {
  const struct {
    const char *event, *table, *view, *rows;
  } kCases[] = {{"monopoly", "exchage", "MonoployExchangePopup", "Root/Items"},
                {"smash_egg", "dailytask", "UISmashEggTask", "Root/Rows"},
                {"smash_egg", "bundle", "UISmashEggBundle", "Root/Rows"}};
  Player player{{.save = [] { GetStorage<StorageTMatch>().mainLevel = 44; }}};
  for (auto& c : kCases) {
    auto run = FromCalendar(c.event);
    const size_t first = run.tables.find('{', run.tables.find("\"" + std::string(c.table) + "\""));
    const std::string row = run.tables.substr(first, run.tables.find('}', first) + 1 - first) + ",";
    for (const int more : {1, 12}) {
      for (int i = 0; i < more; ++i) run.tables.insert(first, row);
      ++run.end;
      ActivityModel::Instance().Take({run});
      UIViewSystem::Instance()->Open(c.view);
      player.Play(1);
      player.Picture(std::string("longer_") + c.view + std::to_string(more));
      auto list = player.Find(c.rows), content = list->Find("Viewport/Content");
      ASSERT_TRUE(content) << c.view;
      const float rows = content->Rectangle()->Size().y, seen = list->Rectangle()->Size().y;
      EXPECT_EQ(rows <= seen, more == 1) << c.view << ": " << rows << " of " << seen;
      EXPECT_LT(list->Parent()->Rectangle()->Size().y, UIRoot::Instance().RootHeight() * 0.9f) << c.view;
      player.Tap("Root/CloseButton");
      player.Play(1);
    }
  }
}

// An operator may also leave out what an event can do without.
TEST(Boards, OpenWithoutTheirOptionalTables) {
  Player player{{.save = [] {
    GetStorage<StorageTMatch>().mainLevel = 90;
    for (const char* lesson : {"GUIDE_2001", "GUIDE_2401", "GUIDE_2902", "GUIDE_2903"})
      GetStorage<StorageGlobal>().guide.guideFinished.Set(lesson, lesson);
  }}};
  const struct {
    const char* name;
    std::vector<std::string> without;
    const char* view;
    LiveEvent& event;
  } kCases[] = {{"monopoly",
                 {"minigame", "rank", "exchage", "WinStreakMultiple"},
                 "MonopolyMainPopup",
                 *MonopolyController::Instance()},
                {"smash_egg", {"stagereward", "dailytask"}, "UISmashEggMain", *SmashEggController::Instance()},
                {"marbles", {"rank"}, "MarblesMainPopup", *MarblesActivityController::Instance()},
                {"partner", {"robot", "SpinMultiple"}, "PartnerMainPopup", *PartnerActivityController::Instance()}};
  for (auto& c : kCases) {
    auto run = FromCalendar(c.name);
    for (auto& name : c.without) {
      const size_t at = run.tables.find("\"" + name + "\"");
      ASSERT_NE(at, run.tables.npos) << name;
      run.tables.insert(at + 1, "no ");
    }
    ActivityModel::Instance().Take({run});
    EXPECT_TRUE(c.event.IsOpen()) << c.name;
    UIViewSystem::Instance()->Open(c.view);
    player.Play(1);
    player.Picture(std::string("without_") + c.name);
    player.LeaveWindows();
  }
}
