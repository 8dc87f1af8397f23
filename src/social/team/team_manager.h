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

// The player's team. The team's server knows who its members are; the save remembers the team until the server has
// answered. This class tells the player what the server has refused, so callers only need to know whether a request
// succeeded.
class TeamManager : public GlobalSystem<TeamManager>, public IInitable, public TeamService {
 public:
  void Init() override;
  bool IsConnected() const { return connected_; }  // the team's server answers
  bool GuideIsDue() const;                         // the player has no team, and has only recently unlocked teams
  const TeamRules& Rules() const { return rules_; }

  int64_t TeamId() const override;
  bool IsUnlocked() const override;
  std::string PlayerName() const override;
  std::string PlayerLook() const override;
  void OnLobbyReady() override;
  void UpdatePlayerInfo() override { SendPlayerInfo().Detach(); }
  void SendBuyGoldenPassSuccess(const std::string& event, int32_t gifts, engine::Callback<void(bool)> sent) override;

  // --- the player's own team
  engine::Event<> Changed;                              // raised when its record or the rules may have changed
  const TeamRecord* Own() const { return own_.get(); }  // null until its list of members has arrived
  std::string TeamName() const { return own_ ? own_->name : name_; }
  int32_t Badge() const { return own_ ? own_->badge : badge_; }
  std::string MemberCount() const { return std::to_string(own_ ? own_->members.size() : 0); }  // for statistics
  engine::Task<> AskOwn();

  // These return false on failure, for example if the server refuses or can't be reached.
  engine::Task<bool> CreateTeam(std::string name, std::string desc, int32_t badge, int32_t requireLevel);
  engine::Task<bool> JoinTeam(int64_t id);
  engine::Task<bool> LeaveTeam();
  engine::Task<bool> KickMember(int64_t id);
  engine::Task<bool> ModifyTeam(std::string desc, int32_t requireLevel);

  // --- others
  using Teams = std::vector<TeamRecord>;
  engine::Task<std::optional<Teams>> AskRecommended(int32_t page);  // pages of kPage teams, from 0
  static constexpr int32_t kPage = 50, kPages = 5;
  engine::Task<std::optional<Teams>> SearchTeams(std::string text);
  void ShowTeam(int64_t id) { OpenTeam(id).Detach(); }  // opens a window about a team, from any list

  // --- players who are muted in the chat
  bool IsPlayerBlock(int64_t player) const;
  void Block(int64_t player, bool blocked);

  // --- what waits in the team, for the badge on its tab
  int64_t NextAskHelp() const { return nextAskHelp_; }  // server ms from which on the player may ask for lives again
  void SetNextAskHelp(int64_t ms);
  void SetCanHelp(int32_t count);
  int32_t CanHelp() const { return canHelp_; }
  void ReadChat();           // marks all messages as read
  void ClearPlayerHelpCD();  // for developers

  int32_t Moves() const { return moves_; }  // counts changes of the team
  // Returns true if the answer is good and still counts, that is, if the player hasn't changed teams since Moves()
  // returned `moves`. Tells the player what the server has refused.
  template <class Answer>
  bool Counts(const Answer& answer, int32_t moves) {
    if (!answer) Refuse(int32_t(answer.code), answer.text, false);
    return answer && moves == moves_;
  }
  // The same for something that the player has tapped: they are also told if no answer came.
  template <class Answer>
  bool Arrives(const Answer& answer, int32_t moves) {
    if (!answer) Refuse(int32_t(answer.code), answer.text, true);
    return answer && moves == moves_;
  }
  static engine::Guard ShowWait();                    // shows that the player has to wait; not for quick answers
  void Notify(const char* text);                      // shows a notice, unless one is already open
  static const char* FaultIn(std::string_view text);  // checks a text that others will read; null: it is allowed

 private:
  engine::Task<> AskInfo(bool noChat);
  void Take(const wire::SGetMyTeamInfo& answer);
  engine::Task<> SendPlayerInfo();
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
  std::string name_;  // the own team's name until its record has arrived
  int32_t badge_ = 0;
  int64_t nextAskHelp_ = 0;
  int32_t canHelp_ = 0, unread_ = 0;
  int32_t moves_ = 0;   // counts changes of the team, so that answers about the one before are ignored
  bool known_ = false;  // the server has answered since the game was started
  bool asking_ = false;

  int64_t ticks_ = 0;
  bool connected_ = false, pingNow_ = true;
  int32_t failedPings_ = 0;
  uint64_t heard_ = 0, heardAt_ = 0;  // the server's clock in its last answer, and when that came

  Service<TeamService> service_{this};
};
inline TeamManager& TheTeam() { return *TeamManager::Instance(); }
