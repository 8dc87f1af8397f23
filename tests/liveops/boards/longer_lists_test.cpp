#include <gtest/gtest.h>

#include "engine/ui/ui_rect.h"
#include "liveops/framework/activity_model.h"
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
