#pragma once
#include "config/rows/user_segmentation.h"
#include "config/table.h"
#include "core/device/sdk_events.h"
#include "core/sub_system.h"

struct Shop;

// Records what the rules for segments measure, and keeps it for a month.
class UserSegmentationController : public GlobalSystem<UserSegmentationController> {
 public:
  void AddPurchasedRecord(const Shop& row);
  void AddRvRecord(int32_t count);
  void AddEnterLevelTimes();
};

// Determines the player's segment by the rules in the tables, and the groups of offers that belong to it. This is
// repeated at the first login of each day and, once it is known how the player found the game, about every minute.
class UserSegmentationManager : public GlobalSystem<UserSegmentationManager>, public IInitable {
 public:
  void Init() override;
  void GetMarketingInfo() { ReloadUserSegmentation(true); }

  int32_t SegmentationId() const { return segId_; }
  int32_t BasicSegmentationId() const { return basicSegId_; }
  int32_t StartGiftPackId() { return Group(&UserSegmentation::Mapping::StartGiftPack); }  // 100: not set
  int32_t BeginnerGiftPackId() { return Group(&UserSegmentation::Mapping::BeginnerGiftPack); }

 private:
  void OnLoginSuccess() { ReloadUserSegmentation(false); }
  void OnLateLogin(const SDKEvents::LoginEvent&) { ReloadUserSegmentation(false); }  // may come after LOGIN_SUCCESS
  void ReloadUserSegmentation(bool anew);
  int32_t Group(int32_t UserSegmentation::Mapping::* column);
  int32_t segId_ = 1001, basicSegId_ = 1000;
  RowRef<UserSegmentation::Mapping> mapping_;
};
