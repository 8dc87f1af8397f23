#pragma once
#include <algorithm>
#include <map>
#include <string>
#include "core/join_lobby.h"
#include "core/sub_system.h"
#include "engine/object/completion.h"

// Reserves one of the first windows after a login for an event that has begun today and in which the player has
// something to use. Otherwise gifts and news would take all these windows, and the player could miss the event, because
// its button may be scrolled out of sight:
//   KeepTurn("Monopoly", [] { return IsFirstDay(Board()) && !Board().IsIntroduced() && Board().Dice() > 0; })
bool KeepTurn(std::string_view feature, bool (*due)());  // always true

struct EventExitScrewGame;
enum class LobbyList : uint8_t { TripleMatch, Screws };

// Decides what the lobby shows by itself when the player comes home, one thing at a time: first everything that the
// last level brought, then prizes, then news. If there was little of that, it shows an invitation, an offer or a
// lesson. Features take part through JoinLobby.
class LobbyTaskSystem : public GlobalSystem<LobbyTaskSystem>, public IInitable, public IUpdatable {
 public:
  void Init() override;
  void Release() override { BreakTaskList(); }
  void Update(float) override;

  bool ComesHome(const FsmParamDecoration& from);  // true: a feature takes over, so the list must not start
  void Start(LobbyList list);                      // replaces a list that is running
  bool TryStart(LobbyList list);                   // false: it has already run during this visit
  // Ends the list before a level starts or the player leaves home. Otherwise the next offer would open while the level
  // loads.
  void BreakTaskList();
  void ResetCheckTimes() { started_[0] = started_[1] = false; }  // called when the player leaves home
  void FinishCurrentTask();                      // ends the present turn, even if somebody still holds it
  void DeclineLevel() { now_.declined = true; }  // don't offer the next level on this return
  // The player has chosen something else than the level whose button they tapped while the stars were flying.
  void ForgetTap() { now_.asked = false; }
  // Shows an offer when the player comes back to the main page from another one. Nothing waits until it closes.
  void OfferOnMainPage();
  void Teach(LobbyList list);  // shows the page's next lesson immediately
  bool BringsAChest() const;   // true if a chest has just become full: other news can wait until the next return

 private:
  struct Waiting {  // what waits for the player: an id each, 0 for nothing
    int32_t starChest = 0, levelChest = 0, building = 0;
    static Waiting Now();
  };
  struct Return {  // the player's present return home
    LobbyList list{};
    bool login = false, greets = false;  // the first return since the login; the first to this page
    bool quiet = false;                  // previous returns have held the player up
    bool waited = false, waits = false;  // a chest or building waits: on the last return, on this one
    bool kept = false;                   // KeepTurn has reserved a window
    bool lessonsTurn = false;            // an invitation or offer was shown last, so a lesson is next
    bool lessonDue = false;              // a lesson had to wait for the windows of a login
    bool lessonLapses = false;           // kLessonRests returns had no lesson, so one that would lapse is shown anyway
    bool lessonNext = false;             // may teach though it is quiet: the last return showed a lesson or a prize
    // What has happened on this return so far
    int32_t windows = 0;
    std::string_view prize;       // the feature that has just shown one; it doesn't invite the player as well
    std::string_view invitation;  // the feature that has just shown one; it doesn't teach the player as well
    bool taught = false;
    bool asked = false;     // the player tapped the level button, but the stars were still flying
    bool declined = false;  // the player declined the next level

    bool Rests() const { return quiet || waits; }
    bool HasRoom() const;  // for another prize or more news
    bool HasRoomToInvite() const;
  };
  using Hook = LobbyFeature::Hook LobbyFeature::*;
  void OnLogin();
  void OnHeapLeft();
  void OnScrewsLeft(const EventExitScrewGame& event);
  void OnTapBlocked(const engine::Node& target);
  bool IsOnItsPage() const;
  engine::Task<> Run(LobbyList list);
  // --- what the lobby may show when the player comes home
  engine::Task<> ShowResults();
  engine::Task<> WaitForTappedWindow();
  engine::Task<> ShowPrizes();
  engine::Task<> ShowNews();
  engine::Task<> InviteOrSell();
  engine::Task<> ShowLesson();
  engine::Task<> ShowLateLesson();
  engine::Task<> GoOn();

  engine::Task<bool> Show(LobbyFeature feature, Hook hook);
  void CountTurn(const LobbyFeature& feature, Hook hook);
  engine::Task<bool> ShowUnseenForLongest(Hook hook, bool kept = false);
  engine::Task<> TeachOne(bool late);  // late: only lessons that would lapse
  void LeaveQuiet(int32_t returns) { quiet_ = std::max(quiet_, returns); }
  bool SomethingWaits() const;
  engine::RunningTask running_;
  engine::Completion<bool> present_;
  bool started_[2] = {};
  Return now_;
  // Since the login
  int visits_ = 0;
  bool greeted_[2] = {};  // index: LobbyList; true: its page has been shown
  bool invited_ = false, sold_ = false;
  bool hard_ = false;                       // the last level was lost or took several tries: no time for an offer
  int32_t quiet_ = 0;                       // number of returns that remain without news and invitations
  bool lessonNext_ = false;                 // the last return showed a lesson or a prize
  int32_t untaught_ = 0;                    // returns since lessons last had a chance to show
  bool lessonsTurn_ = false;                // an invitation or offer has shown since the last lesson
  std::map<std::string_view, int> prizes_;  // by feature: the visit on which its prize was left unclaimed
  Waiting left_;                            // what was waiting when the player last went on to play
  bool spared_ = false;                     // the last return was kept short because something waited
};
