#pragma once
#include "core/enums/mini_games.h"
#include "engine/object/task.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "minigames/hub/mini_game_model.h"
#include "ui/lists/table_view.h"
#include "ui/popup.h"

struct LittleGameMainViewParam : UIViewParam {
  ELittleGameType LittleGameType{};  // shown first; None: the player's first game
  bool hasGuide = false;             // a lesson has led here
  bool fromPlot = false;             // opened from a story's chapter
};
// Opens the hub, which shows the player's games with their levels and avatars.
bool OpenHub(std::shared_ptr<LittleGameMainViewParam> param);
void CloseHub();
// Lets a player who has several games choose the first one.
bool OpenChoice(LobbyTurn turn);
// Tells the player that something needs a later main level, and offers to play on.
void AskToPlayOn(std::string text, engine::Callback<void()> play);
// Shows an avatar on a tile of the hub: owned, waiting to be won, or locked.
void ShowHead(engine::Node& tile, const struct AvatarInfo& head);

struct MiniGamePageParam : UIViewParam {
  MiniGamePageParam(engine::Ref<MiniGameModel> model, bool slides) : model(model), slides(slides) {}
  engine::Ref<MiniGameModel> model;
  const bool slides;  // the list opens where it was last, and slides to the next level
};
// A game's page in the hub. A game with a page of its own returns the kind of that page from MiniGameModel::Page.
class MiniGamePage : public UIView {
 public:
  virtual void ShowTab(ELittleGameTabType tab) = 0;  // also called when the page is shown again
  // The last level of the tab that is open and was never won, for the statistics. In stories, also one that was won.
  virtual int32_t MaxUnlock(ELittleGameTabType tab) const = 0;
  virtual void CheckPlayBtnGuide() {}
  virtual engine::Ref<engine::Node> FirstPlayButton() const { return nullptr; }  // of level 1; null while out of sight
};

// The list of the levels of one game.
class LittleGameScrollView : public MiniGamePage {
 public:
  void OnViewOpen(ViewParam param) override;
  void ShowTab(ELittleGameTabType tab) override;
  int32_t MaxUnlock(ELittleGameTabType tab) const override;
  void CheckPlayBtnGuide() override;
  engine::Ref<engine::Node> FirstPlayButton() const override;

 protected:
  MiniGameModel& Model() const { return *model_; }
  virtual engine::Ref<TableViewCell> MakeCell(int32_t index);
  void Refresh() { table_->ReloadData(); }

 private:
  void Fill(engine::Ref<TableViewCell> cell, int32_t index);
  void OnSale(const struct IAPSuccessEvent& sale);
  engine::Ref<MiniGameModel> model_;
  std::vector<const MiniGameLevel*> levels_;
  ELittleGameTabType tab_{};
  bool canShowRv_ = false, slides_ = false;
  Bound<TableView> table_{this, "Scroll View"};
};

// A level in the list: its progress, its rewards and the buttons to play it.
class LittleGameItemView : public TableViewCell {
 public:
  void SetData(engine::Ref<MiniGameModel> model, const MiniGameLevel& level, bool canShowRv);
  int32_t LevelId() const { return level_ ? level_->Id : 0; }
  engine::Ref<engine::Node> GuidePlayButton() const { return play_->node(); }

 protected:
  virtual void RefreshUI();
  engine::Ref<MiniGameModel> model_;
  const MiniGameLevel* level_ = nullptr;
  LevelStatus status_{};

 private:
  void ShowLock();
  void ShowButtons();
  void ShowRewards();
  void OnClickPlay();
  void OnClickAdPlay();
  void OnClickGray();
  void OnClickLock();
  void OnClickFinished();
  void OnShop();
  bool VipOnly() const { return vip_ && !purchased_; }  // it is a VIP level, and the player isn't a VIP
  bool canShowRv_ = false, vip_ = false, purchased_ = false;

  Bound<engine::Node> gold_{this, "Vip"};
  Bound<engine::Node> sign_{this, "Sign"};
  Bound<engine::Label> title_{this, "Title"};
  Bound<engine::Slider> bar_{this, "LevelSlider", kOptional};  // only for levels that take several visits
  Bound<engine::Node> new_{this, "New", kOptional};            // a new part of the level has opened
  Bound<engine::Node> opening_{this, "Opening", kOptional};    // the animation of a level that has just opened
  Bound<engine::Button> cover_{this, "BlackImage", &LittleGameItemView::OnClickLock};
  Bound<engine::Button> finished_{this, "Finished", &LittleGameItemView::OnClickFinished, kOptional};
  Bound<engine::Label> lockTip_{this, "BlockTitle"};
  Bound<engine::Label> vipTip_{this, "TipText"};
  Bound<engine::Image> icon_{this, "IconImage/Icon"};
  Bound<engine::Button> play_{this, "ItemGroup/Button", &LittleGameItemView::OnClickPlay};
  Bound<engine::Button> watch_{this, "ItemGroup/WatchButton", &LittleGameItemView::OnClickAdPlay};
  Bound<engine::Button> gray_{this, "ItemGroup/GrayButton", &LittleGameItemView::OnClickGray};
  Bound<engine::Button> shop_{this, "ShopButton", &LittleGameItemView::OnShop};
  Bound<engine::Node> rewards_[2]{{this, "Rewards/Reward1"}, {this, "Rewards/Reward2"}};
  Bound<engine::Node> head_{this, "HeadShadow"};
};
