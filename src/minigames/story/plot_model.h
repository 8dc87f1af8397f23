#pragma once
#include "config/hub/modules/plot.h"
#include "config/mini_game_config_managers.h"
#include "minigames/hub/mini_game_model.h"

extern const MiniGame kPlot;

// A game of stories. The hub lists their chapters as if they were levels. A chapter has levels of its own, the parts,
// which are played one after the other on its screen.
class PlotModel : public MiniGameModel {
 public:
  using MiniGameModel::Levels;
  using MiniGameModel::MiniGameModel;
  void PrepareScene() const override;
  std::vector<const Level*> Levels() const override;
  int32_t GetPassTimes(int32_t chapter) const override;
  std::string GetTitle(const Level& chapter) const override;
  const char* WhyEarly() const override { return "&key.UI_asmr2_tips"; }
  Progress GetProgress(const Level& chapter) const override;
  int32_t CoinsToUnlock() const override;  // the price of all levels together
  bool PlaysAgain() const override { return false; }
  bool TakeOpened(const Level& chapter) override;
  bool IsNew(const Level& chapter) const override;
  void SendResultBi(std::string_view) const override {}  // each of a chapter's own levels sends its result
  bool AwaitsFirstWin(const Level& chapter) const override { return IsNew(chapter); }

  // --- the levels of a chapter
  using Part = Plot::Level;
  std::vector<const Part*> PartsOf(int32_t chapter) const;
  const Part* CurrentPart(int32_t chapter) const;  // null: all are won
  bool IsWon(const Part& part) const;
  ItemData Claim(const Part& part);  // marks it as won and grants its reward, only once

  // Players of both games pay for a level with the coins that levels bring; others need a main level.
  bool IsReached(const Part& part) const;
  int32_t PriceOf(const Part& part) const;  // 0: paid already, or free
  bool Enter(const Part& part);             // false: the player can't enter it yet
  void MarkSeen(const Part& part) const;    // the player has seen it, so that no badge reminds of it any more

  bool IsTold(int32_t chapter) const;  // the player has seen its introduction
  void SetTold(int32_t chapter);

 protected:
  bool IsOffered() const override;
  int32_t FreePlaysADay() const override { return 0; }
  MiniGameRecord Record() const override;
  void CountPass(int32_t chapter) override;
  BiUtil::ItemChangeReasonArgs ReasonOf(int32_t chapter) const override;
  void TellEntry(int32_t chapter, LevelEntry how) const override;

 private:
  const Part* NewLevel() const;  // that the player hasn't looked at; null: none
  void MakeChapters() const;
  int32_t finished_ = 0;                 // the chapter whose end the list hasn't shown yet
  mutable std::vector<Level> chapters_;  // as levels for the hub, with one more that is still to come
};
