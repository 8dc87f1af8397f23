#include "items/avatar_model.h"

#include <gtest/gtest.h>

#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "items/rewards.h"
#include "items/unseen.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "tests/play/player.h"

using namespace engine;

namespace {

// Portrait 1001 is free for everybody, and 1007 comes with level 10. Frame 1103 comes with level 30, and 1107 lasts for
// a limited time.
struct Avatars : testing::Test, CurrencyService {
  Player player;
  int32_t level = 1;
  Service<CurrencyService> currency{this};
  AvatarModel& model = *AvatarModel::Instance();
  Avatars() { model.CheckState(); }
  int32_t MainLevel() const override { return level; }
  void Win() {
    EventDispatcher::Instance().DispatchEvent(EventName::TMATCH_GAME_WIN);
    player.Play(0.1);
  }
};

TEST_F(Avatars, UnlockWithLevelsAndStayUnlocked) {
  EXPECT_EQ(model.UsingAvatar()->Item_id, 1001);
  EXPECT_EQ(model.UsingFrame()->Item_id, 1101);
  model.UseAvatar(1007);
  EXPECT_EQ(model.UsingAvatar()->Item_id, 1001) << "a locked portrait must not be used";
  level = 30;
  Win();
  EXPECT_EQ(Unseen{AvatarModel::kUnseen}.Items(), (std::vector<ItemData>{{1007, 1}, {1008, 1}, {1103, 1}}));
  EXPECT_TRUE(model.HaveRedPoint(AvatarModel::Kind::Frame, 1103));
  model.UseAvatar(1007);
  EXPECT_EQ(model.UsingAvatar()->Item_id, 1007);
  level = 1;
  model.CheckState();
  EXPECT_TRUE(model.IsUnlocked(1007));
  model.CloseAllRedPoint();
  EXPECT_FALSE(model.ShouldShowRedPoint());
}

TEST_F(Avatars, PortraitThatBecomesFreeIsUnlocked) {
  constexpr int32_t kFree = 1002;
  auto& record = GetStorage<StorageGlobal>().avatarData;
  record.states.Set(kFree, 0);  // it had to be bought until now
  record.limits.Set(kFree, 1);  // and the player had it for a limited time
  model.CheckState();
  model.CheckAllLimit();
  EXPECT_TRUE(model.IsUnlocked(kFree));
}

TEST_F(Avatars, TimedFrameExpires) {
  const uint64_t now = ServerTime::Get().NowMs();
  model.UnLock(1107, now + 60'000);
  model.UseAvatarFrame(1107);
  // A reward of the same frame without a time mustn't end the time that is running.
  CommonUtils::AddRewards(std::vector<ItemData>{{1107, 1}}, {});
  model.CheckAllLimit();
  EXPECT_EQ(model.UsingFrame()->Item_id, 1107);
  player.Play(61);
  model.CheckAllLimit();
  EXPECT_EQ(model.UsingFrame()->Item_id, 1101);
  EXPECT_FALSE(model.IsUnlocked(1107) || model.ShouldShowRedPoint());
}

}  // namespace
