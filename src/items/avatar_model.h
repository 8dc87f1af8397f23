#pragma once
#include <array>
#include <vector>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/enums/lobby.h"
#include "core/sub_system.h"

// How the player looks to others: his portrait, the frame around it and the badge beside it. All three are items, so
// rewards bring them; portraits and frames also come with levels, and some stay for a time only. "PortraitChange" tells
// of every change.
class AvatarModel : public GlobalSystem<AvatarModel>, public IInitable {
 public:
  using Kind = UIPortraitSetViewTabType;  // Avatar, Frame, Badge
  using UnLockType = AvatarModelUnLockType;

  void Init() override;
  void CheckState();  // after each login: the save may be another one

  // What is worn; none: nothing is
  RowRef<Avatar> UsingAvatar();
  RowRef<AvatarFrame> UsingFrame();
  RowRef<Badge> UsingBadge();
  int32_t UsingBadgeItemId();
  void UseAvatar(int32_t id) { Use(Kind::Avatar, id); }  // nothing while it is locked
  void UseAvatarFrame(int32_t id) { Use(Kind::Frame, id); }
  void UseBadge(int32_t id) { Use(Kind::Badge, id); }

  bool IsUnlocked(int32_t id) const;
  // End: the server's time at which one that stays for a time goes again. One that is past counts as none.
  void UnLock(int32_t id, uint64_t endTime = 0);
  bool IsLimit(int32_t id) const;
  bool IsOutTime(const Avatar& row) const;
  void OnMiniGameReward(int32_t id);
  void CheckAllLimit();  // takes back what is over

  // Marks on what is new
  bool HaveRedPoint(Kind kind, int32_t id) const;
  bool ShouldShowRedPoint(Kind kind) const;
  bool ShouldShowRedPoint() const;
  void CloseRedPoint(Kind kind, int32_t id);
  void CloseAllRedPoint();

  bool IsActivity() const;                        // the player may choose his looks
  static constexpr char kUnseen[] = "Portraits";  // those that levels and games have brought, until he is shown them

 private:
  void Use(Kind kind, int32_t id);
  void UseDefault(Kind kind);
  void UnlockByLevel(int32_t level);
  void OnGameWin();
  void OnScrewGameWin();
};
