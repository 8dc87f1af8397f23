#pragma once
#include "modes/screw/rules/bodies.h"

struct ScrewMove {
  int32_t screw = 0;
  int32_t box = -1;  // -1: into the area
  int32_t slot = 0;
};
// What holds a screw, or threatens the level, as it is now.
struct HeldScrew : ScrewPlanBlocker {
  bool over = false;
};

// Who may take which screw, where it goes, and when that is the end. Without pictures, clock or save: screens play it,
// and so does the maker of levels.
//
// Places are kept for a screw as it takes off. Whoever flies it says when it has landed, and moves the row of boxes on
// when one of them is full.
class ScrewRules : public engine::Object {
 public:
  ScrewRules(std::shared_ptr<const ScrewPlan> plan, engine::Ref<ScrewBodies> bodies);

  ScrewGameState State() const { return state_; }
  LevelFailReason Reason() const { return reason_; }  // of a level that is lost
  bool Quiet() const { return flying_ == 0 && !row_moves_; }

  // --- screws
  bool MayTake(int32_t screw) const;
  bool Fits(int32_t screw) const;  // one of the present boxes takes it
  bool Taken(int32_t screw) const { return taken_[size_t(screw)]; }
  int32_t TakenCount() const;
  const HeldScrew* Blocker(int32_t screw, ScrewBlocker kind) const;  // none: it has none of this kind
  const std::vector<HeldScrew>& Blockers() const { return blockers_; }
  std::vector<ScrewMove> Take(int32_t screw);    // with those on its rope
  std::vector<ScrewMove> Landed(int32_t screw);  // what flies on
  void PanelsRest();

  // --- boxes
  int32_t Box() const { return box_; }  // the first that is filled now
  bool TwoBoxes() const { return two_; }
  bool IsFull(int32_t box) const;  // with screws that have landed
  int32_t FreeSlots(int32_t box) const;
  // A box is full: the row begins to move, and nobody else may move it until it has.
  bool StartRow();
  bool RowMoves() const { return row_moves_; }
  bool RowWaits() const;              // for screws that still fly to the second box
  int32_t SendBoxes();                // how many leave
  std::vector<ScrewMove> RowMoved();  // what the new box draws from the area

  // --- the area
  int32_t Slots() const { return int32_t(area_.size()); }
  int32_t FreeInArea() const;
  int32_t FirstFree() const;  // -1: none
  int32_t InArea() const { return Slots() - FreeInArea(); }

  // --- help
  void AddSlot();
  std::vector<ScrewMove> OpenSecondBox();
  bool CanOpenSecondBox() const;
  void Hold(bool held);  // taps are refused while the hammer is out
  void TimeOut();
  std::vector<ScrewMove> Continue();  // what held screws and lost the level is gone; slots have to be added before

  engine::Event<const HeldScrew&> Changed;
  engine::Event<int32_t> Filled;        // a box, with its last screw
  engine::Event<> Won;                  // with the tap that takes the last slot
  engine::Event<LevelFailReason> Lost;  // when nothing flies any more

 private:
  struct Kind;
  static const Kind kKinds[];
  enum class Moment : uint8_t { Leaves, Landed };
  int32_t Open() const;
  bool IsOpen(int32_t screw) const;  // it could be taken, were there room
  bool AnyOpen() const;
  bool FindPlace(int32_t screw, ScrewMove& move) const;
  bool Held(int32_t screw, ScrewBlocker except = ScrewBlocker::NONE) const;
  std::vector<int32_t> Group(int32_t screw) const;
  void Send(const ScrewMove& move);
  void Leave(int32_t screw);
  void Pull(std::vector<ScrewMove>& moves);
  std::vector<ScrewMove> GoOn();
  void CheckBlockers(Moment now);
  void CheckWon();
  void Fail(LevelFailReason reason);
  void Judge();
  const HeldScrew* Deadlock() const;  // what holds a screw when none can be taken any more

  std::shared_ptr<const ScrewPlan> plan_;
  engine::Ref<ScrewBodies> bodies_;
  std::vector<bool> taken_;
  std::vector<int32_t> flights_;  // of each screw, that have yet to land
  std::vector<HeldScrew> blockers_;
  struct Slot {
    int32_t screw = -1;
    bool filled = false;
  };
  std::vector<std::vector<Slot>> boxes_;
  std::vector<int32_t> area_;  // the screws in it, -1: free
  std::vector<int32_t> left_;  // on a rope whose others have gone
  int32_t box_ = 0, leaving_ = 0, flying_ = 0;
  bool two_ = false, row_moves_ = false, told_ = false;
  ScrewGameState state_ = ScrewGameState::InProgress;
  LevelFailReason reason_ = LevelFailReason::None;
};
