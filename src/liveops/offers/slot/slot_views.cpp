#include <algorithm>
#include <cmath>

#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/next_level_service.h"
#include "core/services/texts_service.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/price.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/offers/slot/slot.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/help_popup.h"
#include "ui/notices/notice.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/early_tap_filter.h"

using namespace engine;

namespace {

auto& Slot() { return *SlotGiftPackController::Instance(); }
using Roll = SlotGiftPackController::Roll;
using Luck = SlotGiftPackController::Luck;
constexpr size_t kReels = SlotGiftPackController::kReels;

class SlotGiftPackHelpPopup : public HelpPopup {
 public:
  static constexpr Address<SlotGiftPackHelpPopup> kAddress{"Activities/SlotMachine/UISlotMachineHelp"};
};

// An endless strip of cells behind a window. The cells are placed around the one in the middle.
class Reel {
 public:
  void Make(Ref<Node> strip, size_t count, const std::function<void(Ref<Node>, size_t)>& fill) {
    for (auto& cell : cells_) Destroy(cell);
    cells_.clear();
    if (!pattern_) pattern_ = strip->Child(0);
    pattern_->SetActive(false);
    // Repeat the symbols often enough to hide the ends of the strip.
    const size_t rounds = count < 4 ? 4 / std::max<size_t>(1, count) + 1 : 1;
    for (size_t i = 0; i < count * rounds; ++i) {
      cells_.push_back(Copy(pattern_, strip));
      cells_.back()->SetActive(true);
      fill(cells_.back(), i % count);
    }
  }
  void Place(float middle) {
    const auto length = float(cells_.size());
    for (size_t i = 0; i < cells_.size(); ++i) {
      float at = std::remainder(float(i) - middle, length);
      cells_[i]->SetPosition({0, at * kCell, 0});
    }
    at_ = middle;
  }
  float At() const { return at_; }
  // Returns how far to turn until `place` is in the middle, including whole rounds.
  float WayTo(size_t place, int rounds) const {
    const auto length = float(std::max<size_t>(1, cells_.size()));
    return float(rounds) * length + std::fmod(std::fmod(float(place) - at_, length) + length, length);
  }

 private:
  static constexpr float kCell = 200;
  Ref<Node> pattern_;
  std::vector<Ref<Node>> cells_;
  float at_ = 0;
};

class SlotGiftPackMainPopup : public EventPopup {
 public:
  static constexpr Address<SlotGiftPackMainPopup> kAddress{"Activities/SlotMachine/UISlotMachineMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    auto& symbols = Slot().Symbols();
    for (size_t i = 0; i < kReels; ++i)
      reels_[i].Make(StripOf(i), symbols.size(), [&](Ref<Node> cell, size_t symbol) {
        ShowItem(cell, {symbols[symbol].RewardId, symbols[symbol].RewardCnt});
      });
    auto pack = std::make_shared<PackParam>();
    pack->pack = Slot().PackNow();
    pack->showsGoods = false;
    pack->bought = {this, &SlotGiftPackMainPopup::OnBought};
    pack->arrived = {this, &SlotGiftPackMainPopup::Refresh};
    pack_ = AddChildView<PackView>(packRoot_, pack);
    for (size_t i = 0; i < kReels; ++i)
      items_.push_back(AddChildView<SlotGiftStackUIItemView>(goods_->Find(Format("UICommonItem{0}", i + 1))));
    tips_->SetText(FilledText("&key.UI_slotspack_usecoins", Slot().TokenCost()));
    Show();
    const auto shown = Slot().Reels();
    for (size_t i = 0; i < shown.size(); ++i) reels_[i].Place(float(shown[i] - 1));
    if (!shown.empty()) reels_[kReels].Place(float(PlaceOf(Slot().Multiple())));
    if (shown.empty())
      for (size_t i = 0; i < std::size(reels_); ++i) reels_[i].Place(float(2 * i));
    EventDispatcher::Instance().AddEventListener(EventName::SlotGiftPackFakeRoll, this,
                                                 &SlotGiftPackMainPopup::OnFakeRoll);
    auto& guides = *GuideSubSystem::Instance();
    guides.RegisterTarget(GuideTargetType::SlotGiftPackRollBtn, roll_->node());
    // With too few coins, the lesson would point at a hidden button.
    if (Slot().CanRoll()) guides.Trigger(GuideTrigger::SlotGiftPackRoll);
  }

 private:
  LiveEvent& Event() override { return Slot(); }
  Ref<Node> StripOf(size_t reel) const {
    return SceneObject()->Find(Format("Root/Reels/Reel{0}/View/Strip", reel + 1));
  }
  size_t PlaceOf(int32_t multiple) const {
    auto& multiples = Slot().Row().Multiple;
    return size_t(std::ranges::find(multiples, multiple) - multiples.begin()) % std::max<size_t>(1, multiples.size());
  }
  // Updates the reel of multiples, which change together with the price.
  void ShowMultiples() {
    if (Slot().Row().Multiple == multiples_) return;
    multiples_ = Slot().Row().Multiple;
    reels_[kReels].Make(StripOf(kReels), multiples_.size(), [&](Ref<Node> cell, size_t place) {
      const int32_t multiple = multiples_[place];
      cell->Find<Label>("Text")->SetText(Format("x{0}", multiple));
      const bool best = multiple == std::ranges::max(multiples_);
      cell->Get<Image>()->SetSprite(multiple == 1 ? "Common01Atlas/cell_blue"
                                    : best        ? "Common01Atlas/cell_gold"
                                                  : "Common01Atlas/cell_purple");
    });
    reels_[kReels].Place(float(PlaceOf(Slot().Multiple())));
  }
  void Refresh() override {
    if (busy_) return;
    Show();
    // During the lesson, its turn comes before the free one.
    if (Slot().HasFreeRoll() && GuideSubSystem::Instance()->GetCurGuideId() != "GUIDE_2701") Play(Roll::Free);
  }
  void Show() {
    auto& row = Slot().Row();
    ShowMultiples();
    tokens_->SetText(std::to_string(Slot().Tokens()));
    const bool can = Slot().CanRoll();
    roll_->node()->SetActive(can);
    rollOff_->node()->SetActive(!can);
    pack_->Offer(Slot().PackNow());
    ShowPack();
    ShowGoods(!Slot().Reels().empty());
    oldPrice_->node()->SetActive(row.IsSpecialSpin && !Slot().Reels().empty());
    ShowPrice(oldPrice_, Slot().Normal().ShopId);
    discount_->SetActive(Slot().IsCheaperNext());
  }
  void ShowGoods(bool known) {
    goods_->SetActive(known);
    unknown_->SetActive(!known);
    buy_->node()->SetActive(known);
  }
  // Shows items of the same kind together in one cell.
  void ShowPack() {
    const auto items = Slot().Rewards();
    const auto groups = Slot().GroupsOf(items);
    std::vector<int32_t> shown;
    for (size_t i = 0; i < items.size(); ++i) {
      const auto place = size_t(std::ranges::find(shown, groups[i]) - shown.begin());
      if (place < shown.size()) {
        items_[place]->AddItem({items[i]});
      } else {
        items_[place]->Refresh({items[i]});
        shown.push_back(groups[i]);
      }
    }
    for (size_t i = 0; i < kReels; ++i) items_[i]->SceneObject()->SetActive(i < shown.size());
  }

  void Play(Roll roll) {
    if (!busy_ && Slot().Play(roll)) Turn().Detach();
  }
  void OnFakeRoll() {
    if (busy_) return;
    Slot().DrawMultiple();
    Turn().Detach();
  }
  Tween Turn(Reel& reel, float way, float seconds) {
    const float from = reel.At();
    return Count(0, 1, seconds, {this, [&reel, from, way](float part) { reel.Place(from + way * part); }})
        .SetTarget(SceneObject());
  }
  // The result is already saved: a player who leaves early finds it the next time.
  Task<> Turn() {
    busy_ = true;
    Guard over([this] { busy_ = false; });
    tokens_->SetText(std::to_string(Slot().Tokens()));
    for (auto* button : {&roll_, &rollOff_}) (*button)->SetInteractable(false);
    ShowGoods(false);
    oldPrice_->node()->SetActive(false);
    ShowMultiples();
    const auto luck = Slot().LuckOf();
    const auto shown = Slot().Reels();
    AudioSysManager::Instance()->PlaySound("TM1_slots_scroll");
    party_->SetActive(false);
    RotateBy(left_, {0, 0, 24}, 0.1f).SetLoops(24, true);  // the pointers rattle while the reels run
    RotateBy(right_, {0, 0, -24}, 0.1f).SetLoops(24, true);
    constexpr float kFirst = 1.4f, kEach = 0.4f;
    float longest = 0;
    for (size_t i = 0; i <= kReels; ++i) {
      auto& reel = reels_[i];
      const size_t place = i < kReels ? size_t(shown[i] - 1) : PlaceOf(Slot().Multiple());
      // For three of a kind, the reel of multiples first stops one step early, then moves on to double the prize.
      const float way = reel.WayTo(place, i < kReels ? 2 : 4) - (i == kReels && luck == Luck::Same ? 1.f : 0.f);
      longest = kFirst + kEach * float(i);
      Turn(reel, way, longest).SetEase(Ease::InOutCubic);
    }
    co_await Seconds(longest + 0.1f);
    if (luck == Luck::Same) {
      AudioSysManager::Instance()->PlaySound("TM1_slots_multiple");
      co_await Turn(reels_[kReels], 1, 0.5f).SetEase(Ease::OutBack);
      AudioSysManager::Instance()->PlaySound("TM1_slots_megawin");
      FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_slotspack_congrats"));
    } else if (luck == Luck::Rare) {
      AudioSysManager::Instance()->PlaySound("TM1_slots_bigwin");
    }
    party_->SetActive(luck != Luck::None);
    for (auto* button : {&roll_, &rollOff_}) (*button)->SetInteractable(true);
    Ref<Node> goods = goods_;
    goods->SetScale(0.6f);
    ScaleTo(goods, 1, 0.25f).SetEase(Ease::OutBack);
    over.Release();
    earlyTaps_.Restart();
    Refresh();  // a payment may have arrived during the turn
  }
  void OnRoll() {
    auto& guides = *GuideSubSystem::Instance();
    const bool lesson = guides.IsShowingGuide();
    if (!lesson && earlyTaps_.BlocksUnread(0.5)) return;
    if (lesson) guides.FinishCurrent(GuideTargetType::SlotGiftPackRollBtn);
    Play(lesson ? Roll::Lesson : Roll::Paid);
  }
  void OnTooFew() {
    OpenNotice({.text = "&key.UI_slotspack_notenough",
                .ok = "&key.UI_button_play",
                .onOk = {this, &SlotGiftPackMainPopup::OnLevel}});
  }
  void OnLevel() {
    LobbyTurn turn = std::move(turn_);
    DoViewClose();
    NextLevel::Get().Open(std::move(turn));
  }
  void OnBuy() {
    BiUtil::SendGameEvent(BiUtil::GameEventSlotsBuy, Slot().AsText(), Slot().Multiple(), Slot().Tokens(),
                          IAPController::Instance()->GetPrice(Slot().Row().ShopId));
  }
  void OnBought(const IAPSuccessEvent& sale) {
    auto param = std::make_shared<UIGetStackewardParam>();
    param->itemDatas = sale.gains->came;
    param->itemDataGroups = Slot().GroupsOf(param->itemDatas);
    param->closeAction = {this, &SlotGiftPackMainPopup::OnSeen};
    UIViewSystem::Instance()->Open<UIGetRewardStackView>(param);
  }
  void OnSeen() {
    if (!Slot().IsOpen()) return DoViewClose();
    Play(Roll::Free);
  }
  void OnHelp() {
    auto param = std::make_shared<HelpParam>();
    param->seconds = 0;
    UIViewSystem::Instance()->Open<SlotGiftPackHelpPopup>(param);
  }
  bool busy_ = false;
  EarlyTapFilter earlyTaps_;  // keeps a pack that the player hasn't seen yet
  Reel reels_[kReels + 1];
  std::vector<int32_t> multiples_;
  Ref<PackView> pack_;
  std::vector<Ref<SlotGiftStackUIItemView>> items_;
  Bound<Node> party_{this, "Root/Party"};
  Bound<Node> left_{this, "Root/Left"};
  Bound<Node> right_{this, "Root/Right"};
  Bound<Node> packRoot_{this, "Root/Pack"};
  Bound<Node> goods_{this, "Root/Pack/Goods"};
  Bound<Node> unknown_{this, "Root/Pack/Unknown"};
  Bound<Label> tips_{this, "Root/TipsText"};
  Bound<Label> tokens_{this, "Root/Tokens/Text"};
  Bound<Label> oldPrice_{this, "Root/Pack/OldPrice"};
  Bound<Node> discount_{this, "Root/Pack/Discount"};
  Bound<Button> buy_{this, "Root/Pack/BuyButton", &SlotGiftPackMainPopup::OnBuy};
  Bound<Button> roll_{this, "Root/RollButton", &SlotGiftPackMainPopup::OnRoll};
  Bound<Button> rollOff_{this, "Root/RollOffButton", &SlotGiftPackMainPopup::OnTooFew};
  Bound<Button> help_{this, "Root/HelpButton", &SlotGiftPackMainPopup::OnHelp};
  Bound<Button> close_{this, "Root/CloseButton", &SlotGiftPackMainPopup::OnClose};
};

class SlotGiftPackGateView : public EventEntry {
 private:
  std::string_view RefreshEvent() override { return EventName::SlotGiftPackTokenChange; }
  LiveEvent& Event() override { return Slot(); }
  std::string Icon() const override { return "slot-coin"; }
  bool Shown() override { return Slot().IsOpen(); }
  LobbyFace Face() override { return WithTime({.claim = Slot().CanRoll()}); }
  int32_t TakeGained() override { return Slot().TakeGained(); }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventSlotsPage, "click");
    Slot().Open({});
  }
};

GAME_VIEW(SlotGiftPackHelpPopup);
GAME_VIEW(SlotGiftPackMainPopup);
const bool joined =
    RegisterLobbyEntry({"ButtonSlotMachine", &kViewKind<SlotGiftPackGateView>}) &&
    JoinLobby({.name = "SlotGiftPack", .sells = [](LobbyTurn turn) { return Slot().TryPop(std::move(turn)); }}) &&
    RegisterLevelGain("SlotGiftPack", [](bool won) {
      return won && Slot().GaveToken() ? TMatchRewardItemData{"UIIconAllAtlas", "slot-coin", true, 1}
                                       : TMatchRewardItemData();
    });

}  // namespace

bool SlotGiftPackController::Open(LobbyTurn turn) {
  if (!OpenInTurn<SlotGiftPackMainPopup>(std::move(turn))) return false;
  Record()->firstPopup = true;
  return true;
}
