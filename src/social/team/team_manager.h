#pragma once
#include <vector>
#include "core/services/team_service.h"
#include "core/sub_system.h"

struct TMatchResultExecuteEvent;

// The player's team. Its server knows who belongs to it; the save remembers the team until that has answered.
class TeamManager : public GlobalSystem<TeamManager>, public IInitable, public TeamService {
 public:
  static constexpr int32_t kUnlockLevel = 20;
  void Init() override;
  void Release() override {}
  static bool IsUnlocked();

  int64_t TeamId() const override;
  std::string PlayerName() const override;
  std::string PlayerLook() const override;
  void OnLobbyReady() override { Ask().Forget(); }
  void UpdatePlayerInfo() override { Tell().Forget(); }
  void SendBuyGoldenPassSuccess(const std::string& event, int32_t gifts, engine::Callback<void(bool)> sent) override;

  engine::Task<bool> JoinTeam(int64_t id);  // false: refused, or no network
  engine::Task<bool> LeaveTeam();

 private:
  engine::Task<> Ask();
  engine::Task<> Tell();
  engine::Task<> SendGifts(std::string event, int32_t gifts, engine::Callback<void(bool)> sent);
  void SetTeam(int64_t id);
  void OnWon(const TMatchResultExecuteEvent& event);
  int32_t moves_ = 0;   // an answer about the team before doesn't count any more
  bool known_ = false;  // the server has answered in this run
  bool asking_ = false;
  Service<TeamService> service_{this};
};
