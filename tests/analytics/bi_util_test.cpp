#include "analytics/bi_util.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
struct Sent : AnalyticsService {
  std::vector<BiUtil::GameEventType> types;
  std::vector<std::string> data;
  Service<AnalyticsService> service{this};
  void SendGameEvent(BiUtil::GameEventType type, const std::vector<std::string>& told) override {
    types.push_back(type), data = told;
  }
};
}  // namespace

TEST(BiUtil, FirstTwentyLevelsHaveTheirOwnEvents) {
  Sent sent;
  for (int32_t level : {1, 2, 20, 21}) BiUtil::SendEnterGameEvent(level);
  BiUtil::SendGameWinEvent(0);
  BiUtil::SendGameCompleteBoardShowEvent(7);
  BiUtil::SendGameCompleteBoardCloseEvent(20);
  EXPECT_THAT(sent.types, ElementsAre(BiUtil::GameEventFunnelEnterLevel1, BiUtil::GameEventFunnelLevel2Start,
                                      BiUtil::GameEventFunnelLevel20Start, BiUtil::GameEventFunnelLevel1Success,
                                      BiUtil::GameEventFunnelLevel7CompleteBoardShow,
                                      BiUtil::GameEventFunnelLevel20CompleteBoardClose));
  EXPECT_THAT(sent.data, IsEmpty());
  BiUtil::SendGameEvent(BiUtil::GameEventDownloadStart, "file", 12, int64_t(1) << 40, true);
  EXPECT_THAT(sent.data, ElementsAre("file", "12", "1099511627776", "True"));
}

TEST(BiUtil, EventTypesAreFoundByName) {
  BiUtil::GameEventType type;
  EXPECT_TRUE(BiUtil::TryParseGameEventType("GAME_EVENT_FTE_LAUNCH_APP", type));
  EXPECT_EQ(type, BiUtil::GameEventFteLaunchApp);
  EXPECT_FALSE(BiUtil::TryParseGameEventType("GAME_EVENT_NO_SUCH", type));
  EXPECT_EQ(type, BiUtil::GameEventFunnelLevel1Click);
}
