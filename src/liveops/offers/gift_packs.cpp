// Two packs for players with a streak of wins or losses: one that is offered again and again, and a series for new
// players. Once a day, the first one also opens without a streak. Each game has its own rows and records.
#include "liveops/offers/gift_packs.h"

#include <algorithm>

#include "analytics/segmentation/user_segmentation.h"
#include "config/feature_config_managers.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/events/screw.h"
#include "core/game.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "items/rewards.h"
#include "liveops/offers/pack_popup.h"
#include "progress/clock.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

bool InScrews() { return CommonUtils::PresentGame() == MixGamePlayType::ScrewGame; }
int32_t Level() { return InScrews() ? ScrewMainLevel() : Currency::Get().MainLevel(); }
template <class Row>
const std::vector<int32_t>& ShopIdsOf(const Row& row) {
  return InScrews() ? row.ScrewShopIds : row.TMShopIds;
}
template <class Row>
RowRef<Row> RowOf(const std::vector<Row>& rows, int32_t group) {
  auto found = std::ranges::find(rows, group, &Row::GroupId);
  return found == rows.end() ? nullptr : &*found;
}
uint64_t After(const std::vector<int32_t>& seconds, size_t place) {
  return ServerTime::Get().NowMs() + (place < seconds.size() ? uint64_t(seconds[place]) * 1000 : 0);
}

}  // namespace

// The part that both share. A level counts as lost as soon as it starts; winning it corrects that.
class StreakPack : public SubSystem, public IInitable {
 public:
  void Init() override {
    auto& bus = EventDispatcher::Instance();
    for (auto* event : {EventName::TMATCH_GAME_START, EventEnterScrewGame::kName})
      bus.AddEventListener(event, this, &StreakPack::OnGameStart);
    for (auto* event : {EventName::TMATCH_GAME_WIN, EventScrewGameWin::kName})
      bus.AddEventListener(event, this, &StreakPack::OnWin);
  }
  int32_t ShopId = 0;  // the row that was offered last

 protected:
  struct Counts {
    Stored<int32_t>&wins, &losses;
  };
  virtual bool IsActivate() const = 0;
  virtual Counts LevelCounts() const = 0;

 private:
  void OnGameStart() {
    if (!IsActivate()) return;
    auto counts = LevelCounts();
    winsBefore_ = *counts.wins;
    counts.wins = 0;
    ++counts.losses;
  }
  void OnWin() {
    if (!IsActivate()) return;
    auto counts = LevelCounts();
    counts.wins = std::exchange(winsBefore_, 0) + 1;
    counts.losses = 0;
  }
  int32_t winsBefore_ = 0;
};

class StartGiftPackModel : public GlobalSystem<StartGiftPackModel, StreakPack> {
 public:
  void Init() override {
    StreakPack::Init();
    EventDispatcher::Instance().Listen(this, &StartGiftPackModel::OnIAPSuccess);
  }
  bool TryPopup(LobbyTurn turn);

 protected:
  bool IsActivate() const override { return Row() && Row()->Open && Level() >= Row()->UnlockLv; }
  Counts LevelCounts() const override { return {Record().winstreakCnt, Record().lossCnt}; }

 private:
  static RowRef<StartGiftPack> Row() {
    return RowOf(ComGameSystemConfigManager::Instance()->StartGiftPackList(),
                 UserSegmentationManager::Instance()->StartGiftPackId());
  }
  static StorageStartGift& Record() {
    return InScrews() ? GetStorage<StorageScrew>().startPack : GetStorage<StorageGlobal>().startPack;
  }
  void OnIAPSuccess(const IAPSuccessEvent& sale) {
    if (sale.shop->ShopType != int32_t(IAPShopType::StartGiftPack) || !Row()) return;
    const bool screws = std::ranges::count(Row()->ScrewShopIds, sale.shop->Id) > 0;
    ++(screws ? GetStorage<StorageScrew>().startPack : GetStorage<StorageGlobal>().startPack).todayBuyTimes;
  }
};
GAME_SYSTEM(StartGiftPackModel);

class BeginnerGiftModel : public GlobalSystem<BeginnerGiftModel, StreakPack> {
 public:
  bool TryPopup(LobbyTurn turn);

 protected:
  bool IsActivate() const override { return Row() && Row()->Open && !Record().completed && Level() >= Row()->UnlockLv; }
  Counts LevelCounts() const override { return {Record().winstreakCnt, Record().lossCnt}; }

 private:
  static RowRef<BeginnerGiftPack> Row() {
    return RowOf(ComGameSystemConfigManager::Instance()->BeginnerGiftPackList(),
                 UserSegmentationManager::Instance()->BeginnerGiftPackId());
  }
  static StorageBeginnerGift& Record() {
    return InScrews() ? GetStorage<StorageScrew>().beginnerGift : GetStorage<StorageGlobal>().beginnerGift;
  }
};
GAME_SYSTEM(BeginnerGiftModel);

int32_t& OfferedStartPack() { return StartGiftPackModel::Instance()->ShopId; }
int32_t& OfferedBeginnerPack() { return BeginnerGiftModel::Instance()->ShopId; }

namespace {

template <class Model>
class StreakPackPopup : public PackPopup {
  int32_t ShopId() const override { return Model::Instance()->ShopId; }
};
class TMStartGiftPackPopup : public StreakPackPopup<StartGiftPackModel> {
 public:
  static constexpr Address<TMStartGiftPackPopup> kAddress{"UIPacks/UIStartGiftPack"};
};
class ScrewStartGiftPackPopup : public StreakPackPopup<StartGiftPackModel> {
 public:
  static constexpr Address<ScrewStartGiftPackPopup> kAddress{"UIPacks/UIStartGiftPack"};
};
class TMBeginnerGiftPopup : public StreakPackPopup<BeginnerGiftModel> {
 public:
  static constexpr Address<TMBeginnerGiftPopup> kAddress{"UIPacks/UIBeginnerGiftPack"};
};
class ScrewBeginnerGiftPopup : public StreakPackPopup<BeginnerGiftModel> {
 public:
  static constexpr Address<ScrewBeginnerGiftPopup> kAddress{"UIPacks/UIBeginnerGiftPack"};
};
GAME_VIEW(TMStartGiftPackPopup);
GAME_VIEW(ScrewStartGiftPackPopup);
GAME_VIEW(TMBeginnerGiftPopup);
GAME_VIEW(ScrewBeginnerGiftPopup);

bool Open(const ViewKind& triple, const ViewKind& screws, LobbyTurn turn) {
  return bool(
      UIViewSystem::Instance()->Open(InScrews() ? screws : triple, std::make_shared<UIViewParam>(std::move(turn))));
}

const bool day = RegisterDayReset("StartGiftPack", [] {
  for (auto* record : {&GetStorage<StorageGlobal>().startPack, &GetStorage<StorageScrew>().startPack}) {
    record->todayBuyTimes = 0;
    record->todayPopTimes = 0;
  }
});
const bool daily = JoinLobby({.name = "StartGift", .pages = kEveryPage, .sells = [](LobbyTurn turn) {
                                return StartGiftPackModel::Instance()->TryPopup(std::move(turn));
                              }});
const bool ladder = JoinLobby({.name = "BeginnerGift", .pages = kEveryPage, .sells = [](LobbyTurn turn) {
                                 return BeginnerGiftModel::Instance()->TryPopup(std::move(turn));
                               }});

}  // namespace

// The first popup of a day needs no streak, later ones do.
bool StartGiftPackModel::TryPopup(LobbyTurn turn) {
  auto row = Row();
  auto& record = Record();
  const bool streak = row && (record.winstreakCnt >= row->WinCnt || record.lossCnt >= row->LossCnt);
  const char* why = !row                                             ? "配置 is null"
                    : !row->Open                                     ? "配置Open为false"
                    : !IsActivate()                                  ? "未达到解锁等级"
                    : ServerTime::Get().NowMs() < record.nextPopTime ? "CD时间未到"
                    : record.todayPopTimes >= row->MaxPop            ? "每日弹出次数已满"
                    : record.todayBuyTimes >= row->MaxBuy            ? "每日已购买次数已满"
                    : record.todayPopTimes > 0 && !streak            ? "连赢连败都不满足条件"
                                                                     : nullptr;
  if (why) return DebugUtil::Log("[日常推送礼包]{0}", why), false;
  auto& ids = ShopIdsOf(*row);
  if (ids.empty()) return false;
  ShopId = CommonUtils::GetRandomData(ids);
  if (!Open(kViewKind<TMStartGiftPackPopup>, kViewKind<ScrewStartGiftPackPopup>, std::move(turn))) return false;
  ++record.todayPopTimes;
  record.nextPopTime = After(row->CDs, size_t(std::ranges::find(ids, ShopId) - ids.begin()));
  DebugUtil::Log("[日常推送礼包]礼包Id:{0},下次弹出时间:{1}", ShopId, *record.nextPopTime);
  return true;
}

// Opens only directly after a level. Each step of the series is shown a number of times before the next one. After the
// last one, the series is over for good.
bool BeginnerGiftModel::TryPopup(LobbyTurn turn) {
  auto game = Main::Game();
  auto before = game ? game->Fsm().PreviousState() : nullptr;
  if (!before || (before->Type() != FsmStateType::TripleMatch && before->Type() != FsmStateType::ScrewGame))
    return false;
  auto row = Row();
  auto& record = Record();
  const bool streak = row && (record.winstreakCnt >= row->WinCnt || record.lossCnt >= row->LossCnt);
  const char* why = !row                                             ? "配置不存在！！！"
                    : !row->Open                                     ? "配置Open为false"
                    : record.completed                               ? "已永久关闭"
                    : !IsActivate()                                  ? "解锁等级未达到"
                    : !streak                                        ? "连赢连败都未达到"
                    : ServerTime::Get().NowMs() < record.nextPopTime ? "cd时间未到"
                                                                     : nullptr;
  if (why) return DebugUtil::Log("[新手推送礼包]{0}", why), false;
  auto step = size_t(std::max(0, *record.curIndex));
  if (step < row->OpenTimes.size() && record.popTimes >= row->OpenTimes[step]) {
    record.curIndex = int32_t(++step);
    record.popTimes = 0;
  }
  auto& ids = ShopIdsOf(*row);
  if (step >= ids.size()) {
    record.completed = true;
    return DebugUtil::Log("[新手推送礼包]找不到下一级礼包，永久关闭"), false;
  }
  ShopId = ids[step];
  if (!Open(kViewKind<TMBeginnerGiftPopup>, kViewKind<ScrewBeginnerGiftPopup>, std::move(turn))) return false;
  ++record.popTimes;
  record.nextPopTime = After(row->CDs, step);
  DebugUtil::Log("[新手推送礼包]shopId:{0},下次弹出时间:{1}", ShopId, *record.nextPopTime);
  return true;
}
