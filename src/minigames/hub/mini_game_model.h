#pragma once
#include <memory>
#include <string>
#include <vector>
#include "config/rows/game.h"
#include "config/rows/mini_games.h"
#include "core/enums/ads.h"
#include "core/enums/bi.h"
#include "core/enums/guide.h"
#include "core/enums/lobby.h"
#include "core/enums/mini_games.h"
#include "core/enums/shop.h"
#include "core/fsm_state.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "engine/object/task.h"
#include "storage/mini_games.h"
#include "storage/storage_manager.h"

struct ViewKind;

// A player gets the game if they installed the app between these two times, in ms.
struct InstallWindow {
  std::string Game::Global::*from, Game::Global::*to;
};

// What differs between the mini-games.
struct MiniGame {
  ELittleGameType type{};
  FsmStateType state{};
  eAdReward ad{};
  BiUtil::GameEventType enter{}, result{}, head{};
  BiUtil::ItemChangeReason reason{};
  const char* key = "";    // name of its files for downloads, and in the statistics
  const char* icon = "";   // its pictures in LittleGameAtlas are ui_MiniGame_<icon>_icon1 and _icon2
  const char* entry = "";  // picture in Common02Atlas for the lobby's button
  const char* name = "";   // text key of its name
  const char* atlas = "";  // atlas with the pictures of its levels
  const char* scene = "";  // large atlas for its levels, which is read ahead; empty: none
  GuideTargetType next = GuideTargetType::None;  // lesson target: the button to the next level
  GuideTrigger won{};
  ShopPartSource shop = ShopPartSource::littlegame;  // tells the shop that it was opened from this game
  bool closesOnOutsideTap = true;                    // a tap beside the window of a won level closes it
  InstallWindow android{}, ios{};
  bool includesEndTime = true;  // of the install window
  bool remindsLocked = false;   // its badge also shows while the game is locked
  bool goesOn = true;           // after a win, the player can go straight on to the next level
};

// Parameter for a mini-game's state: the level to play.
struct MiniGameParam : FsmParam {
  explicit MiniGameParam(int32_t level) : level(level) {}
  int32_t level;
};

// Members that the saved records of the mini-games have in common. Null: this game's record has no such member.
struct MiniGameRecord {
  Stored<bool>*played = nullptr, *clickedEnterBtn = nullptr;
  Stored<int32_t>* freePlayCount = nullptr;  // free replays used today
  StorageDictionary<int32_t, int32_t>* enterTimes = nullptr;
};

// How a level was begun, for the statistics.
enum class LevelEntry : int32_t { Play = 1, Video, Continue };

// One mini-game as the hub and its own screens see it: whether the player gets it, which levels are open, what a win
// brings. The rules of play are elsewhere, such as in PipeGame.
class MiniGameModel : public engine::Object {
 public:
  using Level = MiniGameLevel;
  explicit MiniGameModel(const MiniGame& game) : game(game) {}
  const MiniGame& game;
  virtual void PrepareScene() const;  // reads large pictures ahead while the player still chooses

  // --- the game
  virtual bool IsOpen() const;      // the player gets this game
  bool IsShowed() const;            // the player has seen it
  void SetClickedEnterBtn() const;  // notes that the player has seen it
  bool IsFirstSelectGame() const;   // the player began with it. Asking may choose it: see LittleGameManager
  bool GameIsUnlocked() const;      // false: the player gets it, but must reach a later main level first
  bool IsReminder() const;          // a level waits for its first win
  bool IsVIPReminder() const;       // a VIP level waits for its first win
  int32_t GetGameOrder() const;     // higher comes first
  virtual int32_t CoinsToUnlock() const { return 0; }
  virtual std::string GetTitle(const Level& level) const;  // the level's number
  virtual std::string GetListTitle(const Level& level) const { return GetTitle(level); }
  // Text of a level that is locked until the previous one is won.
  virtual const char* WhyEarly() const { return "&key.UI_ASMR_button_cannot_play"; }
  virtual bool IsNew(const Level&) const { return false; }  // a new part of it has opened
  // The player's progress in a level that takes several visits.
  struct Progress {
    float part = 0;
    std::string text;
  };
  virtual Progress GetProgress(const Level&) const { return {}; }
  // What it took to win a level for the first time, for the success window. Without an icon, nothing is shown.
  struct Feat {
    std::string name, icon;
    int32_t count = 0;
  };
  virtual Feat GetFeat(const Level&) const { return {}; }
  std::string IconName(int32_t kind) const;  // kind 1: to choose the game, 2: for its tab
  virtual const ViewKind& Page() const;      // its page in the hub, a MiniGamePage

  // --- its levels, in the order in which they are played
  virtual std::vector<const Level*> Levels(ELittleGameTabType tab) const;
  virtual std::vector<const Level*> Levels() const = 0;  // all, in the order of their table
  const Level* Find(int32_t level) const;
  LevelStatus GetLevelStatus(int32_t level) const;
  virtual bool AwaitsFirstWin(const Level& level) const;  // never won, but can be played now; decides about all badges
  int32_t GetUnlockLevel(const Level& level) const;       // the main level that opens it; 0: not available yet
  virtual int32_t GetPassTimes(int32_t level) const = 0;
  virtual bool PlaysAgain() const { return true; }  // levels that were won can be played again
  // Returns true once after a level has opened, so that the list can show it.
  virtual bool TakeOpened(const Level&) { return false; }
  bool CanEnterFree(int32_t level) const;             // false: today's free replays of won levels are used up
  int32_t GetNextPlayLevelId(int32_t level) const;    // 0: it was the last one of its tab
  std::string GetAvatarInfoString(int32_t id) const;  // tells where it is won; empty: not in this game

  // --- playing a level
  // With `force`, it begins even if the game is running already, such as for the next level.
  virtual void EnterLevel(int32_t level, LevelEntry how, bool force = false);
  engine::Task<> EnterByVideo(int32_t level);
  engine::Task<bool> WatchVideo() const;  // true: watched to the end. Tells the player if there is no video
  engine::Task<> Start();                 // makes it the player's first game and begins its first level
  int32_t GetCurPlayLevel() const { return current_; }
  // Books the win, the avatars and the rewards of a first win together. The rewards stay in PendingReward until a
  // screen shows them.
  std::vector<ItemData> Win(int32_t level);
  void Lose() { ++lost_; }
  // Call it before another try after a failure. Returns false if the level was won before and today's free replays are
  // used up.
  bool Replay(int32_t level);
  void ShowRv() { helped_ = true; }                          // a video has helped the player in this level
  virtual void SendResultBi(std::string_view result) const;  // such as "pass" or "quit"
  void NewDay() const;

 protected:
  virtual void OnAdSuc(int32_t /*level*/) {}  // called when a video for this level was watched
  virtual bool IsOffered() const = 0;         // true: the player's group gets the game
  virtual int32_t FreePlaysADay() const = 0;
  virtual MiniGameRecord Record() const = 0;
  virtual void CountPass(int32_t level) = 0;
  virtual BiUtil::ItemChangeReasonArgs ReasonOf(int32_t level) const;  // for the rewards of a first win
  virtual std::shared_ptr<FsmParam> ParamOf(int32_t level) const { return std::make_shared<MiniGameParam>(level); }
  virtual int32_t EntryNumber(int32_t level) const { return level; }  // sent to the statistics when a level begins
  virtual void TellEntry(int32_t level, LevelEntry how) const;
  void Begin(int32_t level, LevelEntry how);
  std::string ResultType() const;  // how the level was begun, and whether a video helped

 private:
  void CountReplay(int32_t level);
  int32_t current_ = 1, lost_ = 0;
  bool helped_ = false;
};

// A mini-game with a saved record, a table of levels and settings of its own.
template <class Save, class Table, class Hub>
class TableGameModel : public MiniGameModel {
 public:
  using MiniGameModel::Levels;
  using MiniGameModel::MiniGameModel;
  std::vector<const Level*> Levels() const override {
    std::vector<const Level*> levels;
    for (auto& row : Table::Instance()->LevelList()) levels.push_back(&row);
    return levels;
  }

 protected:
  bool IsOffered() const override {
    auto group = Hub::Instance().Group();
    return !group || group->Show;
  }
  int32_t FreePlaysADay() const override {
    auto free = Hub::Instance().freeCount();
    return free ? free->Count : 0;
  }
  MiniGameRecord Record() const override {
    auto& save = GetStorage<Save>();
    return {&save.played, &save.clickedEnterBtn, &save.freePlayCount, &save.enterTimes};
  }
};
// A mini-game whose record counts how often each level was won.
template <class Save, class Table, class Hub>
class PuzzleModel : public TableGameModel<Save, Table, Hub> {
 public:
  using TableGameModel<Save, Table, Hub>::TableGameModel;
  int32_t GetPassTimes(int32_t level) const override {
    auto info = GetStorage<Save>().levelInfos.Get(level);
    return info ? *info->passTime : 0;
  }

 protected:
  void CountPass(int32_t level) override {
    auto info = GetStorage<Save>().levelInfos.GetOrAdd(level);
    info->id = level;
    ++info->passTime;
  }
};
