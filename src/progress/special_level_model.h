#pragma once
#include <optional>
#include "config/rows/game_system.h"
#include "core/enums/match.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "progress/match_param.h"
#include "ui/view.h"

// The challenge levels of the card album. A challenge opens for a limited time after the player has won some main
// levels, and pays cards when it is won. The next one can follow on the next day. Its times are measured by the
// device's clock.
class TMatchSpecialLevelModel : public GlobalSystem<TMatchSpecialLevelModel>, public IInitable {
 public:
  using Stage = TMatchSpecialLevelModelStage;
  void Init() override;

  // The last challenge repeats until its MaxFailTimes is reached. Null if the table has no row for the saved index.
  RowRef<SpecialLevel> GetCurrentCfg() const;
  bool PassAll() const { return !GetCurrentCfg(); }
  bool IsOpen() const;
  bool IsInOpening() const;
  bool ShowSpecialLevel() const;                      // true if the lobby's level button should open it
  int64_t GetLeftOpeningTime() const;                 // ms
  bool NeedOpenSpecialMainView(LobbyTurn turn = {});  // opens the start window if it is due; true if it did
  void EnterGame();
  void ChallengeSuccess();
  bool TryToShowGetRewardView(LobbyTurn turn = {});  // shows the cards that were won

  // --- single steps, public for the developers' menu
  void CheckSpecialLevelOpen();
  void SetOpenStorage();
  void OnCrossDay();

 private:
  void OnLogin() { isStart_ = true; }
  void OnLobby() { isPlaying_ = false; }
  void OnWin();
  void OnTick();
  void ChallengeFailed();
  bool isStart_ = false, isPlaying_ = false;
};

struct SpecialLevelPrepareViewParam : UIViewParam {
  using UIViewParam::UIViewParam;
  std::string source;  // "main" or "card", for analytics
};

// Parameter of the window in which the player opens a pack of cards.
struct UICollectCardGetCardRewardViewParam : UIViewParam {
  using UIViewParam::UIViewParam;
  ItemData itemData;
  engine::Callback<void()> CloseAction;
  engine::Ref<engine::Node> flyObj;  // if set, flies into the pack first
  BiUtil::ItemChangeReasonArgs args;
};
