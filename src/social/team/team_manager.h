#pragma once
#include <memory>
#include <optional>
#include <vector>
#include "core/services/team_service.h"
#include "core/sub_system.h"
#include "engine/object/event.h"
#include "engine/object/guard.h"
#include "social/team/team_record.h"

struct OnApplicationPauseEvent;
struct TMatchResultExecuteEvent;
namespace wire {
class SGetMyTeamInfo;
}

// The player's team. Its server knows who belongs to it; the save remembers the team until that has answered. What it
// refuses is told to the player here, so whoever asks for something only goes on or doesn't.
class TeamManager : public GlobalSystem<TeamManager>, public IInitable, public TeamService {
 public:
  void Init() override;
  bool IsConnected() const { return connected_; }  // the team's server answers
  bool GuideIsDue() const;                         // he has none, and hasn't had the chance for long
  const TeamRules& Rules() const { return rules_; }

  int64_t TeamId() const override;
  bool IsUnlocked() const override;
  std::string PlayerName() const override;
  std::string PlayerLook() const override;
  void OnLobbyReady() override;
  void UpdatePlayerInfo() override { Tell().Forget(); }
  void SendBuyGoldenPassSuccess(const std::string& event, int32_t gifts, engine::Callback<void(bool)> sent) override;

  // --- the own team
  engine::Event<> Changed;                              // its record, or what the server allows
  const TeamRecord* Own() const { return own_.get(); }  // none until its members have come
  std::string TeamName() const { return own_ ? own_->name : name_; }
  int32_t Badge() const { return own_ ? own_->badge : badge_; }
  std::string MemberCount() const { return std::to_string(own_ ? own_->members.size() : 0); }  // for statistics
  engine::Task<> AskOwn();

  // False: refused, or no network.
  engine::Task<bool> CreateTeam(std::string name, std::string desc, int32_t badge, int32_t requireLevel);
  engine::Task<bool> JoinTeam(int64_t id);
  engine::Task<bool> LeaveTeam();
  engine::Task<bool> KickMember(int64_t id);
  engine::Task<bool> ModifyTeam(std::string desc, int32_t requireLevel);

  // --- others
  using Teams = std::vector<TeamRecord>;
  engine::Task<std::optional<Teams>> AskRecommended(int32_t page);  // pages of kPage, from 0 on
  static constexpr int32_t kPage = 50, kPages = 5;
  engine::Task<std::optional<Teams>> SearchTeams(std::string text);
  void ShowTeam(int64_t id) { OpenTeam(id).Forget(); }  // in a window, for every list of players and teams

  // --- muted in the chat
  bool IsPlayerBlock(int64_t player) const;
  void Block(int64_t player, bool blocked);

  // --- what waits in the team: the mark on its tab
  int64_t NextAskHelp() const { return nextAskHelp_; }  // server ms from which on the player may ask for lives again
  void SetNextAskHelp(int64_t ms);
  void SetCanHelp(int32_t count);
  int32_t CanHelp() const { return canHelp_; }
  void ReadChat();           // nothing is unread
  void ClearPlayerHelpCD();  // for developers

  // Whether an answer about the team that he had at `moves` still counts. What the server refused is told.
  int32_t Moves() const { return moves_; }
  template <class Answer>
  bool Counts(const Answer& answer, int32_t moves) {
    if (!answer) Refuse(int32_t(answer.code), answer.text, false);
    return answer && moves == moves_;
  }
  // The same for what he has tapped himself: he hears, too, when no answer came.
  template <class Answer>
  bool Arrives(const Answer& answer, int32_t moves) {
    if (!answer) Refuse(int32_t(answer.code), answer.text, true);
    return answer && moves == moves_;
  }
  static engine::Guard ShowWait();                    // until that has come; quick answers show nothing
  void Notify(const char* text);                      // in a window, unless one tells something already
  static const char* FaultIn(std::string_view text);  // what others would read; none: they may

 private:
  engine::Task<> AskInfo(bool noChat);
  void Take(const wire::SGetMyTeamInfo& answer);
  engine::Task<> Tell();
  engine::Task<> SendGifts(std::string event, int32_t gifts, engine::Callback<void(bool)> sent);
  engine::Task<> OpenTeam(int64_t id);
  void Refuse(int32_t code, const std::string& text, bool tapped);
  void SetTeam(int64_t id, std::unique_ptr<TeamRecord> record);
  void Mark();
  void OnWon(const TMatchResultExecuteEvent& event);
  void OnPause(const OnApplicationPauseEvent& event);
  void OnTick();
  bool HearsServer();
  engine::Task<> Ping();
  void SetConnected(bool connected);

  std::unique_ptr<TeamRecord> own_;
  TeamRules rules_;
  std::string name_;  // the own team's, as long as its record hasn't come
  int32_t badge_ = 0;
  int64_t nextAskHelp_ = 0;
  int32_t canHelp_ = 0, unread_ = 0;
  int32_t moves_ = 0;   // an answer about the team before doesn't count any more
  bool known_ = false;  // the server has answered in this run
  bool asking_ = false;

  int64_t ticks_ = 0;
  bool connected_ = false, pingNow_ = true;
  int32_t failedPings_ = 0;
  uint64_t heard_ = 0, heardAt_ = 0;  // the server's last clock, and when it was new

  Service<TeamService> service_{this};
};
inline TeamManager& TheTeam() { return *TeamManager::Instance(); }
