// The windows about the season's badges: what they are for, and the one that the player has won.
#include "social/ranks/badge_views.h"

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "engine/data/text.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "items/player_info.h"
#include "social/player_look.h"
#include "social/ranks/rank_view.h"
#include "social/ranks/season.h"
#include "social/team/team_manager.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/popup.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

constexpr double kReadTime = 1.8;
constexpr size_t kBadges = 4;

void ShowBadge(Ref<Image> image, int32_t badge) {
  if (auto row = GameConfigManager::Instance()->GetItem(badge)) image->SetSprite(ItemSprite(*row));
}
// Shows the player with a badge that they can win, or have won, instead of the one that they wear.
void ShowOwnCard(Ref<Node> card, int32_t rank, int64_t score, int32_t badge) {
  auto& team = TheTeam();
  ShowPlayer(card, int64_t(*GetStorage<StorageCommon>().playerId), team.PlayerName(), team.PlayerLook());
  const auto look = CommonUtils::DeserializePlayerExtraInfo(team.PlayerLook());
  CommonUtils::UpdateAvatarShow(card->FindDeep("Head"), look.avatar, look.avatarFrame, badge);
  card->FindDeep("TeamName")->Get<Label>()->SetText(team.TeamName());
  card->FindDeep("TeamName")->SetActive(team.HasTeam());
  card->FindDeep("Rank")->Get<Label>()->SetText(std::to_string(rank));
  ShowMedal(card->FindDeep("Medal")->Get<Image>(), rank);
  card->FindDeep("Score")->Get<Label>()->SetText(std::to_string(score));
}

class LeaderBoardBadgeHelpView : public UIPopup {
 public:
  static constexpr Address<LeaderBoardBadgeHelpView> kAddress{"UIRankingList/UIBadgeHelp"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    const auto* season = LeaderBoardManager::Instance()->Badges();
    for (size_t i = 0; i < kBadges; ++i) {
      auto slot = badges_->Child(i);
      const bool known = season && i < season->BadgeId.size();
      slot->SetActive(known);
      if (!known) continue;
      ShowBadge(slot->Find<Image>("Icon"), season->BadgeId[i]);
      const int32_t from = season->Rank[i], to = season->Rank[i + 1] - 1;
      slot->Find<Label>("Text")->SetText(from == to ? std::to_string(from) : Format("{0}-{1}", from, to));
    }
    LeaderBoardManager::Instance()->Changed.Add({this, &LeaderBoardBadgeHelpView::ShowPlace});
    ShowPlace();
    Read().Detach();
  }

 private:
  void ShowPlace() {  // called again when the leaderboard arrives
    const auto* own = LeaderBoardManager::Instance()->Board(LeaderBoardManager::List::Global).Own();
    const auto* season = LeaderBoardManager::Instance()->Badges();
    place_->SetActive(bool(own));
    if (own) ShowOwnCard(card_, own->rank, own->score, season && !season->BadgeId.empty() ? season->BadgeId[0] : 0);
  }
  Task<> Read() {
    close_->SetInteractable(false);
    co_await Seconds(kReadTime);
    close_->SetInteractable(true);
  }
  Bound<Node> badges_{this, "Badges"};
  Bound<Node> place_{this, "Place"};
  Bound<Node> card_{this, "OwnCard"};
  Bound<Button> close_{this, "CloseButton", &LeaderBoardBadgeHelpView::DoViewClose};
};
GAME_VIEW(LeaderBoardBadgeHelpView);

class LeaderBoardBageRewardView : public UIPopup {
 public:
  static constexpr Address<LeaderBoardBageRewardView> kAddress{"UIRankingList/UIBadgeReward"};
  static ViewParam Sample() {
    auto param = std::make_shared<BadgeRewardParam>();
    param->badge = 1201;
    param->rank = 24;
    param->score = 132;
    return param;
  }
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    const auto& won = *std::static_pointer_cast<BadgeRewardParam>(param);
    ShowBadge(icon_, badge_ = won.badge);
    card_->SetActive(won.rank > 0);
    text_->node()->SetActive(won.rank > 0);
    if (won.rank <= 0) return;
    text_->SetText(FilledText("&key.UI_LeaderBoard_Ranking", won.rank));
    ShowOwnCard(card_, won.rank, won.score, badge_);
  }

 private:
  // Lets the badge fly to the player's portrait, which can wear it now.
  void OnClaim() {
    FlySystem::Instance().FlyItem(badge_, 1, icon_->node());
    DoViewClose();
  }
  int32_t badge_ = 0;
  Bound<Image> icon_{this, "WonBadge"};
  Bound<Label> text_{this, "RankText"};
  Bound<Node> card_{this, "OwnCard"};
  Bound<Button> claim_{this, "ClaimButton", &LeaderBoardBageRewardView::OnClaim};
};
GAME_VIEW(LeaderBoardBageRewardView);

}  // namespace
