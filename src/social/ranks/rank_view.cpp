#include "social/ranks/rank_view.h"

#include <algorithm>

#include "core/debug_util.h"
#include "engine/object/completion.h"
#include "engine/ui/graphic.h"
#include "ui/rewards/reward_views.h"
#include "ui/widgets/gold_name.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

constexpr float kRow = 130;
constexpr int32_t kMedals = 3;
constexpr int32_t kGold = 5;  // the grade of what all the others win: it isn't shown before it is won

class CommonRankCell : public TableViewCell {
 public:
  Callback<void(Ref<Node>, int32_t)> onBox;

  void SetData(const RankPlayerInfo& info, bool own, const RankLook& look) {
    rank_ = info.rank;
    own_->SetActive(own);
    const bool medal = rank_ > 0 && rank_ <= kMedals;
    medal_->node()->SetActive(medal);
    if (medal) medal_->SetSprite(Format("UIIconAllAtlas/place_{0}", kMedalHues[rank_ - 1]));
    place_->SetText(rank_ > 0 ? look.RankText(rank_) : "");
    name_->SetText(info.name);
    CommonUtils::TryToAddGoldNameEffect(name_, info.nameEffectEndTime, true, true);
    CommonUtils::UpdateAvatarShow(head_, info.avatar, info.avatarFrame, info.badge);
    icon_->SetSprite(look.icon);
    score_->SetText(std::to_string(info.score));
    const int32_t box = rank_ > 0 ? look.box(rank_) : 0;
    box_->node()->SetActive(box > 0 && box != kGold);
    if (box > 0) picture_->SetSprite(BoxPicture(box));
  }

 private:
  static constexpr const char* kMedalHues[] = {"gold", "steel", "brown"};
  void OnBox() { onBox(box_->node(), rank_); }
  int32_t rank_ = 0;
  Bound<Node> own_{this, "Own"};
  Bound<Image> medal_{this, "Medal"};
  Bound<Label> place_{this, "Rank"};
  Bound<Node> head_{this, "Head"};
  Bound<Label> name_{this, "Name"};
  Bound<Image> icon_{this, "Icon"};
  Bound<Label> score_{this, "Count"};
  Bound<Button> box_{this, "BoxButton", &CommonRankCell::OnBox};
  Bound<Image> picture_{this, "BoxButton/Icon"};
};

}  // namespace

std::string RankLook::RankText(int32_t rank) const {
  if (bands.empty() || rank <= lastPlace) return std::to_string(rank);
  const auto limit = std::ranges::find_if(bands, [&](int32_t band) { return band >= rank; });
  if (limit == bands.end()) return std::to_string(bands.back()) + "+";
  const int32_t before = limit == bands.begin() ? 0 : limit[-1];
  // A band of one place takes the next one.
  if (*limit - before >= 2) return Format("{0}-{1}", before, *limit);
  return limit + 1 == bands.end() ? std::to_string(bands.back()) + "+" : Format("{0}-{1}", *limit, limit[1]);
}

void CommonRankView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  contents_ = AddChildView<ItemBubbleView>(bubble_);
  table_->Init({.numberOfCells = {this, [this] { return int32_t(ranks_.rows.size()); }},
                .sizeOfIndex = {this, [](int32_t) { return kRow; }},
                .transformOfIndex = {this, &CommonRankView::MakeCell},
                .onInitCell = {this, &CommonRankView::Fill},
                .onCellMove = {this, [this](Ref<TableViewCell>, int32_t) { contents_->Hide(); }}});
  table_->SetFloatingTransformAndIndex({this, [this] { return MakeCell(ranks_.own); }},
                                       {this, [this] { return ranks_.own; }});
  auto* ranks = dynamic_cast<RankViewParams*>(param.get());
  ranks ? SetRanks(ranks->ranks) : DebugUtil::LogError("通用排行榜必须传数据");
}
void CommonRankView::SetLook(RankLook look) {
  look_ = std::move(look);
  table_->ReloadData();
}
void CommonRankView::SetRanks(RankList ranks) {
  ranks_ = std::move(ranks);
  table_->ReloadData();
}
Ref<Node> CommonRankView::ShowOwn() {
  if (ranks_.own < 0) return nullptr;
  table_->ReloadData(TableView::ReloadType::ScrollToCorrection, ranks_.own);
  auto cell = table_->GetCell(ranks_.own);
  return cell ? cell->node() : nullptr;
}
Task<> CommonRankView::Travel(RankList ranks) {
  const int32_t from = ranks_.own;
  if (ranks.rows.size() >= ranks_.rows.size()) {  // those that come into sight on the way stand as they do now
    ranks_ = ranks;
    Completion<bool> arrived;
    table_->MoveCellToTargetIndex(from, ranks.own, {this, [arrived] { arrived.Set(true); }});
    co_await arrived;
  }
  SetRanks(std::move(ranks));
}
Ref<TableViewCell> CommonRankView::MakeCell(int32_t index) {
  return table_->CellFrom<CommonRankCell>("Prefabs/UI/Common/RankRow", index);
}
void CommonRankView::Fill(Ref<TableViewCell> made, int32_t index) {
  auto& cell = static_cast<CommonRankCell&>(*made);
  cell.onBox = {this, &CommonRankView::OnBox};
  cell.SetData(ranks_.rows[size_t(index)], index == ranks_.own, look_);
}
void CommonRankView::OnBox(Ref<Node> box, int32_t rank) {
  auto items = look_.rewards(rank);
  if (items.empty()) return;
  contents_->Hide();
  contents_->ResetItems(std::move(items));
  contents_->SceneObject()->SetWorldPosition(box->ToWorld(Vec3{0, 50, 0}));
  contents_->CheckShow();
}

void ShowRankReward(std::vector<ItemData> items, BiUtil::ItemChangeReasonArgs reason, int32_t box, LobbyTurn turn) {
  if (box > 0)
    ShowGranted<UIGetGradeRewardView>(std::move(items), std::move(reason), std::move(turn), box);
  else
    ShowGranted(std::move(items), std::move(reason), std::move(turn));
}
