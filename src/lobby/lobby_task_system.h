#pragma once
#include "core/sub_system.h"
#include "engine/object/completion.h"

enum class LobbyList : uint8_t { TripleMatch, Screws };

// What the lobby shows of itself when the player arrives: first the results of his level, then one feature after the
// other, in a fixed order. Features join by RegisterLobbyCheck; the list waits exactly as long as somebody holds its
// turn.
class LobbyTaskSystem : public GlobalSystem<LobbyTaskSystem>, public IInitable {
 public:
  void Init() override;
  void Release() override { BreakTaskList(); }

  void Start(LobbyList list);     // in place of one that runs
  bool TryStart(LobbyList list);  // false: it ran already during this visit
  // Ends it before a level starts or home is left: the next offer would open while the level loads.
  void BreakTaskList();
  void ResetCheckTimes() { started_[0] = started_[1] = false; }  // home was left
  void FinishCurrentTask();                                      // ends the present turn, whoever still holds it
  void OfferOnMainPage();      // the player came back to the main page from another one; he need not wait for this
  void Teach(LobbyList list);  // the lesson that its page has next, at once

 private:
  void OnLogin();
  engine::Task<> Run(LobbyList list);
  engine::RunningTask running_;
  engine::Completion<bool> present_;
  bool started_[2] = {};
  int visits_ = 0, sales_ = 0;  // since the login
  bool held_up_ = false;        // by a window or a lesson, on the last return
};
