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

// The first and the last moment at which those who get a game have installed the app, in ms.
struct InstallWindow {
  std::string Game::Global::*from, Game::Global::*to;
};

// What tells one mini-game from another.
struct MiniGame {
  ELittleGameType type{};
  FsmStateType state{};
  eAdReward ad{};
  BiUtil::GameEventType enter{}, result{}, head{};
  BiUtil::ItemChangeReason reason{};
  const char* key = "";                          // of its files; its templates end in it
  const char* icon = "";                         // in LittleGameAtlas: ui_MiniGame_<icon>_icon1, and 2
  const char* entry = "";                        // in Common02Atlas, on the lobby's button
  const char* name = "";                         // text
  const char* atlas = "";                        // pictures of its levels
  const char* scene = "";                        // what is seen while they are played, if that is large
  GuideTargetType next = GuideTargetType::None;  // the button to the next level
  GuideTrigger won{};
  ShopPartSource shop = ShopPartSource::littlegame;  // what its list opens for who may not play all
  bool besideEnds = true;                            // a tap beside the window of a won level leads on
  InstallWindow android{}, ios{};
  bool lastCounts = true;      // whoever installed at the very end of the window has it, too
  bool remindsLocked = false;  // its badge shows though the game isn't open yet
  bool goesOn = true;          // who has won a level may go on to the next one at once
};

// A level of a mini-game, as its state gets it.
struct MiniGameParam : FsmParam {
  explicit MiniGameParam(int32_t level) : level(level) {}
  int32_t level;
};

// What the saved records of all mini-games share. None: its record doesn't have it.
struct MiniGameRecord {
  Stored<bool>*played = nullptr, *clickedEnterBtn = nullptr;
  Stored<int32_t>* freePlayCount = nullptr;  // replays today
  StorageDictionary<int32_t, int32_t>* enterTimes = nullptr;
};

// How a level was begun, for the statistics.
enum class LevelEntry : int32_t { Play = 1, Video, Continue };

// One mini-game, as the hub and its own screens see it: who gets it, which levels are open, what a won one brings. The
// games themselves only play.
class MiniGameModel : public engine::Object {
 public:
  using Level = MiniGameLevel;
  explicit MiniGameModel(const MiniGame& game) : game(game) {}
  const MiniGame& game;
  virtual void PrepareScene() const;  // what is large in it is read while the player still chooses

  // --- the game
  virtual bool IsOpen() const;      // this player gets it
  bool IsShowed() const;            // he has seen it
  void SetClickedEnterBtn() const;  //
  bool IsFirstSelectGame() const;   // he began with it. Asking may choose it: see LittleGameManager
  bool GameIsUnlocked() const;      // not all that he gets are open from the start
  bool IsReminder() const;          // a level waits for its first win
  bool IsVIPReminder() const;       // and one of those that paying players have
  int32_t GetGameOrder() const;     // higher comes first
  virtual int32_t CoinsToUnlock() const { return 0; }
  virtual std::string GetTitle(const Level& level) const;  // its number
  virtual std::string GetListTitle(const Level& level) const { return GetTitle(level); }
  // What a level says that waits for the one before it.
  virtual const char* WhyEarly() const { return "&key.UI_ASMR_button_cannot_play"; }
  virtual bool IsNew(const Level&) const { return false; }  // something in it has opened
  // How far a level is that takes several visits.
  struct Progress {
    float part = 0;
    std::string text;
  };
  virtual Progress GetProgress(const Level&) const { return {}; }
  // What a first pass took, for its end. No icon: nothing worth telling.
  struct Feat {
    std::string name, icon;
    int32_t count = 0;
  };
  virtual Feat GetFeat(const Level&) const { return {}; }
  std::string IconName(int32_t kind) const;  // 1 to choose it, 2 its tab
  virtual const ViewKind& Page() const;      // a MiniGamePage, for the hub

  // --- its levels, in the order in which they are played
  virtual std::vector<const Level*> Levels(ELittleGameTabType tab) const;
  virtual std::vector<const Level*> Levels() const = 0;  // all, in the order of their table
  const Level* Find(int32_t level) const;
  LevelStatus GetLevelStatus(int32_t level) const;
  virtual bool AwaitsFirstWin(const Level& level) const;  // and he can play it now: what all marks ask
  int32_t GetUnlockLevel(const Level& level) const;       // main level; 0: it isn't there yet
  virtual int32_t GetPassTimes(int32_t level) const = 0;
  virtual bool PlaysAgain() const { return true; }  // what was won
  // True once: it has come open since the list was last seen, which shows that.
  virtual bool TakeOpened(const Level&) { return false; }
  bool CanEnterFree(int32_t level) const;             // else only for a video
  int32_t GetNextPlayLevelId(int32_t level) const;    // 0: it was the last one of its tab
  std::string GetAvatarInfoString(int32_t id) const;  // where it is won; empty: not here

  // --- playing one
  // Forced also while the game runs already, as for its next level.
  virtual void EnterLevel(int32_t level, LevelEntry how, bool force = false);
  engine::Task<> EnterByVideo(int32_t level);
  engine::Task<bool> WatchVideo() const;  // or a word on why there is none. True: it was earned
  engine::Task<> Start();                 // its first level, for who chose it first
  int32_t GetCurPlayLevel() const { return current_; }
  // Pass, avatars and what the first pass brings are booked together. The rewards wait until somebody shows them.
  std::vector<ItemData> Win(int32_t level);
  void Lose() { ++lost_; }
  // Once more after a failure. False: a passed level, and the free replays of today are used up.
  bool Replay(int32_t level);
  void ShowRv() { helped_ = true; }                          // a video helped him in this level
  virtual void SendResultBi(std::string_view result) const;  // pass, quit
  void NewDay() const;

 protected:
  virtual void OnAdSuc(int32_t /*level*/) {}  // a video for this level was watched
  virtual bool IsOffered() const = 0;         // to the player's group
  virtual int32_t FreePlaysADay() const = 0;
  virtual MiniGameRecord Record() const = 0;
  virtual void CountPass(int32_t level) = 0;
  virtual BiUtil::ItemChangeReasonArgs ReasonOf(int32_t level) const;  // of what its first pass brings
  virtual std::shared_ptr<FsmParam> ParamOf(int32_t level) const { return std::make_shared<MiniGameParam>(level); }
  virtual int32_t EntryNumber(int32_t level) const { return level; }  // for the statistics of an entry
  virtual void TellEntry(int32_t level, LevelEntry how) const;
  void Begin(int32_t level, LevelEntry how);
  std::string ResultType() const;  // how the level was begun, and whether a video helped

 private:
  void CountReplay(int32_t level);
  int32_t current_ = 1, lost_ = 0;
  bool helped_ = false;
};

// One that has a record, a table of levels and settings of its own.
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
// Its record counts the passes of each level, and nothing else.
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
