#pragma once
#include <vector>
#include "core/enums/tasks.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "storage/tasks.h"

// Three boxes for beginners, one after the other: each wants a main level, and the second and third wait for the next
// days. They never run out.
class NewbeTaskController : public GlobalSystem<NewbeTaskController>, public IInitable {
 public:
  static constexpr int32_t kBoxes = 3;
  void Init() override;

  bool IsOpen() const;
  int32_t Current() const;  // the box to be claimed next, from 1
  ENewbeTaskState StateOf(int32_t box) const;
  int32_t TargetOf(int32_t box) const;    // a level to be passed
  int64_t StartsInMs(int32_t box) const;  // 0: it has begun
  int32_t LeftBoxes() const;
  static int32_t Passed();
  static std::vector<ItemData> RewardsOf(int32_t box);
  std::vector<ItemData> Claim();  // of the present box, granted; empty: it isn't ready

  int32_t TakeShownLevel();  // as far as the player knows; from now on it is the present one
  enum class Due : uint8_t { Nothing, Welcome, Today, Reward };
  Due DueAtHome() const;
  void OnShown(Due what);
  void OnFound();  // by himself: he needn't be told of it
  void NewDay();

 private:
  void OnLogin();
  void OnHome();
  void OnBack() { ++returns_; }
  void Wake();                       // boxes whose time or level has come
  int32_t shown_ = 0, returns_ = 0;  // since the login
};
