#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "items/rewards.h"
#include "liveops/exchange/growing/growing.h"
#include "liveops/exchange/growing/windows.h"
#include "liveops/framework/rank_popup.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/item_view.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {

// Lists the prizes of the ranking, without the last row, which is for taking part.
class RankRewardInfoView : public ExchangePopup {
 public:
  static constexpr char kRole[] = "RankRewardInfoView", kFile[] = "ChartsRewardPopup";
  void OnViewOpen(ViewParam param) override {
    ExchangePopup::OnViewOpen(std::move(param));
    const auto& rows = Exchange().Prizes();
    Ref<Node> pattern = rows_->Child(0);
    for (size_t i = 0; i + 1 < rows.size(); ++i) {
      const auto& places = rows[i].Ranking;
      if (places.empty()) continue;
      auto line = engine::Copy(pattern, rows_);
      const std::string text = places.size() > 1 ? Format("{0}-{1}", places[0], places[1]) : std::to_string(places[0]);
      line->Find<Label>("Place")->SetText(Replace(Texts::Get().Get("&key.UI_Christmas_rank_rewardlist"), "%s", text));
      ShowMedal(line->Find<Image>("Medal"), places.size() > 1 ? 0 : places[0]);
      AddChildView<ItemRow>(line->Find("Items"))->Show(ItemsOf(rows[i].RewardId, rows[i].RewardCnt));
    }
    pattern->SetActive(false);
  }

 private:
  Bound<Node> rows_{this, "Root/Rows/Viewport/Content"};
};

// The server's gift, and the ranking of those who have spent the most.
class GiftView : public ExchangePopup {
 public:
  static constexpr char kRole[] = "GiftView", kFile[] = "ChartsMain";
  void OnViewOpen(ViewParam param) override {
    ExchangePopup::OnViewOpen(param);
    total_ = Exchange().Total();
    ShowGift();
    if (!dynamic_cast<RankViewParams*>(param.get())) param = std::make_shared<RankViewParams>();
    AddChildView<CommonRankView>(ranks_, param)->SetLook(Exchange().Look());
  }

 private:
  // After the end, there is no gift, and the final ranking has its own window. So the gifts that are ready are granted
  // a moment earlier.
  bool StaysForClaims() override { return false; }
  bool IsLastMoment() override { return Event().LeftMs() <= kLastMoment; }
  bool PayLast() override {
    std::vector<ItemData> gifts;
    while (Exchange().HasGift()) CommonUtils::AddUp(gifts, Exchange().ClaimGift());
    if (gifts.empty()) return false;
    DoViewClose();
    Show(std::move(gifts));
    return true;
  }
  void ShowGift() {
    const auto gift = Exchange().Gift();
    const int32_t need = gift ? gift->NeedCollect : Exchange().LastGift().NeedCollect;
    ready_->SetActive(Exchange().HasGift());
    taken_->SetActive(!gift);
    if (!need) return;
    bar_->SetValue(std::min(1.f, float(total_) / float(need)));
    text_->SetText(Format("{0}/{1}", total_, need));
  }
  void OnGift() {
    auto items = Exchange().ClaimGift();
    if (items.empty() && !Exchange().IsOpen())
      return FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_Christmas_notice_end"));
    Show(std::move(items));
    ShowGift();
  }
  static void Show(std::vector<ItemData> items) {
    ShowGranted<UIGetGradeRewardView>(std::move(items), {.reason = BiUtil::ItemChangeReason::ChristmasAllServersReward},
                                      {}, 3);
  }
  void OnList() { UIViewSystem::Instance()->Open(CopyView<RankRewardInfoView>(Copy())); }

  int32_t total_ = 0;
  Bound<Node> ranks_{this, "Root/Ranks"};
  Bound<Button> box_{this, "Root/RewardBox", &GiftView::OnGift};
  Bound<Node> ready_{this, "Root/RewardBox/Ready"};
  Bound<Node> taken_{this, "Root/RewardBox/Check"};
  Bound<Slider> bar_{this, "Root/GiftBar"};
  Bound<Label> text_{this, "Root/GiftBar/Text"};
  Bound<Button> list_{this, "Root/ListButton", &GiftView::OnList};
};

class RankView : public ExchangeWindow<RankPopup> {
 public:
  static constexpr char kRole[] = "RankView", kFile[] = "Charts";

 private:
  RankLook Look() override { return Exchange().Look(); }
  std::vector<ItemData> Claim(int32_t rank) override { return Exchange().ClaimRank(rank); }
};

template <class V>
void OpenWithRanks(const ExchangeCopy& copy, LobbyTurn turn) {
  EventOf(copy)
      .ranks.Open(std::cref<ViewKind>(CopyView<V>(copy)), std::make_shared<RankViewParams>(std::move(turn)))
      .Detach();
}

[[maybe_unused]] const bool joined = RegisterCopyViews<RankRewardInfoView>(kExchanges) &&
                                     RegisterCopyViews<GiftView>(kExchanges) && RegisterCopyViews<RankView>(kExchanges);

}  // namespace

void OpenGift(const ExchangeCopy& copy) { OpenWithRanks<GiftView>(copy, {}); }
void OpenRanks(const ExchangeCopy& copy, LobbyTurn turn) { OpenWithRanks<RankView>(copy, std::move(turn)); }
