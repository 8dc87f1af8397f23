#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "engine/motion/animator.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "liveops/boards/dice/streak.h"
#include "liveops/boards/dice/windows.h"
#include "liveops/framework/event_popup.h"
#include "liveops/framework/stake_button.h"
#include "lobby/guide/guide_sub_system.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/bubbles/bubbles.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/head.h"
#include "ui/widgets/long_press.h"
#include "ui/widgets/scroll_number.h"

using namespace engine;

namespace {

struct TileLook {
  const char *hue, *icon;
};
constexpr TileLook kLooks[] = {
    {"gold", "flag"}, {"cream", "board-token"}, {"purple", "gift"}, {"blue", "surprise"}, {"green", "puzzle"}};
constexpr const char* kCardIcons[] = {"", "next", "back", "dice", "flag", "gift"};

// The board. MonopolyController has settled a turn before the die has fallen: this screen only plays it back, and the
// counters leave out what is still flying to them. A tap on the roll button speeds up the die and the token.
class MonopolyMainPopup : public EventPopup {
 public:
  static constexpr Address<MonopolyMainPopup> kAddress{"Activities/Monopoly/UIMonopolyMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    music_ = AudioSysManager::Instance()->OverrideMusic("Yx_Activity_TD_BGM");
    LayTiles();
    const RankPlayerInfo own = OwnRankInfo(0, 0);
    CommonUtils::UpdateAvatarShow(token_->Find("HeadItem"), own.avatar, own.avatarFrame, own.badge);
    Put(Board().Position());
    AddChildView<MonopolyWinstreakView>(streak_);
    bubble_ = AddChildView<DescBubbleView>(bubbleNode_);
    diceNumber_ = AddChildView<ScrollNumberView>(dice_->node());
    tokenNumber_ = AddChildView<ScrollNumberView>(tokens_->node());
    roll_->onLongPress.Add({this, &MonopolyMainPopup::OnHold});
    if (Board().HasTables()) Board().LeaveCard(), Board().Seen();
    ShowCounts();
    ShowButtons();
    ShowRank().Detach();
    EventDispatcher::Instance().Listen(this, &MonopolyMainPopup::OnSale);
    BeginLessons();
    if (Board().GameWaits()) GoOn().Detach();
  }
  // A player who leaves in the middle of a turn still gets everything that its cards lead to.
  Task<> OnViewClose() override {
    auto_ = false;
    while (Board().PlayCard()) {
    }
    DropFlights(ItemType::MonopolyToken);
    DropFlights(ItemType::MonopolyDice);
    return EventPopup::OnViewClose();
  }
  Ref<Node> TokenPlace() const { return shop_->node(); }
  Ref<Node> DicePlace() const { return addDice_->node(); }

 private:
  LiveEvent& Event() override { return Board(); }
  void Refresh() override {
    streak_->SetActive(Event().LeftMs() > 0 && !Board().Pays().empty());  // levels bring no dice after the end
    ShowCounts();
  }

  // --- the ring of tiles: clockwise, from the lower right corner
  void LayTiles() {
    Ref<Node> pattern = tiles_->Child(0);
    const float size = pattern->Rectangle()->Size().x, room = tiles_->Rectangle()->Size().x - size;
    const int32_t count = std::max(4, Board().Base().BoardTileNum), longest = (count + 3) / 4;
    tileScale_ = std::min(1.f, room / float(longest) / size);
    for (int32_t side = 0, position = 0; side < 4; ++side) {
      const int32_t tiles = (count + 3 - side) / 4;  // if the sides can't be equal, the first ones get one more
      for (int32_t i = 0; i < tiles; ++i) {
        const float part = float(i) / float(tiles);
        const Vec2 places[] = {{1 - part, 0}, {0, part}, {part, 1}, {1, 1 - part}};
        auto tile = Copy(pattern, tiles_);
        tile->SetName("Tile" + std::to_string(++position));
        tile->SetScale(tileScale_);
        tile->Rectangle()->SetAnchoredPosition((places[side] - Vec2{0.5f, 0.5f}) * room);
        if (auto row = Board().Tile(position)) Paint(tile, *row);
      }
    }
    pattern->SetActive(false);
  }
  void Paint(Ref<Node> tile, const MonopolyBoard& row) {
    const TileLook& look = kLooks[row.TileType];
    const bool pays = TileType(row.TileType) == TileType::Normal;
    tile->Get<Image>()->SetSprite(std::string("Common01Atlas/cell_") + look.hue);
    tile->Find<Image>("Icon")->SetSprite(std::string("UIIconAllAtlas/") + look.icon);
    // The more it pays, the more tokens stand on it.
    constexpr int32_t kSome = 15, kMany = 30;
    const int32_t pay = pays ? row.Param[0] : 0;
    tile->Find<Label>("Count")->SetText(pays ? std::to_string(pay) : "");
    tile->Find("Second")->SetActive(pay >= kSome);
    tile->Find("Third")->SetActive(pay >= kMany);
    if (pay >= kSome)
      tile->Find("Icon")->SetPosition(tile->Find("Icon")->Position() + Vec3{pay >= kMany ? 0 : 17.f, -4, 0});
  }
  Ref<Node> TileNode(int32_t position) { return tiles_->Child(size_t(position)); }  // child 0 is the pattern
  Vec3 Above(int32_t position) { return TileNode(position)->Position() + Vec3{0, 50, 0}; }
  void Put(int32_t position) { token_->SetPosition(Above(position)); }

  // --- counters and buttons around the board
  static bool IsBold(int32_t multiple) { return std::ranges::count(Board().Base().PurpleBG, multiple) > 0; }
  void ShowCounts() {
    ShowCount(*diceNumber_, shownDice_, std::max(0, Board().Dice() - dueDice_));
    ShowCount(*tokenNumber_, shownTokens_, std::max(0, Board().Tokens() - dueTokens_));
    const int32_t multiple = stake_ ? stake_ : Board().Multiple();
    multiple_->SetText("x" + std::to_string(multiple));
    ColourStake(*multiplier_, IsBold(multiple) ? 2 : 1);
    const bool shakes = Board().Tokens() >= Board().Base().ShopAnimNeedToken && Board().HasTables();
    if (shakes != std::exchange(shakes_, shakes)) shopAnimator_->Play(shakes ? "shake" : "idle");
  }
  // Gains count up. Everything else shows at once.
  static void ShowCount(ScrollNumberView& number, int32_t& shown, int32_t now) {
    if (now > shown)
      number.ToValue(now);
    else if (now < shown)
      number.SetValue(now);
    shown = now;
  }
  Task<> ShowRank() {
    auto list = co_await Board().ranks.Peek();
    if (list && list->own >= 0 && Board().Score() > 0) rank_->SetText(std::to_string(list->Own().rank));
  }
  void ShowButtons() {
    const bool busy = busy_.Any();
    roll_->node()->SetActive(!auto_ && !busy);
    rolling_->node()->SetActive(!auto_ && busy);
    stop_->node()->SetActive(auto_);
    for (Button* button : {shop_.get(), rankButton_.get(), multiplier_.get(), addDice_.get()})
      button->SetInteractable(!auto_ && !busy);
  }
  void Pop(Label& label) {
    KillTweens(label.node());
    label.node()->SetScale(1.35f);
    ScaleTo(label.node(), 1.f, 0.25f);
  }

  // --- rolling
  void OnRoll() {
    Roll(false);
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MonopolyDiceBtnClick);
  }
  void OnHold() {
    if (GuideSubSystem::Instance()->IsShowingGuide()) return;
    PlayUISound("Yx_Activity_TD_17");
    auto_ = true;
    ShowButtons();  // the button changes under the finger, so that releasing it isn't a click
    stop_->node()->SetScale(0.9f);
    ScaleTo(stop_->node(), 1.f, 0.3f).SetEase(Ease::OutBack);
    if (!busy_.Any()) Roll(true);
  }
  void OnStop() {
    auto_ = false;
    ShowButtons();
    if (!busy_.Any()) ShowRank().Detach();  // otherwise the turn does it at its end
  }
  void OnHurry() {
    hurry_ = true;
    hurried_.Set(true);
  }
  void Roll(bool byItself) {
    if (busy_.Any()) return;
    const int32_t stake = Board().Multiple();
    if (auto turn = Board().Roll(byItself)) {
      stake_ = stake;
      Play(std::move(*turn)).Detach();
    } else {
      OnStop();
      OpenDicePack(false);
    }
  }
  Task<> Wait(float seconds) { co_await Seconds(hurry_ ? std::min(seconds, 0.06f) : seconds); }
  Task<> Play(Turn turn) {
    {
      auto busy = busy_.Take();
      hurry_ = false;
      ShowButtons();
      bool rolled = true;
      for (std::optional<Turn> next = std::move(turn); next;) {
        Owe(*next);
        ShowCounts();
        if (rolled) co_await ShowDie(next->point);
        co_await Walk(*next);
        co_await Land(*next);
        const BoardCard card = Board().OpenCard();
        if (card != BoardCard::None) co_await ShowCard(*next);
        if (next->returnedDice) FlyDice(token_, next->returnedDice);
        next = Board().PlayCard();
        rolled = card == BoardCard::FreeRoll;
      }
    }
    stake_ = 0;
    ShowCounts();
    ShowButtons();
    if (!auto_) {
      ShowRank().Detach();
      co_return TeachHold();
    }
    co_await Seconds(0.25f);
    if (auto_) Roll(true);
  }
  void Owe(const Turn& turn) {
    dueTokens_ += turn.startTokens + turn.tokens;
    dueDice_ += turn.returnedDice;
    Owe(turn.prize);
  }
  void Owe(const ItemData& prize) {
    if (prize.id == MonopolyController::kToken) dueTokens_ += prize.cnt;
    if (prize.id == MonopolyController::kDice) dueDice_ += prize.cnt;
  }
  Task<> ShowDie(int32_t point) {
    PlayUISound("Yx_Activity_TD_1");
    const std::string state = std::to_string(point);
    die_->node()->SetActive(true);
    die_->Play(state);
    hurried_ = {};
    CallLater(die_->ClipLength(state), {this, [done = hurried_] { done.Set(true); }});
    co_await hurried_;
    die_->node()->SetActive(false);
  }

  Task<> Walk(Turn turn) {
    for (size_t i = 0; i < turn.hops.size(); ++i) {
      const bool last = i + 1 == turn.hops.size();
      const int32_t tile = turn.hops[i];
      co_await JumpTo(token_, Above(tile), last ? 120.f : 70.f, 1, hurry_ ? 0.08f : last ? 0.38f : 0.24f);
      PlayUISound("Yx_Activity_TD_2");
      Dip(TileNode(tile));
      if (tile == 1 && turn.startTokens) FlyTokens(TileNode(1), turn.startTokens, Board().Tile(1)->Param[0]);
    }
  }
  void Dip(Ref<Node> tile) {
    tile->SetScale(0.86f * tileScale_);
    ScaleTo(tile, tileScale_, 0.22f).SetEase(Ease::OutBack);
  }
  Task<> Land(Turn turn) {
    if (turn.hops.empty()) co_return;
    const int32_t tile = turn.hops.back();
    switch (turn.kind) {
      case TileType::Start:
        PlayUISound("Yx_Activity_TD_6");
        break;
      case TileType::Normal:
        if (turn.tokens) FlyTokens(TileNode(tile), turn.tokens, turn.value);
        co_await Wait(0.35f);
        break;
      case TileType::GiftPack: {
        PlayUISound("Yx_Activity_TD_7");
        auto param = std::make_shared<BoardWindowParam>();
        param->shopId = turn.value;
        auto over = WhenGone(param);
        OpenTilePack(std::move(param));
        co_await over;
        break;
      }
      case TileType::Event:
        break;
      case TileType::MiniGame:
        co_await PlayGame(tile);
        break;
    }
  }
  Task<> PlayGame(int32_t tile) {
    auto param = std::make_shared<BoardWindowParam>();
    param->multiple = Board().GameWaits();
    const auto won = param->won = std::make_shared<std::vector<ItemData>>();
    auto over = WhenGone(param);
    OpenPairs(std::move(param));
    co_await over;
    for (auto& prize : *won) {
      Owe(prize);
      ShowCounts();
      FlyPrize(TileNode(tile), prize);
    }
  }
  // Continues with the mini-game that was waiting when the player last left.
  Task<> GoOn() {
    {
      auto busy = busy_.Take();
      ShowButtons();
      co_await PlayGame(Board().Position());
    }
    ShowCounts();
    ShowButtons();
  }
  // Completes when the window has released its parameter.
  static Completion<bool> WhenGone(const std::shared_ptr<BoardWindowParam>& param) {
    Completion<bool> over;
    param->gone = Guard([over] { over.Set(true); });
    return over;
  }
  void FlyPrize(Ref<Node> from, const ItemData& prize) {
    if (prize.id == MonopolyController::kToken)
      FlyTokens(from, prize.cnt, prize.cnt);
    else if (prize.id == MonopolyController::kDice)
      FlyDice(from, prize.cnt);
    else if (prize.id)
      FlySystem::Instance().FlyItem(prize.id, prize.cnt, from);
  }
  // If the stake has multiplied the tokens, their amount counts up from that of a single die.
  void FlyTokens(Ref<Node> from, int32_t count, int32_t single) {
    PlayUISound("Yx_Activity_TD_4");
    auto& flights = FlySystem::Instance();
    const Vec2 start = from->WorldPosition().xy(), end = flights.PlaceOf(TokenPlace());
    const Callback<void()> landed{this, [this, count] {
                                    dueTokens_ = std::max(0, dueTokens_ - count);
                                    ShowCounts();
                                    Pop(*tokens_);
                                  }};
    if (count > single)
      flights.FlyItem_NumScroll(MonopolyController::kToken, single, count, start, end, landed);
    else
      flights.FlyItem(MonopolyController::kToken, count, start, end, landed);
  }
  void FlyDice(Ref<Node> from, int32_t count) {
    auto& flights = FlySystem::Instance();
    flights.FlyItem(MonopolyController::kDice, count, from->WorldPosition().xy(), flights.PlaceOf(DicePlace()),
                    {this, [this, count] {
                       dueDice_ = std::max(0, dueDice_ - count);
                       ShowCounts();
                       Pop(*dice_);
                     }});
  }

  // --- cards: they close at a tap, or by themselves
  Task<> ShowCard(Turn turn) {
    const auto card = BoardCard(turn.value);
    const MonopolyEvent* row = Board().Card(card);
    if (!row) co_return;
    auto text = Texts::Get().Get("&key." + row->Desc);
    cardTitle_->SetKey(row->IsPositive ? "&key.UI_monopoly_event_title1" : "&key.UI_monopoly_event_title2");
    cardText_->SetText(card == BoardCard::Reward ? "" : Replace(text, "%s", std::to_string(turn.steps)));
    cardItem_->SetActive(turn.prize.id);
    cardIcon_->node()->SetActive(!turn.prize.id);
    if (turn.prize.id) ShowItem(cardItem_, turn.prize);
    cardIcon_->SetSprite(std::string("UIIconAllAtlas/") + kCardIcons[size_t(card)]);
    cardSteps_->SetText(!turn.steps ? "" : (card == BoardCard::Forward ? "+" : "-") + std::to_string(turn.steps));
    hurry_ = false;
    cardClosed_ = {};
    card_->SetActive(true);
    PlayUISound("Yx_Activity_TD_14");
    cardAnimator_->Play("Card");
    co_await Seconds(cardAnimator_->ClipLength("Card"));
    PlayUISound(row->IsPositive ? "Yx_Activity_TD_15" : "Yx_Activity_TD_16");
    CallLater(1.5f, {this, [closed = cardClosed_] { closed.Set(true); }});
    co_await cardClosed_;
    card_->SetActive(false);
    FlyPrize(cardItem_, turn.prize);
  }
  void OnCard() { cardClosed_.Set(true); }

  // --- the other buttons
  void OnMultiple() {
    PlayUISound("Yx_Activity_TD_3");
    Board().NextMultiple();
    ShowCounts();
    Pop(*multiple_);
    bubble_->Hide();  // its text is about the previous multiple
    if (Board().Dice() < 2) return;
    const auto& all = Board().Base().Multiple;
    const int32_t now = Board().Multiple();
    const bool most = !all.empty() && now >= all.back();
    bubble_->SetText(
        Replace(Texts::Get().Get(IsBold(now) ? "&key.UI_monopoly_multiples1" : "&key.UI_monopoly_multiples2"), "%s",
                most ? Texts::Get().Get("&key.UI_monopoly_multiples3") : "x" + std::to_string(now)));
    bubble_->CheckShow();
  }
  void OnSale(const IAPSuccessEvent&) { ShowCounts(); }
  void OnAddDice() { OpenDicePack(true); }
  void OnShop() { OpenBoardShop(); }
  void OnRank() { OpenBoardRanks(); }
  void OnHelp() { HelpPopup::Show("Activities/Monopoly/UIMonopolyHelp", {this, &MonopolyMainPopup::TeachRoll}); }

  // --- lessons
  void BeginLessons() {
    auto lessons = GuideSubSystem::Instance();
    lessons->RegisterTarget(GuideTargetType::MonopolyDiceBtnClick, roll_->node());
    lessons->RegisterTarget(GuideTargetType::MonopolyDiceBtnPress, roll_->node());
    lessons->RegisterTarget(GuideTargetType::MonopolyWinStreakClick, streak_);
    lessons->RegisterTarget(GuideTargetType::MonopolyStoreClick, shop_->node());
    lessons->RegisterTarget(GuideTargetType::MonopolyRankClick, rankButton_->node());
    if (lessons->IsFinished("GUIDE_2902")) return TeachHold();
    OnHelp();
  }
  void TeachRoll() { GuideSubSystem::Instance()->Trigger(GuideTrigger::MonopolyRollDiceGuide); }
  void TeachHold() {
    auto lessons = GuideSubSystem::Instance();
    // The steps after this one are about dice from levels, so they need a running event.
    if (Board().IsOpen() && !lessons->IsShowingGuide() && !lessons->IsFinished("GUIDE_2903"))
      lessons->Trigger(GuideTrigger::MonopolyDicePressGuide);
  }

  Guard music_;
  Holds busy_;
  bool auto_ = false, hurry_ = false, shakes_ = false;
  int32_t dueTokens_ = 0, dueDice_ = 0;                      // still flying to the counters
  int32_t shownTokens_ = INT32_MAX, shownDice_ = INT32_MAX;  // the counters begin without counting up
  Ref<ScrollNumberView> tokenNumber_, diceNumber_;
  // The multiple to show while a turn is played back: by then, the remaining dice may only allow a lower one.
  int32_t stake_ = 0;
  float tileScale_ = 1;  // below 1 if the board has too many tiles for their full size
  Completion<bool> cardClosed_, hurried_;
  Ref<DescBubbleView> bubble_;
  Bound<Node> tiles_{this, "Root/Board/Tiles"};
  Bound<Node> token_{this, "Root/Board/SelfRole"};
  Bound<Node> streak_{this, "Root/Board/UIMonopolyWinningStreak"};
  Bound<engine::Animator> die_{this, "Root/Dice"};
  Bound<Node> card_{this, "Root/EventGroup"};
  Bound<engine::Animator> cardAnimator_{this, "Root/EventGroup/UIEventItem"};
  Bound<Button> cardButton_{this, "Root/EventGroup/UIEventItem", &MonopolyMainPopup::OnCard};
  Bound<Label> cardTitle_{this, "Root/EventGroup/UIEventItem/TitleText"};
  Bound<Label> cardText_{this, "Root/EventGroup/UIEventItem/DescText"};
  Bound<Label> cardSteps_{this, "Root/EventGroup/UIEventItem/NumText"};
  Bound<Image> cardIcon_{this, "Root/EventGroup/UIEventItem/Icon"};
  Bound<Node> cardItem_{this, "Root/EventGroup/UIEventItem/UICommonItem"};
  Bound<Label> dice_{this, "Root/DiceGroup/NumText"};
  Bound<Button> addDice_{this, "Root/DiceGroup/AddButton", &MonopolyMainPopup::OnAddDice};
  Bound<Label> tokens_{this, "Root/BtnShop/NumText"};
  Bound<Button> shop_{this, "Root/BtnShop", &MonopolyMainPopup::OnShop};
  Bound<engine::Animator> shopAnimator_{this, "Root/BtnShop"};
  Bound<Label> rank_{this, "Root/BtnRank/NumText"};
  Bound<Button> rankButton_{this, "Root/BtnRank", &MonopolyMainPopup::OnRank};
  Bound<Label> multiple_{this, "Root/BtnMultiple/Text"};
  Bound<Node> bubbleNode_{this, "Root/MultipleBubble"};
  Bound<Button> multiplier_{this, "Root/BtnMultiple", &MonopolyMainPopup::OnMultiple};
  Bound<TMButton> roll_{this, "Root/BtnOK_Open", &MonopolyMainPopup::OnRoll};
  Bound<Button> rolling_{this, "Root/BtnOK", &MonopolyMainPopup::OnHurry};
  Bound<Button> stop_{this, "Root/BtnLack", &MonopolyMainPopup::OnStop};
  Bound<Button> help_{this, "Root/HelpButton", &MonopolyMainPopup::OnHelp};
};
GAME_VIEW(MonopolyMainPopup);

template <Ref<Node> (MonopolyMainPopup::*place)() const>
Ref<Node> Target() {
  auto board = UIViewSystem::Instance()->Get<MonopolyMainPopup>();
  return board ? (board.get()->*place)() : nullptr;
}
const bool targets = RegisterFlyTarget({&Target<&MonopolyMainPopup::TokenPlace>, ItemType::MonopolyToken}) &&
                     RegisterFlyTarget({&Target<&MonopolyMainPopup::DicePlace>, ItemType::MonopolyDice});

}  // namespace

bool OpenBoard(const char* from, LobbyTurn turn) {
  if (!OpenInTurn<MonopolyMainPopup>(std::move(turn))) return false;
  BiUtil::SendGameEvent(BiUtil::GameEventMonopolyPage, from, Board().Dice());
  if (Board().HasRankReward()) OpenBoardRanks();  // above the board, so that the player sees the prize first
  return true;
}
