#pragma once
#include <vector>
#include "core/services/away_service.h"
#include "core/sub_system.h"
#include "engine/object/callback.h"

// Tells the game when the player leaves the app and when they return. Also knows whether the game itself has sent them
// away.
class GamePauseManager : public GlobalSystem<GamePauseManager>, public IOnApplicationPause, public AwayService {
 public:
  void OnApplicationPause(bool paused) override;
  void AddCallback(engine::Callback<void()> resumed);  // called once, at the next return
  void RegisterPauseReason(PauseReasonMask reason) override { pauseReason_ |= uint8_t(reason); }
  void SetUrlOpening() override { urlOpening_ = true; }
  bool SentAway() const { return pauseReason_ != 0 || urlOpening_; }  // true: the game itself has opened another app

 private:
  uint8_t pauseReason_ = 0;
  bool urlOpening_ = false;
  int64_t left_ = 0;  // when the player left: device time, in ms
  std::vector<engine::Callback<void()>> resumed_;
  Service<AwayService> service_{this};
};
