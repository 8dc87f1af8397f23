// The windows that deal the cards of a pack to the player.
#include <algorithm>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/tasks.h"
#include "daily/cards/card_face.h"
#include "daily/cards/cards.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "progress/special_level_model.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_effect_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/popup.h"
#include "ui/rewards/item_kinds.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

class UICollectCardGetCardRewardView : public UIPopup {
 public:
  static constexpr Address<UICollectCardGetCardRewardView> kAddress{"UICollectCard/UICollectCardReward"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;
  Task<> OnViewClose() override;
  const char* OpenAnimStateName() const override { return "appear"; }
  const char* CloseAnimStateName() const override { return "disappear"; }

 protected:
  virtual std::vector<CollectCardModel::Dealt> TakeWaiting(const ItemData& pack) const {
    return CollectCardModel::Instance()->TakeDealt(pack);
  }
  virtual const char* CardSound() const { return "YX_card_minigold_fly"; }
  virtual const char* AlbumSound() const { return ""; }  // when a card has reached the album

 private:
  struct Shown {
    Ref<Node> node;
    CollectCardModel::Dealt dealt;
  };
  Task<> Deal(Ref<Node> flying);
  void Put(const CollectCardModel::Dealt& dealt, Vec3 to);
  Task<> Turn(Shown card, float after);
  void OnClaim();
  std::vector<CollectCardModel::Dealt> cards_;
  std::vector<Shown> shown_;
  float scale_ = 1;
  Callback<void()> closed_;
  Bound<Label> title_{this, "Root/Header/Title"};
  Bound<Node> pack_{this, "Root/RewardGroup/Root/Pack"};
  Bound<Label> left_{this, "Root/RewardGroup/Root/Pack/Left"};
  Bound<Node> card_{this, "Root/RewardGroup/Root/Card"};
  Bound<Button> claim_{this, "ContinueButton", &UICollectCardGetCardRewardView::OnClaim};
};
GAME_VIEW(UICollectCardGetCardRewardView);

// Deals the cards of a challenge level. They haven't been granted yet, so don't take a pack that waits in the album:
// that is another one.
class SpecialLevelCardRewardView : public UICollectCardGetCardRewardView {
 public:
  static constexpr Address<SpecialLevelCardRewardView> kAddress{"UICollectCard/UICollectCardReward"};

 private:
  std::vector<CollectCardModel::Dealt> TakeWaiting(const ItemData&) const override { return {}; }
};
GAME_VIEW(SpecialLevelCardRewardView);
// Deals the gold card that was bought with points.
class UICollectCardGetGoldCardRewardView : public UICollectCardGetCardRewardView {
 public:
  static constexpr Address<UICollectCardGetGoldCardRewardView> kAddress{"UICollectCard/UICollectCardReward"};

 private:
  const char* CardSound() const override { return "YX_card_FlyOpen_gold"; }
  const char* AlbumSound() const override { return "YX_card_ArriveGroup_gold"; }
};
GAME_VIEW(UICollectCardGetGoldCardRewardView);

// If the window is open with another pack, this pack waits until it has closed. If the window can't open at all, only
// the flying picture has to be removed, because the cards are already in the album.
struct PackParam : UICollectCardGetCardRewardViewParam {
  void OnNotOpened(const ViewKind& kind, const ViewParam& self) override {
    if (UIViewSystem::Instance()->Get(kind)) return UIViewSystem::Instance()->OpenAfter(kind, self);
    if (flyObj) Destroy(flyObj);
    CloseAction();
  }
};
void Collect(const ItemData& pack, Ref<Node> flying, const BiUtil::ItemChangeReasonArgs& reason, LobbyTurn turn) {
  auto param = std::make_shared<PackParam>();
  param->turn = std::move(turn);
  param->itemData = pack;
  param->flyObj = flying;
  param->args = reason;
  if (flying) flying->SetActive(false);
  UIViewSystem::Instance()->Open<UICollectCardGetCardRewardView>(param);
}
[[maybe_unused]] const bool collects =
    (ItemKindOf(ItemType::CardNormal).collect = &Collect) && (ItemKindOf(ItemType::CardGold).collect = &Collect);

void PlaySound(const char* name) { AudioSysManager::Instance()->PlaySound(name); }

// Places the cards in rows of up to three. The fewer rows, the larger the cards.
struct Places {
  explicit Places(size_t cards)
      : count(cards),
        columns(count == 1  ? 1
                : count > 4 ? 3
                            : 2),
        rows((count + columns - 1) / columns) {}
  float Scale() const { return rows == 1 ? 1.5f : rows == 2 ? 1.15f : 1; }
  Vec3 Of(size_t index) const {
    constexpr float kWide = 250, kHigh = 360;
    const size_t row = index / columns, inRow = std::min(columns, count - row * columns);  // the last row may be short
    return Vec3{(float(index % columns) - float(inRow - 1) / 2) * kWide, (float(rows - 1) / 2 - float(row)) * kHigh,
                0} *
           Scale();
  }
  size_t count, columns, rows;
};

ViewParam UICollectCardGetCardRewardView::Sample() {
  auto param = std::make_shared<UICollectCardGetCardRewardViewParam>();
  param->itemData = {10001, 5};
  return param;
}
// The cards are granted before the first one is shown.
void UICollectCardGetCardRewardView::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  claim_->node()->SetActive(false);
  auto own = std::dynamic_pointer_cast<UICollectCardGetCardRewardViewParam>(param);
  if (!own) return claim_->node()->SetActive(true);
  closed_ = own->CloseAction;
  cards_ = TakeWaiting(own->itemData);
  if (cards_.empty()) cards_ = CollectCardModel::Instance()->OpenPack(own->itemData, own->args);
  const auto pack = GameConfigManager::Instance()->GetItem(own->itemData.id);
  if (cards_.size() == 1 && pack)
    title_->SetKey("&key." + pack->Name);
  else if (std::ranges::all_of(cards_, &CollectCardModel::Dealt::had))
    title_->SetKey("&key.UI_album_cards");
  Deal(own->flyObj).Detach();
}
Task<> UICollectCardGetCardRewardView::Deal(Ref<Node> flying) {
  left_->SetText(std::to_string(cards_.size()));
  if (flying) {
    flying->SetActive(true);
    PlaySound("YX_card_fly");
    FlyEffectManager::Instance().Fly(
        {.from = flying, .to = pack_.get(), .object = flying, .scaleFrom = flying->Scale().x, .copies = false});
    co_await Milliseconds(500);
  }
  co_await Milliseconds(600);
  const Places places(cards_.size());
  scale_ = places.Scale();
  for (size_t i = 0; i < cards_.size(); ++i) {
    const size_t left = cards_.size() - 1 - i;
    left_->SetText(left ? std::to_string(left) : "");
    Put(cards_[i], places.Of(i));
    co_await Milliseconds(300);
  }
  ScaleTo(pack_.get(), 0.01f, 0.2f).SetEase(Ease::InBack).SetUnscaled();
  co_await Milliseconds(600);
  bool gold = false, points = false;
  for (auto& card : shown_) {
    if (CardType(card.dealt.card->CardType) != CardType::Gold) continue;
    gold = true;
    card.node->Find("Glow")->SetActive(true);
    Turn(card, 0).Detach();
  }
  if (gold) co_await Milliseconds(1000);
  for (auto& card : shown_) {
    if (!card.dealt.had) continue;
    points = true;
    auto mark = card.node->Find("Points");
    mark->SetActive(true);
    mark->SetScale(0);
    ScaleTo(mark, 1, 0.3f).SetEase(Ease::OutBack).SetUnscaled();
  }
  if (points) PlaySound("YX_card_TokenChange");
  claim_->node()->SetActive(true);
  claim_->node()->SetScale(0);
  ScaleTo(claim_->node(), 1, 0.3f).SetEase(Ease::OutBack).SetUnscaled();
}
void UICollectCardGetCardRewardView::Put(const CollectCardModel::Dealt& dealt, Vec3 to) {
  constexpr float kFlight = 0.5f;
  auto node = Copy(card_, card_->Parent());
  ShowCard(node, *dealt.card);
  node->SetPosition(pack_->Position());
  node->SetScale(0);
  node->SetActive(true);
  PlaySound(CardSound());
  MoveTo(node, to, kFlight).SetEase(Ease::OutQuad).SetUnscaled();
  ScaleTo(node, scale_, kFlight).SetEase(Ease::OutQuad).SetUnscaled();
  shown_.push_back({node, dealt});
  if (CardType(dealt.card->CardType) != CardType::Gold) Turn(shown_.back(), kFlight).Detach();
}
Task<> UICollectCardGetCardRewardView::Turn(Shown card, float after) {
  constexpr float kHalf = 0.12f;
  co_await Seconds(after);
  PlaySound("YX_card_minigold_open");
  co_await ScaleTo(card.node, Vec3{0.01f, 1.06f, 1} * scale_, kHalf).SetEase(Ease::InQuad).SetUnscaled();
  card.node->Find("Back")->SetActive(false);
  card.node->Find("Face")->SetActive(true);
  card.node->Find("New")->SetActive(!card.dealt.had);
  ScaleTo(card.node, scale_, kHalf).SetEase(Ease::OutBack).SetUnscaled();
}
// The cards fly to the album while the window closes.
void UICollectCardGetCardRewardView::OnClaim() {
  constexpr float kBetween = 0.08f;
  auto& fly = FlySystem::Instance();
  TransformFly::FlyData flight = TransformFly::FlyData::defaultOne;
  flight.scaleAnimate = true;
  flight.controlType = TransformFly::ControlType::Custom;
  for (auto& card : std::exchange(shown_, {})) {
    auto place = AlbumPlaceOf(*card.dealt.card);
    if (!place) continue;
    const Vec2 to = fly.PlaceOf(place);
    card.node->SetParent(fly.Root(), Keep::World);
    flight.scaleTo = card.node->Scale().x * 0.2f;
    TransformFly::FlyToTargetPosByOne(card.node->WorldPosition().xy(), to, card.node, nullptr, flight,
                                      {&fly, [to, sound = AlbumSound()](int32_t) {
                                         if (*sound) PlaySound(sound);
                                         FlySystem::Instance().PlayHintStarsEffect(to);
                                       }});
    flight.duration += kBetween;
  }
  DoViewClose();
}
Task<> UICollectCardGetCardRewardView::OnViewClose() {
  EventDispatcher::Instance().DispatchEvent(EventName::CollectCardRefresh);
  auto closed = closed_;
  co_await UIPopup::OnViewClose();
  closed();
}

}  // namespace

void ShowCard(Ref<Node> on, const Card& card) {
  constexpr const char* kFrames[] = {"gold", "blue", "cream"};
  for (auto* side : {"Face/Frame", "Back/Frame"})
    on->Find<Image>(side)->SetSprite(
        Format("Common01Atlas/cell_{0}", kFrames[size_t(std::clamp(card.CardType, 1, 3) - 1)]));
  on->Find<Image>("Face/Icon")->SetSprite(card.Atlas + "/" + card.Icon);
  on->Find<Label>("Face/NameText")->SetKey("&key." + card.CardName);
  on->Find<Label>("Points/Text")->SetText("+" + std::to_string(card.CardPoint));
}
