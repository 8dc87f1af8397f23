#pragma once
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "modes/match/level/match.h"
#include "modes/match/screens/booster_bar.h"
#include "modes/match/screens/combo_bar.h"
#include "modes/match/screens/low_space_tag.h"
#include "ui/view.h"

struct GlodenHatter;

// The screen over a level's toys. It shows the state of the match: the clock, the goals, the boosters.
class UITMatchMainController : public UIView {
 public:
  static constexpr Address<UITMatchMainController> kAddress{"UITMatchMain/UITMatchMain"};
  void OnViewOpen(ViewParam param) override;
  void OnViewUpdate(float delta) override;

  void ShowHat(const GlodenHatter& gifts);

  // Nodes that things fly to; null while no level is played.
  static engine::Ref<engine::Node> GetLevelTopView();
  static engine::Ref<engine::Node> GetTimeTopView();
  static engine::Ref<engine::Node> GetCollectTopView();
  static engine::Ref<engine::Node> GetBoosterView(ItemType type);

 private:
  struct Card {
    engine::Ref<engine::Node> node;
    size_t goal = 0;
  };
  void ShowGoals();
  void OnGoalChanged(size_t goal);
  engine::Task<> Leave(size_t goal);
  void ArrangeGoals(float seconds);
  void ShowTime(float seconds);
  void OnTimeAdded(float seconds);
  void Pause();
  void OnBegun();
  void ShowAddSlot();
  void PlaceAddSlot();
  void OnAddSlot();
  void ShowTool(ItemType type);
  void OnOpened(engine::Ref<Toy> toy);
  void OnSlotEarned();
  struct GatheredCard {
    engine::Ref<engine::Node> node;
    int32_t count = 0;  // without those that are still flying there
  };
  void OnGathered(const Gathered::Gain& gain);
  void CountUp(GatheredCard& card, int32_t more, float scale);  // also lets the card jump, beginning at this scale

  engine::Ref<Match> match_;
  engine::Own<BoosterBar> bar_;
  engine::Own<ComboBar> combo_;
  engine::Own<LowSpaceTag> lowSpace_;
  std::map<int32_t, GatheredCard> gatheredCards_;  // by item
  std::vector<Card> cards_;
  float scale_ = 1;  // of the goal cards
  int32_t shownSeconds_ = -1;
  float shownTime_ = 0;  // the time that is shown while it counts up
  engine::Tween counting_;
  Bound<engine::Label> level_{this, "Root/TOPGroup/LevelText"};
  Bound<engine::Node> clock_{this, "Root/TOPGroup/TimeGroup"};
  Bound<engine::Label> time_{this, "Root/TOPGroup/TimeGroup/TimeText"};
  Bound<engine::Node> goals_{this, "Root/TOPGroup/TaskGroup"};
  Bound<engine::Node> shownGoals_{this, "Root/TOPGroup/TaskGroup/Shown"};  // as wide as the cards, for lessons
  Bound<engine::Node> goal_{this, "Root/TOPGroup/TaskGroup/TaskItem"};
  Bound<engine::Node> boosters_{this, "Root/PropGroup/Top"};
  Bound<engine::Node> comboBar_{this, "Root/TOPGroup/Combo"};
  Bound<engine::Node> gathered_{this, "Root/Gathered"};
  Bound<engine::Node> gatheredCard_{this, "Root/Gathered/Card"};
  Bound<engine::Node> hat_{this, "Root/Hat"};
  Bound<engine::Node> tag_{this, "Root/TagGroup"};
  Bound<engine::Node> row_{this, "Root/PropGroup/Prop"};
  Bound<engine::Node> props_{this, "Root/PropGroup"};
  Bound<engine::Node> frost_{this, "Frost"};
  Bound<engine::Node> magnet_{this, "Root/Tools/Magnet"};
  Bound<engine::Node> broom_{this, "Root/Tools/Broom"};
  Bound<engine::Node> fan_{this, "Root/Tools/Fan"};
  Bound<engine::Node> tips_{this, "Root/Tips"};
  Bound<engine::Node> center_{this, "Root/GuideCenter"};
  Bound<engine::Button> addSlot_{this, "Root/AddSlot", &UITMatchMainController::OnAddSlot};
  Bound<engine::Button> pause_{this, "Root/TOPGroup/Halt", &UITMatchMainController::Pause};
};
