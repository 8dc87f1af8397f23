#pragma once
#include "config/rows/user_segmentation.h"
#include "config/table.h"
#include "core/device/sdk_events.h"
#include "core/sub_system.h"

struct Shop;

// Remembers for a month what the rules measure.
class UserSegmentationController : public GlobalSystem<UserSegmentationController> {
 public:
  void AddPurchasedRecord(const Shop& row);
  void AddRvRecord(int32_t count);
  void AddEnterLevelTimes();
};

// Which kind of player this is, by the rules of the tables, and the groups of offers that go with it. Anew each day,
// and when it becomes known where he came from.
class UserSegmentationManager : public GlobalSystem<UserSegmentationManager>, public IInitable {
 public:
  void Init() override;
  void GetMarketingInfo() { ReloadUserSegmentation(true); }

  int32_t SegmentationId() const { return segId_; }
  int32_t BasicSegmentationId() const { return basicSegId_; }
  int32_t StartGiftPackId() { return Group(&UserSegmentation::Mapping::StartGiftPack); }  // 100: nothing is said
  int32_t BeginnerGiftPackId() { return Group(&UserSegmentation::Mapping::BeginnerGiftPack); }

 private:
  void OnLoginSuccess() { ReloadUserSegmentation(false); }
  void OnLateLogin(const SDKEvents::LoginEvent&) { ReloadUserSegmentation(false); }  // the player was home already
  void ReloadUserSegmentation(bool anew);
  int32_t Group(int32_t UserSegmentation::Mapping::* column);
  int32_t segId_ = 1001, basicSegId_ = 1000;
  RowRef<UserSegmentation::Mapping> mapping_;
};
