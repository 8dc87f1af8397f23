#include "social/ranks/rank_view.h"

#include <algorithm>

#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/completion.h"
#include "engine/object/log.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "ui/rewards/reward_views.h"
#include "ui/widgets/gold_name.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

constexpr float kRow = 130;
constexpr float kChange = 0.6f;  // seconds that heads take to another place on the podium
constexpr int32_t kMedals = 3;   // these places are on the podium, not in the list
constexpr const char* kPlaces[kMedals] = {"First", "Second", "Third"};
constexpr int32_t kGold = 5;  // grade of the box for all lower ranks; their rows don't show it

class CommonRankCell : public TableViewCell {
 public:
  Callback<void(Ref<Node>, int32_t)> onBox;

  // `banded` is only true for the copy of the player's own row at the lower edge.
  void SetData(const RankPlayerInfo& info, bool own, const RankLook& look, bool banded = false) {
    SetRank(info.rank, look, banded);
    own_->SetActive(own);
    for (Node* part : {head_.get(), icon_->node(), score_->node()}) part->SetActive(true);
    name_->SetText(info.name);
    CommonUtils::TryToAddGoldNameEffect(name_, info.nameEffectEndTime, true, true);
    CommonUtils::UpdateAvatarShow(head_, info.avatar, info.avatarFrame, info.badge);
    icon_->SetSprite(look.icon);
    score_->SetText(std::to_string(info.score));
  }
  void SetRank(int32_t rank, const RankLook& look, bool banded = false) {
    rank_ = rank;
    ShowMedal(medal_, rank);
    place_->SetText(rank <= 0 ? "" : banded ? look.RankText(rank) : std::to_string(rank));
    const int32_t box = rank > 0 ? look.box(rank) : 0;
    box_->node()->SetActive(box > 0 && box != kGold);
    if (box > 0) picture_->SetSprite(BoxPicture(box));
  }
  // Shows a place that nobody has yet, only with its prize.
  void SetFree(int32_t rank, const RankLook& look) {
    SetData({{}, rank}, false, look);
    for (Node* part : {head_.get(), icon_->node(), score_->node()}) part->SetActive(false);
  }

 private:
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
  // A band of a single place is joined with the next one.
  if (*limit - before >= 2) return Format("{0}-{1}", before, *limit);
  return limit + 1 == bands.end() ? std::to_string(bands.back()) + "+" : Format("{0}-{1}", *limit, limit[1]);
}

void CommonRankView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  contents_ = AddChildView<ItemBubbleView>(bubble_);
  table_->Init({.numberOfCells = {this, [this] { return std::max(int32_t(ranks_.rows.size()) - kMedals, 0); }},
                .sizeOfIndex = {this, [](int32_t) { return kRow; }},
                .transformOfIndex = {this, &CommonRankView::MakeCell},
                .onInitCell = {this, &CommonRankView::Fill},
                // Scrolling hides the bubble, even that of the player's own row, which stays in view.
                .onCellMove = {this, [this](Ref<TableViewCell>, int32_t) { contents_->Hide(); }}});
  table_->SetFloatingTransformAndIndex({this, [this] { return MakeCell(ranks_.own - kMedals); }},
                                       {this, [this] { return ranks_.own - kMedals; }});
  auto* ranks = dynamic_cast<RankViewParams*>(param.get());
  ranks ? SetRanks(ranks->ranks) : LogFault("a ranking was opened without RankViewParams");
}
void CommonRankView::SetLook(RankLook look) {
  look_ = std::move(look);
  Show();
}
void CommonRankView::SetRanks(RankList ranks) {
  ranks_ = std::move(ranks);
  Show();
}
void CommonRankView::Show() {
  for (int32_t i = 0; i < kMedals; ++i) {
    auto place = podium_->FindDeep(kPlaces[i])->GetOrAdd<CommonRankCell>();
    if (size_t(i) < ranks_.rows.size())
      Fill(place, i - kMedals);
    else
      place->SetFree(i + 1, look_);
  }
  table_->ReloadData();
}
Ref<Node> CommonRankView::ShowOwn() {
  if (ranks_.own < 0) return nullptr;
  if (ranks_.own < kMedals) return podium_->FindDeep(kPlaces[ranks_.own]);
  table_->ReloadData(TableView::ReloadType::ScrollToCorrection, ranks_.own - kMedals);
  auto cell = table_->GetCell(ranks_.own - kMedals);
  return cell ? cell->node() : nullptr;
}
Task<> CommonRankView::Travel(RankList ranks) {
  const int32_t before = ranks_.own, from = before - kMedals;
  if (from >= 0 &&
      ranks.rows.size() >= ranks_.rows.size()) {  // rows that come into view on the way show their new ranks
    ranks_ = ranks;
    travels_ = true;
    Completion<bool> arrived;
    const auto counting = CountAlong(table_->GetCell(from)).Detach();
    table_->MoveCellToTargetIndex(from, std::max(ranks.own - kMedals, 0), {this, [arrived] { arrived.Set(true); }});
    co_await arrived;
    counting.Stop();  // the list may already use the cell for another row
    travels_ = false;
  }
  SetRanks(std::move(ranks));
  co_await ChangePlaces(before);
}
// Shows on the travelling row the rank and the prize of the place that it is passing.
Task<> CommonRankView::CountAlong(Ref<TableViewCell> row) {
  for (int32_t shown = 0; row; co_await NextFrame()) {
    const auto at = size_t(std::max(-row->RectTrans().AnchoredPosition().y / kRow, 0.f)) + kMedals;
    if (at >= ranks_.rows.size() || ranks_.rows[at].rank == shown) continue;
    shown = ranks_.rows[at].rank;
    static_cast<CommonRankCell&>(*row).SetRank(shown, look_);
  }
}
// Lets copies of the heads on the podium move there from their former places. Those between the player's old and new
// place have moved by one.
Task<> CommonRankView::ChangePlaces(int32_t from) {
  const int32_t to = ranks_.own, step = from > to ? -1 : 1;
  const int32_t taken = std::min(int32_t(ranks_.rows.size()), kMedals);
  if (from == to || std::min(from, to) < 0 || std::max(from, to) >= taken) co_return;
  auto headAt = [this](int32_t place) { return podium_->FindDeep(kPlaces[place])->Find("Head"); };
  Tween moves;
  for (int32_t i = from; i != to + step; i += step) {  // the player's head comes last, above the others
    auto head = headAt(i), copy = Copy(head, head->Parent()->Parent());
    copy->SetWorldPosition(headAt(i == to ? from : i + step)->WorldPosition());
    head->SetActive(false);
    auto land = [head, copy] { head->SetActive(true), Destroy(copy); };
    moves = MoveWorldTo(copy, head->WorldPosition(), kChange).SetEase(Ease::InOutSine).OnComplete({this, land});
  }
  co_await moves;
}
Ref<TableViewCell> CommonRankView::MakeCell(int32_t index) {
  return table_->CellFrom<CommonRankCell>("Prefabs/UI/Common/RankRow", index);
}
void CommonRankView::Fill(Ref<TableViewCell> made, int32_t index) {
  auto& cell = static_cast<CommonRankCell&>(*made);
  const int32_t at = index + kMedals;
  cell.onBox = {this, &CommonRankView::OnBox};
  cell.node()->GetOrAdd<CanvasGroup>()->SetAlpha(travels_ && at == ranks_.own ? 0 : 1);
  cell.SetData(ranks_.rows[size_t(at)], at == ranks_.own, look_, table_->IsCopyAtEnd(made));
}
void CommonRankView::OnBox(Ref<Node> box, int32_t rank) {
  auto items = look_.rewards(rank);
  if (items.empty()) return;
  contents_->ResetItems(std::move(items));
  contents_->ShowAbove(box, 50);
}

void ShowMedal(Ref<Image> medal, int32_t rank) {
  constexpr const char* kHues[kMedals] = {"gold", "steel", "brown"};
  const bool has = rank > 0 && rank <= kMedals;
  medal->node()->SetActive(has);
  if (has) medal->SetSprite(Format("UIIconAllAtlas/place_{0}", kHues[rank - 1]));
}
void ShowRankReward(std::vector<ItemData> items, BiUtil::ItemChangeReasonArgs reason, int32_t box, LobbyTurn turn) {
  if (box > 0)
    ShowGranted<UIGetGradeRewardView>(std::move(items), std::move(reason), std::move(turn), box);
  else
    ShowGranted(std::move(items), std::move(reason), std::move(turn));
}
