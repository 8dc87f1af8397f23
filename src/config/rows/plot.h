#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "config/rows/scene.h"

// The story game.

namespace Plot {
// Configs/Plot/chapter
struct Chapter {
  int32_t Id = 0;
  int32_t ResourceId = 0;  // id of the chapter's folder
  std::string Icon;
  int32_t UnlockLevel = 0;     // unused
  int32_t UnlockLevel2 = 0;    // unused
  int32_t UnlockPreLevel = 0;  // unused
  int32_t ChapterRewardId = 0;
  int32_t ChapterRewardCnt = 0;
  int32_t Type = 0;  // ChapterType; read only by the tables' test
  std::string BgmName;
};

// Configs/Plot/selection
struct Selection {
  int32_t Id = 0;
  std::vector<int32_t> SelectResult;     // above 0: the right choice
  std::vector<std::string> SelectIcons;  // of PlotAtlas, or with the name of another atlas in front
};

// Configs/Plot/level
struct Level {
  int32_t Id = 0;
  int32_t MiniGameId = 0;  // chapter that it belongs to
  int32_t LevelType = 0;
  int32_t SubLevelId = 0;     // Plot.Selection or Plot.AsmrLevelConfig
  int32_t UnlockLevelID = 0;  // main level
  int32_t RewardId = 0;
  int32_t RewardCount = 0;
  std::string Icon;  // like SelectIcons: what the bubble shows; empty: the picture that the chapter's template names
  int32_t UnlockGameCoinDemand = 0;  // mini-game coins to open it
};

// Configs/Plot/asmrlevelconfig: a soothing scene.
struct AsmrLevelConfig : SceneView {
  int32_t Id = 0;
  int32_t ResId = 0;            // its own sounds and music are in Plot/ASMR/<ResId>/Audio/; others are common
  std::vector<float> GroupIds;  // ids, though written as decimals
  std::string BgMusic;
};

// Configs/Plot/asmrgroupconfig, asmrstepconfig
struct AsmrGroupConfig : SceneGroup {};
struct AsmrStepConfig : SceneStep {};
}  // namespace Plot
