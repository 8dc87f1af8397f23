#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/join_lobby.h"
#include "engine/data/text.h"
#include "engine/ui/graphic.h"
#include "liveops/collect/chests/chests.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/framework/event_strip.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/bar_mark.h"

using namespace engine;

namespace {

// Shows how full the present chest is.
class ChestPopup : public EventPopup {
 public:
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    auto& chests = Chests();
    const int32_t gathered = chests.Gathered(), needed = chests.Needed(), stage = chests.Stage();
    tips_->SetText(FilledText(Tips(), std::max(0, needed - gathered)));
    if (box_) {
      plan_->SetText(ProgressText(gathered, needed));
      box_->SetSprite(EventStrip::BoxPicture(stage));
      bar_->SetValue(chests.Part());
    } else {
      // The boxes stand along the bar. The stretch between two of them shows how full the next one is.
      constexpr float kHalfBox = 0.14f;
      auto place = [&](int32_t box) { return *boxes_->Child(size_t(std::clamp(box, 1, 3)) - 1)->Get<Mark>()->place; };
      const float from = stage > 1 ? place(stage - 1) + kHalfBox : 0;
      bar_->SetValue(from + chests.Part() * (place(stage) - from));
      for (int32_t i = 0; i < int32_t(boxes_->ChildCount()); ++i) {
        boxes_->Child(size_t(i))->SetActive(i < chests.Stages());
        boxes_->Child(size_t(i))->Get<Image>()->SetSprite(EventStrip::BoxPicture(i + 1, stage > i + 1));
      }
    }
  }

 protected:
  virtual ChestEvent& Chests() = 0;
  virtual const char* Tips() const = 0;
  LiveEvent& Event() override { return Chests(); }
  bool StaysForClaims() override { return Chests().CanClaim(); }

 private:
  Bound<Button> continue_{this, "Root/ContinueButton", &ChestPopup::OnClose};
  Bound<Label> tips_{this, "Root/TipsText"};
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Label> plan_{this, "Root/Bar/Text", kOptional};
  Bound<Image> box_{this, "Root/Box", kOptional};
  Bound<Node> boxes_{this, "Root/Bar/Boxes", kOptional};
};
class CollectCoinView : public ChestPopup {
 public:
  static constexpr Address<CollectCoinView> kAddress{"Activities/Chests/CollectCoinView"};
  ChestEvent& Chests() override { return *CollectCoinController::Instance(); }
  const char* Tips() const override { return "&key.UI_common_collect_coin_desc"; }
};
class CollectDiamondView : public ChestPopup {
 public:
  static constexpr Address<CollectDiamondView> kAddress{"Activities/Chests/CollectDiamondView"};
  ChestEvent& Chests() override { return *CollectDiamondController::Instance(); }
  const char* Tips() const override { return "&key.UI_common_collect_diamond_desc"; }
};

const ViewKind& RewardOf(const ChestEvent& chests) {
  return &chests == CollectCoinController::Instance().get() ? kViewKind<UIGetCoinCollectionRewardView>
                                                            : kViewKind<UIGetDiamonsCollectionRewardView>;
}
std::shared_ptr<UIGetCoinCollectionRewardParam> Claimed(ChestEvent& chests) {
  auto param = std::make_shared<UIGetCoinCollectionRewardParam>();
  param->level = chests.Stage();
  param->itemDatas = chests.Claim();
  return param;
}

// The lobby's button. It shows how full the chest is; a tap opens a full one.
class ChestEntry : public EventEntry {
 protected:
  virtual ChestEvent& Chests() = 0;
  virtual void ShowPopup() = 0;
  LiveEvent& Event() override { return Chests(); }
  bool Shown() override { return Chests().IsOpen() || Chests().IsPreview(); }
  LobbyFace Face() override {
    return WithTime(
        {.claim = Chests().CanClaim(), .part = Chests().Part(), .next = EventStrip::BoxPicture(Chests().Stage())});
  }
  int32_t TakeGained() override { return Chests().TakeGained(); }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventCollectionChestClick, Chests().Word());
    if (!Chests().CanClaim()) return ShowPopup();
    auto param = Claimed(Chests());
    param->fly = false;
    param->closeAction = {this, [this] {
                            if (Shown()) ShowPopup();
                          }};
    UIViewSystem::Instance()->Open(RewardOf(Chests()), param);
  }
};
class CollectCoinGateView : public ChestEntry {
  ChestEvent& Chests() override { return *CollectCoinController::Instance(); }
  void ShowPopup() override { UIViewSystem::Instance()->Open<CollectCoinView>(); }
  std::string Icon() const override { return "coin-bag"; }
};
class CollectDiamondGateView : public ChestEntry {
  ChestEvent& Chests() override { return *CollectDiamondController::Instance(); }
  void ShowPopup() override { UIViewSystem::Instance()->Open<CollectDiamondView>(); }
  std::string Icon() const override { return "gem"; }
};

class ChestStrip : public EventStrip {
 public:
  void OnViewOpen(ViewParam param) override {
    EventStrip::OnViewOpen(std::move(param));
    Show(Chests().ItemId(), Chests().Stage(), Chests().Part(), Chests().Gathered(), Chests().Needed());
    ShowLeft(Chests().LeftMs());
  }

 protected:
  virtual ChestEvent& Chests() = 0;
};
class CollectCoinStrip : public ChestStrip {
 public:
  static constexpr Address<CollectCoinStrip> kAddress{"Activities/Chests/ChestStrip"};
  ChestEvent& Chests() override { return *CollectCoinController::Instance(); }
};
class CollectDiamondStrip : public ChestStrip {
 public:
  static constexpr Address<CollectDiamondStrip> kAddress{"Activities/Chests/ChestStrip"};
  ChestEvent& Chests() override { return *CollectDiamondController::Instance(); }
};

GAME_VIEW(CollectCoinView);
GAME_VIEW(CollectDiamondView);
GAME_VIEW(CollectCoinStrip);
GAME_VIEW(CollectDiamondStrip);

// Opens a full chest without a tap, so that the player needn't find its button.
template <class Controller>
bool OpenFull(LobbyTurn turn) {
  auto& chests = *Controller::Instance();
  if (!chests.IsOpen() || !chests.CanClaim()) return false;
  auto param = Claimed(chests);
  param->turn = std::move(turn);
  return bool(UIViewSystem::Instance()->Open(RewardOf(chests), param));
}
template <class Controller, class Popup>
bool Invite(LobbyTurn turn) {
  return OpenWhenDue<Popup>(*Controller::Instance(), std::move(turn));
}
const bool joined =
    RegisterLobbyEntry({"ButtonCoinCollection", &kViewKind<CollectCoinGateView>}) &&
    RegisterLobbyEntry({"ButtonDiamondsCollection", &kViewKind<CollectDiamondGateView>}) &&
    JoinLobby({.name = "CollectCoin",
               .prize = &OpenFull<CollectCoinController>,
               .invites = &Invite<CollectCoinController, CollectCoinView>}) &&
    JoinLobby({.name = "CollectDiamond",
               .prize = &OpenFull<CollectDiamondController>,
               .invites = &Invite<CollectDiamondController, CollectDiamondView>}) &&
    RegisterLevelPanel({"CollectCoin", LevelMoment::Strip, [] { return CollectCoinController::Instance()->IsOpen(); },
                        kViewKind<CollectCoinStrip>}) &&
    RegisterLevelPanel({"CollectDiamond", LevelMoment::Strip,
                        [] { return CollectDiamondController::Instance()->IsOpen(); }, kViewKind<CollectDiamondStrip>});

}  // namespace
