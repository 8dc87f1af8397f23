#pragma once
#include <functional>
#include "config/rank_row.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "engine/object/task.h"
#include "social/ranks/rank_source.h"
#include "ui/bubbles/bubbles.h"
#include "ui/lists/table_view.h"
#include "ui/rewards/boxes.h"

// What an event shows and wins in its ranks.
struct RankLook {
  std::string icon;  // of what is counted: "UIIconAllAtlas/bell"
  std::function<std::vector<ItemData>(int32_t rank)> rewards = [](int32_t) { return std::vector<ItemData>(); };
  std::function<int32_t(int32_t rank)> box = [](int32_t) { return 0; };  // its grade; 0: none
  // Where the player's place is told as a band, "101-500", or as "500+", as long as his row is further down: the limits
  // of the bands, rising, and the last place that is told by itself.
  std::vector<int32_t> bands = {};
  int32_t lastPlace = 5000;
  std::string RankText(int32_t rank) const;
};

// From a table of ranks, which has to stay: rows of a LiveEvent do.
template <class Row>
RankLook RankLookOf(const std::vector<Row>& rows, std::string icon, int32_t (*gradeOf)(int32_t) = &GradeOfRankBox) {
  RankLook look{std::move(icon)};
  look.box = [&rows, gradeOf](int32_t rank) {
    const auto row = RankRow(rows, rank);
    return row ? gradeOf(row->BoxType) : 0;
  };
  if constexpr (requires(Row row) { row.RewardId; })
    look.rewards = [&rows](int32_t rank) {
      const auto row = RankRow(rows, rank);
      return row ? ItemsOf(row->RewardId, row->RewardCnt) : std::vector<ItemData>();
    };
  return look;
}
// The same, with a place behind the last but one row told as "50+".
template <class Row>
RankLook BandedRankLookOf(const std::vector<Row>& rows, std::string icon) {
  RankLook look = RankLookOf(rows, std::move(icon));
  for (size_t i = 0; i + 1 < rows.size(); ++i)
    look.bands.insert(look.bands.end(), rows[i].Ranking.begin(), rows[i].Ranking.end());
  if (!look.bands.empty()) look.lastPlace = look.bands.back();
  return look;
}

// The list of an event's window, on the part Common/RankList: the first three stand on a podium, the others below it.
// The player's own row never leaves it.
//   list_ = AddChildView<CommonRankView>(place_, param);  // the window's own, a RankViewParams
//   list_->SetLook(Event().Look());
class CommonRankView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void SetLook(RankLook look);
  void SetRanks(RankList ranks);
  const RankList& Ranks() const { return ranks_; }
  engine::Ref<engine::Node> ShowOwn();    // the player's row, as near to the middle as it can be; none: he has none
  engine::Task<> Travel(RankList ranks);  // his row goes from the place where it is shown to its place in these

 private:
  void Show();
  engine::Ref<TableViewCell> MakeCell(int32_t index);
  void Fill(engine::Ref<TableViewCell> cell, int32_t index);
  void OnBox(engine::Ref<engine::Node> box, int32_t rank);
  RankList ranks_;
  RankLook look_;
  engine::Ref<ItemBubbleView> contents_;
  Bound<TableView> table_{this, "List"};
  Bound<engine::Node> podium_{this, "Podium"};
  Bound<engine::Node> bubble_{this, "Bubble"};
};

void ShowMedal(engine::Ref<engine::Image> medal, int32_t rank);  // of the first three places; others have none

// Shows what a rank has won, which was granted at the tap, out of the box of that grade.
void ShowRankReward(std::vector<ItemData> items, BiUtil::ItemChangeReasonArgs reason, int32_t box, LobbyTurn turn = {});
