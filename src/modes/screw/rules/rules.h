#pragma once
#include "modes/screw/rules/bodies.h"

struct ScrewMove {
  int32_t screw = 0;
  int32_t box = -1;  // -1: into the area
  int32_t slot = 0;
};
// A blocker in its current state. It holds a screw or, if it is a bomb, threatens the level.
struct HeldScrew : ScrewPlanBlocker {
  bool over = false;
};

// The rules of the screw puzzle: which screws can be taken, where they go, and when the level is won or lost. They use
// no graphics, clock or save, so that the tool that makes levels can play by them, too.
//
// A slot is reserved for a screw when it takes off. The caller moves it there and then calls Landed. When a box is
// full, the caller also moves the row of boxes.
class ScrewRules : public engine::Object {
 public:
  ScrewRules(std::shared_ptr<const ScrewPlan> plan, engine::Ref<ScrewBodies> bodies);

  ScrewGameState State() const { return state_; }
  LevelFailReason Reason() const { return reason_; }  // why the level is lost
  bool Quiet() const { return flying_ == 0 && !rowMoves_; }

  // --- screws
  bool MayTake(int32_t screw) const;
  bool Fits(int32_t screw) const;  // one of the open boxes takes it
  bool Taken(int32_t screw) const { return taken_[size_t(screw)]; }
  int32_t TakenCount() const;
  const HeldScrew* Blocker(int32_t screw, ScrewBlocker kind) const;  // null: none of this kind
  bool HeldBy(int32_t screw, ScrewBlocker kind) const;               // a blocker of this kind refuses taps now
  const std::vector<HeldScrew>& Blockers() const { return blockers_; }
  std::vector<ScrewMove> Take(int32_t screw);    // also takes those on its rope
  std::vector<ScrewMove> Landed(int32_t screw);  // returns what flies next
  void PanelsRest();

  // --- boxes
  int32_t Box() const { return box_; }  // the first of those that are being filled
  bool TwoBoxes() const { return two_; }
  bool IsFull(int32_t box) const;  // all its screws have landed
  int32_t FreeSlots(int32_t box) const;
  // Returns true if the box Box() is full. From then until RowMoved, the row counts as moving and this returns false.
  bool StartRow();
  bool RowMoves() const { return rowMoves_; }
  bool RowWaits() const;              // for screws that still fly to the second box
  int32_t SendBoxes();                // returns how many leave
  std::vector<ScrewMove> RowMoved();  // returns what flies from the area to the new box

  // --- the area
  int32_t Slots() const { return int32_t(area_.size()); }
  int32_t FreeInArea() const;
  int32_t FirstFree() const;  // -1: none
  int32_t InArea() const { return Slots() - FreeInArea(); }

  // --- help
  void AddSlot();
  std::vector<ScrewMove> OpenSecondBox();
  bool CanOpenSecondBox() const;
  void Hold(bool held);  // refuses taps while the hammer is out
  void TimeOut();
  std::vector<ScrewMove> Continue();  // removes the blockers that lost the level; add slots before

  engine::Event<const HeldScrew&> Changed;
  engine::Event<int32_t> Filled;        // a box, when its last screw has landed
  engine::Event<> Won;                  // when the last slot is taken, before its screw has landed
  engine::Event<LevelFailReason> Lost;  // when nothing flies any more

 private:
  struct Kind;
  static const Kind kKinds[];
  enum class Moment : uint8_t { Leaves, Landed };
  int32_t Open() const;
  bool IsOpen(int32_t screw) const;  // it can be taken if there is room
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
  const HeldScrew* Deadlock() const;  // the blocker that is to blame when no screw can be taken any more

  std::shared_ptr<const ScrewPlan> plan_;
  engine::Ref<ScrewBodies> bodies_;
  std::vector<bool> taken_;
  std::vector<int32_t> flights_;  // by screw: flights that haven't landed yet
  std::vector<HeldScrew> blockers_;
  struct Slot {
    int32_t screw = -1;
    bool filled = false;
  };
  std::vector<std::vector<Slot>> boxes_;
  std::vector<int32_t> area_;        // the screws in it, -1: free
  std::vector<int32_t> leftBehind_;  // on a rope, because there wasn't room for all
  int32_t box_ = 0, leaving_ = 0, flying_ = 0;
  bool two_ = false, rowMoves_ = false, told_ = false;
  ScrewGameState state_ = ScrewGameState::InProgress;
  LevelFailReason reason_ = LevelFailReason::None;
};
