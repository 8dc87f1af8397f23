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
  int32_t Version = 0;  // when it rises, players start over in this kitchen unless it is finished
  std::string Name;
  std::string Icon;
  std::string BgRes;                      // shows the picture MiniCooking/Back_<BgRes>
  int32_t TimeScale = 0;                  // speed of the machines, guests and items, in percent
  int32_t DefaultPrice = 0;               // price of the product before upgrades
  int32_t DefaultMoney = 0;               // money at the start
  std::vector<int32_t> DefaultDevices;    // devices at the start
  std::vector<int32_t> UpgradeDevices;    // devices that can be upgraded, in this order
  std::vector<int32_t> TaskDevices;       // devices that an item must pass to count for the main task
  std::vector<int32_t> TaskDeviceLevels;  // level that each of them must have
  std::vector<int32_t> Task;              // task, amount
  std::vector<int32_t> LoopTaskdevices;
  std::vector<int32_t> LoopTaskdeviceLevels;
  std::vector<int32_t> LoopTask;  // task, amount; repeats after the main task
  int32_t ProductPosPrice = 0;    // price of another place for products
};

// Configs/MiniCooking/deviceupgrade
struct DeviceUpgrade {
  int32_t Id = 0;  // kitchen * 100 + n; n = 0 makes the items, the others raise their price
  int32_t LevelId = 0;
  std::string Icon;
  std::string BgRes;
  std::string Name;  // text key
  int32_t MaxLevel = 0;
  std::vector<int32_t> UnlockPrice;  // by current level
  std::vector<int32_t> PriceAdd;     // by level, from 1
  std::vector<int32_t> TimeAdd;      // seconds between two items, by level from 1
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
