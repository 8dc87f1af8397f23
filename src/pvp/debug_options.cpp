#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/pvp.h"
#include "core/game.h"
#include "liveops/framework/debug_record.h"
#include "pvp/duel/duel_param.h"
#include "pvp/event/duel_event.h"

namespace {

int32_t level = 1, difficulty = 1;

void Fight() {
  auto& duels = *PVPActivityController::Instance();
  duels.SetOpponent({.isRobot = true,
                     .playerId = 99999,
                     .playerName = "DebugRobot",
                     .levelId = level,
                     .avatar = 1001,
                     .avatarFrame = 1101,
                     .robotDifficlty = difficulty,
                     .winStreakCnt = 1});
  auto param = std::make_shared<FsmParamPVP>();
  param->level = level;
  param->layoutCfg = *Config::PVPConfigManager::Instance()->GetLayout(level);
  param->isRobot = true;
  Main::Game()->Fsm().ChangeState(FsmStateType::PVP, param);
}
[[maybe_unused]] const bool options = AddDebugOptions(
    "[其它]PVP", {Live("PVPLevelId", "指定关卡ID", 1, []() -> auto& { return level; }),
                  Live("PVPRobotDifficult", "设置机器人难度", 2, []() -> auto& { return difficulty; }),
                  Press("EnterPVPLevel", "进入指定PVP关卡", 3, &Fight), Press("ResetPVPStorage", "重置pvp存档", 6, [] {
                    PvpRecords().Clear();
                    EventDispatcher::Instance().DispatchEvent(EventName::PVPClaimReward);
                  })});

}  // namespace
