#include "minigames/common/ends.h"

#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/scene/cell_container.h"
#include "engine/object/loop.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "items/avatar_model.h"
#include "items/unseen.h"
#include "lobby/guide/guide_sub_system.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/hub/screens.h"
#include "progress/home_param.h"
#include "progress/pending_reward.h"
#include "ui/rewards/item_view.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct MiniGameEndParam : UIViewParam {
  explicit MiniGameEndParam(const MiniGame& game) : game(game) {}
  const MiniGame& game;
  std::vector<ItemData> won;
  Callback<void()> replay;
  WaysOn ways;
};
// Sample data, so that the windows can be opened without a level.
ViewParam SampleEnd() {
  static constexpr MiniGame game{.type = ELittleGameType::Pipe};
  auto param = std::make_shared<MiniGameEndParam>(game);
  param->won = {{1, 20}, {4, 5}};
  return param;
}

// Base class of both windows. They open while the player may still be tapping in the level.
class EndView : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    param_ = std::static_pointer_cast<MiniGameEndParam>(param);
  }

 protected:
  Ref<MiniGameModel> Model() const { return LittleGameManager::Instance()->GetModelByType(param_->game.type); }
  // Returns true for taps that still belong to the level: those within `quiet` seconds of the opening or of the
  // previous tap. After kLongest seconds, every tap is meant for the window.
  bool IsTappingOn(double quiet = 0.5) {
    constexpr double kLongest = 1.5;
    const double now = Time().realNow, since = std::exchange(quietSince_, now);
    return now - opened_ < kLongest && now - since < quiet;
  }
  std::shared_ptr<MiniGameEndParam> param_;
  bool left_ = false;

 private:
  double opened_ = Time().realNow, quietSince_ = opened_;
};

class MiniGameSuccessView : public EndView {
 public:
  static constexpr Address<MiniGameSuccessView> kAddress{"UILittleGame/UILittleGameSuccess"};
  static ViewParam Sample() { return SampleEnd(); }

  void OnViewOpen(ViewParam param) override {
    EndView::OnViewOpen(param);
    auto& guides = *GuideSubSystem::Instance();
    const bool teaches = param_->game.next != GuideTargetType::None;
    if (auto model = Model(); model && model->IsFirstSelectGame() && teaches) {
      guides.RegisterTarget(param_->game.next, continue_->node());
      if (model->GetCurPlayLevel() == 1) guides.Trigger(param_->game.won);
    }
    heads_ = {head_.get()};
    rewards_ = {reward_.get()};
    rewards_.UpdateWith(param_->won, [](const ItemData& item, Node& cell) { ShowItem(&cell, item); });
    feat_->SetActive(false);
    param_->won.empty() ? ShowHeads() : ShowFeat();
  }

 private:
  Callback<void()> EmptyCloseAction() override {
    return param_->game.closesOnOutsideTap ? Callback<void()>{this, &MiniGameSuccessView::OnClickBeside} : nullptr;
  }

  void ShowFeat() {
    auto model = Model();
    auto* level = model ? model->Find(model->GetCurPlayLevel()) : nullptr;
    const auto feat = level ? model->GetFeat(*level) : MiniGameModel::Feat{};
    if (feat.icon.empty()) return;
    desc_->node()->SetActive(false);
    feat_->SetActive(true);
    feat_->Find("NameText")->SetActive(!feat.name.empty());
    feat_->Find<Label>("NameText")->SetText(feat.name);
    feat_->Find<Image>("Task/Icon")->SetSprite(feat.icon);
    feat_->Find<Label>("Task/NumberText")->SetText(std::to_string(feat.count));
  }
  // If no items were won, shows the avatar that this win has brought or, without one, how to get more avatars.
  void ShowHeads() {
    auto& hub = *LittleGameManager::Instance();
    auto& all = hub.GetAvatarInfos();
    if (!AvatarModel::Instance()->IsActivity()) {
      const int32_t opens = GameConfigManager::Instance()->GlobalConfig().AvatarUnlock;
      desc_->SetText(FilledText("UI_ASMR_16", opens));
      return Show(all);
    }
    if (auto won = std::ranges::find(all, hub.GetRewardedId(), &AvatarInfo::id);
        hub.GetRewardedId() > 0 && won != all.end()) {
      desc_->SetKey("&key.UI_ASMR_8");
      Unseen{AvatarModel::kUnseen}.Take({{won->id, 1}});  // otherwise home would announce it again
      return Show({*won});
    }
    const auto with = [&](AvatarInfo::Status status) {
      std::vector<AvatarInfo> some;
      std::ranges::copy_if(all, std::back_inserter(some), [&](auto& head) { return head.status == status; });
      return some;
    };
    if (auto waiting = with(AvatarInfo::Unlocked); !waiting.empty()) {
      desc_->SetKey(hub.MayRewardAvatar() ? "&key.UI_ASMR_9" : "&key.UI_ASMR_10");
      Show(waiting);
    } else if (auto locked = with(AvatarInfo::Locked); !locked.empty()) {
      desc_->SetKey("&key.UI_ASMR_11");
      Show(locked);
    } else {
      desc_->SetKey("&key.UI_ASMR_12");
      Show(all);
    }
  }
  void Show(const std::vector<AvatarInfo>& heads) {
    heads_.UpdateWith(heads, [](const AvatarInfo& head, Node& tile) { ShowHead(tile, head); });
  }

  void OnClickOk() {
    if (!IsTappingOn()) GoBack();
  }
  // Taps beside the window are more likely meant for the level, so slower ones are ignored, too.
  void OnClickBeside() {
    if (!IsTappingOn(1)) GoBack();
  }
  void OnClickContinue() {
    if (IsTappingOn()) return;
    if (param_->game.next != GuideTargetType::None) GuideSubSystem::Instance()->FinishCurrent(param_->game.next);
    if (param_->ways.back) return param_->ways.on ? Take(param_->ways.on) : GoBack();
    auto model = Model();
    const int32_t next = model->game.goesOn ? model->GetNextPlayLevelId(model->GetCurPlayLevel()) : 0;
    const auto status = next ? model->GetLevelStatus(next) : LevelStatus::Lock;
    if (status == LevelStatus::Lock || (status == LevelStatus::Passed && !model->CanEnterFree(next))) return GoBack();
    if (std::exchange(left_, true)) return;
    PendingReward::Pay();
    DoViewClose();
    model->EnterLevel(next, LevelEntry::Continue, true);
  }
  void GoBack() {
    if (param_->ways.back) return Take(param_->ways.back);
    if (std::exchange(left_, true)) return;
    auto home = LittleGameManager::Instance()->WayHome(param_->game);
    home->lastFLGData = param_->won;
    GoHome(home);
    DoViewClose();
  }
  void Take(Callback<void()> way) {
    if (std::exchange(left_, true)) return;
    DoViewClose();
    way();
  }

  CellContainerWrapper<> heads_, rewards_;
  Bound<Node> head_{this, "PortraitItem"};
  Bound<Node> reward_{this, "RewardItem"};
  Bound<Label> desc_{this, "DescText"};
  Bound<Node> feat_{this, "Feat"};
  Bound<Button> continue_{this, "ContinueButton", &MiniGameSuccessView::OnClickContinue};
  Bound<Button> close_{this, "CloseButton", &MiniGameSuccessView::OnClickOk};
};

class MiniGameFailedView : public EndView {
 public:
  static constexpr Address<MiniGameFailedView> kAddress{"UILittleGame/UILittleGameFailed"};
  static ViewParam Sample() { return SampleEnd(); }

 private:
  void OnExit() {
    if (IsTappingOn() || std::exchange(left_, true)) return;
    DoViewClose();
    GoHome(LittleGameManager::Instance()->WayHome(param_->game));
    Model()->SendResultBi("quit");
  }
  void OnRetry() { Retry().Detach(); }
  Task<> Retry() {
    if (IsTappingOn() || left_ || watching_) co_return;
    watching_ = true;
    const bool earned = co_await Model()->WatchVideo();
    watching_ = false;
    if (!earned || std::exchange(left_, true)) co_return;
    Model()->ShowRv();
    DoViewClose();
    param_->replay();
  }
  bool watching_ = false;
  Bound<Button> close_{this, "CloseButton", &MiniGameFailedView::OnExit};
  Bound<Button> exit_{this, "ExitButton", &MiniGameFailedView::OnExit};
  Bound<Button> retry_{this, "RetryButton", &MiniGameFailedView::OnRetry};
};

GAME_VIEW(MiniGameSuccessView);
GAME_VIEW(MiniGameFailedView);

}  // namespace

void ShowSuccess(const MiniGame& game, std::vector<ItemData> won, WaysOn ways) {
  auto param = std::make_shared<MiniGameEndParam>(game);
  param->ways = std::move(ways);
  param->won = std::move(won);
  UIViewSystem::Instance()->Open<MiniGameSuccessView>(param);
}
void ShowFailed(const MiniGame& game, Callback<void()> replay) {
  auto param = std::make_shared<MiniGameEndParam>(game);
  param->replay = std::move(replay);
  UIViewSystem::Instance()->Open<MiniGameFailedView>(param);
}
