#pragma once
#include <optional>
#include "config/rows/game_system.h"
#include "core/enums/match.h"
#include "core/item_data.h"
#include "core/services/analytics_service.h"
#include "core/sub_system.h"
#include "progress/match_param.h"
#include "ui/view.h"

// The challenge levels of the card album. One opens after some won main levels, for a limited time; won, it pays cards.
// The next one follows a day later. All times are the device's.
class TMatchSpecialLevelModel : public GlobalSystem<TMatchSpecialLevelModel>, public IInitable {
 public:
  using Stage = TMatchSpecialLevelModelStage;
  void Init() override;

  RowRef<SpecialLevel> GetCurrentCfg() const;  // none once all are passed
  bool PassAll() const { return !GetCurrentCfg(); }
  bool IsOpen() const;
  bool IsInOpening() const;
  bool ShowSpecialLevel() const;                      // the lobby's level button leads to it
  int64_t GetLeftOpeningTime() const;                 // ms
  bool NeedOpenSpecialMainView(LobbyTurn turn = {});  // true: it was due, and its start window opens
  void EnterGame();
  void ChallengeSuccess();
  bool TryToShowGetRewardView(LobbyTurn turn = {});  // the cards that were won

  // --- its steps, for developers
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
  std::string source;  // "main" or "card"; the statistics get it
};

// A pack of cards that is opened before the player's eyes.
struct UICollectCardGetCardRewardViewParam : UIViewParam {
  using UIViewParam::UIViewParam;
  ItemData itemData;
  engine::Callback<void()> CloseAction;
  engine::Ref<engine::Node> flyObj;  // flies into the pack first
  BiUtil::ItemChangeReasonArgs args;
};
