#pragma once
#include <vector>
#include "core/enums/tasks.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "storage/tasks.h"

// Three boxes for beginners, claimed one after the other. Each needs a certain main level, and the second and third
// also wait for the following days. They never expire.
class NewbeTaskController : public GlobalSystem<NewbeTaskController>, public IInitable {
 public:
  static constexpr int32_t kBoxes = 3;
  void Init() override;

  bool IsOpen() const;
  int32_t Current() const;  // the box to be claimed next, from 1
  ENewbeTaskState StateOf(int32_t box) const;
  int32_t TargetOf(int32_t box) const;    // the level that has to be passed
  int64_t StartsInMs(int32_t box) const;  // 0: it has begun
  int32_t LeftBoxes() const;
  static int32_t Passed();
  static std::vector<ItemData> RewardsOf(int32_t box);
  std::vector<ItemData> Claim();  // grants the current box; empty: it isn't ready

  int32_t TakeShownLevel();  // returns the level that was shown last, and notes the current one as shown
  enum class Due : uint8_t { Nothing, Welcome, Today, Reward };
  Due DueAtHome() const;
  void OnShown(Due what);
  void OnFound();  // the player opened the window unasked, so it needn't be announced
  void NewDay();

 private:
  void OnLogin();
  void OnHome();
  void OnBack() { ++returns_; }
  void Wake();                       // updates the boxes whose time or level has come
  int32_t shown_ = 0, returns_ = 0;  // level shown last; returns home since the login
};
