#pragma once
#include <algorithm>
#include <map>
#include <string>
#include "core/join_lobby.h"
#include "core/sub_system.h"
#include "engine/object/completion.h"

// An event's button may stand below the edge of its column, and gifts and news take the first turns of a login. So one
// of them is kept for an event that has begun today, and in which he has something to use:
//   KeepTurn("Monopoly", [] { return IsFirstDay(Board()) && !Board().HasMet() && Board().Dice() > 0; })
bool KeepTurn(std::string_view feature, bool (*due)());  // always true

struct EventExitScrewGame;
enum class LobbyList : uint8_t { TripleMatch, Screws };

// What the lobby shows by itself when the player comes home, one thing at a time: first all that his level has brought,
// then what he has won, then what is new. When there was nothing of that, something invites him or is sold, and at last
// something is taught. Features join by JoinLobby.
class LobbyTaskSystem : public GlobalSystem<LobbyTaskSystem>, public IInitable {
 public:
  void Init() override;
  void Release() override { BreakTaskList(); }

  bool ComesHome(const FsmParamDecoration& from);  // true: a feature has taken the list's place
  void Start(LobbyList list);                      // in place of one that runs
  bool TryStart(LobbyList list);                   // false: it ran already during this visit
  // Ends it before a level starts or home is left: the next offer would open while the level loads.
  void BreakTaskList();
  void ResetCheckTimes() { started_[0] = started_[1] = false; }  // home was left
  void FinishCurrentTask();                                      // ends the present turn, whoever still holds it
  void DeclineLevel() { now_.declined = true; }                  // this return asks no more whether he plays on
  void OfferOnMainPage();      // the player came back to the main page from another one; he need not wait for this
  void Teach(LobbyList list);  // the lesson that its page has next, at once
  bool BringsAChest() const;   // one is full since the last level: what else is new can wait until the next return

 private:
  struct Waiting {  // for him; 0: no such thing
    int32_t starChest = 0, levelChest = 0, building = 0;
    static Waiting Now();
  };
  struct Return {  // home, the present one
    LobbyList list{};
    bool login = false, greets = false;  // the first one since the login; to this page
    bool quiet = false;                  // the last ones have held him up
    bool waited = false, waits = false;  // something that he would rather do: last time, now
    bool kept = false;                   // a turn, for an event that has begun today
    bool lessons_turn = false;           // the last invitation had the one before
    bool lesson_due = false;             // it had to wait for the login's windows
    bool lesson_lapses = false;          // it has waited for too long
    bool taught_before = false;          // on the last return: one lesson leads to the next
    // So far
    int32_t windows = 0;
    bool taught = false;
    bool declined = false;  // the next level

    bool Rests() const { return quiet || waits; }
    bool HasRoom() const;  // for what he has won, and what is new
    bool HasRoomToInvite() const;
  };
  using Hook = LobbyFeature::Hook LobbyFeature::*;
  void OnLogin();
  void OnHeapLeft();
  void OnScrewsLeft(const EventExitScrewGame& event);
  engine::Task<> Run(LobbyList list);
  // --- what a return may show
  engine::Task<> ShowResults();
  engine::Task<> MakeRoom();
  engine::Task<> ShowPrizes();
  engine::Task<> ShowNews();
  engine::Task<> InviteOrSell();
  engine::Task<> ShowLesson();
  engine::Task<> ShowLateLesson();
  engine::Task<> GoOn();

  engine::Task<bool> Show(LobbyFeature feature, Hook hook);
  void CountTurn(const LobbyFeature& feature, Hook hook);
  engine::Task<bool> ShowUnseenForLongest(Hook hook, bool kept = false);
  engine::Task<> TeachOne(bool late);  // late: only what would lapse
  void LeaveQuiet(int32_t returns) { quiet_ = std::max(quiet_, returns); }
  bool SomethingWaits() const;
  engine::RunningTask running_;
  engine::Completion<bool> present_;
  bool started_[2] = {};
  Return now_;
  // Since the login
  int visits_ = 0;
  bool greeted_[2] = {};  // on the page of each game
  bool invited_ = false, sold_ = false;
  bool hard_ = false;                       // the last level was lost, or took several tries: no time for an offer
  int32_t quiet_ = 0;                       // returns that are left without invitations
  bool taught_ = false;                     // on the last return
  int32_t untaught_ = 0;                    // returns since there was time for a lesson
  bool lessonsTurn_ = false;                // an invitation has shown since the last lesson
  std::map<std::string_view, int> prizes_;  // at which visit each was left unclaimed
  Waiting left_;                            // when he played on
  bool spared_ = false;                     // the last return, since something waited
};
