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

// How a live event shows its ranks, and what they win.
struct RankLook {
  std::string icon;  // picture of what is counted: "UIIconAllAtlas/bell"
  std::function<std::vector<ItemData>(int32_t rank)> rewards = [](int32_t) { return std::vector<ItemData>(); };
  std::function<int32_t(int32_t rank)> box = [](int32_t) { return 0; };  // grade of the rank's box; 0: none
  // As long as the player's row is further down the list, its copy at the lower edge can show a band, such as "100-500"
  // or "500+", instead of the exact place. `bands` are the limits of the bands in rising order. Up to lastPlace, the
  // exact place is shown.
  std::vector<int32_t> bands = {};
  int32_t lastPlace = 5000;
  std::string RankText(int32_t rank) const;
};

// Makes a RankLook from a table of ranks. The rows must outlive it, as those of a LiveEvent do.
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
// The same, but places after those of the second-to-last row are shown as "50+".
template <class Row>
RankLook BandedRankLookOf(const std::vector<Row>& rows, std::string icon) {
  RankLook look = RankLookOf(rows, std::move(icon));
  for (size_t i = 0; i + 1 < rows.size(); ++i)
    look.bands.insert(look.bands.end(), rows[i].Ranking.begin(), rows[i].Ranking.end());
  if (!look.bands.empty()) look.lastPlace = look.bands.back();
  return look;
}

// The list of ranks in an event's window, based on the part Common/RankList. The first three are on a podium, the
// others below it. The player's own row always stays in view.
//   list_ = AddChildView<CommonRankView>(place_, param);  // the window's own, a RankViewParams
//   list_->SetLook(Event().Look());
class CommonRankView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void SetLook(RankLook look);
  void SetRanks(RankList ranks);
  const RankList& Ranks() const { return ranks_; }
  engine::Ref<engine::Node> ShowOwn();    // scrolls the player's row towards the middle; null: there is none
  engine::Task<> Travel(RankList ranks);  // moves the player's row from its present place to that in `ranks`

 private:
  void Show();
  engine::Task<> CountAlong(engine::Ref<TableViewCell> row);
  engine::Task<> ChangePlaces(int32_t from);
  engine::Ref<TableViewCell> MakeCell(int32_t index);
  void Fill(engine::Ref<TableViewCell> cell, int32_t index);
  void OnBox(engine::Ref<engine::Node> box, int32_t rank);
  RankList ranks_;
  RankLook look_;
  bool travels_ = false;  // the player's row is on its way, and the place that it goes to is still empty
  engine::Ref<ItemBubbleView> contents_;
  Bound<TableView> table_{this, "List"};
  Bound<engine::Node> podium_{this, "Podium"};
  Bound<engine::Node> bubble_{this, "Bubble"};
};

void ShowMedal(engine::Ref<engine::Image> medal, int32_t rank);  // for the first three places; others have none

// Shows the reward of a rank, which must already be granted. `box` is the grade of the box that it comes out of; 0:
// none.
void ShowRankReward(std::vector<ItemData> items, BiUtil::ItemChangeReasonArgs reason, int32_t box, LobbyTurn turn = {});
