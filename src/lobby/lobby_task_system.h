#pragma once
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
  void OfferOnMainPage();      // the player came back to the main page from another one; he need not wait for this
  void Teach(LobbyList list);  // the lesson that its page has next, at once
  bool BringsAChest() const;   // one is full since the last level: what else is new can wait until the next return

 private:
  struct Waiting {  // for him; 0: no such thing
    int32_t starChest = 0, levelChest = 0, building = 0;
    static Waiting Now();
  };
  using Hook = LobbyFeature::Hook LobbyFeature::*;
  void OnLogin();
  void OnHeapLeft();
  void OnScrewsLeft(const EventExitScrewGame& event);
  engine::Task<> Run(LobbyList list);
  engine::Task<bool> Show(LobbyFeature feature, Hook hook);
  engine::Task<bool> ShowUnseenForLongest(LobbyList list, Hook hook, bool kept = false);
  engine::Task<int32_t> ShowPrizes(LobbyList list, int32_t most);
  engine::Task<bool> Invite(LobbyList list, bool greets, bool kept);
  engine::Task<bool> ShowLesson(LobbyList list);
  bool SomethingWaits() const;
  engine::RunningTask running_;
  engine::Completion<bool> present_;
  bool started_[2] = {};
  // Since the login
  int visits_ = 0;
  bool greeted_[2] = {};  // on the page of each game
  bool invited_ = false, sold_ = false;
  bool hard_ = false;                       // the last level was lost, or took several tries: no time for an offer
  int quiet_ = 0;                           // returns that are left without invitations
  bool taught_ = false;                     // on the last return
  bool lessonsTurn_ = false;                // an invitation has shown since the last lesson
  std::map<std::string_view, int> prizes_;  // at which visit each was left unclaimed
  Waiting left_;                            // when he played on
  bool spared_ = false;                     // the last return, since something waited
};
