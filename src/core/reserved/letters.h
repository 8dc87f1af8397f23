#pragma once
#include <cstdint>
#include <string>

// Mail of the old system: gifts and answers from support. The current mail uses protocol messages.

struct ClaimRewards {
  std::string id;
  bool status = false;
};

struct ComplainMsg {
  std::string _id, updateAt, createdAt, user_message, reply_message, PT, email;
  float IAP = 0;
  std::string LevelId, FBID, FBName, DeviceModule, OSVersion, CPU, MemorySize;
  int32_t sourceType = 0;
  std::string _serverDate;
  int64_t _svrTs = 0;
  int32_t PID = 0, __v = 0;
};

struct LetterRewards {
  struct RewardContent {
    int32_t energy = 0, diamond = 0, coin = 0;
  };
  struct Info {
    std::string title, message;
  };
  std::string _id, updatedAt, createdAt;
  int32_t playerId = 0;
  RewardContent content;
  Info info;
  int32_t type = 0, status = 0, __v = 0;
};
