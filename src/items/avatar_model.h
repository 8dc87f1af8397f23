#pragma once
#include <array>
#include <vector>
#include "config/rows/game.h"
#include "config/table.h"
#include "core/enums/lobby.h"
#include "core/sub_system.h"

// What other players see of the player: a portrait, the frame around it and the badge beside it. All three are items,
// so they can be given as rewards. Portraits and frames are also unlocked by levels, and some of them expire. The event
// "PortraitChange" is raised when the appearance or the unlocked items change.
class AvatarModel : public GlobalSystem<AvatarModel>, public IInitable {
 public:
  using Kind = UIPortraitSetViewTabType;  // Avatar, Frame, Badge
  using UnLockType = AvatarModelUnLockType;

  void Init() override;
  void CheckState();  // called at login, because the save may have changed

  // The selected items; null or 0 if there is none.
  RowRef<Avatar> UsingAvatar();
  RowRef<AvatarFrame> UsingFrame();
  RowRef<Badge> UsingBadge();
  int32_t UsingBadgeItemId();
  void UseAvatar(int32_t id) { Use(Kind::Avatar, id); }  // ignored while the item is locked
  void UseAvatarFrame(int32_t id) { Use(Kind::Frame, id); }
  void UseBadge(int32_t id) { Use(Kind::Badge, id); }

  bool IsUnlocked(int32_t id) const;
  // endTime: server time in ms at which a time-limited item expires. If it has already passed, the item isn't unlocked.
  // Items without a time limit ignore it.
  void UnLock(int32_t id, uint64_t endTime = 0);
  bool IsLimit(int32_t id) const;
  bool IsOutTime(const Avatar& row) const;
  void OnMiniGameReward(int32_t id);
  void CheckAllLimit();  // takes back expired items

  // Red points, which mark new items
  bool HaveRedPoint(Kind kind, int32_t id) const;
  bool ShouldShowRedPoint(Kind kind) const;
  bool ShouldShowRedPoint() const;
  void CloseRedPoint(Kind kind, int32_t id);
  void CloseAllRedPoint();

  bool IsActivity() const;                        // true once the player may change their appearance
  static constexpr char kUnseen[] = "Portraits";  // the `Unseen` list of items won in levels and mini-games

 private:
  void Use(Kind kind, int32_t id);
  void UseDefault(Kind kind);
  void UnlockByLevel(int32_t level);
  void OnGameWin();
  void OnScrewGameWin();
};
