#pragma once
#include <cstdint>

// Season passes.

enum class GoldenPassRewardStatus : int32_t {
  Lock,  // not reached, or paid track not bought
  Available,
  Received,
};
// Returns the text that says why a gift can't be claimed yet: the season is over, or the player must first reach the
// step, buy the pass, or both.
inline const char* MissingForGift(bool open, bool paid, bool bought, bool reached) {
  return !open             ? "&key.UI_Christmas_notice_end"
         : !paid || bought ? "&key.UI_bp_FreeReward1"
         : reached         ? "&key.UI_bp_PaidReward2"
                           : "&key.UI_bp_PaidReward1";
}

// Unused, like all the names for the later seasons below.
enum class GoldenPassScrollStatus : int32_t {
  Enter,  // until the progress animation starts
  AutoScroll,
  Normal,
};

using GoldenPass2RewardStatus = GoldenPassRewardStatus;
using GoldenPass2ScrollStatus = GoldenPassScrollStatus;
using GoldenPass3RewardStatus = GoldenPassRewardStatus;
using GoldenPass3ScrollStatus = GoldenPassScrollStatus;
using GoldenPass4RewardStatus = GoldenPassRewardStatus;
using GoldenPass4ScrollStatus = GoldenPassScrollStatus;
using GoldenPass5RewardStatus = GoldenPassRewardStatus;
using GoldenPass5ScrollStatus = GoldenPassScrollStatus;
using GoldenPass6RewardStatus = GoldenPassRewardStatus;
using GoldenPass6ScrollStatus = GoldenPassScrollStatus;
using GoldenPass7RewardStatus = GoldenPassRewardStatus;
using GoldenPass7ScrollStatus = GoldenPassScrollStatus;
using GoldenPass8RewardStatus = GoldenPassRewardStatus;
using GoldenPass8ScrollStatus = GoldenPassScrollStatus;
using GoldenPass9RewardStatus = GoldenPassRewardStatus;
using GoldenPass9ScrollStatus = GoldenPassScrollStatus;
using GoldenPass10RewardStatus = GoldenPassRewardStatus;
using GoldenPass10ScrollStatus = GoldenPassScrollStatus;
using GoldenPass11RewardStatus = GoldenPassRewardStatus;
using GoldenPass11ScrollStatus = GoldenPassScrollStatus;
using GoldenPass12RewardStatus = GoldenPassRewardStatus;
using GoldenPass12ScrollStatus = GoldenPassScrollStatus;

enum class EScrewGoldenPassRewardStatus : int32_t { Lock, Available, Received };
