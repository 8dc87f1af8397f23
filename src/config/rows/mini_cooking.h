#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "config/rows/mini_games.h"

// The cooking game.

namespace MiniCooking {
// Configs/MiniCooking/level
struct Level : ::MiniGameLevel {};

// Configs/MiniCooking/levelconfig: a kitchen.
struct LevelConfig {
  int32_t Id = 0;
  int32_t Version = 0;  // a higher one rebuilds old progress
  std::string Name;
  std::string Icon;
  std::string BgRes;                      // part of two sprite names
  int32_t TimeScale = 0;                  // percent
  int32_t DefaultPrice = 0;               // of the product, before upgrades
  int32_t DefaultMoney = 0;               // at the start
  std::vector<int32_t> DefaultDevices;    // there from the start
  std::vector<int32_t> UpgradeDevices;    // offered, in this order
  std::vector<int32_t> TaskDevices;       // what items must pass for the main task
  std::vector<int32_t> TaskDeviceLevels;  // level of each
  std::vector<int32_t> Task;              // task, amount
  std::vector<int32_t> LoopTaskdevices;
  std::vector<int32_t> LoopTaskdeviceLevels;
  std::vector<int32_t> LoopTask;  // task, amount; follows the main one
  int32_t ProductPosPrice = 0;    // of one more place
};

// Configs/MiniCooking/deviceupgrade
struct DeviceUpgrade {
  int32_t Id = 0;  // kitchen * 100 + n; n = 0 makes the items, others add to their price
  int32_t LevelId = 0;
  std::string Icon;
  std::string BgRes;
  std::string Name;  // text key
  int32_t MaxLevel = 0;
  std::vector<int32_t> UnlockPrice;  // by current level
  std::vector<int32_t> PriceAdd;     // by level, from 1
  std::vector<int32_t> TimeAdd;      // by level, from 1: seconds from one item to the next
};

// Configs/MiniCooking/task
struct Task {
  int32_t Id = 0;  // kitchen * 100 + n
  int32_t Level = 0;
  std::string Icon;
  std::string Type;  // order or cash
};

// Configs/MiniCooking/audio
struct Audio {
  int32_t Id = 0;        // MiniCooking.AudioId: what the sound is for
  std::string AudioRes;  // a sound of the game
};
}  // namespace MiniCooking
